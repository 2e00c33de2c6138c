// The actions on loyalty, diplomacy, colonies, revolts, decisions, rulers and research.
#include "Steps.h"
#include "factions/colonies/UAdvRevolts.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/URuler.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

TEST_F(Steps, LoyaltyFollowsTheCoefficientOfItsTheater) {
    const auto loyalty = [&](const char* region) { return Us.Regions->At(Rgn(region)).GetLoyalty(); };
    Take({
        {"ChangeLoyaltyFac = -10", GIVES(loyalty("Millbend"), 90), "Loyalty now at 90"},
        {"AddLoyFacCoeff = $areaWestland;200"},
        {"AddLoyFacCoeff = $areaWestland;50"},
        Refused("AddLoyFacCoeff = $areaCrownLands;50", "must be a GrandArea"),
        {"ChangeLoyaltyFac = $areaCrownLands;-20",
         GIVES((TIntList{loyalty("Lockspan"), loyalty("Millbend")}), TIntList{90, 90})},
        Refused("ChangeLoyaltyFac = 9999;-20", "the first is an area"),
        Refused("ChangeLoyalty = 5", ""),
        {"AddSubFacRgn = ORM;5"},
        {"AddSubFacRgn = ORM;5", GIVES(Us.Territory.RegionNativeDefs.Count(), 2)},
        Refused("AddSubFacRgn = orm;5", "Unknown FactionTag"),
        {"RemSubFacRgn = ORM;5", GIVES(Us.Territory.RegionNativeDefs.Count(), 0)},
    });
    EXPECT_EQ(Engine().CurRegion->UID, Rgn("Oakmantle"));
}

TEST_F(Steps, TreatiesAreMadeAndUnmade) {
    const TFaction& third = Nation("STU");
    const auto war = [&] { return Us.GetWarObject(Them); };
    const auto messages = [&] { return TIntList{Us.Events->Count(), Them.Events->Count(), third.Events->Count()}; };
    GameSim->GameFileKind = GameFile::Scenario;
    Take({{"AddDiploItem = STU;$dplAlliance", GIVES(messages(), TIntList{0, 0, 0}), "Using current turn"}});
    GameSim->GameFileKind = GameFile::Host;
    Take({
        {"AddDiploItem = STU;$dplAlliance", {}, "error code 2"},
        {"ChgFacRelationships = ALL;-10;NOTALLY",
         GIVES((TIntList{Us.GetRelationship(third), Us.GetRelationship(Them)}), TIntList{0, -10})},
        {"RemDiploItem = STU;$dplAlliance", GIVES(Us.IsMilitaryAllyOf(third), false)},
        {"AddDiploItem = MRV;$dplWar;01/05/1900;250",
         GIVES((TIntList{war()->Warscore, war()->StartTurn}), TIntList{250, DateToTurn("1900/05/01")})},
        {"SettleWhitePeace = STU", GIVES(messages(), TIntList{2, 1, 2}), "a formal War must exist"},
        {"SettleWhitePeace = all", GIVES(war(), nullptr), "Peace settled with"},
        Refused("AddDiploItem = MRV;Truce", "Not a number"),
        Refused("AddDiploItem = MRV;9999", "not found"),
        Refused("RemDiploItem = ZZZ;1", "No target faction"),
        {"SetFacRelationships = MRV;500;ZZZ;1; STU;-20", GIVES(Us.GetRelationship(Them), 100),
         "unknown target faction"},
        {"ChgFacRelationships = STU;5;MRV", GIVES(Us.GetRelationship(third), -15)},
        Refused("ChgFacRelationships = ALL", "Syntax is"),
        {"SetSatellite = 2", GIVES(Us.Diplomacy.PotentialSatellite, 2)},
        {"ChgPrisoners = MRV;30"},
        {"ChgPrisoners = STU;10"},
        {"ChgPrisoners = XXX;10", GIVES(Us.GetPrisonersOf("MRV"), 38), "total is 50"},
        {"SetPrisonersRegion = $rgnMillbend", GIVES(Us.Military.PrisonersRegion, Millbend)},
        Refused("SetPrisonersRegion = $rgnLongRiver", "or water region"),
    });
    Select("CDV", "Redferry");
    Take({{"ChgFacRelationships = RGNOWNER;-40", GIVES(Us.GetRelationship(Them), 60)}});
}

TEST_F(Steps, LandChangesHands) {
    const TStructure& fort = Build("CDV", Millbend, "Fort");
    const auto fortHolder = [&] { return GameSim->Regions->GetFortStructure(Millbend)->Faction; };
    Take({
        {"ChgRgnOwner = ALL", GIVES(fort.GetRegion()->Control, 100)},
        Refused("AbsorbFaction = CDV;100;100;100;100;100;100;100", "no Subjected faction"),
    });
    Select("MRV", "Millbend");
    Take({
        {"ChgRgnOwner = ZZZ;CDV", GIVES(Them.Regions->At(Millbend).Control, 0), "No faction found"},
        {"ChgRgnOwner = NotFort;CDV",
         GIVES(std::pair(Them.Regions->At(Millbend).Control, fortHolder()), std::pair(100, &Us))},
        {"ChangeRgnOwner = CDV;NotFort", GIVES(fortHolder(), &Them)},
        {"AbsorbFaction = CDV;50;0;100;100;100;100;100", GIVES(Them.GetSteel(), 1500)},
    });
    EXPECT_EQ(Them.Regions->At(Rgn("Grainheart")).Control, 100);
}

