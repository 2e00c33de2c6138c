// Whatever a player writes into his orders file, he gets nothing that he could not have ordered and paid for.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UFiles.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/views/URegion.h"

namespace {

/// The lines that say what a force does, whom it joins, what it is called and where it is drawn; for the nation, its
/// taxes, markets, options and decisions. All others tell only what the host knows better.
const std::map<std::string_view, std::set<int>> OrderLines = {
    {"Faction", {6, 7, 8, 80, 92, 95, 96, 114, 116, 126, 129, 136, 137, 139}},
    {"Group", {1, 2, 5, 7, 8, 10, 14, 15, 16, 17, 19, 22, 23, 25, 26, 28, 29, 34, 36, 37, 38, 39, 42, 44}},
    {"Unit", {1, 2, 19, 21, 23, 25, 26, 27, 30, 32}},
    {"SubUnit", {28}},
    {"Region", {1}},
    {"Structure", {1, 2, 11, 12}},
};

class Cheat : public World {
protected:
    Cheat() {
        AIActivated = false;
        SettleNations();
        TFaction& nation = Nation("CDV");
        nation.SetForcePool(Id("uniLineBrigade"), 20);
        nation.ChangeStructurePool(Id("stcFactory"), 5);
        ArmyUID = Raise("CDV", Rgn("Millbend"), {"General", "LineBrigade", "LineBrigade", "FieldBattery"}).UID;
        Raise("CDV", Rgn("Crownharbour"), {"DivisionStaff", "Militia"});
        Raise("CDV", Rgn("Crownharbour"), {"Transports"});
        Raise("CDV", Rgn("Crownharbour"), {"LineBrigade"});
        Raise("STU", Rgn("Gatehorn"), {"LineBrigade"});
        StartGame("CDV");
    }

    /// A detachment, a recruit and a building, since what is new has no record of its own at the host's.
    void GiveOrders() {
        TFaction& nation = Nation("CDV");
        TGroup& army = *nation.GetGroupByUID(ArmyUID);
        TGroup* detachment = nation.CreateGroupFrom(army.StartSubSpace, army.StartSubSpace, army);
        ASSERT_TRUE(detachment->BorrowUnit(*army.GetUnit(army.Count() - 1), FreeEmpty::No));
        ASSERT_TRUE(SendTo(army, Rgn("Grainheart")));
        ASSERT_TRUE(
            nation.CreateGroupWithUnit(Rgn("Crownharbour"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes));
        Build("CDV", Rgn("Crownharbour"), "Factory");
    }

    std::string HostedWith(const Lines& orders) {
        const std::string path = THost::GetOrdersPath(Nation("CDV"));
        THost& host = *GameSim->Host;
        const bool isTaken = WriteLines(path, orders) &&
                             GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())) &&
                             (host.ReadOrdersFiles(), host.CheckStructures()) && host.CheckRegions() &&
                             host.CheckGroups() && host.CheckUnits();
        return isTaken ? SavedGameText() : "The turn was not hosted";
    }

    /// Its troops, buildings and stocks, with all that makes their worth.
    static std::multiset<std::string> Possessions() {
        std::multiset<std::string> owned;
        const TFaction& nation = Nation("CDV");
        for (const TGroup* group : nation.Groups)
            for (const TSubUnit* element : group->Elements()) {
                const TSubUnit& e = *element;
                const std::string name = Concat(e.ModelUID, " in ", group->StartSubSpace);
                owned.insert(Concat(name, ": ", e.Hits, '|', e.Cohesion, '|', e.Experience, '|', e.SupplyGen, '|',
                                    e.SupplyAmmo, '|', e.Promotions, '|', e.SeniorityMod));
                if (!e.GetUnit()->IsNewRecruit()) owned.insert(name + " is paid for");
                if (e.GetUnit()->Activated != 0) owned.insert(name + " is ready");
                for (int level = 1; level <= group->Entrenchment; ++level) owned.insert(name + " has dug in");
            }
        for (const TRegion* view : *nation.Regions)
            for (const TStructure* each : view->Structures)
                owned.insert(Concat("structure ", each->DefUID, " in ", view->UID, ": ", each->Level, '|',
                                    each->BuildDaysLeft, '|', each->Breaches));
        for (const auto& stock : nation.Economy.Stocks) owned.insert(Concat("stock ", stock.Key, ": ", stock.Value));
        return owned;
    }

