// The options of the classic ledger, clicked at their places, and what becomes of them in the nation's orders.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/clicks/UButtonCommands.h"
#include "commands/nation/ULedgerCommands.h"
#include "factions/politics/UGameActors.h"
#include "gui/UOpenStates.h"
#include "settings/UInterfaceSettings.h"
#include "support/world/World.h"

namespace {

class Ledger : public World {
protected:
    Ledger() : Player(Nation("CDV")) {
        GameSim->PlayerFaction = &Player;
        OpenStates.Set(stLedger, true);
        ledDrafts = 0;
        ledMilOptions = 1;
        ledVarOptions = 2;
        ledBookmarkNb = 3;
    }
    ~Ledger() override {
        Screen = {};
        OpenStates = {};
        LedgerChoices = {};
        ForgetSlots();
    }

    static void Click(PanelSlot slot, int index, int button = 0) {
        Screen.Mouse.Button = button;
        DispatchEvent(GetSlotUID(slot, index));
    }
    void Offer(int actorUID, std::string name = std::string(NullText)) {
        Player.SetActorPool(actorUID, {.MaxUse = 1, .SubType = std::move(name)});
    }
    int Taken(int actorUID, std::string_view name = {}) const { return Player.GetComplexActor(actorUID, name).Count; }

    TFaction& Player;
};

TEST_F(Ledger, OneOptionOfAGroupIsTaken) {
    for (const int actor : {5000, 5001, 5004}) Offer(actor);
    Click(PanelSlot::LedgerOption, 0);
    EXPECT_EQ(Taken(5000), 1);
    Click(PanelSlot::LedgerOption, 1);
    EXPECT_EQ(Taken(5000), 0);
    EXPECT_EQ(Taken(5001), 1);

    ChangeLedgerPage(0);
    EXPECT_EQ(LedgerChoices.Values, (std::array{1, 0, 0, 0}));
    EXPECT_EQ(LedgerChoices.Counts, (std::array{4, 2, 2, 0}));
    for (const int expected : {2, 3, 0}) {
        Click(PanelSlot::LedgerPicker, 0);
        EXPECT_EQ(LedgerChoices.Values[0], expected);
    }
    Click(PanelSlot::LedgerPicker, 0, 1);
    EXPECT_EQ(LedgerChoices.Values[0], 3);

    Click(PanelSlot::LedgerOption, 1);
    EXPECT_EQ(Taken(5001), 0) << "a second click withdraws it";
    StepLedgerPage(99);
    EXPECT_EQ(Screen.Pages.Ledger, 2);
}

TEST_F(Ledger, NamedOptionsBelongToTheirPage) {
    Offer(5025, "Parade");
    Offer(5026, "Ball");
    LedgerChoices.OptionTexts = {"Parade"};
    ChangeLedgerPage(1);
    Click(PanelSlot::LedgerOption, 25);
    EXPECT_EQ(Taken(5025, "Parade"), 1);
    LedgerChoices.OptionTexts = {"Ball"};
    ChangeLedgerPage(2);
    Click(PanelSlot::LedgerOption, 25);
    EXPECT_EQ(Taken(5026, "Ball"), 0) << "there is no such place on this page";
    Click(PanelSlot::LedgerOption, 26);
    EXPECT_EQ(Taken(5026, "Ball"), 1);
    Click(PanelSlot::LedgerOption, 26);
    EXPECT_EQ(Taken(5026, "Ball"), 0);
}

TEST_F(Ledger, OrdersForAnAreaHaveALimit) {
    Build("CDV", Rgn("Millbend"), "City");
    const int home = RegionDefs.Get(Rgn("Millbend"))->GrandArea;
    const std::string area = std::to_string(home);
    Player.Territory.TheaterAreas = {home};
    Offer(Actor::AreaInvestment);
    Offer(Actor::AreaLoyalty);
    Player.SetMoney(1000);
    Player.UpdateBalance();
    const int money = Player.GetBalanceValue(AssetMerchandise[Asset::Money]);
    for (int click = 0; click < 5; ++click) {
        Click(PanelSlot::LedgerInvestment, 0);
        Click(PanelSlot::LedgerLoyalty, 0);
    }
    EXPECT_EQ(Taken(Actor::AreaInvestment, area), 3);
    EXPECT_LT(Player.GetBalanceValue(AssetMerchandise[Asset::Money]), money) << "the bar shows what is left";
    EXPECT_EQ(Taken(Actor::AreaLoyalty, area), 2);
    Click(PanelSlot::LedgerInvestment, 0, 1);
    EXPECT_EQ(Taken(Actor::AreaInvestment, area), 2);
    Click(PanelSlot::LedgerInvestment, 1);
    OpenStates.Set(stLedger, false);
    Click(PanelSlot::LedgerLoyalty, 0, 1);
    EXPECT_EQ(Taken(Actor::AreaLoyalty, area), 2) << "the ledger is closed";
}

TEST_F(Ledger, UnitsAreRequestedAsFarAsThePoolGoes) {
    constexpr int definition = 1;
    Player.SetForcePool(definition, Player.GetUnitDefCounts(definition) + 2);
    const int room = Player.GetForcePoolAvailable(definition) - Player.GetUnitDefCounts(definition);
    ASSERT_GT(room, 0);
    Screen.Mouse.Button = 0;
    for (int click = 0; click < 5; ++click) DispatchEvent(definition);
    EXPECT_EQ(Player.GetActorCount(definition), room);
    DispatchEvent(NoUID);
}

TEST_F(Ledger, TheFlagOfAnObjectiveOrdersNoTroops) {
    constexpr int number = 1; // of the region, and of a definition
    Player.SetForcePool(number, Player.GetUnitDefCounts(number) + 2);
    ledObjectives = 0;
    Screen.Mouse.Button = 0;
    Screen.Mouse.EltType = EltType::SubModel; // in the panel beside it
    DispatchEvent(number);
    EXPECT_TRUE(OpenStates.IsInState(stLedger));
    ledObjectives = 1;
    DispatchEvent(number);
    EXPECT_EQ(Player.GetActorCount(number), 0);
    ledObjectives = 0;
    Screen.Mouse.EltType = EltType::None;
    DispatchEvent(number);
    EXPECT_EQ(Player.GetActorCount(number), 0);
    EXPECT_FALSE(OpenStates.IsInState(stLedger)) << "it leads to the region";
}

} // namespace
