// Storms and epidemics: when they strike, whom they spare, and what they cost.
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "rules/UMapAleaDef.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/weather/UMapAlea.h"
#include "world/weather/UWeather.h"

namespace {

constexpr std::string_view Spare =
    "MAPlaceholder1|MAPlaceholder2|MAPlaceholder3|MAPlaceholder4|MAPlaceholder5|MAPlaceholder6|\xA7";

/// Hazard 1 takes half of the supplies of whoever it strikes, and every die shows 50.
class Hazards : public World {
protected:
    Hazards() {
        Reset();
        SetLoadedDice([](int sides) { return (sides + 1) / 2; });
    }

    static TMapAleaDef& Def() { return MapAleaDefs.Edit(1); }
    static void Reset() {
        Def() = {};
        Def().UID = 1;
        Def().RegionProba = 100;
        Def().Effect_SupLossPerc = 50;
    }

    static TGroup& Brigade(std::string_view region = "Millbend") {
        TGroup& group = Raise("CDV", Rgn(region), {"LineBrigade"});
        Resupply(group);
        return group;
    }
    static void Resupply(TGroup& group) {
        for (TSubUnit* element : group.Elements()) element->SupplyGen = 200;
    }
    static TSubUnit& First(const TGroup& group) { return *group.RebuildElementList().front(); }
    static int Struck(const TGroup& group) {
        int count = 0;
        for (const TSubUnit* element : group.Elements()) count += element->SupplyGen != 200;
        return count;
    }

    /// Gives all models of the group these attributes.
    static void Tag(const TGroup& group, std::string_view attributes) {
        for (const TSubUnit* element : group.Elements())
            Models.Edit(element->ModelUID).Attributes = TAttributes(attributes);
    }

    TMapAlea Hazard{1, TMapAlea::Everywhere, true};
};

} // namespace

TEST_F(Hazards, KeepTheirSavedForm) {
    TMapAleas list;
    EXPECT_EQ(list.Serialize(), "NULL");
    const std::string line = Concat("12|3|1|5 7 |", Spare, "-1|2|0|NULL|", Spare);
    list.UnSerialize(line);
    EXPECT_EQ(list.Serialize(), line);
    EXPECT_EQ(list.Find(12, 3)->DisabledRegions, (TIntList{5, 7}));
    EXPECT_EQ(list.Find(-1, 2)->Name, "Swamp Fever");

    list.UnSerialize(Concat("12|3|1|", Spare, "x|2|0|NULL|", Spare));
    EXPECT_EQ(list.Count(), 1);
    EXPECT_TRUE(list.Remove(0, 2));
    EXPECT_FALSE(list.Remove(0, 2));
}

TEST_F(Hazards, SurviveSavingTheGameAlsoOverTheWholeMap) {
    GameSim->MapAleas->Add(std::make_unique<TMapAlea>(1, TMapAlea::Everywhere, true))->SetEnabledIn(6, false);
    GameSim->MapAleas->Add(std::make_unique<TMapAlea>(2, Id("areaWildCoast"), false));
    SaveAndLoad();
    const TMapAlea* storm = GameSim->MapAleas->Find(TMapAlea::Everywhere, 1);
    ASSERT_TRUE(storm);
    EXPECT_TRUE(storm->Active);
    EXPECT_FALSE(storm->IsEnabledIn(6));
    EXPECT_TRUE(GameSim->MapAleas->Exists(Id("areaWildCoast"), 2));
}

TEST_F(Hazards, LossesFollowResistanceAndDifficulty) {
    aiLocalInterestMoveCost = false;
    const struct {
        const char* Attributes;
        int AILevel, Percent;
        bool OnlyIfAttrib;
        int Left;
    } cases[] = {
        {"", PlayedBy::Human, 50, false, 100},
        {"*MapAlea1* 40", PlayedBy::Human, 50, false, 140},
        {"*MapAlea1*", PlayedBy::Human, 50, true, 101},
        {"*MapAlea1* 100", PlayedBy::Human, 50, false, 200},
        {"*MapAlea2* 40", PlayedBy::Human, 50, true, 200},
        {"*MapAlea1* -50", PlayedBy::Human, 100, false, 0},
        {"", PlayedBy::NormalAI, 50, false, 150},
        {"", PlayedBy::VeryHardAI, 50, false, 185},
    };
    TGroup& group = Brigade();
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat(c.Attributes, " at level ", c.AILevel));
        Resupply(group);
        Tag(group, c.Attributes);
        Nation("CDV").AILevel = c.AILevel;
        Def().Effect_SupLossPerc = c.Percent;
        Def().Effect_OnlyIfAttrib = c.OnlyIfAttrib;
        EXPECT_FALSE(Hazard.ApplyEffects());
        EXPECT_EQ(First(group).SupplyGen, c.Left);
    }
}

