// The prizes of a crisis: about as much as one regional decision brings.
#include "factions/diplomacy/UCrisisPrize.h"

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/diplomacy/UDiploObject.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int Influence = 10, MostInfluence = 100, Diplomats = 1, Money = 25, Morale = 2;
/// The loser keeps so much, or his protectorate would fall.
constexpr int LeastInfluence = 1;

/// The quarrels that are not about a region. All others are a matter of honour.
namespace Quarrel {
enum : int { Consul = 2, Fishing = 3, Debts = 4, Merchants = 6 };
}

/// Empty when there is none to lose, or no room for more.
std::string TakeInfluence(int regionUID, const TFaction& winner, const TFaction& loser) {
    if (!GameSim->Regions->IsColonialRegion(regionUID)) return {};
    TRegion &gaining = winner.Regions->At(regionUID), &losing = loser.Regions->At(regionUID);
    if (losing.ColonialCP <= LeastInfluence || gaining.ColonialCP >= MostInfluence) return {};
    gaining.SetColonialCP(std::min(MostInfluence, gaining.ColonialCP + Influence));
    losing.SetColonialCP(std::max(LeastInfluence, losing.ColonialCP - Influence));
    GameSim->Regions->Update(regionUID, Refresh::Structures);
    return FormatLocal(GetLocalString("strCrisisPrizeInfluence"), {gaining.Name});
}

std::string TakeDiplomats(TFaction& winner, TFaction& loser) {
    if (loser.GetDiplomats() < Diplomats) return {};
    winner.SetDiplomats(winner.GetDiplomats() + Diplomats);
    loser.SetDiplomats(loser.GetDiplomats() - Diplomats);
    return GetLocalString("strCrisisPrizeDiplomat");
}

std::string TakeMoney(TFaction& winner, TFaction& loser) {
    const int paid = loser.GetPayableAmount(Money);
    if (paid <= 0) return {};
    winner.SetMoney(winner.GetMoney() + paid);
    loser.SetMoney(loser.GetMoney() - paid);
    return FormatLocal(GetLocalString("strCrisisPrizeMoney"), {paid});
}

void ChangeMorale(TFaction& faction, int change) {
    const int before = faction.GetMorale();
    faction.SetMorale(std::max(0, before + change));
    faction.History->Record(Stat::MoraleDiplomacy, faction.GetMorale() - before);
}

} // namespace

std::string HandOverPrize(const TDiploObject& crisis, TFaction& winner, TFaction& loser) {
    std::string prize;
    if (crisis.StakeKind == CrisisStake::Region)
        prize = TakeInfluence(crisis.Stake, winner, loser);
    else if (crisis.Stake == Quarrel::Consul)
        prize = TakeDiplomats(winner, loser);
    else if (crisis.Stake == Quarrel::Fishing || crisis.Stake == Quarrel::Debts || crisis.Stake == Quarrel::Merchants)
        prize = TakeMoney(winner, loser);
    if (!prize.empty()) return prize;
    ChangeMorale(winner, Morale);
    ChangeMorale(loser, -Morale);
    return GetLocalString("strCrisisPrizeMorale");
}
