// A guest knows only what stands in his turn file. His orders bring about the same game, to the byte, as if he had
// given them where the whole game is.
#include "ai/UAIEngine.h"
#include "factions/UFaction.h"
#include "factions/UOrderChecks.h"
#include "factions/messages/UGameEvent.h"
#include "factions/messages/UMessageTypes.h"
#include "factions/military/UReplacements.h"
#include "factions/politics/UGameActors.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "host/UWhoseTurn.h"
#include "rules/UStrucDef.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/views/URegion.h"

#include <random>

namespace {

/// Gives the orders of a month by chance, but the same ones from the same number.
class TOrderGiver {
public:
    TOrderGiver(TFaction& nation, unsigned number) : Nation(nation), Chance(number) {
        for (const TRegion* view : *nation.Regions)
            if (view->Control > 50) Regions.push_back(view->UID);
        Repeat(400, &TOrderGiver::Recruit, 3);
        Repeat(300, &TOrderGiver::Build, 2);
        Repeat(150, &TOrderGiver::Command, 150);
        OrderReplacements();
    }

    std::map<std::string_view, int> Given;

private:
    int Pick(int count) { return static_cast<int>(Chance() % count); }
    int PickRegion() { return Regions[Pick(CountOf(Regions))]; }

    void Repeat(int tries, const char* (TOrderGiver::*order)(), int most) {
        for (int given = 0; tries > 0 && given < most; --tries)
            if (const char* what = (this->*order)()) {
                ++Given[what];
                ++given;
            }
    }

    const char* Recruit() {
        const int region = PickRegion(), unit = Pick(UnitDefs.Count());
        Nation.RefreshUnitDefCounts();
        const bool canRaise = UnitDefs.TryGet(unit) && Nation.CanRecruitUnitIn(region, unit) == RecruitRefusal::None;
        return canRaise && Nation.CreateGroupWithUnit(region, unit, MarkUnit::Yes, FreshUnit::Yes) ? "recruit"
                                                                                                   : nullptr;
    }

    const char* Build() {
        const int region = PickRegion(), structure = Pick(StrucDefs.Count());
        return StrucDefs.TryGet(structure) &&
                       Nation.BuildStructure(structure, region, "", BuildEffects::Skip, CheckFirst::Yes, 0, 1)
                   ? "build"
                   : nullptr;
    }

    const char* Command() {
        TGroup& group = *Nation.GetGroup(Pick(Nation.Groups.Count()));
        if (group.IsEmpty()) return nullptr;
        TUnit& unit = *group.GetUnit(Pick(group.Count()));
        switch (Pick(7)) {
        case 0: return Combine(group);
        case 1: return Split(group);
        case 2: return Detach(group, unit);
        case 3: return group.IsLand() && SendTo(group, PickRegion()) ? "march" : nullptr;
        case 4: return group.IsLand() ? Join(group) : nullptr;
        case 5: unit.PromotionRequest = unit.HasLeader(); return unit.HasLeader() ? "promote" : nullptr;
        default: group.SetPosture(Pick(Posture::Passive + 1)); return "posture";
        }
    }

    static const char* Combine(const TGroup& group) {
        for (TUnit* unit : group.Units.Snapshot())
            for (TUnit* other : group.Units.Snapshot())
                if (unit != other && unit->CanCombineWith(*other) && unit->CombineWith(*other)) return "combine";
        return nullptr;
    }

    static const char* Split(const TGroup& group) {
        for (TUnit* unit : group.Units.Snapshot())
            if (unit->CanSplitCombined() && unit->SplitCombined()) return "split";
        return nullptr;
    }

    const char* Detach(TGroup& group, TUnit& unit) {
        if (group.Count() == 1 || unit.IsFixed()) return nullptr;
        TGroup* detachment = Nation.CreateGroupFrom(group.StartSubSpace, group.StartSubSpace, group);
        if (!detachment->BorrowUnit(unit, FreeEmpty::No)) return nullptr;
        detachment->Update(UpdateLevel::Full);
        return "detach";
    }

