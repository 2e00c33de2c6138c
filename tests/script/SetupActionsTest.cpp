// The actions on regions, people, nations, the scenario's frame and messages.
#include "Scripts.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/economy/UEcoResources.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/UResearch.h"
#include "foundation/files/UPaths.h"
#include "script/UEventStates.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <functional>

using testing::HasSubstr;

namespace {

class SetupActions : public World {
protected:
    static int Run(std::string_view actions) { return RunActions(Concat("SelectRegion = $rgnMillbend\n", actions)); }
    static TRegionCmn& Record(std::string_view region) { return GameSim->Regions->GetItem(Rgn(region)); }

    struct Step {
        const char* Script;
        std::function<std::string()> Read;
        std::string Expected;
    };
    /// One after the other, on the same world.
    static void Play(std::initializer_list<Step> steps) {
        for (const Step& step : steps) {
            SCOPED_TRACE(step.Script);
            EXPECT_EQ(Run(step.Script), 0) << ReportText();
            EXPECT_EQ(step.Read(), step.Expected);
        }
    }

    TFaction& Cdv = Nation("CDV");
    TRegionCmn& Here = Record("Millbend");
    TRegion& View = Cdv.Regions->At(Here.UID);
};

/// The values, joined by blanks, as they are after the step.
#define NOW(...) [&] { return VariantsToText({__VA_ARGS__}).substr(1); }

} // namespace

TEST_F(SetupActions, RegionValues) {
    const TRegionCmn &sea = Record("UpperGulf"), &far = Record("Sunhook");
    const int coal = Id("merCoal");
    Play({
        {"CivLevel = ALL;1", NOW(far.CivLevel, far.Development, sea.CivLevel == civDefaultLevel), "1 35 True"},
        {"CivLevel = 5", NOW(Here.CivLevel, Here.Development, far.CivLevel), "3 80 1"},
        {"Development = 150", NOW(Here.Development), "100"},
        {"Transport = 3\nSetTransport = 1", NOW(Here.TransportLvl), "3"},
        {"Transport = all;1", NOW(Here.TransportLvl, far.TransportLvl, sea.TransportLvl), "1 1 0"},
        {"VP = 4\nCityStyle = 2\nPlannedCityName = New Mill", NOW(Here.VP, Here.CityStyle, Here.CityName),
         "4 2 New Mill"},
        {"BlockState = 1;$areaHavenIsles", NOW(far.BlockState, Here.BlockState), "1 0"},
        {"ChgResSites = $merCoal|2\nDiscoverResSites = $merCoal|5", NOW(Here.ResourcesFound.GetValue(coal)), "2"},
        {"DiscoverResSites = -999", NOW(Here.ResourcesFound.Count()), "0"},
        {"DiscoverResSites = 999", NOW(Here.ResourcesFound.GetValue(coal)), "2"},
    });
}

TEST_F(SetupActions, Territory) {
    rulExploration = 1;
    const TRegion& colony = Cdv.Regions->At(Rgn("Reedbend"));
    Play({
        {"SetControl = 150\nSetLoyalty = -5", NOW(View.Control, View.Loyalty), "100 -1"},
        {"SetLoyalty = $rgnReedbend;30\nSetControl = 40", NOW(colony.Loyalty, colony.Control, View.Control),
         "30 40 100"},
        {"ColonialPen = $rgnReedbend;90\nChgColonialPen = 30", NOW(colony.ColonialCP), "100"},
        {"ColStatus = 5\nChgColonialPen = -50", NOW(View.ColonialStatus, View.ColonialCP), "5 101"},
        {"SetLegitOwner", NOW(Here.LegitOwner == &Cdv), "True"},
        {"SetControl = $rgnSunhook;100\nSetAllRegionsToDefaultOwner", NOW(Record("Sunhook").LegitOwner == &Cdv),
         "True"},
        {"SetUnknownRegions = 3;99999", NOW(Nation("STU").IsRegionKnown(3), Cdv.IsRegionKnown(4)), "False True"},
        {"SetRegionsAllKnown", NOW(Nation("STU").IsRegionKnown(3)), "True"},
        {"AddNationalRegions = 12;12;15\nRemNationalRegions = 12", NOW(Cdv.Territory.NationalRgnsScript.ToStr()),
         "15|"},
        {"AddClaimedRegions = 2\nSetDeJure = 3;4\nRemDeJureRegions = 4",
         NOW(Cdv.Territory.ClaimedRgnsScript.ToStr(), Cdv.GetDeJureRegions().ToStr()), "2| 3|"},
    });
    rulExploration = 2;
    Play({{"SetUnknownRegions = 3", NOW(Nation("STU").IsRegionKnown(3), Cdv.IsRegionKnown(3)), "True False"}});
}

