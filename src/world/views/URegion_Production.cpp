// What a region yields to its owner, and the transport hubs through which its structures are served.
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"
#include "world/views/USupplyYield.h"

namespace {

constexpr int PillagedSupplyPercent = 75;
constexpr int HubCityLevel = 3, HubHarborLevel = 1;
constexpr int EveryTurn = -1;

int PercentByAILevel(const TFaction& faction) {
    switch (faction.AILevel) {
    case PlayedBy::EasyAI: return 75;
    case PlayedBy::HardAI: return 150;
    case PlayedBy::VeryHardAI: return 200;
    default: return 100;
    }
}

bool Produces(const TRegion& view) {
    const TRegionCmn& record = view.GetCmn();
    return view.HasStructures() && record.BlockState != Block::ForGood && record.Owner == &view.GetFaction();
}

double WithMoraleAndLoyalty(const TRegion& view, double amount) {
    const int morale = rulMoraleUsedSplProd ? view.GetFaction().GetMoraleEfficiency() : 100;
    return amount * morale / 100 * view.GetLoyaltyProdPercent() / 100;
}

int WithAILevel(const TRegion& view, double amount) {
    return Round(amount * PercentByAILevel(view.GetFaction()) / 100);
}

const TStructure* FinishedHarbor(const TRegion& view) {
    const TStructure* harbor = view.FindHarbor();
    return harbor && harbor->IsBuilt() ? harbor : nullptr;
}

/// Money and war supplies suffer from siege and from blockade. What the structures use beyond what the region yields
/// costs the same everywhere.
int TradedYield(const TRegion& view, double amount) {
    if (amount <= 0) return Round(amount);
    if (view.Contested) amount = amount * aseProdCoefLocked / 100;
    if (view.HasBlockadedHarbor()) amount = amount * aseProdCoefLocked / 100;
    if (FinishedHarbor(view)) amount = amount * view.GetFaction().GetBlockadeFactor() / 100;
    return WithAILevel(view, WithMoraleAndLoyalty(view, amount));
}

/// What a leader with a following at home brings; some must be lodged in a city of some size for it.
int RecruitedByLeader(const TRegion& view) {
    const TRegionCmns& records = *GameSim->Regions;
    const TSubUnit* leader = records.GetLeaderByAbiInRegion(view.GetFaction().UID, view.UID, AbilityKind::HomeBonus);
    if (!leader) return 0;
    const TAbiSubU* ability = leader->GetBestAbility(Appliance::Leader, AbilityKind::HomeBonus);
    if (!ability) {
        LogMsg({"TRegion.GetAssetsProduction", "While checking leader value: erroneous logic", leader->GetName()},
               Error);
        return 0;
    }
    const int recruits = ability->Def->GetParam(HomeBonusParam::Recruits);
    const int cityLevel = ability->Def->GetParam(HomeBonusParam::CityLevel);
    return cityLevel == 0 || (records.GetCityLevel(view.UID) >= cityLevel && leader->GetGroup()->IsSheltered())
               ? recruits
               : 0;
}

int ConscriptYield(const TRegion& view, double amount) {
    if (amount <= 0) return Round(amount);
    if (view.Contested) amount = amount * aseProdCoefLocked / 100;
    return WithAILevel(view, WithMoraleAndLoyalty(view, amount));
}

/// What the structures make less what they use, as their definitions have it.
TCosts NetOfStructures(const TRegion& view) {
    TCosts net;
    for (const TStructure* structure : view.Structures) {
        if (!structure->IsBuilt()) continue;
        const TDoubleList made = structure->BuildOutputList(Amounts::Flat),
                          used = structure->BuildInputList(Amounts::Flat);
        auto balance = [&](int asset) {
            return made.GetValue(AssetMerchandise[asset]) - used.GetValue(AssetMerchandise[asset]);
        };
        net.Money += balance(Asset::Money);
        net.Conscripts += balance(Asset::Conscript);
        net.WSU += balance(Asset::WSU);
        net.VP += balance(Asset::VP);
    }
    return net;
}

/// The land's own gifts come with the first structure.
int RawSupplyYield(const TRegion& view, const TStructure& structure, int type) {
    if (rulEconomyMode == RuleMode::Advanced && !structure.IsActive()) return 0;
    const bool isHarbor = structure.IsHarbor();
    if (isHarbor ? !view.HarborOperating : view.Contested) return 0;
    const int landPercent = view.HasBlockadedHarbor() ? aseProdCoefLocked : 100;
    auto ofType = [&](const auto& source) {
        return std::array{source.SupplyProd, source.AmmoProd, source.PowerProd}[type];
    };

    int amount = 0;
    // One that is too small to send supply away works only for what is needed on the spot.
    const TStrucDef& def = structure.GetDef();
    if (structure.IsBuilt() && ofType(def) != 0 && (structure.CanSendSupply() || view.GetNetStock(type) < 0))
        amount += Round(double(isHarbor ? 100 : landPercent) * structure.Level * ofType(def) / 100);
    if (!isHarbor && &structure == view.Structures.GetStructure(0))
        amount += PercentOf(landPercent, ofType(view.GetCmn()));
    return amount;
}

int FinalSupplyYield(const TRegion& view, int amount, int type) {
    if (const TStructure* harbor = FinishedHarbor(view); harbor && harbor->CanSendSupply())
        amount = MulDiv(amount, view.GetFaction().GetBlockadeFactor(), 100);
    if (type == SupplyType::General) {
        if (view.GetCmn().IsPillaged()) amount = Round(amount * (PillagedSupplyPercent / 100.0));
        amount = MulDiv(amount, std::max(0, GameSim->SupplyProductionMod), 100);
    }
    return WithAILevel(view, Round(WithMoraleAndLoyalty(view, amount)));
}

int SupplyYield(const TRegion& view, int type) {
    int amount = 0;
    for (const TStructure* structure : view.Structures) amount += RawSupplyYield(view, *structure, type);
    return FinalSupplyYield(view, amount, type);
}

bool MakesHub(const TStructure& structure) {
    return (structure.IsCity() && structure.Level >= HubCityLevel) ||
           (structure.IsHarbor() && structure.Level >= HubHarborLevel) || structure.HasECC();
}

} // namespace

