// One table of the slips that makers of games make, each with what they are told: misspelt, missing, too many, out of
// range, in the wrong place, of the wrong kind, unknown, twice, and in the wrong file.
#include "support/Support.h"

#include <fstream>

namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

struct TSpoilt {
    std::string File;     ///< of data/
    std::string Old, New; ///< without an old text, the new one is added at the end
    std::vector<std::string> Messages;
};

const TSpoilt Sources[] = {
    {"lists/Factions.txt",
     "",
     "== SLA : ORM\n"
     "Name = Slip\n"
     "Nmae = X\n"
     "Kind = 7\n"
     "Color = 300|0|0|255\n"
     "Secondary Color = 1|2|3\n"
     "IsMajor = yes\n"
     "StateEthnic = $ethMártian\n",
     {"nothing reads the key Nmae", "Kind is 0 to 3, and not \"7\"", "Color is a colour", "Secondary Color is a colour",
      "IsMajor is 1 for yes or 0 for no, and not \"yes\"", "unknown alias $ethMártian"}},
    {"lists/Factions.txt",
     "",
     "== SLB : ORM\n"
     "Name = Slip\n"
     "FactionTag = ORM\n",
     {"the FactionTag ORM is already given"}},
    {"lists/Factions.txt",
     "",
     "== SLCX : ORM\n"
     "Name = Slip\n",
     {"three letters"}},
    {"lists/Factions.txt",
     "",
     "== SLD : ORN\n",
     {"no earlier block is named ORN (perhaps ORM)", "SLD has no Name of its own"}},
    {"lists/Models.txt",
     "",
     "== SlipModel : LineInfantry\n"
     "Hits = twenty\n"
     "Family = $famInfantery\n"
     "NationTag = CDW\n"
     "Hits = 21\n"
     "TechUpg = $mdlSlipModel\n",
     {"the key Hits is already given", "unknown alias $famInfantery", "no nation has the tag CDW"}},
    {"lists/Models.txt",
     "",
     "== SlipModel2 : LineInfantry\n"
     "Cohesion = 8O\n"
     "AsltDmgDone = 2000\n"
     "OffFire\n"
     "Hits = 9999\n"
     "Portrait = Unit_SlipLeader.png\n",
     {"SlipLeader has no picture", "or to \"@set leaders\" at", "Hits is 1 to 99, and not \"9999\"",
      "Cohesion is a number, and not \"8O\"", "is 2000 meant? All others have 1 to 2", "expected \"Key = Value\""}},
    {"lists/Models.txt",
     "",
     "== SlipModel3 : LineInfantry\n"
     "Portrait = Portrait_Nobody.png\n"
     "Attributes = *Stedy*\n"
     "UID = 4\n"
     "Hits = -5\n",
     {"Nobody has no picture: add it to \"@set troops\" at", "nothing asks for the attribute *Stedy*",
      "the order of the blocks gives the UID"}},
    {"lists/Models.txt",
     "",
     "== Line Infantry Two : LineInfantry\n"
     "Hits = 3\n",
     {"a short name holds letters"}},
    {"lists/Models.txt",
     "",
     "== LineInfantry : Militia\n"
     "Hits = 3\n",
     {"the name LineInfantry is already given"}},
    {"lists/Units.txt",
     "",
     "== SlipUnit : LineBrigade\n"
     "Name = Slip\n"
     "ModelType0 = $mdlLineInfantri|4\n"
     "CmdCost = two\n"
     "RaiseRule = 99\n",
     {"unknown alias $mdlLineInfantri", "CmdCost is a number, and not \"two\"", "RaiseRule"}},
    {"lists/Units.txt",
     "",
     "== SlipUnit2\n"
     "Name = Nothing\n"
     "NationTag = CDV\n",
     {"needs a ModelType0"}},
    {"lists/Units.txt",
     "",
     "== SlipUnit3 : LineBrigade\n"
     "ModelType0 = $mdlLineInfantry\n"
     "-Hits\n",
     {"ModelType0 = $mdlLineInfantry is not written like \"ModelType0 = $mdl", "there is no such key to drop"}},
    {"lists/Units.txt",
     "",
     "== SlipUnit4 : LineBrigade\n"
     "ModelType0 = LineInfantry|4\n",
     {"ModelType0 = LineInfantry|4 is not written like"}},
    {"lists/Units.txt",
     "",
     "== SlipUnit5 : LineBrigade\n"
     "Name = Slip\n"
     "ModelType0 = $mdlLineInfantry|0\n",
     {"a unit has at least one element"}},
    {"lists/Models.txt",
     "",
     "= SlipModel4 : LineInfantry\n"
     "Name = Slip\n"
     "Family = LineInfantry\n"
     "DateIn = 1002\n"
     "Money = -20\n"
     "LeaderRank = 5\n"
     "ImageID = Slip.jpg\n",
     {"a block begins with \"== Name\"", "Family = LineInfantry is not written like \"Family = $fam",
      "DateIn = 1002 is not written like", "is -20 meant?", "LeaderRank is 0 to 3, and not \"5\"",
      "nothing paints the picture Slip.jpg"}},
    {"lists/Rulers.txt",
     "",
     "== SlipRuler : Ottmar\n"
     "Name = Slip\n"
     "StartDate = 1090/01/01\n"
     "TechnologicalApproach = $faTradeFreeTrade\n",
     {"StartDate is 1090/01/01, and AbsEndDate 1050/01/01 lies before it",
      "TechnologicalApproach = $faTradeFreeTrade is not written like",
      "SlipRuler has no picture: add it to \"@set rulers\" at data/pictures/Nation.txt"}},
    {"lists/AttributeOverrides.txt",
     "Value = $faTradeFreeTrade",
     "Value = $faTechPioneering",
     {"$faTechPioneering is none of the values of $faTrade"}},
    {"lists/Hazards.txt",
     "Effect_CohLossPerc = 20",
     "Effect_CohLossPerc = 100000",
     {"Effect_CohLossPerc is 0 to 100, and not"}},
    {"settings/Battle.opt",
     "sieWagonDepotProtectChance = 75",
     "sieWagonDepotProtectChance = 100000",
     {"sieWagonDepotProtectChance is 0 to 100, and not"}},
    {"lists/BattlePlans.txt", "CounterBP1 = $bplDepth", "CounterBP1 = $bplForward", {"names itself"}},
    {"settings/Battle.opt",
     "roeRetreatWill0 = 0|0|25|50|75|100\n"
     "roeRetreatWill1 = 25|",
     "roeRetreatWill0 = 0|0|25|fifty|75|100\n"
     "roeRetreatWill1 = ",
     {"\"fifty\" is no number", "this row has 5 values, and all others of its table 6"}},
    {"files/Events/River.txt", "", "// Mine\n", {"expected a file that ends in .sct"}},
    {"lists/Terrains.txt",
     "",
     "== SlipBog : Clear\n"
     "Name = Slip\n"
     "{Sunny}\n"
     "LitFoot = 12\n"
     "{/Sunny}\n",
     {"nothing else has a record Sunny"}},
    {"lists/Notes.doc", "", "my notes\n", {"this file is no list"}},
    {"lists/Structures.txt",
     "",
     "== SlipFarm : GrainFarm\n"
     "Out_Goods0 = $merGrain\n"
     "Kind = 9\n"
     "Steal = 4\n"
     "DayCost = soon\n"
     "ResourceNeed = $merGrane\n",
     {"Kind is 0 to 5, and not \"9\"", "nothing reads the key Steal (perhaps Steel)",
      "Out_Goods0 = $merGrain is not written like", "DayCost is a number, and not \"soon\"",
      "unknown alias $merGrane"}},
    {"lists/Research.txt",
     "",
     "== SlipResearch : LongRangeRifles\n"
     "Category = 8\n"
     "RIMustMaster = $resSlipResearch\n"
     "TemplateFile = Reserch.sct\n"
     "MinDate = 1001/5/1\n",
     {"Category is 0 to 4, and not \"8\"", "$resSlipResearch\" names itself", "there is no script Reserch.sct",
      "1001/5/1 is no date", "Research_SlipResearch_Large.png is not painted: give it a row of its own, as Research_"}},
    {"lists/Decisions.txt",
     "",
     "== SlipDecision : Agitators\n"
     "Effect_ScriptName = evt_Agitatoin\n"
     "Effect_Str_Success = strDecisionAgitaded\n"
     "BaseSuccess = 60%\n"
     "Effect_EduMod = 1000\n"
     "Kind = 0\n"
     "== SlipFever : Agitators\n"
     "Effect_ScriptName = evt_Vaccination\n"
     "== SlipStudy : Agitators\n"
     "Effect_ScriptFileName = Research.sct\n",
     {"the event evt_Vaccination is not in Regions.sct, where this looks for it, but at data/files/Events/Research.sct",
      "the event evt_Agitation is not in Research.sct", "no script begins the event evt_Agitatoin",
      "no text has the key strDecisionAgitaded", "BaseSuccess is a number, and not \"60%\"",
      "Effect_EduMod is -100 to 100", "Kind is 1 to 3, and not \"0\""}},
    {"strings/menu.txt",
     "",
     "strSlipText = one; two\n"
     "NewGame = Again\n"
     "no equals sign\n"
     "strSlip2 = costs $5\n"
     "strSlip3 = Sold{ for ¤.\n",
     {"the game cannot read a text that holds \";\"", "the string NewGame is already given", "expected \"Key = Value\"",
      "the game cannot read a text that holds \"$\"", "a part of a text begins with \"{\""}},
    {"settings/Game.opt",
     "",
     "rulSocialMood = 1\n"
     "rulSupply = much\n"
     "rulCombi = true\n"
     "rulStratRedeploy = 7\n"
     "YearFirstTurn = 1002\n",
     {"nothing reads the key rulSocialMood", "rulSupply is a number, and not \"much\"",
      "rulCombi is 1 for yes or 0 for no, and not \"true\"", "rulStratRedeploy is 0 to 2, and not \"7\"",
      "the setting YearFirstTurn is already given"}},
    {"aliases/Scripts.ini",
     "",
     "$Slip = $mdlNobody\n"
     "Slip2 = 3\n",
     {"unknown alias $mdlNobody", "expected \"$Name = Value\""}},
    {"windows/Menu.txt",
     "",
     "== GUISlip state=stGUISlip\n"
     "column style=Raised\n"
     "  buton btnYes 120x34\n"
     "  label lbA 12x12 colr=Ink\n"
     "  label lbB 10x10 text=$strNowhere\n"
     "  label lbC 10x10 style=Plain\n"
     "  use Windou\n",
     {"there is no \"buton\"", "a label has no \"colr\"", "strNowhere", "there is no style Plain",
      "there is no block Windou"}},
    {"windows/Bars.txt", "button btn_act_EndTurn", "button btn_act_EndTrun", {"the game knows no button of that name"}},
    {"pictures/Goods.txt",
     "",
     "Slip.png ; ikon ; 22x22 ; coins\n"
     "Slip2.png ; icon ; big ; coins\n"
     "Slip3_{nothings}.png ; icon ; 2x2 ; coins\n",
     {"ikon", "no number", "nothing says what {nothings} runs over"}},
    {"pictures/Nations.txt",
     "",
     "@flag XQX = pick fess tall\n"
     "@flag CDV = pick fess\n"
     "@flag STU = pick quarters tall\n"
     "@flag ORM = pick fess top\n"
     "@flag MRV = eel fess tall\n",
     {"no nation has the tag XQX", "expected a sign, how the flag is parted", "no flag is parted \"quarters\"",
      "no ruler wears \"top\"; there are bicorne", "no sign is called \"eel\""}},
    {"sounds/Sounds.txt", "", "Silence ; gun\n", {"the sound Silence is already given"}},
    {"scenarios/Lesson1.ini",
     "@force Millbend     ; Millbend Horse    ; land ; CavalryBrigade",
     "@force Millbend ; Horse ; land ; CavalryBrigade, Frigates\n"
     "@force Millbend ; Squadron ; sea ; Frigates\n"
     "@force Crownharbour ; Foot Fleet ; sea ; Frigates, LineBrigade\n"
     "@force Crownharbour ; Squadron ; sea ; Foxleigh, Frigates\n"
     "@force Millbend ; Foot ; land, brave ; LineBrigade\n"
     "@force Millbend ; Foot\n"
     "@force Millbend ; Nobody ; land ; Militia 0\n"
     "@works Oakmantle ; Fort 50 ; \n"
     "@works Ironcrest ; Harbor 2 ; \n"
     "@works Oakmantle ; City 2 The Town of Twenty-Three Acorns ; \n"
     "@people Sandstep ; 0 400 90 45 7 2 ; 60 ; 35 ; Westlander 90, Shorefolk 90 ; Hearth 100\n"
     "@people Ironcrest ; 0 -400 90 45 7 2 ; 60 ; 35 ; Westlander 100 ; Hearth 100\n"
     "@people Ironcrest ; 0 400 90 45 7 2 3 ; 60 ; 35 ; Westlander 100 ; Hearth 100\n"
     "@land Oakmantle ; 150 ; 40 ; Road ; 0\n"
     "@land Oakmantle ; 90 ; 40 ; Rode ; 0\n"
     "@works Oakmantel ; City 2 ; \n"
     "@castle Oakmantle ; 3\n"
     "SetCapitals = Sandstep|2\n"
     "SetRegionsAllKnwon\n"
     "Objectives = $rgnRedferry\n"
     "EvalRgnOwned = $rgnRedferry\n"
     "SelectFaction = CDW",
     {"Frigate Squadron is naval, and can't join the army",
      "Millbend has no harbor for the fleet",
      "is no ship, and can't join the fleet",
      "Foxleigh can't command the fleet",
      "a force cannot be brave",
      "expected @force region",
      "this force has no units",
      "unknown alias $trsRode",
      "unknown alias $rgnOakmantel",
      "expected @land, @people, @works or @force",
      "Fort has the levels 1 to 3, and not 50",
      "is a Harbour meant for Ironcrest? There is no water beside it",
      "this name has 31 letters, and there is room for 22",
      "these shares add up to 180, and not 100",
      "there are six classes, and no place for 3",
      "expected the number of Peasants, from 0 on",
      "the row @land Oakmantle is already given at data/scenarios/Caldrevin.inc",
      "SetCapitals: Sandstep is no number",
      "there is no keyword SetRegionsAllKnwon",
      "Objectives",
      "is a condition, and belongs behind Conditions",
      "the scenario does not create CDW"}},
    {"scenarios/Lesson1.ini", "ScenDispName = $strTutorialName\n", "", {"the scenario has no ScenDispName"}},
    {"scenarios/Lesson1.ini",
     "Side2 = MRV",
     "Side2 = MRV|STU|ORM|IXR|SLB",
     {"the scenario does not create STU", "SLB could not be chosen"}},
    {"scenarios/Nameless.ini",
     "",
     "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n"
     "TurnsPerYear = 12\n"
     "ScenStart = 1001/04/01\n"
     "ScenEnd = 1000/04/01\n"
     "CreateFaction = CDV\n"
     "SetAllRegionsToDefaultOwner\n"
     "EndEvent\n",
     {"the scenario has no ScenName, ScenDispName, Side1, Side2", "it has no ScenEnd after its ScenStart"}},
    {"scenarios/Twin.ini",
     "",
     "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n"
     "ScenName = Narrows.scn\n"
     "EndEvent\n",
     {"another scenario has its ScenName"}},
    {"scenarios/Notes.txt", "", "my notes\n", {"expected a file that ends in .ini or .inc"}},
    {"scenarios/Wreck.sct", "", "// Mine\n", {"events stand in data/files/Events"}},
    {"files/Events/Lesson1.sct",
     "",
     "SelectFaction = CDV\n"
     "StartEvent = evt_SlipNoActions|1|0|NULL|NULL|NULL|NULL\n"
     "Conditions\n"
     "MinDate = 1001/05/01\n"
     "EndEvent\n"
     "StartEvent = evt_SlipFields|1|0\n"
     "Actions\n"
     "EndEvent\n"
     "StartEvent = evt_SlipActions|1|0|NULL|NULL|NULL|NULL\n"
     "Conditions\n"
     "ChangeMoneyPool = 5\n"
     "MinDate = 1001/13/01\n"
     "MaxDate = 1001/02/30\n"
     "EvalMoney = 100\n"
     "Actions\n"
     "ChangeMoneyPool\n"
     "ChangeMoneyPool = lots\n"
     "ChangeMoneyPool = 20000\n"
     "ChgFacRelationships = QQQ|5\n"
     "ChgFacRelationships = 40\n"
     "SelectFaction = ORM\n"
     "AddDiploItem = ORM; $dplWar\n"
     "SelectFaction = CDV\n"
     "GenTextMsg = Slip; or not|1|NULL|NULL|NULL\n"
     "AddDiploItem = MRV\n"
     "GenTextMsg = strTutorialNme|1|NULL|NULL|NULL\n"
     "SelectRegion = $rgnNowhere\n"
     "SelectRegion = $rgnMill-bend\n"
     "SelectRegion = $rgnLong River\n"
     "SetActorPool = $actChoice|SubTipe|X\n"
     "SetActorPool = $actChoice|SubType|Slip|Title|$strSlipTitle|MsgString|$strSlipQuestion\n"
     "SetFacDisplayColors = colTomato|colTomatoe|colTomato\n"
     "@force Ferrygate ; Guests ; land ; LineBrigade\n"
     "ChangeMoneyPol = 3\n"
     "EndEvent\n"
     "StartEvent = evt_SlipLate|1|2|The fog lifts.|Nobody sees the lamp.|$rgnMillbend|NULL\n"
     "Actions\n"
     "MinDate = 1001/05/01\n"
     "EndEvent\n"
     "StartEvent = evt_SlipNever|0|0|NULL|NULL|NULL|NULL\n"
     "Conditions\n"
     "MinDate = May 1001\n"
     "MinDate = 1101/05/01\n"
     "MaxDate = 1001/05/01\n"
     "Probability = 250\n"
     "Actions\n"
     "ChangeResStock = $stcFishery|20\n"
     "ChangeResStock = 20|$merFish\n"
     "GenTextMsg = Slip||NULL|NULL|NULL\n"
     "GenMCEvent = $strTolls|Slipway\n"
     "GenMCEvent = $strTolls|Slipknot\n"
     "EndEvent\n"
     "StartEvent = evt_SlipHead|1|0|NULL|NULL|NULL|NULL\n"
     "ChangeFacMorale = 5\n"
     "EndEvent\n"
     "StartEvent = evt_SlipActions|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n"
     "EndEvent\n"
     "ChangeMoneyPool = 5\n"
     "StartEvent = evt_SlipOpen|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n",
     {"the event evt_SlipNoActions has no Actions",
      "Start event command, erroneous number of params",
      "ChangeMoneyPool is no condition, and belongs behind the line Actions",
      "1001/13/01",
      "1001/02/30 is no date",
      "EvalMoney",
      "number of params",
      "lots is no number",
      "is 20000 meant? All others have",
      "no nation has the tag QQQ",
      "(as in \"ChgFacRelationships = ",
      "ORM is selected here, and can't deal with itself",
      "a text can't hold \";\"",
      "AddDiploItem",
      "no text has the key strTutorialNme",
      "unknown alias $rgnNowhere",
      "write $rgnMillbend, as an alias has only digits and letters without accents",
      "write $rgnLongRiver",
      "no text has the key strSlipTitle",
      "no text has the key strSlipQuestion",
      "no alias is called colTomatoe (perhaps colTomato)",
      "the event evt_SlipNever may run 0 times",
      "MinDate takes a date like",
      "Probability is 1 to 100, and not 250",
      "this event can't run: its MinDate is 1101/05/01",
      "ChangeResStock = $stcFishery|20 is not written like",
      "ChangeResStock = 20|$merFish is not written like",
      "a parameter without a text moves all others up",
      "the scenario ends before 1101/05/01",
      "a question needs a name of its own",
      "no SetActorPool puts the question \"Slipway\"",
      "no SetActorPool puts the question \"Slipknot\"",
      "ChangeFacMorale needs the line Actions above it",
      "there is no keyword ChangeMoneyPol",
      "\"Nobody sees the lamp.\" stands in the place of the picture",
      "a row of @force stands in data/scenarios",
      "MinDate is a condition",
      "the event evt_SlipActions is already begun",
      "ChangeMoneyPool stands in no event",
      "the event evt_SlipOpen has no EndEvent"}},
    {"files/Events/Tutorail.sct", "", "", {"nothing runs these events"}},
    {"files/Events/Wide.sct", "", {"S\0e\0l\0", 6}, {"this is no text in UTF-8"}},
    {"files/GameData/TradeAreas.ini",
     "$areaIsles|$rgnEasternSound|",
     "$areaIsles|$rgnEasternSound ",
     {"expected an area and its seas"}},
    {"files/GameData/ColonialAreas.ini",
     "$areaDryCoast|$rgnPearlmouth",
     "$areaDryCoast",
     {"expected an area and its capital"}},
    {"files/GameData/TradeArea.ini", "", "", {"nothing reads this file (perhaps GameData/TradeAreas.ini)"}},
    {"files/GameData/Wide.ini", "", {"$\0a\0r\0", 6}, {"this is no text in UTF-8"}},
};

