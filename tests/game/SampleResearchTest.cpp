// The campaign's twelve researches in hosted turns: their pace, their price, their chance and what they bring.
#include "SampleNations.h"

#include "factions/politics/UResearch.h"
#include "forces/definitions/UModel.h"

#include <functional>

namespace {

class SampleResearch : public SampleNations {
protected:
    static TFaction& Cdv() { return Nation("CDV"); }
    static TResearchItem* Item(std::string_view research) {
        return Cdv().Research->FindByDef(Id(Concat("res", research)));
    }
    static int Progress(std::string_view research) { return Item(research) ? Item(research)->Progress : -1; }
    const TSubUnit& Element(std::string_view force, int family) const {
        return Need(Force("CDV", force).FindElementOfFamily(family), "element");
    }

    /// All that Caldrevin studies lacks one point, and the turn is played.
    void FinishStudies() {
        for (TResearchItem* item : *Cdv().Research)
            if (!item->IsMastered()) item->SetProgress(TResearchItem::Mastery - 1);
        GameSim->CurrentTurn += 1;
        Arrange();
        Play();
    }
};

} // namespace

TEST_F(SampleResearch, StudiesAdvanceEveryTurnAndFasterForMoney) {
    // All begin at 20 and gain 3, and 1 for an education of 38. Harbours and the middle class add 1 each.
    Play();
    const std::map<std::string, int> first{{"LongRangeRifles", 24}, {"CompoundEngines", 25}, {"BlownSteel", 24},
                                           {"JointStock", 25},      {"NormalSchools", 24},   {"MagazineRifles", -1},
                                           {"ArmourPlate", -1},     {"Vaccination", -1}};
    for (const auto& [research, progress] : first) EXPECT_EQ(Progress(research), progress) << research;
    EXPECT_TRUE(Nation("IXR").Research->IsEmpty());

    const std::string start = SavedGameText();
    Play();
    EXPECT_EQ(Progress("LongRangeRifles"), 28);
    const int money = Cdv().GetMoney(), capital = Cdv().GetCapital();

    Rewind(start);
    for (TResearchItem* item : *Cdv().Research) item->BoostRequested = true;
    Play();
    EXPECT_EQ(Progress("LongRangeRifles"), 28 + 3);
    EXPECT_EQ(Cdv().GetMoney(), money - 40 - 20 - 40);
    EXPECT_EQ(Cdv().GetCapital(), capital - 30 - 60 - 40);
}

TEST_F(SampleResearch, NobodyPaysToHastenAStudyThatEndsByItself) {
    Play();
    const std::string start = SavedGameText();
    const auto finish = [&](bool hastened) {
        Rewind(start);
        Item("LongRangeRifles")->SetProgress(TResearchItem::Mastery - 1);
        Arrange();
        Item("LongRangeRifles")->BoostRequested = hastened;
        Play();
        EXPECT_TRUE(Item("LongRangeRifles")->IsMastered());
        return Cdv().GetMoney();
    };
    EXPECT_EQ(finish(true), finish(false));
}

TEST_F(SampleResearch, TheTelegraphComesByChanceOrInTheEndToAll) {
    // Its chance is 6, and the 4 points that any study would gain.
    ArrangeOn("1002/01/01");
    Play(15);
    EXPECT_EQ(Progress("Telegraph"), -1);
    const int diplomats = Cdv().GetMaxDiplomats();
    Play(10);
    EXPECT_THAT(Told("CDV", "strTechInventionMastered"), ElementsAre(HasSubstr("Telegraph")));
    EXPECT_EQ(Cdv().GetMaxDiplomats(), diplomats + 1);
    EXPECT_FALSE(Nation("MRV").Research->IsKnown(Id("resTelegraph")));

    ArrangeOn("1003/12/01");
    Play();
    EXPECT_TRUE(Nation("MRV").Research->IsMastered(Id("resTelegraph")));
}