    const char* Join(TGroup& troops) {
        for (TGroup* other : Nation.Groups)
            if (other != &troops && !other->IsEmpty() && other->StartSubSpace == troops.StartSubSpace &&
                (other->IsLand() || other->GetFreeTransportCapacity() >= troops.GetWeight()) &&
                other->AddGroup(troops, FreeEmpty::Yes))
                return other->IsLand() ? "join" : "embark";
        return nullptr;
    }

    void OrderReplacements() {
        for (int entry = 0; entry < Nation.CountReplacementEntries(ReplacementList::Maxima); ++entry) {
            const TReplacementEntry kind = Nation.GetReplacementEntry(entry, ReplacementList::Maxima);
            Nation.ChangeComplexActorBuilt(Actor::Replacements,
                                           {.SubType = kind.Name, .SubKey = IntToStrZ(kind.Slot), .Count = 1});
        }
    }

    TFaction& Nation;
    std::mt19937 Chance;
    std::vector<int> Regions;
};

class Guest : public World {
protected:
    Guest() {
        TurnExt = "trn";
        sysNFS = UseZip = inoReplay = false;
        StartScenario("Narrows");
    }

    std::string PathOf(std::string_view file) const { return Folder.GamePath(Concat("Saves/Narrows/", file)); }

    void Remember() const { CopyFolder("Saves", "Month"); }
    void Recall() const { CopyFolder("Month", "Saves"); }

    std::string OrderFromTurnFile(unsigned number) {
        EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(PathOf("Narrows~CDV.trn")));
        return GiveOrders(number);
    }

    std::string OrderFromWholeGame(unsigned number) {
        OpenWholeGame();
        return GiveOrders(number);
    }

    void OpenWholeGame() const {
        GameSim->GameFilePath = PathOf("Narrows.hst");
        EXPECT_TRUE(GameSim->UnSerialize(ReadGameToLoad(GameSim->GameFilePath)));
        GameSim->PlayerFaction = &Nation("CDV");
    }

    bool TakeOrdersIn() const {
        OpenWholeGame();
        THost& host = *GameSim->Host;
        return host.ReadOrdersFiles() && host.CheckStructures() && host.CheckRegions() && host.CheckGroups() &&
               host.CheckUnits();
    }

    std::string GiveOrders(unsigned number) {
        for (const auto& [kind, count] : TOrderGiver(Nation("CDV"), number).Given) Given[kind] += count;
        EXPECT_TRUE(THost::WriteOrders(Nation("CDV")));
        return *ReadFileBytes(PathOf("Narrows~CDV.ord"));
    }

    /// Which of these elements are together, in units and in forces.
    static std::multiset<std::set<int>> ListCompanies(const std::multiset<int>& elements) {
        std::multiset<std::set<int>> companies;
        for (const TGroup* group : Nation("CDV").Groups) {
            std::set<int> force;
            for (const TUnit* unit : group->Units) {
                std::set<int> company;
                for (const TSubUnit* element : unit->Elements)
                    if (elements.contains(element->UID)) company.insert(element->UID);
                force.insert(company.begin(), company.end());
                if (!company.empty()) companies.insert(company);
            }
            if (!force.empty()) companies.insert(force);
        }
        return companies;
    }

    std::string HostedWith(const std::string& orders) {
        Recall();
        EXPECT_TRUE(WriteFileBytes(PathOf("Narrows~CDV.ord"), orders));
        EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(PathOf("Narrows~STU.trn")) && HostTurn());
        return *ReadFileBytes(PathOf("Narrows.hst"));
    }

    /// The host's player is Caldrevin.
    void HostMonth(bool withGuest) {
        if (withGuest) EXPECT_TRUE(OpenGuestsTurn() && THost::WriteOrders(*GameSim->PlayerFaction));
        EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(PathOf("Narrows~CDV.trn")));
        GameSim->SkipOrdersCheck = !withGuest;
        EXPECT_TRUE(HostTurn());
        EXPECT_TRUE(OpenGuestsTurn());
    }
    bool OpenGuestsTurn() const { return GameSim->OnLoadGame_FilePicked(PathOf("Narrows~STU.trn")); }

    std::map<std::string_view, int> Given; ///< in all