/// Without its map a game has too few names for the other checks.
const TSpoilt Maps[] = {
    {"map/regions.txt", "", "é ; Slipland ; $terClaer\n", {"ground.txt has no row for $terClaer"}},
    {"map/regions.txt", "", "é ; Gullspire ; $terClear\n", {"the region Gullspire is already given at data/map/"}},
    {"map/areas.txt", "Fenhollow, Sandstep", "Fenhollow, Sandstép", {"unknown name: Sandstép"}},
    {"map/areas.txt", "Crown Lands, South Caldrevin", "Crown Land, South Caldrevin", {"unknown name: Crown Land"}},
    {"map/areas.txt", "Fenhollow, Sandstep", "Gullspire, Sandstep", {"Gullspire lies in North Caldrevin already"}},
    {"map/areas.txt", "Fenhollow, Sandstep", "Fenhollow, Fenhollow", {"Fenhollow stands here twice"}},
    {"map/grid.txt", "", "0000\n", {"the row is not as long as the first"}},
    {"map/grid.txt", "of44", "1f44", {"Gullspire is in two pieces: its sign in column "}},
    {"map/crossings.txt",
     "",
     "Gullspire ; Pearlmouth ; $terStraitCrossing\n",
     {"no water lies between Gullspire and Pearlmouth"}},
    {"map/lanes.txt",
     "",
     "Sea ; Odd Line ; Crownharbour, Grainheart\n"
     "Railway ; Odder Line ; Crownharbour, Western Shore\n",
     {"which is no way for ships", "which is no way for trains"}},
};