TEST_F(SetupActions, People) {
    const auto classes = NOW(Here.Pop[0], Here.Pop[1], Here.Pop[2], Here.Pop[3], Here.Pop[4], Here.Pop[5]);
    const auto moods = NOW(Here.Contentment, Here.Education, Here.Militancy);
    Play({
        {"SetPopTotalRaw = 1225\nSetAristosPercRaw = 2\nSetPeasantsPercRaw = 40\nSetWorkersPercRaw = 20", classes,
         "0 490 245 0 0 24"},
        {"ChgPopAristos = -500\nChgPopPeasants = 110\nChgPopWorkers = -45\nChgPopMiddle = 200", classes,
         "0 600 200 200 0 0"},
        {"ConvertSocClass = 1;4;50", classes, "0 300 200 200 300 0"},
        {"PopContentPerc = 50\nPopEducationPerc = 20\nPopMilitancyPerc = 150", moods, "50 20 100"},
        {"ChgPopContent = -5\nChgPopEducation = 5\nChgPopMilitancy = -90", moods, "45 25 10"},
        {"ChgPopMilitancyEx = 99;10;0;0;20;99\nChgPopContentEx = 0;0;5;0;0;0", moods, "46 25 19"},
        {"ChgPopEthnics = 3|50;1|10;1|-10\nChgPopDataByEthnic = 3;200;400;-600", moods, "47 27 16"},
        {"ChgPopReligions = 2|100\nChgPopDataByReligion = 1;900;900;900", moods, "47 27 16"},
        {"ChgPopulation = 500;-1;-1", NOW(Here.GetPopTotal(), Here.Ethnics.Serialize()), "1500 3|50|"},
        {"ChgPopulation = 1000000000;-1;-1", NOW(Here.GetPopTotal()), "1000001500"},
        {"ChgPopulation = -2000000000;-1;-1;$areaWestland", NOW(Here.GetPopTotal()), "0"},
    });
}

TEST_F(SetupActions, AllMeansTheNationalRegionsThatTheFactionOwns) {
    SettleNations();
    Cdv.GetNationalRegions();
    Own("STU", Rgn("Mistmoor"));
    Record("Mistmoor").SetEducation(10);
    Record("Lockspan").SetEducation(10);
    EXPECT_EQ(RunActions("ChgPopEducationEx = 50;50;50;50;50;50;ALL"), 0);
    EXPECT_EQ(Record("Mistmoor").Education, 10);
    EXPECT_NEAR(Record("Lockspan").Education, 60, 2);
}