private:
    void CopyFolder(const char* from, const char* to) const {
        std::filesystem::remove_all(Folder.Path() / to);
        std::filesystem::copy(Folder.Path() / from, Folder.Path() / to, std::filesystem::copy_options::recursive);
    }
};

} // namespace

TEST_F(Guest, HisOrdersCountAsIfTheyWereGivenAtTheHosts) {
    AllowLog("");
    for (unsigned month = 1; month <= 10; ++month) {
        Remember();
        const std::string own = OrderFromTurnFile(month), hosts = OrderFromWholeGame(month);
        const std::string game = HostedWith(own);
        ASSERT_TRUE(game == HostedWith(hosts)) << "month " << month;
    }
    for (const char* kind : {"recruit", "build", "combine", "split", "detach", "march", "join", "embark", "promote"})
        EXPECT_GT(Given[kind], 0) << kind;
}

TEST_F(Guest, HisAnswerIsNotTakenForOneToTheSameTurnHostedAnew) {
    Remember();
    const auto hostJanuary = [&](int recruits) {
        Recall();
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(PathOf("Narrows~CDV.trn")));
        for (; recruits > 0; --recruits)
            Nation("CDV").CreateGroupWithUnit(Rgn("Crownharbour"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes);
        ASSERT_TRUE(HostTurn() && OpenGuestsTurn());
    };
    hostJanuary(0);
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string answer = *ReadFileBytes(PathOf("Narrows~STU.ord"));
    for (const int recruits : {0, 1}) {
        hostJanuary(recruits);
        ASSERT_TRUE(WriteFileBytes(PathOf("Narrows~STU.ord"), answer));
        EXPECT_EQ(THost::HasOrders(Nation("STU")), recruits == 0);
    }
}

TEST_F(Guest, TheComputerPlaysForWhoMissesAMonthAndTheNextIsHisAgain) {
    AllowLog("");
    AIActivated = true;
    const auto listForces = [] {
        std::string forces;
        for (const TGroup* group : Nation("STU").Groups)
            forces += Concat(group->GetName(), " in ", group->GetStartRegionName(), ", posture ", group->Posture, "\n");
        return forces;
    };
    HostMonth(true);
    Remember();
    HostMonth(true);
    const std::string ofSilentPlayer = listForces(), taxes = Nation("STU").Economy.TaxLevels.Serialize();
    Recall();
    HostMonth(false);
    EXPECT_NE(listForces(), ofSilentPlayer);
    EXPECT_EQ(Nation("STU").Economy.TaxLevels.Serialize(), taxes);
    EXPECT_EQ(CountMessages(Nation("STU"), "strComputerPlayedForUs"), 1);
    EXPECT_EQ(CountMessages(Nation("STU"), MessageType::MultipleChoice), 1) << "the tolls are his to double";
    for (const TGroup* group : Nation("STU").Groups)
        EXPECT_FALSE(group->HasSpecOrder(SpecialOrder::Sortie)) << group->GetName();

    Recall();
    AIActivated = false;
    HostMonth(false);
    EXPECT_EQ(listForces(), ofSilentPlayer) << "the computer plays for nobody";
    EXPECT_EQ(CountMessages(Nation("STU"), "strOurOrdersStood"), 1);
}

TEST_F(Guest, CommandsNoNationThatOnlyTheComputerPlays) {
    AllowLog("");
    Remember();
    for (const bool computerPlays : {true, false}) {
        SCOPED_TRACE(computerPlays);
        AIActivated = computerPlays;
        Recall();
        HostMonth(true);
        const std::string honest = *ReadFileBytes(PathOf("Narrows.hst"));

        Recall();
        OpenWholeGame();
        for (TGroup* group : Nation("MRV").Groups) group->SetSpecOrder(SpecialOrder::Destruct, true);
        Nation("MRV").AILevel = PlayedBy::Human;
        ASSERT_TRUE(THost::WriteOrders(Nation("MRV")));
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(PathOf("Narrows~CDV.trn")));
        EXPECT_THAT(Join(TellWhoseTurnItIs(), " "),
                    testing::HasSubstr("The Narrows~MRV.ord that is there now is not carried out"));
        HostMonth(true);
        EXPECT_TRUE(*ReadFileBytes(PathOf("Narrows.hst")) == honest);
    }
}