enum class Build { Stops, Succeeds };

class SpoiltSources {
public:
    SpoiltSources() { fs::copy(SourceDir() / "data", Folder.Path() / "data", fs::copy_options::recursive); }

    void Spoil(const TSpoilt& slip) const {
        const std::string file = "data/" + slip.File;
        std::string text = Folder.Has(file) ? Folder.Read(file) : "";
        const std::size_t at = slip.Old.empty() ? text.size() : text.find(slip.Old);
        ASSERT_NE(at, text.npos) << slip.Old;
        Folder.Write(file, text.replace(at, slip.Old.size(), slip.Old.empty() ? "\n" + slip.New : slip.New));
    }

    /// What the tools say, one after the other, as ./play runs them.
    std::string Slips(Build build = Build::Stops) const {
        const std::string tools = (BuildDir() / "tools").string();
        const bool isMade = Run(tools + "/makegame --data data --out Game --draft Draft 2>out") == 0;
        EXPECT_TRUE(isMade || build == Build::Stops);
        if (isMade)
            EXPECT_EQ(Run(tools + "/makescenarios Game Game 2>>out") == 0, build == Build::Succeeds);
        else if (Folder.Has("Draft"))
            Run(tools + "/makescenarios Draft Draft 2>>out");
        return Folder.Read("out");
    }

private:
    int Run(const std::string& command) const {
        return std::system(("cd " + Folder.Path().string() + " && " + command).c_str());
    }

