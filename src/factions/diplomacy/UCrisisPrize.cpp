// The prizes of a crisis: about as much as one regional decision brings.
#include "factions/diplomacy/UCrisisPrize.h"

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploObject.h"
#include "foundation/UGuard.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int Influence = 10, Diplomats = 1, Money = 25, Morale = 2;
/// The loser keeps so much, or a colony of his would fall.
constexpr int LeastInfluence = 1;
constexpr int MostInfluence = FullColonialCP - 1;

/// The quarrels that are not about a region. All others are a matter of honour.
namespace Quarrel {
enum : int { Consul = 2, Fishing = 3, Debts = 4, Merchants = 6 };
}

/// A colony has a governor, and is not given up for the sake of peace.
bool Protects(const TFaction& faction, const TColonialArea* colony) {
    return colony && colony->GetStatus() == ColonyStatus::Protectorate && colony->GetOwner() == &faction;
}

/// What the loser has to lose, and the winner still to gain. Where nobody else can have any, that is nothing.
int CountInfluenceAtStake(const TFaction& winner, const TFaction& loser, int regionUID) {
    const TRegion *gaining = winner.Regions->Find(regionUID), *losing = loser.Regions->Find(regionUID);
    if (!gaining || !losing || !GameSim->Regions->IsColonialRegion(regionUID)) return 0;
    return std::max(0, std::min({Influence, losing->ColonialCP - LeastInfluence, MostInfluence - gaining->ColonialCP}));
}

TCrisisPrize FindPrizeInRegion(const TFaction& winner, const TFaction& loser, int regionUID) {
    if (Protects(loser, GameSim->Colonies->GetAreaOfRegion(regionUID))) return {TCrisisPrize::Protectorate};
    return {TCrisisPrize::Influence, CountInfluenceAtStake(winner, loser, regionUID)};
}

TCrisisPrize FindPrizeOfQuarrel(const TFaction& loser, int quarrel) {
    switch (quarrel) {
    case Quarrel::Consul: return {TCrisisPrize::Diplomats, std::min(Diplomats, loser.GetDiplomats())};
    case Quarrel::Fishing:
    case Quarrel::Debts:
    case Quarrel::Merchants: return {TCrisisPrize::Money, loser.GetPayableAmount(Money)};
    default: return {};
    }
}

void MoveInfluence(int regionUID, int points, TFaction& winner, TFaction& loser) {
    TRegion &gaining = winner.Regions->At(regionUID), &losing = loser.Regions->At(regionUID);
    gaining.GainColonialCP(points);
    losing.SetColonialCP(losing.ColonialCP - points);
    GameSim->Regions->Update(regionUID, Refresh::Structures);
}

void ChangeMorale(TFaction& faction, int change) {
    const int before = faction.GetMorale();
    faction.SetMorale(std::max(0, before + change));
    faction.History->Record(Stat::MoraleDiplomacy, faction.GetMorale() - before);
}

} // namespace

TCrisisPrize FindPrize(const TDiploObject& crisis, const TFaction& loser) {
    const TFaction& winner = Need(crisis.GetOtherSide(loser), "winner of the crisis");
    const TCrisisPrize prize = crisis.StakeKind == CrisisStake::Region ? FindPrizeInRegion(winner, loser, crisis.Stake)
                                                                       : FindPrizeOfQuarrel(loser, crisis.Stake);
    if (prize.Kind == TCrisisPrize::Protectorate || prize.Amount > 0) return prize;
    return {TCrisisPrize::Morale, Morale};
}

std::string NamePrize(const TDiploObject& crisis, const TCrisisPrize& prize) {
    constexpr std::string_view kinds[] = {"Nothing", "Protectorate", "Influence", "Diplomat", "Money", "Morale"};
    if (!IsIndexOf(prize.Kind, kinds) || prize.Kind == TCrisisPrize::Nothing) return {};
    const std::string text = GetLocalString(Concat("strCrisisPrize", kinds[prize.Kind]));
    const TColonialArea* colony = GameSim->Colonies->GetAreaOfRegion(crisis.Stake);
    if (prize.Kind == TCrisisPrize::Protectorate) return FormatLocal(text, {colony ? colony->Name : ""});
    if (prize.Kind == TCrisisPrize::Influence) {
        const bool isRegion = RegionDefs.IsRegion(crisis.Stake); // a spoilt file may say otherwise
        return isRegion ? FormatLocal(text, {prize.Amount, RegionDefs.Get(crisis.Stake)->Name}) : "";
    }
    return FormatLocal(text, {prize.Amount});
}

void HandOverPrize(const TDiploObject& crisis, const TCrisisPrize& prize, TFaction& winner, TFaction& loser) {
    switch (prize.Kind) {
    case TCrisisPrize::Protectorate:
        return GameSim->Colonies->GetAreaOfRegion(crisis.Stake)->TransferTo(winner, loser, WithInfluence::No);
    case TCrisisPrize::Influence: return MoveInfluence(crisis.Stake, prize.Amount, winner, loser);
    case TCrisisPrize::Diplomats:
        winner.SetDiplomats(winner.GetDiplomats() + prize.Amount);
        return loser.SetDiplomats(loser.GetDiplomats() - prize.Amount);
    case TCrisisPrize::Money:
        winner.SetMoney(winner.GetMoney() + prize.Amount);
        return loser.SetMoney(loser.GetMoney() - prize.Amount);
    case TCrisisPrize::Morale: ChangeMorale(winner, prize.Amount); return ChangeMorale(loser, -prize.Amount);
    default: return;
    }
}