TEST_F(SetupActions, Nations) {
    const int militia = Id("uniMilitia"), coal = Id("merCoal"), area = Id("areaCrownLands");
    const auto replacements = NOW(Cdv.GetRemplNumber("CDV", 23, ReplacementList::Current));
    const auto autoRaise =
        NOW(Cdv.GetAutoRaiseMax(militia), Cdv.GetAutoRaiseDismiss(militia), Cdv.Military.AutoRaiseOn);
    const auto research = [&] { return Concat(Cdv.Research->FindByDef(Id("resFieldWorks"))->Progress); };
    Play({
        {"CreateFaction = cmn\nCreateFaction = CMN", NOW(GameSim->Factions->Count()), "8"},
        {"SetFacStyle = 3\nSetFactionAttribute = 20;2", NOW(Cdv.GetFacStyle(), Cdv.Attributes.GetValue(20)), "3 2"},
        {"SetTechDiscovery = $resFieldWorks;30", research, "30"},
        {"SetTechDiscovery = $resFieldWorks;100\nSetTechDiscovery = $resFieldWorks;5", research, "100"},
        {"AddGarrison = -1;-1;1;10\nAddGarrison = -1;-1;1;20;a;b;c;d",
         NOW(Cdv.GetGarrisonsCount(), Cdv.GetGarrisonInfo(Here.UID, 0, GarrisonMatch::AnyType).Chance), "1 20"},
        {"ClearGarrisons", NOW(Cdv.GetGarrisonsCount()), "0"},
        {"ChgOneTurnMod = *ForcedMarchMod*;CDV;-1;10\nChgOneTurnMod = *ForcedMarchMod*;CDV;-1;10",
         NOW(Cdv.GetOneTurnMod("CDV", 1)), "20"},
        {"Replacement = CDV;23;+10", replacements, "10"},
        {"ChgAutoRaise = $uniMilitia;9;9\nChgAutoRaise = $uniMilitia;3;50\nAutoRaiseOn = 1", autoRaise, "3 50 1"},
        {"SetAutoRaise = $uniMilitia;2;5\nAutoRaiseOn = yes", autoRaise, "5 55 0"},
        {"ChangeSellTransaction = $areaCrownLands;$merCoal;50;7\nChangeBuyTransaction = $areaCrownLands;$merCoal;9;-1",
         NOW(Cdv.GetSellOffersTotal(coal), Cdv.FindSellOffer(area, coal)->Price, Cdv.GetBuyRequestsTotal(coal)),
         "50 7 9"},
        {"ChangeSellTransaction = $areaCrownLands;$merCoal;none;-1", NOW(Cdv.GetSellOffersTotal(coal)), "0"},
        {"ChangeIntrProd = $merCoal;5\nChangeResDiscovery = $merCoal;7;STU;XYZ",
         NOW(Cdv.GetIntrinsicProdCoeff(coal), Cdv.GetResDiscoveryPerc(coal), Nation("STU").GetResDiscoveryPerc(coal)),
         "5 0 7"},
    });
    Cdv.AILevel = PlayedBy::VeryHardAI;
    Engine().ExposedVars[5] = 10;
    rulSimpleLoyalty = true;
    Play({{"Replacement = CDV; 23; esvIntVar5", replacements, "28"}, {"Alliance = 1", NOW(Cdv.Side), "1"}});
}

TEST_F(SetupActions, Victory) {
    const auto& victory = Cdv.Victory;
    Cdv.SetVP(100);
    Play({
        {"SetWinLevel = 9\nRulSuddenDeath = 1\nRulPettyWar = 1",
         NOW(victory.ObjectivesToWin, victory.VictoryEveryTurn, victory.PettyWar), "9 1 1"},
        {"ChgVPCount = -500", NOW(Cdv.GetVP()), "-400"},
        {"Objectives = 12;3;14;2\nChgObjective = 14;0\nChgObjective = 5", NOW(victory.Objectives.Serialize()),
         "12|3|6|5|"},
        {"WinParams = a;1;b;c;2\nLooseParamsVP = d|1|e|f|3\nScenVictoryCond = Hold on",
         NOW(Cdv.Slots[Slot::WinParams], Cdv.Slots[Slot::LoseParamsVP], Cdv.Slots[Slot::VictoryConditions]),
         "a|1|b|c|2| d|1|e|f|3| Hold on"},
        {"SetFacPassive = 1\nSetFacUnselect = 1", NOW(Cdv.Seat.Eliminated, Cdv.Seat.Inactive, Cdv.AILevel), "1 1 0"},
        {"SetFacPassive = 0", NOW(Cdv.Seat.Eliminated, Cdv.AILevel == AIDiffLevel), "0 True"},
    });
}

TEST_F(SetupActions, TheScenarioFrame) {
    const auto turns = NOW(GameSim->CurrentTurn, GameSim->LastTurn);
    const auto& texts = GameSim->Scenario;
    Play({
        {"TurnsPerYear = 36\nScenStart = 01.01.1002\nScenEnd = 1003/01/01", turns, "37 73"},
        {"ForceDateTo = 1001/01/01", turns, "1 73"},
        {"ScenTurns = 10;40\nChgScenEnd = -50\nChgScenEnd = 5", turns, "10 10"},
        {"MapOffsets = 120;-80\nMapBounds = 1;2;3;4", NOW(Cdv.Seat.ViewX, Cdv.Seat.ViewY, GameSim->MapBounds.Right),
         "-120 -80 3"},
        {"Side1 = CDV;ORM\nSide2 = STU\nScenImageBox = a;b;c;2", NOW(texts.Side1, texts.Side2, texts.ImageBox),
         "CDV|ORM| STU| a|b|c|2"},
        {"ScenDispName = A\nScenText = B\nScenBackGround1 = C\nScenBackGround2 = D\nScenFavored = E",
         NOW(texts.DisplayName, texts.Description, texts.Background1, texts.Background2, texts.Favored), "A B C D E"},
        {"IsTutorial = 1\nLoyaltyRule = yes", NOW(GameSim->IsTutorial, GameSim->LoyaltyRule), "True False"},
        {"ScenName = Other", NOW(GameSim->GameFilePath), GameSim->GameFilePath},
    });
    GameSim->GameFileKind = GameFile::Scenario;
    Play({{"ScenName = Other", NOW(GameSim->GameFilePath), ScensFolder + "\\Other"}});
}