    TempFolder Folder;
};

/// With the file, and a line of it.
void ExpectTold(const std::string& slips, const TSpoilt& slip) {
    std::istringstream lines(slips);
    std::string ofFile;
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("data/" + slip.File + ":")) ofFile += line + "\n";
    for (const std::string& message : slip.Messages) EXPECT_THAT(ofFile, HasSubstr(message)) << slip.File;
}

} // namespace

TEST(Slips, AllAreToldAtOnce) {
    const SpoiltSources sources;
    for (const TSpoilt& slip : Sources) sources.Spoil(slip);
    const std::string slips = sources.Slips();
    for (const TSpoilt& slip : Sources) ExpectTold(slips, slip);
}

/// Each of these has a dozen lines that fail because of it, or would have passed in silence.
const TSpoilt Causes[] = {
    {"scenarios/Lesson1.ini", "CreateFaction = MRV\n", "", {"the scenario does not create MRV"}},
    {"scenarios/Headless.ini",
     "",
     "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\n"
     "TurnsPerYear = 12\n"
     "ScenName = Headless.scn\n"
     "SelectFaction = CDV\n"
     "EndEvent\n",
     {"TurnsPerYear needs the line Actions above it"}},
    {"scenarios/Narrows.ini",
     "SetAllRegionsToDefaultOwner",
     "CreateFaction = ELS\n"
     "ChangeFacMorale = 100\n"
     "SetAllRegionsToDefaultOwner",
     {"ELS has no land (@land), no capital with a city (SetCapitals, @works), no ruler (AddRulerToFac), no morale"}},
    {"lists/Factions.txt", "", "== ELS : ORM\nName = Elsewhere\n-GHQInfos\n", {}},
    {"files/Events/Narrows.sct",
     "",
     "SelectFaction = CDV\n"
     "StartEvent = evt_EelsSold|1|0|NULL|NULL|NULL|NULL\n"
     "Conditions\n"
     "CheckOption = $actChoice|Eel|=|1\n"
     "CheckOption = $actChoice|Eels|==|1\n"
     "CheckOption = $actChoice; Eels; =; 3\n"
     "Actions\n"
     "SetActorPool = "
     "$actChoice|SubType|Eels|MaxUse|1|MaxChoices|1|TextChoice1|$strTollsPay|TextChoice2|$strTollsRefuse\n"
     "EndEvent\n",
     {"no SetActorPool puts the question \"Eel\" (perhaps Eels)", "a comparison is <, <=, =, >= or >",
      "the question Eels has the answers 1 to 2, and not 3", "MaxChoices is 1, but 2 have a TextChoice",
      "nobody hears of this question without GenMCEvent = title|Eels"}},
    {"files/Events/Lesson1.sct",
     "",
     "SelectFaction = CDV\n"
     "StartEvent = evt_SlipHut|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n"
     "AddDynGraphic = -1;Strait_CDV.png;Strait_CDV.png;NULL;0;0;Hut\n"
     "EndEvent\n",
     {"AddDynGraphic command, no region selected"}},
    {"files/Events/Lesson2.sct",
     "",
     "SelectFaction = CDV\n"
     "StartEvent = evt_SlipTribe|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n"
     "TriggerTribalRevolt = 5\n"
     "EndEvent\n",
     {"TriggerTribalRevolt, No region center selected"}},
};