TEST_F(Hazards, WhenTheyStrike) {
    TGroup& group = Brigade();
    const int all = CountOf(group.RebuildElementList());
    GameSim->Weather->SetWeather(Rgn("Millbend"), 2);
    const struct {
        const char* Case;
        int TMapAleaDef::* Key;
        int Value, Chance;
        const char* Attributes;
        int Want;
    } cases[] = {
        {"the roll is the chance", &TMapAleaDef::MinWeather, 2, 50, "", all},
        {"the roll is above it", &TMapAleaDef::MinWeather, 2, 49, "", 0},
        {"weather too good", &TMapAleaDef::MinWeather, 3, 100, "", 0},
        {"weather too bad", &TMapAleaDef::MaxWeather, 1, 100, "", 0},
        {"too few elements", &TMapAleaDef::MinSUTrigger, all + 1, 100, "", 0},
        {"crowding", &TMapAleaDef::RgnProbaChgPerSU, 200, 50 - 2 * all, "", all},
        {"protection", &TMapAleaDef::MinSUTrigger, all, 49 + 3 * all, "*ProtectMapAlea1* 3", 0},
        {"one more than the limit", &TMapAleaDef::Effect_MaxOccurs, 0, 100, "", 1},
    };
    for (const auto& c : cases) {
        Reset();
        Resupply(group);
        Tag(group, c.Attributes);
        Def().*c.Key = c.Value;
        Def().RegionProba = c.Chance;
        Hazard.ApplyEffects();
        EXPECT_EQ(Struck(group), c.Want) << c.Case;
    }
}

TEST_F(Hazards, ThreatenOnlyInTheirSeasonAndWeather) {
    const int place = Rgn("Millbend");
    GameSim->Weather->SetWeather(place, WeatherKind::Mud);
    GameSim->CurrentTurn = 1;
    const std::string thisMonth = Concat(TurnInYear(1)), nextMonth = Concat(TurnInYear(2));
    const struct {
        const char* Case;
        int Chance;
        std::string Turns;
        int MinWeather;
        bool Exposed, Want;
    } cases[] = {{"always", 10, "", TMapAleaDef::AnyWeather, true, true},
                 {"in season", 10, thisMonth, WeatherKind::Mud, true, true},
                 {"out of season", 10, nextMonth, WeatherKind::Mud, true, false},
                 {"weather too good", 10, "", WeatherKind::Snow, true, false},
                 {"sheltered", 10, "", WeatherKind::Mud, false, false},
                 {"never", 0, "", WeatherKind::Mud, true, false}};
    for (const auto& c : cases) {
        Def().TurnProba = c.Chance;
        Def().TurnIndexes = c.Turns;
        Def().MinWeather = c.MinWeather;
        Hazard.SetEnabledIn(place, c.Exposed);
        Hazard.SetActive(!c.Want); // what it did last turn doesn't matter
        EXPECT_EQ(Hazard.Threatens(place), c.Want) << c.Case;
    }
}

TEST_F(Hazards, WhomTheySpare) {
    TGroup &moving = Brigade(), &resting = Brigade(), &sheltered = Brigade("Grainheart"),
           &abroad = Brigade("Amberfold");
    Hazard.ApplyEffects(Rgn("Millbend"), &moving);
    EXPECT_GT(Struck(moving), 0);
    EXPECT_EQ(Struck(resting), 0);

    Hazard.AreaUID = Id("areaWestland");
    Hazard.SetEnabledIn(Rgn("Grainheart"), false);
    Hazard.ApplyEffects();
    EXPECT_GT(Struck(resting), 0);
    EXPECT_EQ(Struck(sheltered) + Struck(abroad), 0);

    Resupply(resting);
    Nation("CDV").AILevel = PlayedBy::NormalAI;
    Nation("CDV").AI.Guide->SetInterest(Rgn("Millbend"), 1);
    ExpectLog("is spared any effect");
    Hazard.ApplyEffects();
    EXPECT_EQ(Struck(resting), 0);
}

TEST_F(Hazards, StrikeArrivingGroupsAlsoInTheFirstArea) {
    TGroup& group = Brigade();
    const int first = 0, unknown = 999;
    ASSERT_EQ(Id("areaWorld"), first);
    ExpectLog("Wrong Area UID 999");
    for (int area : {unknown, first}) GameSim->MapAleas->Add(std::make_unique<TMapAlea>(1, area, true));
    group.CheckForMapAlea();
    EXPECT_GT(Struck(group), 0);
}

TEST_F(Hazards, LockAndTellTheOwnerOnce) {
    TGroup& group = Brigade();
    Def().Effect_HitLossPerc = Def().Effect_CohLossPerc = 100;
    Def().Effect_LockDuration = 2;
    Def().Effect_UnitDesc = "strHazardStormGroup";
    const int messages = Nation("CDV").Events->Count();
    EXPECT_TRUE(Hazard.ApplyEffects());
    EXPECT_EQ(First(group).Hits, 1);
    EXPECT_EQ(First(group).Cohesion, 0);
    EXPECT_EQ(group.GetUnit(0)->Fixed, 2);
    EXPECT_EQ(Nation("CDV").Events->Count(), messages + 1);
}

TEST_F(Hazards, GroupsThatLoseEverythingDisappear) {
    Brigade();
    Brigade();
    Def().Effect_HitLossPerc = 100;
    Def().Effect_CanKill = true;
    Hazard.ApplyEffects();
    EXPECT_EQ(Nation("CDV").Groups.Count(), 0);
    EXPECT_EQ(Nation("CDV").Losses.Cause, LossCause::NotRecorded);
}

TEST_F(Hazards, UnknownPlacesAreRefused) {
    ExpectLog("TMapAlea.ApplyEffects Erroneous Region UID 0");
    Hazard.ApplyEffects(0);
    ExpectLog("TMapAlea.ApplyEffectsSingle Erroneous Region UID 999");
    Hazard.ApplyEffectsSingle(999, nullptr);
    ExpectLog("Erroneous Area UID 999");
    TMapAlea(1, 999, true).ApplyEffects();
}
