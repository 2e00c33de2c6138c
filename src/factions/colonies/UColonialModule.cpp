// Colonial areas: reading them, who leads in them, what they cost, and spheres of influence.
#include "factions/colonies/UColonialModule.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UNews.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr const char* Loader = "TColonialModule.Create";

/// Of the people, so many points of loyalty follow a colony to its new owner.
constexpr int LoyaltyThatFollows = 5;
/// Upkeep falls as a region's development rises towards this.
constexpr int DevelopmentWithoutUpkeep = 150;
/// What a structure that is not colonial adds to the chance, in thousandths, of a deeper influence.
constexpr int InfluenceOfOtherStructure = 5;

/// A line is an area and its capital region. Nothing when it names no area.
std::unique_ptr<TColonialArea> ReadColonialArea(std::string_view line) {
    Fields fields(line);
    const int areaUID = fields.NextInt(NotANumber);
    const int capitalUID = fields.NextInt();
    if (areaUID == NotANumber) {
        LogMsg({Loader, "Unable to find the UID for Colonial Area of alias", line}, Error);
        return nullptr;
    }
    if (!Areas.IsArea(areaUID)) {
        LogMsg({Loader, "This colonial area", areaUID,
                "is not defined as an area, check that all Colonial Areas are correctly defined.", line},
               Error);
        return nullptr;
    }
    if (capitalUID == 0 || !RegionDefs.IsRegion(capitalUID))
        LogMsg({Loader, "This colonial area", areaUID, "don't have a proper capital identifier (Alias to 0).", line},
               Error);

    auto colony = std::make_unique<TColonialArea>();
    colony->UID = areaUID;
    colony->Area = Areas.Get(areaUID);
    colony->Name = colony->Area->Name;
    colony->CapitalUID = RegionDefs.IsRegion(capitalUID) ? capitalUID : 0;
    return colony;
}

void LinkRegions(const TColonialArea& colony) {
    for (int uid : *colony.Area) {
        TRegionDef* region = RegionDefs.Get(uid);
        if (!region) continue;
        if (region->ColonialArea != NoUID)
            LogMsg({Loader, "This colonial area", colony.UID, "is trying to link region", uid, region->Name,
                    "but the region was already linked."},
                   Error);
        region->ColonialArea = colony.UID;
    }
}

bool IsColonialPower(const TFaction& faction) {
    return faction.GetKind() == FactionKind::Major || faction.GetKind() == FactionKind::Minor;
}

/// In hundredths of money.
int RegionUpkeep(TRegionCmn& region, const TFaction& owner) {
    const int status = GameSim->Regions->GetMaxColonialStatus(region.UID);
    if (region.IsBlocked() || !IsColonyStatus(status)) return 0;
    const auto [perThousand, perRegion] =
        status == ColonyStatus::Protectorate ? std::pair(colProtMoneyCostsPer100H, colProtMoneyCostsPerRgnH)
        : status == ColonyStatus::Colony     ? std::pair(colColMoneyCostsPer100H, colColMoneyCostsPerRgnH)
                                             : std::pair(colDomMoneyCostsPer100H, colDomMoneyCostsPerRgnH);
    const int base = Round(region.GetPopTotal() / 1000.0 * perThousand) + perRegion;
    const int cost = PercentOf(base, DevelopmentWithoutUpkeep - region.Development);
    return ApplyPercent(cost, std::max(-100, owner.FM_GetFacModValue(Modifier::ColonialUpkeep)));
}

void HandOver(TRegion& giver, TRegion& receiver, WithInfluence influence) {
    const int loyalty = Clamp(giver.GetLoyalty(), 0, LoyaltyThatFollows);
    giver.SetLoyalty(giver.GetLoyalty() - loyalty);
    receiver.SetLoyalty(receiver.GetLoyalty() + loyalty);
    receiver.SetControl(std::min(100, receiver.Control + giver.Control));
    giver.SetControl(0);

    // Points and status each pull the other along, so both are read before either is set.
    const int passing = influence == WithInfluence::Yes ? giver.ColonialCP : 0, left = giver.ColonialCP - passing;
    const int points = std::min(100, receiver.ColonialCP + passing);
    const int status = std::max(receiver.ColonialStatus, giver.ColonialStatus);
    receiver.SetColonialCP(points);
    receiver.SetColonialStatus(status);
    giver.SetColonialCP(left);
    giver.SetColonialStatus(left > 0 ? ColonyStatus::Influence : ColonyStatus::None);
}