TEST_F(Guest, LosesHisNationToTheComputerOnceNobodyMayChooseIt) {
    AIActivated = true;
    AIDoTakeOver = false;
    THost& host = *GameSim->Host;
    host.SpeedHosting = 1; // it only decides who plays
    ++GameSim->CurrentTurn;
    TFaction& nation = Nation("STU");
    nation.AILevel = PlayedBy::Human;
    for (const bool isClosed : {false, true}) {
        nation.Seat.Inactive = isClosed;
        ASSERT_TRUE(host.AIEngine->Execute());
        EXPECT_EQ(nation.IsComputerPlayer(), isClosed);
    }
}

TEST_F(Guest, FindsHisTroopsInTheUnitsAndForcesThatHeHasMade) {
    AllowLog("");
    for (unsigned number = 1; number <= 20; ++number) {
        OpenWholeGame();
        const std::multiset<int> veterans = ElementUIDs(Nation("CDV")); // recruits get other numbers
        GiveOrders(number);
        const auto ordered = ListCompanies(veterans);
        ASSERT_TRUE(TakeOrdersIn());
        EXPECT_EQ(ListCompanies(veterans), ordered) << number;
    }
}

TEST_F(Guest, GetsAllThatTheLedgerOffers) {
    OpenWholeGame();
    TFaction& nation = Nation("CDV");
    for (const int uid : {Actor::AreaLoyalty, Actor::AreaInvestment}) nation.SetActorPool(uid, {.MaxUse = 1});
    GameSim->GameFileKind = GameFile::Host;
    ASSERT_TRUE(GameSim->Host->GenerateTurnFiles(PathOf("")));
    nation.RefreshUnitDefCounts();
    nation.CalcReplacements();
    nation.RecalcTheaterAreas();
    for (const auto& [uid, text] : nation.Economy.ActorPool) {
        const std::string name = TFaction::ParseActorPool(text).SubType;
        if (uid == Actor::RailPurchase || uid == Actor::TransportPurchase)
            nation.ChangeActorCount(uid, 3);
        else if (uid <= Actor::LastGenericOption && nation.IsActorRequested(uid, name))
            nation.ChangeComplexActorBuilt(uid, {.SubType = name, .Count = 1});
    }
    for (const int area : nation.Territory.TheaterAreas)
        for (const int uid : {Actor::AreaLoyalty, Actor::AreaInvestment})
            nation.ChangeComplexActorBuilt(uid,
                                           {.SubType = IntToStrZ(area), .Count = GetMostChoicesOfArea(nation, uid)});
    for (const TReplacementRecord& record : nation.Military.ReplacementMaxima)
        for (int family = 0; family < CountOf(record.Slots); ++family)
            if (const int room = CountReplacementsToBuy(nation, record.Key, family); room > 0)
                nation.ChangeComplexActorBuilt(Actor::Replacements,
                                               {.SubType = record.Key, .SubKey = IntToStrZ(family), .Count = room});
    for (const auto& unit : nation.Military.ForcePool)
        if (nation.GetForcePoolAvailable(unit.Key) > nation.GetUnitDefCounts(unit.Key))
            nation.ChangeActorCount(unit.Key, 1);
    const auto list = [] {
        std::multiset<std::string> orders;
        for (const auto& [uid, text] : Nation("CDV").Economy.BuiltActors) orders.insert(Concat(uid, ": ", text));
        return orders;
    };
    const auto ordered = list();
    ASSERT_GT(ordered.size(), 50u);
    ASSERT_TRUE(THost::WriteOrders(nation));

    ASSERT_TRUE(TakeOrdersIn());
    EXPECT_EQ(list(), ordered);
}
