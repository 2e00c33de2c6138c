// A faction's names, assets, taxes, modifiers and history.
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/politics/URuler.h"
#include "foundation/files/UFileParser.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionMods.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"

namespace {

struct Nations : World {
    TFaction& Realm = Nation("CDV");

    /// Defines a group of modifiers and gives it to the realm.
    int Grant(TDoubleList modifiers, TIntList scope = {}) {
        auto group = std::make_unique<TFactionMod>();
        group->UID = FactionMods.Count();
        group->Modifiers = std::move(modifiers);
        group->Scope = std::move(scope);
        const int uid = FactionMods.Add(std::move(group))->UID;
        Realm.AddFacModGroup(uid, Recalc::Yes);
        return uid;
    }
};

TEST_F(Nations, ScriptsCanRenameAndRecolourANation) {
    TFileParser::AddAlias("NewRealm", "The Republic");
    TFileParser::AddAlias("NewColour", "1|2|3|255");
    Realm.SetDisplayOverride(Slot::DisplayNames, "NewRealm");
    EXPECT_EQ(Realm.GetName(), "Kingdom of Caldrevin") << "too short for a list of keys";

    Realm.SetDisplayOverride(Slot::DisplayNames, "NewRealm|a|b|c|d|e|");
    Realm.SetDisplayOverride(Slot::DisplayColors, "a|NewColour|b|");
    EXPECT_EQ(Realm.GetName(), "The Republic");
    EXPECT_EQ(Realm.GetNameField4(), "c");
    EXPECT_EQ(Realm.GetColor2(), 0xFF030201u);

    Realm.SetDisplayOverride(Slot::DisplayNames, "Again|a|b|c|d|e|");
    EXPECT_EQ(Realm.GetName(), "Again");

    inoFactionAutocalcImgName = true;
    Realm.Slots[Slot::DisplayTag] = "RE";
    EXPECT_EQ(Realm.GetMiniFlagImage(), "MiniFlag_CDV");
    Realm.Slots[Slot::DisplayTag] = "REP";
    EXPECT_EQ(Realm.GetMiniFlagImage(), "MiniFlag_REP");
}

TEST_F(Nations, AMajorsPowerCountsLess) {
    Realm.Power = Nation("ORM").Power = {.LandAir = 10, .Naval = 5};
    EXPECT_EQ(Realm.GetPowerValue(PowerSide::LandAndAir), 2);
    EXPECT_EQ(Realm.GetPowerValue(PowerSide::Naval), 2);
    EXPECT_EQ(Nation("ORM").GetPowerValue(PowerSide::LandAndAir), 10);
}

TEST_F(Nations, ForeignEntrySticksAtItsBounds) {
    rulForeignEntry = 0;
    Realm.SetFE(500);
    EXPECT_EQ(Realm.GetFE(), 75);
    Realm.SetFE(10);
    EXPECT_EQ(Realm.GetFE(), 75);
    Realm.SetFE(ResetAmount);
    EXPECT_EQ(Realm.GetFE(), 0);
    Realm.Economy.PendingFEChange = 300;
    EXPECT_EQ(Realm.GetFE(), 300);
    EXPECT_EQ(Realm.Economy.PendingFEChange, 0);
}

TEST_F(Nations, ATaxNeverSetIsAThirdOfItsCeiling) {
    Grant({{Modifier::MaxPopTax, 2},
           {Modifier::MaxCorpTax, 30},
           {Modifier::MaxTariffTax, 40},
           {Modifier::MaxIncomeTax, 30}});
    Realm.SetCorpTax(0);
    Realm.SetIncomeTax(0); // there is none in peace
    EXPECT_EQ(Realm.GetPopTax(), 0);
    EXPECT_EQ(Realm.GetCorpTax(), 0);
    EXPECT_EQ(Realm.GetIncomeTax(), 0);
    EXPECT_EQ(Realm.GetTariffTax(), 13);
    EXPECT_EQ(Realm.Economy.TaxLevels, TDoubleList({{1, 0}, {3, 13}}));
    Realm.SetTariffTax(0);
    EXPECT_EQ(Realm.GetTariffTax(), 0);
}

TEST_F(Nations, AnAmountForAllKeysIsSharedOut) {
    Realm.AddPrisonersOf("ORM", 1);
    Realm.AddPrisonersOf("MRV", 3);
    Realm.AddPrisonersOf("XXX", 10);
    EXPECT_EQ(Realm.GetPrisonersOf("ORM"), 3);
    EXPECT_EQ(Realm.GetPrisonersOf("MRV"), 11);
    EXPECT_EQ(Realm.GetPrisonersOf("XXX"), 14);
}

TEST_F(Nations, NobodyIsLeftWhenMorePrisonersAreFreedThanThereWere) {
    for (const char* freed : {"ORM", "XXX"}) {
        Realm.AddPrisonersOf("ORM", 10);
        Realm.AddPrisonersOf(freed, -30);
        Realm.AddPrisonersOf(freed, -30);
        EXPECT_EQ(Realm.GetKeysList(), "") << freed;
    }
    Realm.Military.KeyValues = {"ORM|0|"}; // from a game saved before
    Realm.AddPrisonersOf("ORM", 0);
    EXPECT_EQ(Realm.GetKeysList(), "");
}

TEST_F(Nations, CitiesOnTheRailwayAndHarboursCarryTheTransport) {
    SettleNations();
    GameSim->Regions->GetItem(Rgn("Crownharbour")).TransportLvl = Transport::Rail;
    GameSim->Regions->GetItem(Rgn("Millbend")).TransportLvl = Transport::Road;
    Grant({{Modifier::RailCapacity, 50}});
    Realm.ResetPrecalcData();
    EXPECT_EQ(Realm.GetRail(), 9);
    EXPECT_EQ(Realm.GetTrspt(), 6);
}

TEST_F(Nations, AnUnscopedGroupOverwritesTheScopedOnesBeforeIt) {
    const int scoped = Grant({{Modifier::MaxHits, 20}}, {11});
    Grant({{Modifier::MaxHits, 5}});
    EXPECT_EQ(Realm.FM_GetFacModValue(Modifier::MaxHits, 11), 5);

    Realm.RemFacModGroup(scoped, Recalc::No);
    Realm.AddFacModGroup(scoped, Recalc::Yes);
    EXPECT_EQ(Realm.FM_GetFacModValue(Modifier::MaxHits, 11), 25);
    EXPECT_EQ(Realm.FM_GetFacModValue(Modifier::MaxHits, 200), 5);
}

TEST_F(Nations, NumbersOutsideTheTableArePassedOver) {
    Grant({{250, 5}, {-3, 5}, {Modifier::Police, 7}}, {-1, 201, 4});
    EXPECT_EQ(Realm.FM_GetFacModValue(Modifier::Police, 4), 7);
    EXPECT_EQ(Realm.FM_GetFacModValue(Modifier::Police, 200), 0);
    EXPECT_EQ(Realm.FM_GetFacModValue(250, 4), 0);
}

TEST_F(Nations, AnOverrideHoldsOnlyOverAWeakerRuler) {
    const int constitution = Id("faoConstitution");
    const auto government = [&] { return Realm.Attributes.GetValue(FacAttrib::Government); };
    const auto has = [&](const char* group) { return Realm.GetFacModGroups().Contains(Id(group)); };
    Realm.SetFAOverride(constitution);
    EXPECT_EQ(government(), -1) << "without a ruler only the list changes";

    Realm.AssignRuler(Id("rulAldrec"), RulerPosition::HeadOfState);
    EXPECT_EQ(government(), Id("faGovernmentConstitutionalMonarchy"));
    EXPECT_FALSE(has("fmdAutocracy"));

    Realm.RemFAOverride(constitution);
    EXPECT_EQ(government(), Id("faGovernmentAbsoluteMonarchy"));
    EXPECT_TRUE(has("fmdAutocracy"));

    FacAttribsOverrides.Edit(constitution).Priority = Realm.Rulers->Get(0)->Administration;
    Realm.SetFAOverride(constitution);
    EXPECT_EQ(government(), Id("faGovernmentAbsoluteMonarchy"));
}

TEST_F(Nations, AStrongerHeirShakesOffAnOverrideWithAllItsModifiers) {
    const auto hasFreeTrade = [&] { return Realm.GetFacModGroups().Contains(Id("fmdFreeTrade")); };
    Realm.AssignRuler(Id("rulAldrec"), RulerPosition::HeadOfState);
    FacAttribsOverrides.Edit(Id("faoOpenPorts")).Priority = 4;
    Realm.SetFAOverride(Id("faoOpenPorts"));
    EXPECT_TRUE(hasFreeTrade());

    Realm.AssignRuler(Id("rulMaelis"), RulerPosition::HeadOfState); // with an Administration of 4
    EXPECT_FALSE(hasFreeTrade());
}

TEST_F(Nations, OneTurnModifiersAddUpOnlyForTheSameTarget) {
    const char* march = "*forcedmarchmod*";
    Realm.SetOneTurnMod(march, "CDV ORM", 7, 20);
    Realm.SetOneTurnMod(march, "CDV ORM", 7, 10);
    EXPECT_EQ(Realm.Slots[Slot::OneTurnMods], "*forcedmarchmod*&CDV ORM&7&30|");
    EXPECT_EQ(Realm.GetOneTurnMod("ORM", 7), 30);
    EXPECT_EQ(Realm.GetOneTurnMod("ORM", 8), 0);

    Realm.SetOneTurnMod(march, "STU", NoUID, 5);
    EXPECT_EQ(Realm.GetOneTurnMod("ORM", 7), 0);
    EXPECT_EQ(Realm.GetOneTurnMod("STU", 8), 5);
    Realm.SetOneTurnMod(march, "STU", NoUID, ResetAmount);
    EXPECT_EQ(Realm.Slots[Slot::OneTurnMods], "");
}

TEST_F(Nations, HistoryKeepsItsText) {
    TFactionHistory history(Realm);
    history.AddKillsByFamily(3, 25);
    history.AddKillsByAttribute("Infantry Guard", 20);
    history.AddKillsByAttribute("infantry", 5);
    history.SetOverTurnsData(Stat::TransportFees, 0, 99);
    EXPECT_EQ(history.Serialize(), "3|25|&NULL&25|Infantry|&NULL&");

    history.SetOverTurnsData(0, 2, 10);
    history.SetOverTurnsData(0, 2, 2);
    history.SetOverTurnsData(1, 2, 9);
    history.SetOverTurnsData(1, 2, 5, Overwrite::Yes);
    const std::string text = "3|25|&NULL&25|Infantry|&NULL&#FacHis#0|12|1|5|&#FacHis#NULL&0|12|1|5|&#FacHis#";
    EXPECT_EQ(history.Serialize(), text);

    TFactionHistory read(Realm);
    read.UnSerialize(text);
    EXPECT_EQ(read.Serialize(), text);
    EXPECT_EQ(read.GetOverTurnsData(0, 2), 12);
    EXPECT_EQ(read.GetKillsByAttribute("INFANTRY"), 25);
}

TEST_F(Nations, LesserNationsForgetSooner) {
    const std::pair<const char*, int> firstTurnKept[] = {{"CDV", 1}, {"ORM", 27}, {"IXR", 50}};
    for (const auto& [tag, first] : firstTurnKept) {
        TFactionHistory history(Nation(tag));
        for (int turn = 1; turn <= 50; ++turn) history.SetOverTurnsData(Stat::MoneyUpkeep, turn, -turn);
        EXPECT_EQ(history.GetOverTurnsData(Stat::MoneyUpkeep, first), -first) << tag;
        EXPECT_EQ(history.GetOverTurnsData(Stat::MoneyUpkeep, first - 1), 0) << tag;
    }
}

} // namespace
