// Reading the battle plans, and the questions that a plan can answer by itself.
#include "combat/plans/UBattlePlanDef.h"

#include "combat/UBattleTypes.h"
#include "foundation/files/UPaths.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TBattlePlanDefs.LoadFromFile",
    .Extension = "bpl",
    .Loaded = " Battle plans loaded, from ",
    .Files = " files.",
    .GapIn = "Definitions",
    .Getter = "TBattlePlanDefs.Get",
    .OutOfRange = "BP Index out of range (Index/MaxIndex):",
};

template <class Value>
struct TKey {
    const char* Name;
    Value TBattlePlanDef::* Field;
};

// A key is named like its field, and the field's first value is its default.
#define KEY(field) {#field, &TBattlePlanDef::field}
// clang-format off
constexpr TKey<int> IntKeys[] = {
    KEY(Kind), KEY(BranchToFailure), KEY(BranchToCountered), KEY(BranchSmaller),
    KEY(MaxStrat), KEY(MaxOff), KEY(MaxDef), KEY(MinStrat), KEY(MinOff), KEY(MinDef),
    KEY(NumThisAttribOwn), KEY(NumThisAttribOpp), KEY(MinTrenchOwn), KEY(MinTrenchOpp), KEY(MaxTrenchOpp),
    KEY(SuccessBase), KEY(CounterValue), KEY(OwnCohSuccess), KEY(OwnCohFail), KEY(OwnCohCountered),
    KEY(SwitchROE), KEY(ModMTTSG), KEY(ModFrontageChange), KEY(ModSignature), KEY(ModOppSignature),
    KEY(OwnBypassSupport), KEY(OppBypassSupport), KEY(ModExtraCohCbt), KEY(ModOppExtraCohCbt), KEY(ModIgnoreTrench),
    KEY(ModRangedToHit), KEY(ModAssault), KEY(ModProtModifier), KEY(ModOppProtModifier),
    KEY(ModRangedCohDmg), KEY(ModRangedHitDmg), KEY(ModAssaultCohDmg), KEY(ModAssaultHitDmg),
    KEY(ModOppRangedCohDmg), KEY(ModOppRangedHitDmg), KEY(ModOppAssaultCohDmg), KEY(ModOppAssaultHitDmg),
    KEY(AIModChanceInfChunk), KEY(AIModChanceCavChunk), KEY(AIModChanceArtChunk), KEY(AIModChanceTankChunk),
    KEY(AIModChanceLdrStr), KEY(AIModChanceLdrOff), KEY(AIModChanceLdrDef),
    KEY(AIModChancePostureNeu), KEY(AIModChancePostureOff), KEY(AIModChancePostureDef), KEY(AIModChancePosturePas),
    KEY(AIModChanceHigherDifCbtPwr), KEY(AIModChanceLowerDifCbtPwr),
};
constexpr TKey<bool> FlagKeys[] = {
    KEY(ModIgnoreTQCrossing), KEY(ModIgnoreTQLanding), KEY(ModIgnoreTQSieging),
    KEY(ModIgnoreOppTQCrossing), KEY(ModIgnoreOppTQLanding), KEY(ModIgnoreOppTQSieging),
};
constexpr TKey<std::string> TextKeys[] = {
    KEY(Name), KEY(Text), KEY(ImageSmall), KEY(ImageMedium), KEY(Attributes),
    KEY(AllowLdrAttributes), KEY(ForbidLdrAttributes), KEY(NeedThisAttribOwn), KEY(NeedThisAttribOpp),
};
constexpr TKey<TBattlePlanDef::TSet> SetKeys[] = {
    KEY(Deployments), KEY(OwnAllowedFamilies), KEY(AllowTerrains), KEY(ForbidTerrains),
};
// clang-format on
#undef KEY

TBattlePlanDef::TSet ReadSet(std::string_view text) {
    if (text.empty()) return std::nullopt;
    TByteSet set;
    ParseByteSet(text, set);
    return set;
}

void ReadBands(const TDefFile& file, std::string_view prefix, TBattlePlanDef::TChanceBands& bands) {
    bands.LowLevel = file.Int(Concat(prefix, "LowLevel"), bands.LowLevel);
    bands.LowValue = file.Int(Concat(prefix, "LowValue"));
    bands.HighLevel = file.Int(Concat(prefix, "HighLevel"), bands.HighLevel);
    bands.HighValue = file.Int(Concat(prefix, "HighValue"));
}

bool Holds(const TBattlePlanDef::TSet& set, int value) {
    return set && IsIndexOf(value, *set) && (*set)[value];
}

} // namespace

TBattlePlanDefs BattlePlanDefs;

void TBattlePlanDef::Read(const TDefFile& file) {
    for (const auto& key : IntKeys) this->*key.Field = file.Int(key.Name, this->*key.Field);
    for (const auto& key : FlagKeys) this->*key.Field = file.Int(key.Name) == 1;
    for (const auto& key : TextKeys) this->*key.Field = file.Text(key.Name);
    for (const auto& key : SetKeys) this->*key.Field = ReadSet(file.Text(key.Name));
    for (int index = 0; index < CountOf(CounterBP); ++index)
        CounterBP[index] = file.Int(Concat("CounterBP", index + 1), NoUID);
    ReadBands(file, "SuccessCoh", SuccessCoh);
    ReadBands(file, "SuccessLdr", SuccessLdr);
    BypassAlsoRanged = file.Flag("BypassAlsoRanged");
    Background = file.Color("Background");
    Color = file.Color("Color");
}

bool TBattlePlanDef::IsFamilyAllowed(int family) const {
    return !OwnAllowedFamilies || Holds(OwnAllowedFamilies, family);
}

bool TBattlePlanDef::IsDeploymentAllowed(int deployment) const {
    return Holds(Deployments, deployment);
}

bool TBattlePlanDef::IsTerrainAllowed(int terrainUID) const {
    return (!AllowTerrains || Holds(AllowTerrains, terrainUID)) && !Holds(ForbidTerrains, terrainUID);
}

int TBattlePlanDef::CountCounters() const {
    return CountOf(CounterBP) - static_cast<int>(std::count(CounterBP.begin(), CounterBP.end(), NoUID));
}

bool TBattlePlanDef::CountersPlan(int planUID) const {
    const TBattlePlanDef* other = BattlePlanDefs.Get(planUID);
    return other && other->IsCounterPlan(UID);
}

TBattlePlanDefs::TBattlePlanDefs() : TDefList(ListInfo) {}

void TBattlePlanDefs::Load() {
    LoadFromFile(BattlePlansFolder);
}

void TBattlePlanDefs::LoadFromFile(std::string_view folder) {
    LoadFiles(folder);
}

const TBattlePlanDef* TBattlePlanDefs::GetBranch(const TBattlePlanDef* plan, int result) const {
    if (!plan || (result != PlanResult::Failed && result != PlanResult::Countered)) return plan;
    const TBattlePlanDef* branch = result == PlanResult::Countered ? TryGet(plan->BranchToCountered) : nullptr;
    if (!branch) branch = TryGet(plan->BranchToFailure);
    return branch ? branch : plan;
}
