// The sample's scenarios with their armies and fleets, for the tests that show the military rules in hosted turns.
#pragma once

#include "SampleTurns.h"
#include "combat/records/UBattleSummary.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

/// One of the scenario's forces, found by the name that it starts with and followed through the turns by its first
/// unit.
class TForce {
public:
    TForce(std::string_view tag, std::string_view name) {
        for (const TGroup* group : Nation(tag).Groups)
            if (group->GetName() == name) UnitUID = group->GetUnit(0)->UID;
        if (UnitUID == NoUID) throw TFault(Concat(tag, " has no force called ", name));
    }
    explicit TForce(const TGroup& group) : UnitUID(group.GetUnit(0)->UID) {}

    bool Exists() const { return GameSim->Factions->GetUnitByUID(UnitUID); }
    TGroup& operator*() const { return *Need(GameSim->Factions->GetUnitByUID(UnitUID), "force").GetParentGroup(); }
    TGroup* operator->() const { return &**this; }
    const std::string& Place() const { return GameSim->Regions->GetItem((*this)->StartSubSpace).Name; }

private:
    int UnitUID = NoUID;
};

/// What a test does to a nation before Play are its player's orders. All else must be followed by Arrange.
class SampleOrders : public SampleTurns {
protected:
    /// A roll with which every force goes into battle on the day it meets the enemy.
    static constexpr int EverybodyCommits = 10;
    /// The rules of engagement of a defender who does not draw off.
    static constexpr int HoldAtAllCosts = 0;

    ~SampleOrders() override { SetLoadedDice(nullptr); }

    /// "The Narrows" in lasting fair weather. Every nation has a player.
    void StartCampaign(std::string_view host = "CDV") {
        StartScenario("Narrows", host);
        rulActivationLevel = 0; // no general ignores his orders
        for (const TFaction* nation : *GameSim->Factions)
            for (TGroup* group : nation->Groups) group->CheckActivation(SkipRolls::Yes);
        for (int area : GameSim->Weather->WeatherAreas) GameSim->Weather->SetForcedWeather(area, 99, WeatherKind::Fair);
        GameSim->Weather->Roll(GameSim->CurrentTurn);
        SeatPlayers();
    }

    static void ForceWeather(std::string_view climate, int weather) {
        GameSim->Weather->SetForcedWeather(Id(Concat("area", climate)), 99, weather);
        GameSim->Weather->Roll(GameSim->CurrentTurn);
    }

    /// A new group of the last of the force's units of that kind.
    static TForce Detach(const TForce& force, std::string_view unitName) {
        TUnit* unit = nullptr;
        for (TUnit* candidate : force->Units)
            if (candidate->UnitType == Id(Concat("uni", unitName))) unit = candidate;
        TGroup& group = *force->GetFaction()->CreateGroupFrom(force->StartSubSpace, force->StartSubSpace, *force);
        TGroup& rest = *force;
        group.AddUnit(Need(unit, "unit"), UpdateLevel::Full);
        rest.Update(UpdateLevel::Full);
        return TForce(group);
    }

    static bool Send(const TForce& force, std::string_view region) { return SendTo(*force, Rgn(region)); }

    static bool Give(const TForce& force, int specialOrder) {
        if (!force->CanUseSpecOrder(specialOrder)) return false;
        force->SetSpecOrder(specialOrder, true);
        return true;
    }

    static void Put(const TForce& force, std::string_view region) {
        force->GetFaction()->Regions->At(Rgn(region)).MoveGroupInto(*force);
    }

    /// All players hand in their orders, and the turn is hosted. A `percentile` is what every die of 100 shows.
    void Play(std::optional<int> percentile = std::nullopt) {
        // A turn file does not hold the forces of the others, so their orders can't be given from it.
        for (TFaction* nation : *GameSim->Factions)
            if ((sysNFS || nation == GameSim->PlayerFaction) && !nation->IsComputerPlayer() &&
                !THost::WriteOrders(*nation))
                throw TFault("No orders were written");
        static int shown;
        if (percentile) {
            shown = *percentile;
            SetLoadedDice([](int sides) { return sides == 100 ? shown : Random(sides) + 1; });
        }
        HostAndReopen();
    }

    Messages Battles(std::string_view tag, std::string_view region) {
        return NewsWhere(tag, [&](const TGameEvent& message) {
            return message.SubType >= MessageType::BattleWon && message.SubType <= MessageType::BattleDraw &&
                   message.RegionUID == Rgn(region);
        });
    }

    /// What the message of a battle holds of it. The battle engine gets its plans.
    static TBattleSummary ReportOf(const TGameEvent& battle) {
        TBattleSummary report;
        if (!report.UnSerialize(battle.Detail)) throw TFault("The report is unreadable");
        return report;
    }

    /// The day on which the message of the last turn has a force of the nation arrive there; 0 without one.
    int DayOfArrival(std::string_view tag, std::string_view region) {
        for (const TGameEvent* message : News(tag, MessageType::GroupArrived))
            if (message->RegionUID == Rgn(region)) return message->Day;
        return 0;
    }
};