void RankRival(TSOIRank& rank, const TSOIRank::TRival& rival) {
    if (rival.AverageCP > rank.First.AverageCP) {
        rank.Second = rank.First;
        rank.First = rival;
    } else if (rival.AverageCP > rank.Second.AverageCP) {
        rank.Second = rival;
    }
}

} // namespace

bool IsColonyStatus(int status) {
    return status >= ColonyStatus::Protectorate && status <= ColonyStatus::Dominion;
}

int TColonialArea::GetStatus() const {
    return GameSim->Regions->GetMaxColonialStatus(CapitalUID);
}

TFaction* TColonialArea::GetOwner() const {
    return GameSim->Regions->GetTopColonialFaction(CapitalUID);
}

int TColonialArea::GetMaxStatus() const {
    int highest = ColonyStatus::Influence;
    for (int region : *Area) highest = std::max(highest, GameSim->Regions->GetMaxColonialStatus(region));
    return highest;
}

TFaction* TColonialArea::GetDominantFaction(const TFaction* preferred) const {
    const int highest = GetMaxStatus();
    TFaction* dominant = nullptr;
    for (int region : *Area) {
        if (GameSim->Regions->GetMaxColonialStatus(region) < highest) continue;
        dominant = GameSim->Regions->GetTopColonialFaction(region);
        if (dominant && dominant == preferred) break;
    }
    return dominant;
}

int TColonialArea::GetAverageCP(const TFaction& faction, int capitalWeight) const {
    int sum = 0, weights = 0;
    for (int region : *Area) {
        const TRegion* view = faction.Regions->Find(region);
        if (!view) continue;
        const int weight = region == CapitalUID ? capitalWeight : 1;
        sum += weight * view->ColonialCP;
        weights += weight;
    }
    return sum <= 0 ? sum : std::max(1, Round(double(sum) / std::max(1, weights)));
}

int TColonialArea::GetSOIWeight(const TFaction& faction) const {
    return faction.GetRegionSOIValue(CapitalUID) * Area->Count();
}

void TColonialArea::RaiseCP(TFaction& faction, int amount, ForceCP force, int excludedRegionUID, int cap) const {
    for (int region : *Area) {
        if (region == excludedRegionUID) continue;
        TRegion& view = faction.Regions->At(region);
        const int points = view.ColonialCP;
        const bool mayChange = amount > 0 ? points < cap : points != FullColonialCP;
        if (mayChange && (force == ForceCP::Yes || points + amount <= 100))
            view.SetColonialCP(std::min(cap, points + amount));
    }
}

void TColonialArea::TransferTo(TFaction& receiver, TFaction& giver, WithInfluence influence) const {
    TRegionCmns& regions = *GameSim->Regions;
    for (int uid : *Area) {
        TRegion& given = giver.Regions->At(uid);
        TRegion& received = receiver.Regions->At(uid);
        if (given.ColonialCP == FullColonialCP || given.ColonialStatus >= ColonyStatus::Controlled) continue;
        HandOver(given, received, influence);
        if (TRegionCmn& region = regions.GetItem(uid); region.LegitOwnerUID == giver.UID) {
            region.LegitOwnerUID = receiver.UID;
            regions.UpdateLegitOwners();
        }
        regions.TransfertStruc(receiver, uid, {.FromFaction = giver.UID});
        regions.Update(uid);
    }
    GameSim->Colonies->SetColonyStatus(UID, RivalDecay::No);
}

TColonialModule::TColonialModule() {
    LoadAreas(Concat(ColonialDataFolder, "\\ColonialAreas.ini"));
}

void TColonialModule::LoadAreas(std::string_view path) {
    for (TRegionDef* region : RegionDefs) region->ColonialArea = NoUID;
    ColonialAreas.Clear();
    for (const std::string& written : ReadLines(path).value_or(Lines{})) {
        std::string line(Trim(written));
        if (line.empty()) continue;
        TFileParser::ParseLine(line);
        if (auto colony = ReadColonialArea(line)) LinkRegions(*ColonialAreas.Add(std::move(colony)));
    }
}

TColonialArea* TColonialModule::Get(int index) const {
    if (TColonialArea* colony = ColonialAreas.TryGet(index)) return colony;
    LogMsg({"TColonialModule.Get", "Index out of range (Index/MaxIndex):", index, Count() - 1}, Critical);
    return ColonialAreas.TryGet(0);
}

TColonialArea* TColonialModule::FindArea(int areaUID) const {
    for (TColonialArea* colony : ColonialAreas)
        if (colony->UID == areaUID) return colony;
    return nullptr;
}

