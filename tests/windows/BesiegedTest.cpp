// The orders of a garrison that the enemy besieges, through the hosted turn.
#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/states/UGameStates.h"
#include "factions/messages/UGameEvent.h"
#include "forces/units/UUnit.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UTrigo.h"
#include "foundation/texts/ULocalize.h"
#include "gui/UZekButton.h"
#include "presentation/map/URegionOverlay.h"
#include "presentation/parts/UUnitTexts.h"
#include "support/screen/AtWar.h"
#include "support/world/World.h"

namespace {

/// Inside the town.
Lines RaiseGarrison(std::string_view nation, std::string_view region, std::string_view unit) {
    Lines script = RaiseForce(nation, region, "Land", {unit});
    std::ranges::replace(script, std::string("InCS = 0"), std::string("InCS = 1"));
    return script;
}

/// Held in their place, they catch nobody who evades them.
Lines RaiseBesiegers(std::string_view nation, std::string_view region, std::initializer_list<std::string_view> units) {
    Lines script = RaiseForce(nation, region, "Land", units);
    std::ranges::replace(script, std::string("FixType = 0"), std::string("FixType = 3"));
    return script;
}

Lines operator+(Lines first, const Lines& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

Lines BesiegeIroncrest() {
    return RaiseGarrison("CDV", "Ironcrest", "LineBrigade") +
           RaiseForce("MRV", "Ironcrest", "Land", {"MrvLineBrigade"});
}

/// Our other troops there rest.
TGroup& FindGarrisonOfIroncrest() {
    const TListGroups& present = GameSim->PlayerFaction->Regions->At(Rgn("Ironcrest")).Groups;
    for (TGroup* group : present) group->SetPosture(group->IsSheltered() ? Posture::Defensive : Posture::Passive);
    return Need(FirstWhere(present, &TGroup::IsBesieged), "garrison");
}

} // namespace

TEST(Besieged, AGarrisonSalliesToItsReliefOrLaysDownItsArms) {
    AtWar p({1920, 1080}, "MRV", "",
            RaiseForce("MRV", "Gullspire", "Land", {"MrvLineBrigade"}) +
                RaiseForce("CDV", "Gullspire", "Land", {"LineBrigade", "LineBrigade"}) +
                RaiseGarrison("CDV", "Ironcrest", "LineBrigade") +
                RaiseBesiegers("MRV", "Ironcrest", {"MrvLineBrigade", "MrvLineBrigade"}));
    const auto group = [](int uid) { return GameSim->PlayerFaction->GetGroupByUID(uid); };
    const auto find = [](const char* region, bool inside) -> TGroup& {
        return Need(FirstWhere(GameSim->PlayerFaction->Regions->At(Rgn(region)).Groups,
                               [&](const TGroup* each) { return each->IsSheltered() == inside; }),
                    "force");
    };
    const auto give = [&](TGroup& force, int order) {
        SetSelGroup(&force);
        p.LookAt(p.Group(force.GetName()));
        p.GiveOrder(order);
        return force.UID;
    };
    const int watch = give(find("Gullspire", true), SpecialOrder::Sortie);
    TGroup& rangers = find("Ironcrest", false);
    give(rangers, SpecialOrder::EvadeCombat);
    p.Send(rangers.GetName(), "Saltspire");
    p.EndTurn();
    EXPECT_TRUE(FindNews(MessageType::JoiningFight));
    EXPECT_FALSE(group(watch) && group(watch)->IsSheltered());
    EXPECT_TRUE(FindNews(MessageType::EvadeLandOwn));

    const int garrison = give(find("Ironcrest", true), SpecialOrder::Surrender);
    p.Screenshot("besieged");
    EXPECT_EQ(group(garrison)->Posture, Posture::Passive);
    p.EndTurn();
    EXPECT_TRUE(FindNews(MessageType::Surrender));
    EXPECT_FALSE(group(garrison));
}

TEST(Besieged, AGarrisonAttacksOnlyOutsideOfItsWalls) {
    AtWar p({1366, 768}, "MRV", "", BesiegeIroncrest());
    TGroup& garrison = FindGarrisonOfIroncrest();
    SetSelGroup(&garrison);
    p.LookAt(p.Group(garrison.GetName()));
    p.Press("O");
    EXPECT_EQ(garrison.Posture, Posture::Defensive);
    for (const bool isGiven : {false, true}) {
        garrison.SetSpecOrder(SpecialOrder::Sortie, isGiven);
        EXPECT_THAT(TellOrder(DecideOrder(garrison, SpecialOrder::Sortie)), testing::HasSubstr("when another of our"))
            << "alone it never sallies";
    }
    garrison.SetSpecOrder(SpecialOrder::Sortie, false);
    p.Drag(p.Group(garrison.GetName()), p.Region("Ironcrest"));
    EXPECT_FALSE(garrison.IsSheltered());
    EXPECT_EQ(garrison.Posture, Posture::Offensive);
}

TEST(Besieged, ABesiegerWhoHoldsNothingReadsThatHeHasToAttackThoughHeDefends) {
    AtWar p({1366, 768}, "MRV", "", RaiseForce("CDV", "Dustmarket", "Land", {"LineBrigade"}));
    const TListGroups& present = GameSim->PlayerFaction->Regions->At(Rgn("Dustmarket")).Groups;
    TGroup& besieger = Need(FirstWhere(present, [](const TGroup*) { return true; }), "besieger");
    const auto reads = [&](int posture) {
        besieger.SetPosture(posture);
        SetSelGroup(&besieger);
        p.LookAt(p.Group(besieger.GetName()));
        p.Wait(5);
        return p.Texts("GUIInspector");
    };
    const std::string attacks = GetLocalString("strInspectorMustAttack");
    EXPECT_THAT(reads(Posture::Defensive), testing::Contains(attacks));
    EXPECT_THAT(reads(Posture::Passive), testing::Not(testing::Contains(attacks)));
}

TEST(Besieged, RecruitsWhoTrainLongerInASiegeTellWhy) {
    AtWar p({1366, 768}, "MRV", "", BesiegeIroncrest());
    TGroup& garrison = FindGarrisonOfIroncrest();
    TUnit& recruits = *garrison.GetUnit(0);
    recruits.SetElementsMarked(true);
    recruits.SetCohesionAll(1);
    const std::string reason = GetLocalString("strTrainingSlowed");
    p.Press("F2");
    p.WaitFor("GUIMilitaryProduction");
    p.Point("GUIMilitaryProduction.btnCard0");
    p.Wait(20);
    p.Screenshot("training-in-a-siege");
    EXPECT_THAT(Widgets.Get<TZekGraphicButton>("GUIMilitaryProduction.btnCard0")->Hint, testing::HasSubstr(reason));
    EXPECT_THAT(GetFixedText(garrison), testing::EndsWith(reason));
    recruits.Supplied = 0;
    EXPECT_THAT(GetUnitInfoText(recruits), testing::HasSubstr(GetLocalString("strTrainingHungry")));
}

TEST(Besieged, ATownHasItsSignBesideItAndInTheMapsKey) {
    AtWar p({1920, 1080}, "MRV", "", RaiseBesiegers("MRV", "Gullspire", {"MrvLineBrigade"}));
    GameStates.Show(stDiplomacy, true);
    p.LookAt(p.Region("Gullspire"));
    p.Wait(3);
    p.Screenshot("siege-in-key");
    const int region = Rgn("Gullspire");
    const TPoint town = GameSim->GetCoo(GameSim->PlayerFaction, region, Indicator::Cityscape),
                 sign = GameSim->GetCoo(GameSim->PlayerFaction, region, Indicator::Siege);
    EXPECT_LT(Distance(town.X, town.Y, sign.X, sign.Y), 150);
    EXPECT_THAT(ListSignsInView(),
                testing::Contains(testing::Field(&TSignInKey::Name, GetLocalString("strMapKeySiege"))));
}