/// These hide what rests on them, or are told in one line where many fail.
const TSpoilt Missing[] = {
    {"scenarios/Narrows.ini", "Mervanth.inc", "Mervant.inc", {"there is no script Mervant.inc"}},
    {"scenarios/Lesson2.ini", "Nobody.inc\n", "Nobody.inc\nCircle.inc\n", {}},
    {"scenarios/Circle.inc", "", "Circle.inc\n", {"Circle.inc takes in itself"}},
    {"files/Events/Lesson1.sct", "", "Regions.sct\n", {"a decision, hazard or research runs belongs in a file"}},
    {"strings/menu.txt", "", {"\0", 1}, {"this is no text in UTF-8"}},
};

/// These are only looked for where nothing is wrong with the lines themselves.
const TSpoilt Omissions[] = {
    {"scenarios/Lesson1.ini", "Nobody.inc\n", "", {"REB would win at once; the line Nobody.inc sets it up"}},
    {"scenarios/Lesson2.ini", "ScenVictoryCond", "// ", {"CDV has no ScenVictoryCond"}},
    {"settings/Game.opt", "YearFirstTurn = 1001", "YearFirstTurn = -5", {"YearFirstTurn is 1 to 9999, and not"}},
    {"scenarios/Narrows.ini", "SetWinLevel = 24", "SetWinLevel = 80", {"is 80 meant?"}},
    {"scenarios/Islands.ini",
     "",
     "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n"
     "ScenName = Narrows.scn\n"
     "EndEvent\n",
     {"another scenario has its ScenName: Narrows.ini"}},
    {"files/Events/Islands.sct", "", "// Mine\n", {}},
    {"lists/Rulers.txt", "", "== Ottmar : MinorRegent\nName = Slip\n", {"the name Ottmar is already given"}},
    {"files/Events/Narrows.sct",
     "",
     "SelectFaction = CDV\n"
     "StartEvent = evt_EelsSold|1|0|NULL|NULL|NULL|NULL\n"
     "Conditions\n"
     "CheckOption = $actChoice|Eels|=|1\n"
     "Actions\n"
     "SetActorPool = $actChoice|SubType|Eels|MaxUse|0\n"
     "EndEvent\n"
     "StartEvent = evt_EelsKept|1|0|NULL|NULL|NULL|NULL\n"
     "Conditions\n"
     "CheckOption = $actChoice|Eels|=|1\n"
     "Actions\n"
     "SetActorPool = $actChoice|SubType|Eels|MaxUse|0\n"
     "EndEvent\n"
     "StartEvent = evt_Eels|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n"
     "SetActorPool = "
     "$actChoice|SubType|Eels|MaxUse|1|MaxChoices|2|TextChoice1|$strTollsPay|TextChoice2|$strTollsRefuse\n"
     "GenMCEvent = $strTolls|Eels\n"
     "EndEvent\n",
     {"CheckOption = $actChoice|Eels|=|2, so this answer does nothing; two ask for 1, the second at data/"}},
};