    /// Who is in one unit, where it stands, and whether it is free to go.
    static std::multiset<std::string> ListUnits() {
        std::multiset<std::string> units;
        for (const TGroup* group : Nation("CDV").Groups)
            for (const TUnit* unit : group->Units) {
                std::set<int> elements;
                for (const TSubUnit* element : unit->Elements) elements.insert(element->UID);
                std::string text = Concat(group->GetStartRegionName(), group->IsNaval() ? ", aboard" : "",
                                          unit->IsFixed() ? ", held in place:" : ":");
                for (const int uid : elements) text += Concat(' ', uid);
                units.insert(text);
            }
        return units;
    }

    int ArmyUID;
};

/// That line of every such block, with more than an honest program writes there. Nothing when they have fewer lines.
std::optional<Lines> Forge(const Lines& orders, std::string_view block, int number,
                           std::string_view list = "1|1000|2|1000|") {
    Lines forged = orders;
    bool found = false;
    int line = -1; // of such a block
    for (std::string& text : forged) {
        const std::string_view was = Trim(text);
        if (was.starts_with("{")) {
            line = was == Concat("{", block, "}") ? 0 : -1;
        } else if (line >= 0 && ++line == number) {
            text = !IsInteger(was) ? list : was == "0" || was == "-1" ? "1" : "1000000";
            found = true;
        }
    }
    return found ? std::optional(std::move(forged)) : std::nullopt;
}

} // namespace

TEST_F(Cheat, NoForceCountsThatStandsWhereTheFormatHasNone) {
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string path = THost::GetOrdersPath(Nation("CDV")), orders = *ReadFileBytes(path);
    const std::size_t start = orders.find("{Group}"), end = orders.find("{/Group}", start);
    const std::string force = orders.substr(start, end - start) + "{/Group}\r\n";
    const auto fitWith = [&](std::string_view text) {
        EXPECT_TRUE(WriteFileBytes(path, text));
        return ReadOrders(path, Nation("CDV")).Fit;
    };
    EXPECT_EQ(fitWith(ReplaceFirst(orders, "{Group}", force + "{Group}")), OrdersFit::Good);
    for (const char* place : {"{/Orders}", "{/Unit}", "{/Region}", "{Faction}"})
        EXPECT_EQ(fitWith(ReplaceFirst(orders, place, force + place)), OrdersFit::Unusable) << place;
    EXPECT_EQ(fitWith(orders + orders), OrdersFit::Unusable);
}

TEST_F(Cheat, NoLineOfAnOrdersFileGivesMoreThanAnOrder) {
    AllowLog("");
    GiveOrders();
    ASSERT_TRUE(GameSim->OnSaveGame());
    const Lines orders = ReadLines(THost::GetOrdersPath(Nation("CDV"))).value();
    const std::string refused = HostedWith({});
    const auto ownedBefore = Possessions();
    const std::string honest = HostedWith(orders);
    std::multiset<std::string> owned; // with the orders, or with the price unspent
    std::ranges::set_union(Possessions(), ownedBefore, std::inserter(owned, owned.end()));
    ASSERT_TRUE(Nation("CDV").Regions->At(Rgn("Crownharbour")).FindStructureOfDef(Id("stcFactory")));
    for (const auto& [block, orderLines] : OrderLines)
        for (int number = 1; const std::optional<Lines> forged = Forge(orders, block, number); ++number) {
            const std::string hosted = HostedWith(*forged);
            if (hosted == honest || hosted == refused) continue;
            SCOPED_TRACE(Concat(block, ", line ", number));
            const auto now = Possessions();
            EXPECT_TRUE(std::ranges::includes(owned, now)) << "the forger has gained something";
            EXPECT_TRUE(orderLines.contains(number)) << "the host has believed the file";
        }
}