TCosts TRegion::GetAssetsProduction(OnlyWhenDue due) const {
    TCosts yield;
    Guarded("TRegion.GetExternalAssetsProduction", [&] {
        const bool isDue = aseTurnIndexProd == EveryTurn || TurnInYear(GameSim->CurrentTurn) == aseTurnIndexProd;
        if (!Produces(*this) || (due == OnlyWhenDue::Yes && !isDue)) return;
        const TRegionCmn& record = GetCmn();
        const TCosts net = NetOfStructures(*this);
        const int objectiveValue = IsObjectiveRegion() ? GetFaction().GetObjectiveValue(UID) : 0;

        const double objectiveFactor = std::max(1.0, double(objectiveValue) * aseCapCoeffMoney / 100);
        const double money = record.MoneyProd + net.Money;
        yield.Money = TradedYield(*this, money > 0 ? money * objectiveFactor : money);
        yield.WSU = TradedYield(*this, record.WSUProd + net.WSU);
        yield.Conscripts = ConscriptYield(*this, record.ConsProd + net.Conscripts + RecruitedByLeader(*this));
        if (record.Commons.GetVPHolder(UID) == &GetFaction()) yield.VP = record.VP + net.VP;
        // That it is a capital as well adds nothing. Also told where the hold is still too weak to earn them.
        yield.VP += TRegionCmns::GetValueTier(GetFaction().Victory.Objectives.GetValue(UID));
    });
    return yield;
}

const TCosts& TRegion::GetCachedAssetsProduction() const {
    if (!Caches.AssetsProduction) Caches.AssetsProduction = GetAssetsProduction(OnlyWhenDue::No);
    return *Caches.AssetsProduction;
}

TCosts TRegion::CalcSupplyProduction() const {
    if (!Produces(*this)) return {};
    return {.Supply = SupplyYield(*this, SupplyType::General),
            .Ammo = SupplyYield(*this, SupplyType::Ammo),
            .Power = SupplyYield(*this, SupplyType::Power)};
}

int GetSupplyYield(const TStructure& structure, int type) {
    const TRegion* view = structure.GetRegion();
    return view && Produces(*view) ? FinalSupplyYield(*view, RawSupplyYield(*view, structure, type), type) : 0;
}

int TRegion::SumBuildWeight(int kind) const {
    int weight = 0;
    for (const TStructure* structure : Structures)
        if (structure->IsBuilt()) weight += structure->GetBuildWeight(kind);
    return weight;
}

TTradeAreaInfo* TRegion::GetTradeArea() const {
    return GetDef().TradeArea;
}

bool TRegion::IsCapitalOrKey(OnlyUncontested only) const {
    const TStructureList& structures = GetCmn().Structures;
    if (structures.IsEmpty() || (only == OnlyUncontested::Yes && Contested)) return false;
    const TFaction& faction = GetFaction();
    auto servesFaction = [&](const TStructure& structure) {
        return MakesHub(structure) &&
               (structure.Faction == &faction || faction.HasInvestmentRightIn(*structure.Faction));
    };
    return structures.FindFirst(servesFaction) || faction.GetCapitalRegion() == this;
}

bool TRegion::IsNearCapitalOrKey(OnlyUncontested only) const {
    const TRegionLinks& links = GetDef().Links;
    return IsCapitalOrKey(only) || std::any_of(links.begin(), links.end(), [&](const TRegionLink& link) {
               return List.At(link.UID).IsCapitalOrKey(only);
           });
}

TRegion* TRegion::FindBestNeighbourHub(OnlyUncontested only) const {
    TRegion* best = nullptr;
    int bestLevel = Transport::None;
    for (const TRegionLink& link : GetDef().Links)
        if (TRegion& view = List.At(link.UID); view.GetCmn().TransportLvl > bestLevel && view.IsCapitalOrKey(only)) {
            best = &view;
            bestLevel = view.GetCmn().TransportLvl;
        }
    return best;
}

int TRegion::GetTransportFactor() const {
    return GetFaction().GetTransportProdCoeff(GetCmn().TransportLvl);
}