TEST_F(SetupActions, Messages) {
    const TGameEvents &log = *Cdv.Events, &foreign = *Nation("STU").Events;
    EXPECT_EQ(RunLines("SelectFaction = CDV\nStartEvent = Fire in \xA4|1|1|NULL|NULL|NULL|NULL\nActions\n"
                       "SelectRegion = $rgnMillbend\nGenMsg\nGenMsg\nEndEvent"),
              0);
    ASSERT_EQ(log.Count(), 1);
    EXPECT_EQ(std::pair(log[0]->Title, log[0]->RegionUID), std::pair(std::string("Fire in Millbend"), Here.UID));
    Play({
        {"GenTextMsg = Flood;1;Wet;NULL;NULL", NOW(log[1]->Title, log[1]->SoundIndex, foreign.Count()), "Flood -1 0"},
        {"PopUpText = Hint;5;0;Look;Eye.png;3", NOW(log[0]->Title, log[0]->Body, log[0]->Name1), "Hint Look Eye.png"},
        {"GenMCEvent = Choose;evtChoice", NOW(log[0]->Title, log[0]->Name1), "Choose evtChoice"},
        {"SetEvtOccurs = Fire in \xA4;MaxOccurs;5\nChgEvtOccurs = Fire in \xA4;cuoccurs;2\nChgEvtOccurs = None;x;1",
         NOW(GameSim->EventStates->Items()[0]->MaxOccurs, GameSim->EventStates->Items()[0]->Occurences), "5 3"},
    });
    EXPECT_EQ(RunActions("GenTextMsg = Comet;1;NULL;NULL;NULL", "CMN"), 0);
    EXPECT_EQ(foreign.Count(), 1);
}

TEST_F(SetupActions, ARefusedLineChangesNothing) {
    const struct {
        const char *Script, *Line;
    } cases[] = {
        {"VP = many", "=> SetVP command VP is not an integer"},
        {"SetControl = 99999;50", "=> SetControl command, no region selected"},
        {"ColStatus = $rgnUpperGulf;2", "=> SetColStatus command, not a land region."},
        {"BlockState = 1;999", "<AreaAlias>] 999"},
        {"SetWorkersPercRaw = 10", "=> SetPopWorkersPerc command, Population total is not set (still at 0)."},
        {"ConvertSocClass = 1;6;50", "one of the alias was not converted correctly. 1 6"},
        {"ChgPopulation = 5;1;1;-2", "AreaUID"},
        {"ChgPopReligions = 1;2;3", "=> ChgPopReligions, Specify a list of paired values: ReligionAlias|Value"},
        {"AddNationalRegions = 3;99999", "[RgnUID1;RgnUID2;..] 99999"},
        {"SetObjectives = 99999;1", "objective value 99999"},
        {"ChgObjective", "=> ChgObjective, Specify a region UID"},
        {"AddGarrison = -1;-1;1;0", "=> Add Garrison , Erroneous Chance value 0"},
        {"SetFactionAttribute = 15;1", "Unknown Attribute Kind."},
        {"SetTechDiscovery = 1;101", "101 Out of allowed range [0..100]"},
        {"ChgResSites = 999|1", "Res_SiteAlias|Value>] .. 999"},
        {"TurnsPerYear = 20", "the accepted value is 4, 12, 24, 36, 48"},
        {"CreateFaction = cdv", "is not a known Faction Tag"},
    };
    Run("");
    GameSim->EventStates->Clear();
    const std::string before = SavedGameText();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Script);
        EXPECT_EQ(Run(c.Script), 1);
        EXPECT_THAT(ReportText(), HasSubstr(c.Line));
        GameSim->EventStates->Clear();
        EXPECT_TRUE(SavedGameText() == before);
    }
}