TEST_F(SampleResearch, EachTechnologyChangesWhatItPromises) {
    const struct {
        const char* Research;
        int Round; ///< 1 when it needs no other
        std::function<int()> Value;
        int Before, After;
    } effects[] = {
        {"LongRangeRifles", 1, [&] { return Element("Royal Army", Family::EliteInfantry).DefFire(2); }, 18, 20},
        {"MagazineRifles", 2, [&] { return Element("Royal Army", Family::EliteInfantry).ROF(2); }, 2, 3},
        {"FieldWorks", 3, [] { return Cdv().GetMaxEntrenchLevel(); }, 4, 6},
        {"SteelGuns", 3, [&] { return Element("Second Army", Family::LightArtillery).Range(RangeBand::Long); }, 5, 6},
        {"CompoundEngines", 1, [] { return Cdv().GetTrspt(); }, 9, 11},
        {"ArmourPlate", 1, [&] { return Element("Home Fleet", Family::HeavyWarship).Protection(); }, 4, 5},
        {"BlownSteel", 1,
         [] { return View("CDV", "Millbend").FindStructureOfDef(Id("stcSteelworks"))->GetOutput(Mer("Steel")); }, 9,
         11}, // 130 % and 155 % of 7, under the queen
        {"SteelRails", 2, [] { return Cdv().GetRail(); }, 16, 20},
        {"JointStock", 1, [] { return Cdv().GetMaxCorpTax(); }, 30, 40},
        {"Vaccination", 1, [] { return Cdv().FM_GetFacModValue(Modifier::ConscriptDecay); }, 0, -20},
        {"NormalSchools", 1, [] { return Cdv().FM_GetFacModValue(Modifier::EducationByClass + SocialClass::Peasants); },
         40, 140},
    };
    ArrangeOn("1003/02/01");
    Play();
    EXPECT_FALSE(Nation("ORM").Research->IsKnown(Id("resArmourPlate"))) << "only for the great powers";
    for (int round = 0; round <= 3; ++round) {
        const int morale = Cdv().GetMorale();
        if (round > 0) FinishStudies();
        for (const auto& effect : effects) {
            SCOPED_TRACE(Concat(effect.Research, " in round ", round));
            EXPECT_EQ(Progress(effect.Research) == TResearchItem::Mastery, round >= effect.Round);
            EXPECT_EQ(effect.Value(), round >= effect.Round ? effect.After : effect.Before);
        }
        if (round == 1) EXPECT_GE(Cdv().GetMorale(), morale + 3) << "the event of Vaccination";
    }
}

TEST_F(SampleResearch, TheLineGetsTheRiflesThatHaveBeenStudied) {
    Play();
    const int allowed = Cdv().GetForcePoolAvailable(Id("uniLineBrigade"));
    FinishStudies();
    EXPECT_EQ(Cdv().GetForcePoolAvailable(Id("uniLineBrigade")), 0);
    EXPECT_EQ(Cdv().GetForcePoolAvailable(Id("uniRifleBrigade")), allowed);
    EXPECT_EQ(Cdv().GetForcePoolAvailable(Id("uniRifleColonials")), 2);
    EXPECT_EQ(Cdv().GetUnitDefCounts(Id("uniLineBrigade"), Rebuild::Always), 0);
    const TModel& reservists = *Models.Get(Id("mdlReservists"));
    EXPECT_EQ(&Cdv().GetUpgradedModel(reservists), &reservists) << "they are called up with their old carbines";

    Arrange();
    Play();
    EXPECT_EQ(Element("Second Army", Family::LineInfantry).ModelUID, Id("mdlRifleInfantry"));
    EXPECT_THAT(Told("CDV", MessageType::UnitUpgraded),
                ElementsAre(HasSubstr("our Line Infantry into Rifle Infantry"), HasSubstr("Rifle Marines")));
}

TEST_F(SampleResearch, TheYearlyLevyIsTrainedWithTheNewestArms) {
    const int allowed = Cdv().Military.ForcePool.GetValue(Id("uniLineBrigade"));
    Play();
    FinishStudies();
    ArrangeOn("1002/12/01");
    Play();
    EXPECT_FALSE(Cdv().Military.ForcePool.HasKey(Id("uniLineBrigade")));
    EXPECT_EQ(Cdv().Military.ForcePool.GetValue(Id("uniRifleBrigade")), allowed + 3);
    EXPECT_THAT(Told("CDV", MessageType::Script), Contains(HasSubstr("by 3 line brigades")));
}