TColonialArea* TColonialModule::GetAreaOfRegion(int regionUID) const {
    const int areaUID = RegionDefs.IsRegion(regionUID) ? RegionDefs.Get(regionUID)->ColonialArea : NoUID;
    return areaUID == NoUID ? nullptr : FindArea(areaUID);
}

int TColonialModule::GetAreaCapitalUID(int areaUID) const {
    const TColonialArea* colony = FindArea(areaUID);
    return colony ? colony->CapitalUID : NoUID;
}

int TColonialModule::GetRegionAreaCapital(int regionUID) const {
    const TColonialArea* colony = GetAreaOfRegion(regionUID);
    return colony ? colony->CapitalUID : NoUID;
}

int TColonialModule::GetRegionAreaStatus(int regionUID) const {
    const TColonialArea* colony = GetAreaOfRegion(regionUID);
    return colony ? colony->GetStatus() : ColonyStatus::None;
}

TFaction* TColonialModule::GetRegionAreaOwner(int regionUID) const {
    const TColonialArea* colony = GetAreaOfRegion(regionUID);
    return colony ? colony->GetOwner() : nullptr;
}

bool TColonialModule::IsAreaCapital(int regionUID) const {
    const TColonialArea* colony = GetAreaOfRegion(regionUID);
    return colony && colony->CapitalUID == regionUID;
}

TDoubleList TColonialModule::CalcColonialUpkeep(const TFaction* faction, int areaUID) const {
    TDoubleList upkeep;
    for (const TColonialArea* colony : ColonialAreas) {
        if ((areaUID != NoUID && colony->UID != areaUID) || !IsColonyStatus(colony->GetStatus())) continue;
        const TFaction* owner = colony->GetOwner();
        if (!owner || (faction && owner != faction) || !IsColonialPower(*owner)) continue;
        for (int region : *colony->Area)
            if (const int cost = RegionUpkeep(GameSim->Regions->GetItem(region), *owner))
                upkeep.SetValue(owner->UID, cost, Accumulate::Yes);
    }
    return upkeep;
}

int TColonialModule::GetColonialUpkeep(const TFaction& faction, int areaUID) const {
    return Round(CalcColonialUpkeep(&faction, areaUID).GetValue(faction.UID) / 100.0);
}

void TColonialModule::CheckSOIImprovements() {
    for (const TColonialArea* colony : ColonialAreas) {
        TFaction* owner = colony->GetOwner();
        if (colony->GetStatus() < ColonyStatus::Influence || !owner || !IsColonialPower(*owner)) continue;
        const int level = owner->GetRegionSOIValue(colony->CapitalUID);
        if (level >= std::abs(colSOIValDefault)) continue;

        const TRegion& capital = owner->Regions->At(colony->CapitalUID);
        double chance = 0;
        for (const TStructure* structure : capital.Structures) {
            const TStrucDef& def = structure->GetDef();
            chance += def.ColonialStructure ? def.MinCP / 10.0 : InfluenceOfOtherStructure;
        }
        if (chance < Dice(1000)) continue;
        owner->Diplomacy.SpheresOfInfluence.SetValue(colony->UID, level + 1);
        owner->BuildSOIArray();
        owner->Events->AddMessage(News::InfluenceDeepens, colony->CapitalUID,
                                  {colony->Name, capital.Name, Concat(level + 1)});
    }
}

std::array<int, 5> TColonialModule::CountAreasByStatus(const TFaction& faction) const {
    std::array<int, 5> counts{};
    for (const TColonialArea* colony : ColonialAreas)
        if (const int status = colony->GetStatus(); IsIndexOf(status, counts) && colony->GetOwner() == &faction)
            ++counts[status];
    return counts;
}

std::vector<TSOIRank> TColonialModule::GetSOIRanking(const TFaction& faction) const {
    TDoubleList weights;
    for (int index = 0; index < Count(); ++index)
        if (faction.GetRegionSOIValue(Get(index)->CapitalUID) > 0)
            weights.Add(index, Get(index)->GetSOIWeight(faction));
    weights.Sort(Descending::Yes, ByValue::Yes);

    std::vector<TSOIRank> ranking;
    for (const auto& weighed : weights) {
        const TColonialArea& colony = *Get(weighed.Key);
        const int capitalWeight = colony.Area->Count();
        TSOIRank& rank = ranking.emplace_back();
        rank.AreaUID = colony.UID;
        rank.AverageCP = colony.GetAverageCP(faction, capitalWeight);
        for (const TFaction* rival : *GameSim->Factions) {
            if (rival == &faction || rival->IsTribal()) continue;
            if (const int points = colony.GetAverageCP(*rival, capitalWeight)) RankRival(rank, {rival->UID, points});
        }
    }
    return ranking;
}