const TSpoilt LandsLeftOut[] = {
    {"scenarios/Mervanth.inc", "@people Redferry", "// ", {"Redferry has no people"}},
    {"scenarios/Mervanth.inc", "@land Dustmarket", "// ", {"Dustmarket belongs to nobody"}},
    {"scenarios/Lesson2.ini", "SetRegionsAllKnown", "", {"CDV has no map of its own land (SetRegionsAllKnown)"}},
    {"scenarios/Lesson1.ini",
     "ScenText = $strTutorialText",
     "ScenText = A story that every maker of a game would like to tell whoever begins to play it, with all that went "
     "before, and with whoever was king then, and whoever would have liked to be king.",
     {"ScenText has "}},
    {"scenarios/Lesson1.ini",
     "WinParams = $strEndVictory",
     "WinParams = The Greatest Victory That Anybody Has Ever Remembered",
     {"title of WinParams has 53 letters"}},
    {"strings/scenarios.txt",
     "strTollsPayHint = ",
     "strTollsPayHint = The clerks of the treasury have counted for three nights and three days, and find that nobody "
     "will ever thank us for it, whatever we pay. ",
     {}},
    {"strings/scenarios.txt", "strTollsPay = ", "strTollsPay = With the best wishes of the treasury: ", {}},
    {"files/Events/Narrows.sct",
     "CheckOption = $actPolicy|CourtBall",
     "CheckOption = $actPolicy|CourtBal",
     {"ToolChoice1 has 1", "TextChoice1 has ", "no SetActorPool offers the option \"CourtBal\" (perhaps CourtBall)"}},
};