TEST_F(Steps, ColoniesAndRevolts) {
    const int coast = Id("areaGreenCoast"), band = Id("uniRebelBand");
    const TDoubleList& spheres = Us.Diplomacy.SpheresOfInfluence;
    const TAdvRevolts& revolts = *Us.Diplomacy.Revolts;
    colSOIValDefault = -5;
    Take({
        {"SetSOIVals = $areaGreenCoast;3;$areaCrownLands;7", GIVES(spheres, TDoubleList{{coast, 3}}),
         "not colonial area", 1},
        {"ChgSOIVals = CDV;$areaGreenCoast;2", GIVES(spheres, TDoubleList{{coast, 5}})},
        {"ChgSOIVals = $areaGreenCoast;-10", GIVES(spheres.Count(), 0)},
        Refused("SetSOIVals = ZZZ", "No faction found with tag"),
        {"SetColStatusArea = $areaGreenCoast;2", GIVES(GameSim->Colonies->FindArea(coast)->GetOwner(), &Us)},
        Refused("SetColStatusArea = 1-2;2", "Area alias is not correct", 2),
        {"SetRevoltersInfos = $uniRebelBand|10|20|30", GIVES(Us.GetRevoltersInfos().DismissChance, 20)},
        {"SetUprisingInfos = 1;2;3;CMN;50",
         GIVES(Us.Slots[Slot::UprisingSettings],
               Concat("1|2|3|3|3|3|3|3|", Id("facCMN"), "|50|PH1|PH2|PH3|PH4|PH5|PH6"))},
        {"TriggerTribalRevolt = 5", {}, "don't have a revolt defined"},
        {"SetAdvRevolt = MRV;1;2;3;4;5;6;7", GIVES(Them.Diplomacy.Revolts->CountryUp, 7)},
        {"SetAdvRevolt = 100;10;50;4;5;NULL;NULL",
         GIVES((TIntList{revolts.RevoltStrength, revolts.CityUp}), TIntList{100, -1})},
        {"SetAdvRevoltFP = $uniRebelBand;3;$uniRebelBand;2", GIVES(revolts.ForcePool, TDoubleList{{band, 5}})},
        {"SetAdvRevoltLoc = CDV;$rgnMillbend;9;0;1", GIVES(revolts.Locations, TDoubleList{{Millbend, 9}}), "not valid",
         1},
        Refused("TriggerTribalRevolt = 7", "Alias unknown"),
        {"TriggerTribalRevolt = 5", GIVES(Us.GetAllUnits().empty(), false)},
    });
}

TEST_F(Steps, RegionalDecisions) {
    const int roads = Id("rgdRoads");
    const auto taken = [&] { return Us.IsDecisionTaken(Millbend, roads); };
    Us.UpdateBalance();
    Take({
        {"ChgRgnDecisionFP = $rgdRoads;3;9999;1", GIVES(Us.GetDecisionsLeft(roads), 3), "9999", 1},
        {"AddRgnDecisionAct = $rgdRoads;2999/01/01", GIVES(taken(), false), "in the future"},
        Refused("AddRgnDecisionAct = 0;soon", "Invalid turn", 2),
        {"AddRgnDecisionExcl = $areaWestland"},
        {"AddRgnDecisionAct = $rgdRoads;CURRENT", GIVES(taken(), false), "conditions are not met"},
        {"RemRgnDecisionExcl = $areaWestland"},
        Refused("RemRgnDecisionExcl = 0", "Invalid Area"),
        {"AddRgnDecisionAct = $rgdRoads;current", GIVES(taken(), true), "is now active"},
        {"RemRgnDecisionAct = *Nothing*", GIVES(taken(), true), "[WARNING]"},
        {"RemRgnDecisionAct = $rgdRoads", GIVES(taken(), false)},
    });
}

TEST_F(Steps, RulersAndResearch) {
    const auto head = [&] { return Us.Rulers->GetByPosition(0)->UID; };
    const auto rifles = [&] { return Us.Research->FindByDef(Id("resLongRangeRifles"))->Progress; };
    Take({
        {"AddRulerToFac = $rulAldrec;0", GIVES(head(), Id("rulAldrec"))},
        {"AddRulerToFac = $rulMaelis;0; NoReplace", GIVES(head(), Id("rulAldrec"))},
        {"AddRulerToFac = $rulMaelis;0", GIVES((TIntList{head(), Us.Rulers->Count()}), TIntList{Id("rulMaelis"), 1})},
        Refused("AddRulerToFac = 9999;0", "not found in Ruler DB"),
        {"SetRulerItemActiveState = $rulAldrec;0",
         GIVES(Us.Politics.RulerActiveStates, TDoubleList{{Id("rulAldrec"), 0}})},
        Refused("SetRulerItemActiveState = $rulAldrec;2", "should be 0 or 1"),
        {"SetNextElection = 1;6", GIVES(Us.Politics.ElectionCountdown[1], 6)},
        {"SetNextElection = 2;3", {}, "Invalid Position"},
        {"SetFAOverride = $faoOpenPorts", GIVES(Us.Politics.FAOverrides, TIntList{Id("faoOpenPorts")})},
        {"RemFAOverride = $faoOpenPorts", GIVES(Us.Politics.FAOverrides.Count(), 0)},
        {"MakeTechKnown = $resLongRangeRifles;Change;RunScript", GIVES(rifles(), 20)},
        {"MakeTechKnown = $resLongRangeRifles; change ;30", GIVES(rifles(), 50)},
        {"MakeTechKnown = $resLongRangeRifles;Replace;30", GIVES(rifles(), 30)},
        Refused("MakeTechKnown = $resLongRangeRifles;Change;30;5", "Invalid optional parameter (4)"),
        {"MakeTechKnown = $resLongRangeRifles;Ignore;100", GIVES(rifles(), 100)},
    });
}
