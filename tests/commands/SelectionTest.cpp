// What the player's clicks select.
#include "commands/USelection.h"
#include "host/UHost.h"
#include "windows/Screens.h"

using testing::ElementsAre;

namespace {

class Selection : public Screens {
protected:
    TGameElt& Element(int uid, std::string_view type, int parent, int supar = NoUID) {
        return AddGameElt(Things, {.UID = uid, .EltType = type, .Parent = parent, .Supar = supar});
    }
    TGameElt& Counter(const TGroup& group) { return Element(group.UID, EltType::Group, group.FactionUID); }
    TGameElt& Plate(const TUnit& unit) {
        return Element(unit.UID, EltType::Unit, unit.GetParentGroup()->UID, unit.GetParentGroup()->FactionUID);
    }

    TGroup& Army = Raise("CDV", Rgn("Millbend"), {"LineBrigade", "FieldBattery", "SupplyTrain"});
    TGroup& Guard = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    TListThings Things;
};

} // namespace

TEST_F(Selection, AClickedCounterIsSelectedWithItsFirstUnit) {
    EXPECT_EQ(SelectGameElt(Counter(Army)), Army.UID);
    EXPECT_EQ(GetSelGroup(), &Army);
    EXPECT_THAT(Screen.Selection.Units, ElementsAre(Army.GetUnit(0)));
    EXPECT_TRUE(IsOpen(stGUIStackPanel));
    EXPECT_FALSE(IsOpen(stGUIMsgBar));

    // With Ctrl the next group has its turn, wherever the click was.
    RenderInfos.Ctrl = true;
    EXPECT_EQ(SelectGameElt(Counter(Army)), Guard.UID);
    EXPECT_EQ(GetSelGroup(), &Guard);

    UnSelectGameElt();
    EXPECT_EQ(GetSelGroup(), nullptr);
    EXPECT_TRUE(Screen.Selection.Units.empty());
    EXPECT_TRUE(IsOpen(stGUIMsgBar));
}

TEST_F(Selection, CtrlAddsUnitsAndTakesThemOutButTheLastStays) {
    TUnit &first = *Army.GetUnit(0), &second = *Army.GetUnit(1);
    SelectGameElt(Plate(first));
    RenderInfos.Ctrl = true;
    SelectGameElt(Plate(second));
    EXPECT_THAT(Screen.Selection.Units, ElementsAre(&first, &second));

    RenderInfos.Ctrl = false;
    SelectGameElt(Plate(second));
    EXPECT_EQ(Screen.Selection.Units.size(), 2u) << "a plain click on one of several keeps them all";

    RenderInfos.Ctrl = true;
    SelectGameElt(Plate(first));
    EXPECT_EQ(Screen.Selection.DetailUnit, &second) << "the inspector tells of one that is selected";
    SelectGameElt(Plate(second));
    EXPECT_THAT(Screen.Selection.Units, ElementsAre(&second));
}

TEST_F(Selection, AStructureStandsForWhoSheltersInIt) {
    TStructure& fort = Build("CDV", Rgn("Millbend"), "Fort");
    const TGameElt& click = Element(fort.UID, EltType::Structure, Rgn("Millbend"), Nation("CDV").UID);
    SelectGameElt(click);
    EXPECT_EQ(GetSelGroup(), nullptr);
    Guard.SetInStructure(true);
    SelectGameElt(click);
    EXPECT_EQ(GetSelGroup(), &Guard);

    const int port = Rgn("Sandstep");
    Own("CDV", port);
    const TStructure& harbor = Build("CDV", port, "Harbor");
    const TGameElt& anchor = Element(harbor.UID, EltType::Structure, port, Nation("CDV").UID);
    UnSelectGameElt();
    SelectGameElt(anchor);
    EXPECT_EQ(Screen.Status.Text, "None of our ships is in the harbour of Sandstep.");
    TGroup& fleet = Raise("CDV", port, {"Frigates"});
    SelectGameElt(anchor);
    EXPECT_EQ(GetSelGroup(), &fleet);
}

TEST_F(Selection, ForcesInAnAllysTownAreFoundThere) {
    const int region = Rgn("Riverseat");
    Own("ORM", region);
    const TStructure& city = Build("ORM", region, "City");
    const TGameElt& click = Element(city.UID, EltType::Structure, region, Nation("ORM").UID);
    EXPECT_FALSE(CanSelectGameElt(click));
    TGroup& guests = Raise("CDV", region, {"LineBrigade"});
    guests.SetInStructure(true);
    ASSERT_TRUE(CanSelectGameElt(click));
    SelectGameElt(click);
    EXPECT_EQ(GetSelGroup(), &guests);
}

TEST_F(Selection, WhatMayBeSelected) {
    TGroup& foreign = Raise("MRV", Rgn("Redferry"), {"LineBrigade"});
    struct {
        const char* Case;
        std::function<void()> Prepare;
        bool Own, Foreign;
    } cases[] = {
        {"on the map", [] {}, true, false},
        {"under a dialog", [] { Screen.ActiveWindowUID = 50118; }, false, false},
        {"in the editor", [] { EditorMode = true; }, true, true},
        {"the editor's dialogs", [] { Screen.ActiveWindowUID = 50118, EditorMode = true; }, false, false},
        {"during a replay", [] { OpenStates.Set(stReplay, true); }, false, false},
        {"while a turn is hosted", [] { GameSim->Host->Hosting = true; }, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        c.Prepare();
        EXPECT_EQ(CanSelectGameElt(Counter(Army)), c.Own);
        EXPECT_EQ(CanSelectGameElt(Counter(foreign)), c.Foreign);
        Screen.ActiveWindowUID = NoUID;
        EditorMode = GameSim->Host->Hosting = false;
        OpenStates.Set(stReplay, false);
        GameSim->PlayerFaction = &Nation("CDV");
    }
}

TEST_F(Selection, LookingAtGroupsChangesNothingInTheGame) {
    const std::string before = SavedGameText();
    for (const TGroup* group : {&Army, &Guard}) {
        SelectGameElt(Counter(*group));
        for (const TUnit* unit : group->Units) SelectGameElt(Plate(*unit));
    }
    UnSelectGameElt();
    EXPECT_EQ(SavedGameText(), before);
}