TEST_F(Cheat, NoLineOfAnOrdersFileFillsTheFilesOfAll) {
    AllowLog("");
    GiveOrders();
    ASSERT_TRUE(GameSim->OnSaveGame());
    const Lines orders = ReadLines(THost::GetOrdersPath(Nation("CDV"))).value();
    const std::size_t usual = HostedWith(orders).size();
    for (const auto& [block, orderLines] : OrderLines) {
        std::string list;
        const int length = block == "Faction" ? 9000 : 900; // there are many forces, and the file must not be too large
        for (int number = 1; number <= length; ++number) list += Concat(number, '|');
        for (int number = 1; const std::optional<Lines> forged = Forge(orders, block, number, list); ++number)
            if (*forged != Forge(orders, block, number))
                EXPECT_LT(HostedWith(*forged).size(), usual + 1000) << block << ", line " << number;
    }
}

TEST_F(Cheat, NoRefusalsFillTheFilesOfAll) {
    AllowLog("");
    ASSERT_TRUE(GameSim->OnSaveGame());
    Lines orders = ReadLines(THost::GetOrdersPath(Nation("CDV"))).value();
    const std::size_t usual = HostedWith(orders).size();
    const auto find = [&](std::string_view tag) {
        return std::ranges::find_if(orders, [&](const std::string& line) { return Trim(line) == tag; });
    };
    const auto end = find("{/Structure}") + 1;
    const Lines known(find("{Structure}"), end);
    Lines works;
    for (int uid = 1'900'001; uid <= 1'900'600; ++uid) {
        works.insert(works.end(), known.begin(), known.end());
        works.end()[1 - CountOf(known)] = std::to_string(uid);
        works.end()[2 - CountOf(known)] = std::to_string(Id("stcFactory"));
    }
    orders.insert(end, works.begin(), works.end());
    EXPECT_LT(HostedWith(orders).size(), usual + 50'000);
    EXPECT_GT(CountMessages(Nation("CDV"), "\xA4: \xA4"), 0) << "but the player reads why";
}

TEST_F(Cheat, NoProposalFillsTheFilesOfAll) {
    AllowLog("");
    TFaction& nation = Nation("CDV");
    const auto offers = nation.GetAvailableDiploObjects(Nation("STU"), DiploKind::Proposal);
    ASSERT_FALSE(offers.empty());
    std::vector<std::size_t> sizes;
    for (const int length : {0, 100'000}) {
        TDiploObjectStruc request =
            TDiploObjectStruc::Starting(Nation("CDV"), Nation("STU"), *offers.front(), DiploState::New);
        request.Participants.assign(length, 'x');
        Nation("CDV").Diplomacy.Outgoing->Clear();
        Nation("CDV").Diplomacy.Outgoing->AddFromStruc(request);
        ASSERT_TRUE(GameSim->OnSaveGame());
        sizes.push_back(HostedWith(ReadLines(THost::GetOrdersPath(Nation("CDV"))).value()).size());
        EXPECT_EQ(Nation("CDV").Diplomacy.Outgoing->Count(), length == 0);
    }
    EXPECT_LE(sizes[1], sizes[0]);
}

TEST_F(Cheat, NobodyIsInAUnitOrAPlaceWhereNoPlayerCouldHavePutHim) {
    const int port = Rgn("Crownharbour"), waters = RegionDefs.GetAdjWaterRegionsList(port).front();
    const auto raise = [](int region, const char* kind) { return Raise("CDV", region, {kind}).GetUnit(0)->UID; };
    const int brigade = raise(port, "LineBrigade"), other = raise(port, "LineBrigade"),
              held = raise(port, "LineBrigade"), passengers = raise(port, "LineBrigade"),
              atSea = raise(waters, "Transports"), inPort = raise(port, "Transports");
    const auto unit = [](int uid) -> TUnit& { return *Nation("CDV").GetUnitByUID(uid); };
    const auto group = [&](int uid) -> TGroup& { return *unit(uid).GetParentGroup(); };
    const auto moveElements = [](TUnit& from, TUnit& to) {
        for (TSubUnit* element : from.Elements.Snapshot()) ASSERT_TRUE(to.AddSubUnit(*element));
    };
    std::vector<int> crowd;
    for (int count = 0; count < 12; ++count) crowd.push_back(raise(port, "LineBrigade"));
    unit(held).Fixed = FixedForGood;
    group(atSea).AddUnit(unit(passengers), UpdateLevel::Full);
    GameSim->GameFileKind = GameFile::Host;
    StartGame("CDV");

    const std::pair<const char*, std::function<void()>> cases[] = {
        {"no orders", [] {}},
        {"forgotten", [&] { Nation("CDV").KillGroup(group(brigade), KillWhen::Always); }},
        {"a regiment in another brigade", [&] { unit(other).AddSubUnit(*unit(brigade).GetSubUnit(0)); }},
        {"a brigade in parts",
         [&] {
             TUnit& part = *group(brigade).CreateUnit(unit(brigade).UnitType);
             part.AddSubUnit(*unit(brigade).GetSubUnit(0));
         }},
        {"a brigade in parts, under other numbers",
         [&] {
             TUnit& part = *group(brigade).CreateUnit(unit(brigade).UnitType);
             part.AddSubUnit(*unit(brigade).GetSubUnit(0));
             moveElements(unit(brigade), *group(brigade).CreateUnit(unit(brigade).UnitType));
         }},
        {"held in place, but part of a free brigade", [&] { moveElements(unit(held), unit(other)); }},
        {"the same, under a new number",
         [&] {
             TUnit& both = *group(other).CreateUnit(unit(other).UnitType);
             for (const int uid : {other, held}) moveElements(unit(uid), both);
         }},
        {"more aboard than there is room",
         [&] {
             for (const int uid : crowd) group(inPort).AddUnit(unit(uid), UpdateLevel::None);
         }},
        {"left at sea",
         [&] {
             TGroup& fleet = group(atSea);
             Nation("CDV").CreateGroupFrom(waters, waters, fleet)->AddUnit(unit(passengers), UpdateLevel::None);
         }},
    };
    std::multiset<std::string> before;
    for (const auto& [name, cheat] : cases) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
        cheat();
        ASSERT_TRUE(THost::WriteOrders(Nation("CDV")));
        HostedWith(ReadLines(THost::GetOrdersPath(Nation("CDV"))).value());
        if (before.empty()) before = ListUnits();
        EXPECT_EQ(ListUnits(), before);
    }
}

TEST_F(Cheat, NobodyBoardsShipsThatAreElsewhere) {
    const int port = Rgn("Crownharbour"), waters = RegionDefs.GetAdjWaterRegionsList(port).front(),
              inland = RegionDefs.GetAdjLandRegionsList(port).front(),
              farWaters = RegionDefs.GetAdjWaterRegionsList(Rgn("Greathaven")).front();
    const int fleetUID = Raise("CDV", farWaters, {"Transports"}).UID,
              troopsUID = Raise("CDV", port, {"LineBrigade"}).UID,
              friendUID = Raise("CDV", port, {"LineBrigade"}).GetUnit(0)->UID;
    for (const int goal : {waters, inland, NoUID}) {
        GameSim->GameFileKind = GameFile::Host;
        StartGame("CDV");
        TFaction& nation = Nation("CDV");
        TGroup &fleet = *nation.GetGroupByUID(fleetUID), &troops = *nation.GetGroupByUID(troopsUID);
        const int uid = troops.GetUnit(0)->UID;
        troops.MakeLinking(fleet);
        if (goal == NoUID) {
            troops.InterceptFactionUID = nation.UID;
            troops.InterceptUnitUID = friendUID;
        } else {
            troops.Path = {port, goal};
            troops.EndSubSpace = goal;
        }
        ASSERT_TRUE(HostTurn());
        EXPECT_EQ(Nation("CDV").GetUnitByUID(uid)->StartSubSpace, goal == inland ? inland : port) << goal;
        EXPECT_EQ(Nation("CDV").GetGroupByUID(fleetUID)->LinkedGroupUID, NoUID) << "it waits for nobody";
    }
}