const TSpoilt Doubts[] = {
    {"windows/Messages.txt", "label lbTitle *x32", "label lbTitel *x32", {"is lbTitel meant? (perhaps lbTitle)"}},
    {"scenarios/Narrows.ini",
     "Side1 = CDV",
     "Side1 = IXR|CDV",
     {"is IXR meant to lead this side? Whoever plays a tribe", "nobody reads the ScenVictoryCond of CDV"}},
    {"files/GameData/TradeAreas.ini",
     "$areaWestland|$rgnWesternTradeSea",
     "$areaWestland|$rgnWesternTradeSea|$rgnCrownharbour",
     {"is Crownharbour meant? Merchant ships serve a market from a sea"}},
    {"scenarios/Lesson1.ini",
     "@force Oakmantle ",
     "@force Redferry ; Lost Wagons ; land ; SupplyTrain\n"
     "@works Oakmantle ; City 1 Acornby Depot ;\n"
     "@force Oakmantle ",
     {"is Redferry meant? It belongs to MRV, and this force to CDV", "or is a comma missing before Depot?"}},
    {"scenarios/Narrows.ini",
     "SetWinLevel = 24",
     "SetObjective = $rgnMiddleOcean|2\n"
     "SetWinLevel = 500",
     {"is Middle Ocean meant? Nobody can hold a region at sea", "is 500 meant?"}},
    {"scenarios/Narrows.ini", "Side2 = STU", "Side2 = STU|ORM", {"nobody reads the ScenVictoryCond of ORM"}},
    {"scenarios/Narrows.ini",
     "Objectives = $rgnRiverseat|6",
     "ScenVictoryCond = Hold Riverseat.\n"
     "Objectives = $rgnRiverseat|6",
     {}},
    {"scenarios/Lesson1.ini",
     "@force Millbend     ; Millbend Horse",
     "@force Millbend ; Guests ; land ; StuLineBrigade\n"
     "@force Millbend     ; Millbend Horse",
     {"is StuLineBrigade meant? It belongs to STU, and CDV is selected here"}},
    {"lists/Decisions.txt",
     "",
     "== SlipFair : Development\n"
     "Name = Fair\n"
     "ImagePanel = Decision_Roads.png\n"
     "ImageMap = Decision_Roads_Map.png\n",
     {"no nation has this decision"}},
    {"settings/Interface.opt", "", "sysPatchURL = https://example.org/\n", {}},
    {"pictures/Stories.txt",
     "News_Pirates.png ; vista ; 260x180",
     "News_Pirates.png ; vista ; 640x480",
     {"is 640x480 meant? A message or a question has room for 260x180"}},
    {"lists/Abilities.txt",
     "Appliance = UNIT\n",
     "Appliance = UNITS\n",
     {"is \"Appliance = UNITS\" meant? (perhaps UNIT)"}},
    {"lists/Models.txt", "", "TemplateUID = $mdlMrvMilitia\n", {}}, // whose number is far above that of the others
    {"lists/Agendas.txt", "Kind = 3\n", "Kind = 4\n", {"all others have a number of their own"}},
    {"lists/FactionModifiers.txt",
     "Modifier3 = $modMaxTariffTax",
     "Modifier3 = $modMaxPopTax",
     {"\"Modifier0 = $modMaxPopTax|40\" names the same"}},
    {"settings/Population.opt", "CityPop4 = 195", "CityPop4 = 19", {"All others are higher than the one before them"}},
    {"lists/Units.txt",
     "",
     "== SlipArmada : Frigates\n"
     "Name = The Great Armada of Whoever Has Ever Ruled the Northern Seas\n"
     "ModelType0 = $mdlFrigate|30\n"
     "== SlipArmada2 : Frigates\n"
     "Name = The Second Armada of Whoever Has Ever Ruled the Northern Seas\n",
     {"is 30 meant?", "is a text of 60 letters meant? All others have up to ", "is a text of 61 letters meant?"}},
    {"lists/Rulers.txt",
     "",
     "== SlipKing : Aldrec\nName = Slip\nStartDate = 1002/01/01\n",
     {"is \"FacModAdd = $fmdSoldierKing\" meant? It comes from Aldrec"}},
    {"pictures/Nation.txt", "\nRuler_{rulers}_Small.png", "|SlipKing:CDV SlipKing\nRuler_{rulers}_Small.png", {}},
    {"scenarios/Caldrevin.inc", "$rulAldrec", "$rulSlipKing", {"can only serve from 1002/01/01"}},
    {"scenarios/Narrows.ini",
     "SetAllRegionsToDefaultOwner",
     "SelectFaction = IXR\n"
     "ScenVictoryCond = Hold the palms.\n"
     "SelectFaction = CDV\n"
     "SelectRegion = $rgnDustmarket\n"
     "AddRgnDecisionAct = $rgdRoads;CURRENT\n"
     "SetAllRegionsToDefaultOwner",
     {"AddRgnDecisionAct, the decision can't be added, some conditions are not met"}},
    {"files/Events/Narrows.sct",
     "",
     "SelectFaction = CDV\n"
     "StartEvent = evt_EelsSold|1|0|NULL|NULL|NULL|NULL\n"
     "Conditions\n"
     "EvalRgnOwned = $rgnGatehorn|$rgnCutwater\n"
     "CheckOption = $actChoice|Eels|=|1\n"
     "Actions\n"
     "EndEvent\n"
     "StartEvent = evt_EelsKept|1|0|NULL|NULL|NULL|NULL\n"
     "Conditions\n"
     "CheckOption = $actChoice|Eels|=|2\n"
     "CountUnits = $areaWestland|1|CDV|-1|DICE|1\n"
     "EvalStrucCount = $areaWestland|CDV|STRUCDEF $stcGrainFarm|<|2\n"
     "EvalNatThreats = 0|0|0|100\n"
     "Actions\n"
     "SetActorPool = $actChoice|SubType|Eels|MaxUse|0\n"
     "EndEvent\n"
     "StartEvent = evt_Eels|1|0|NULL|NULL|NULL|NULL\n"
     "Actions\n"
     "SetActorPool = "
     "$actChoice|SubType|Eels|MaxUse|1|MaxChoices|2|TextChoice1|$strTollsPay|TextChoice2|$strTollsRefuse\n"
     "GenMCEvent = $strTolls|Eels\n"
     "RemDynGraphic = $rgnTheNarrows|strTolls\n"
     "RegRem = 1;Minus;2\n"
     "SelectRegion = $rgnMillbend\n"
     "CreateGroup = Eels\n"
     "Apply\n"
     "CustomUnit = Eels\n" // which the next block fills
     "SetType = $uniLineBrigade\n"
     "Apply\n"
     "CreateSubUnit = 2\n"
     "SetType = $mdlLineInfantry\n"
     "Apply\n"
     "SelUnqUnit = Eel Guard\n" // who may be raised later
     "AddXpToUnit = 1\n"
     "OnAttack = $areaWestland;evt_EelsRaided\n"
     "AI.AddLeaderAgent = $aiaOffensive;$uniThornevale;UnitRef;Regions $rgnLockspan\n" // most name a model
     "EndEvent\n"
     "StartEvent = evt_EelsRaided|0|0|NULL|News_Strait.png|NULL|NULL\n" // until an attack allows it
     "Actions\n"
     "ChangeMoneyPool = -10\n"
     "EndEvent\n",
     {"EvalRgnOwned has no use for \"$rgnCutwater\"", "after this answer the question is still there",
      "$rgnLockspan is not written like \"AI.AddLeaderAgent = "}},
};

/// And nothing else.
void ExpectToldAlone(std::span<const TSpoilt> table, Build build) {
    const SpoiltSources sources;
    std::size_t messages = 0;
    for (const TSpoilt& slip : table) {
        sources.Spoil(slip);
        messages += slip.Messages.size();
    }
    const std::string slips = sources.Slips(build);
    for (const TSpoilt& slip : table) ExpectTold(slips, slip);
    EXPECT_EQ(std::ranges::count(slips, '\n'), messages) << slips;
}

TEST(Slips, ACauseStandsWithoutWhatFollowsFromIt) {
    for (const std::span<const TSpoilt> table :
         {std::span<const TSpoilt>(Causes), {Missing}, {Omissions}, {LandsLeftOut}})
        ExpectToldAlone(table, Build::Stops);
}

TEST(Slips, WhatMayBeMeantIsNamedAndStopsNothing) {
    ExpectToldAlone(Doubts, Build::Succeeds);
}

TEST(Slips, OfTheMapAreToldBeforeAllElse) {
    for (const TSpoilt& slip : Maps) {
        const SpoiltSources sources;
        sources.Spoil(slip);
        ExpectTold(sources.Slips(), slip);
    }
}
