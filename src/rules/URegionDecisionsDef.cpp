// Reading and finding regional decisions. A key that is absent or bad leaves the default that the header gives.
#include "rules/URegionDecisionsDef.h"

#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UFields.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TRgnDecisionDefs.LoadFromFile",
    .Extension = "rgd",
    .DuplicateContext = "Region Decision",
    .Loaded = " Region Decisions loaded, from ",
    .Files = " Decisions files.",
    .GapIn = "Region Decisions definitions",
    .Getter = "TRgnDecisionDefs.Get",
    .OutOfRange = "Region Decisions Index out of range (Index/MaxIndex):",
};

void ReadKey(const TDefFile& file, std::string_view key, int& field) {
    field = file.Int(key, field);
}
void ReadKey(const TDefFile& file, std::string_view key, bool& field) {
    field = file.Int(key, field) == 1;
}
void ReadKey(const TDefFile& file, std::string_view key, std::string& field) {
    field = file.Text(key);
}

/// Reads the key that is named like the field.
#define READ(field) ReadKey(file, #field, def.field)

void ReadIdentity(TRgnDecisionDef& def, const TDefFile& file) {
    READ(Name);
    READ(ShortName);
    READ(Text);
    READ(SubType);
    READ(ImageMap);
    READ(ImagePanel);
    READ(SoundsPlayed);
    def.Kind = file.Int("Kind", -1);
    def.Attributes = TAttributes(file.Text("Attributes"));
}

void ReadProgress(TRgnDecisionDef& def, const TDefFile& file) {
    READ(BaseSuccess);
    READ(BaseDecay);
    READ(Duration);
    READ(CanAbortPostRequest);
    READ(Effect_IsOneShot);
    READ(Effect_PostponeEnd);
    READ(Effect_RemoveFromFP);
    def.Duration = std::max(def.Duration, 1);
}

void ReadElementConditions(TRgnDecisionDef& def, const TDefFile& file) {
    READ(MustHaveInThisSUAttrib);
    READ(MustHaveAdjThisSUAttrib);
    READ(MustHaveRngThisSUAttrib);
    READ(MustHaveInThisSUFamily);
    READ(MustHaveAdjThisSUFamily);
    READ(MustHaveRngThisSUFamily);
    READ(MustBeWithinRange);
    READ(MustHaveNumQualify);
    def.MustBeWithinRange = std::max(def.MustBeWithinRange, 0);
    def.MustHaveNumQualify = std::max(def.MustHaveNumQualify, 1);
}

void ReadRegionConditions(TRgnDecisionDef& def, const TDefFile& file) {
    READ(MustBeHeadOfMidHierarchy);
    READ(MustBeHeadOfHighHierarchy);
    READ(MustBeCapital);
    READ(MustBeColCapital);
    READ(MustBeOwnedRegion);
    READ(MustNotBeOwnedRegion);
    READ(MustBeLand);
    READ(MustBeWater);
    READ(MustNotBePillaged);
    READ(MustBeUnderRevolt);
    READ(OwnMustBeBesieged);
    READ(OppMustBeBesieged);
    READ(MustNotBeBesieged);
    READ(MinCP);
    READ(MaxCP);
    READ(MinControl);
    READ(MaxControl);
    READ(MinLoyalty);
    READ(MaxLoyalty);
    READ(TrsptLevelMin);
    READ(TrsptLevelMax);
    READ(DevLevelMin);
    READ(DevLevelMax);
    READ(DevLevelCap);
    READ(CityMinLevel);
    READ(CityMaxLevel);
    READ(AvgCPColonialArea);
    READ(OwnerMustBeThisKind);
    READ(MinMustHaveThisColAreaSelf);
    READ(MaxMustHaveThisColAreaSelf);
    READ(ExcludeThisColAreaStatusOther);
    READ(MustBeThisRgnUID);
    READ(MustBeThisAreaUID);
    READ(MustBeThisTerrain);
    READ(MustBeTheseTerrains);
}

void ReadAttributeConditions(TRgnDecisionDef& def, const TDefFile& file) {
    READ(NeedThisAttribSelf);
    READ(NeedThisAttribOther);
    READ(ExcludeThisAttribSelf);
    READ(ExcludeThisAttribOther);
    READ(NeedThisStrucAttribAny);
    READ(NeedThisStrucAttribAdjSelf);
    READ(NeedThisStrucAttribAdjAny);
}

void ReadEffects(TRgnDecisionDef& def, const TDefFile& file) {
    READ(Effect_CPChange);
    READ(Effect_CPCap);
    READ(Effect_ResDiscoverChance);
    READ(Effect_RevoltTriggerChance);
    READ(Effect_RevoltRiskMod);
    READ(Effect_RevoltRiskModMin);
    READ(Effect_DevLevelMod);
    READ(Effect_TrsptLevelMod);
    READ(Effect_TrsptLevelCap);
    READ(Effect_ChangeLocalPop);
    READ(Effect_ChangePopAsNat);
    READ(Effect_EduMod);
    READ(Effect_EduCap);
    READ(Effect_StartStructure);
    READ(Effect_RiseOwnColStatusTo);
    READ(Effect_LowerOthColStatusTo);
    READ(Effect_Crisis);
    READ(Effect_RevealUnknownRgn);
    READ(Effect_Pillage);
    READ(Effect_ScriptFailIsFail);
    READ(Effect_ScriptFileName);
    READ(Effect_ScriptName);
    READ(Effect_RemoveOtherThisAttrib);
    READ(Effect_HideModReconSelf);
    READ(Effect_HideModSelf);
    READ(Effect_HideModReconOther);
    READ(Effect_HideModOther);
    READ(Effect_CbtToHitCoeffOwn);
    READ(Effect_CbtToHitCoeffOpp);
    READ(Effect_CbtRetPercCoeffOwn);
    READ(Effect_CbtRetPercCoeffOpp);
    def.Effect_ResDiscoverChance = std::min(def.Effect_ResDiscoverChance, 100);
    def.Effect_RevoltTriggerChance = std::min(def.Effect_RevoltTriggerChance, 100);
}

void ReadMessages(TRgnDecisionDef& def, const TDefFile& file) {
    READ(Effect_Str_CPChange);
    READ(Effect_Str_RevealUnknown);
    READ(Effect_Str_RevoltTrigger);
    READ(Effect_Str_ResDiscover);
    READ(Effect_Str_DevLevelChg);
    READ(Effect_Str_TrsptLevelChg);
    READ(Effect_Str_LocalPopChg);
    READ(Effect_Str_PopAsNatChg);
    READ(Effect_Str_StartStructure);
    READ(Effect_Str_RiseOwnStatus);
    READ(Effect_Str_LowerOthStatus);
    READ(Effect_Str_Crisis);
    READ(Effect_Str_Initiate);
    READ(Effect_Str_Success);
    READ(Effect_Str_Ongoing);
    READ(Effect_Str_HideModSelf);
    READ(Effect_Str_HideModOther);
}

void ReadAIWeights(TRgnDecisionDef& def, const TDefFile& file) {
    READ(AIRelativePickChance);
    READ(AIImprovedCalc);
    READ(AIBaseChance);
    READ(AIMustBeSea);
    READ(AIModChanceMoneyLevel);
    READ(AIModChanceWSULevel);
    READ(AIModChanceConscriptLevel);
    READ(AIModChanceGoodsLevel);
    READ(AIModChanceMoraleLevel);
    READ(AIModChanceEPChunk);
    READ(AIModChanceVPChunk);
    READ(AIModChanceIsStratRegion);
    READ(AIModChanceIsObjRegion);
    READ(AIModChanceCitylevel);
    READ(AIModChanceCutOffCityLevel);
    READ(AIModChanceCutOffCityValue);
    READ(AIModChanceHarborlevel);
    READ(AIModChanceCutOffHarborLevel);
    READ(AIModChanceCutOffHarborValue);
    READ(AIModChanceBesiegedOwn);
    READ(AIModChanceNotBesiegedOwn);
    READ(AIModChanceBesiegedOpp);
    READ(AIModChanceNotBesiegedOpp);
    READ(AIModChanceFortLevel);
    READ(AIModChanceCutOffFortLevel);
    READ(AIModChanceCutOffFortValue);
    READ(AIModChanceLoyaltyChunk);
    READ(AIModChanceControlChunk);
    READ(AIModChanceNoAdjEnemy);
    READ(AIModChanceAdjEnemy);
    READ(AIModChancePillaged);
    READ(AIModChanceNotPillaged);
    READ(AIModChanceHasEnemy);
    READ(AIModChanceNoEnemy);
    READ(AIModChanceEnemyChunk);
    READ(AIModChanceFriendlyChunk);
}

#undef READ

void ReadBlock(TRgnDecisionInput& block, const TDefFile& file, std::string_view assets, std::string_view special) {
    constexpr TAssetKey OwnKeys[] = {{"VP", &TCosts::VP}};
    block.Abs = ReadAssets(file, Concat(assets, "Abs_"), OwnKeys);
    block.Rel = ReadAssets(file, Concat(assets, "Rel_"), OwnKeys);
    block.Loyalty = file.StrictInt(Concat(special, "Loyalty"));
    block.Control = file.StrictInt(Concat(special, "Control"));
    block.OwnKind = file.StrictInt(Concat(special, "OwnKind"));
    ReadKey(file, Concat(special, "OnArea"), block.OnArea);
}

void ReadCostsAndGains(TRgnDecisionDef& def, const TDefFile& file) {
    ReadBlock(def.Input, file, "Inp_", "SpecialInputCost_");
    ReadBlock(def.Output, file, "Out_", "SpecialOutputGain_");
    def.Output.RelBaseFlatValue = file.StrictInt("RelBaseFlatValue");
    ReadKey(file, "RelBaseOwnRgnCityLevel", def.Output.RelBaseOwnRgnCityLevel);
    ReadKey(file, "RelBaseOwnAreaCityLevel", def.Output.RelBaseOwnAreaCityLevel);
    ReadKey(file, "RelBaseUseLoyCoeff", def.Output.RelBaseUseLoyCoeff);
}

} // namespace

TRgnDecisionDefs RgnDecisionDefs;

void TRgnDecisionDef::Read(const TDefFile& file) {
    for (auto read : {ReadIdentity, ReadProgress, ReadElementConditions, ReadRegionConditions, ReadAttributeConditions,
                      ReadEffects, ReadMessages, ReadAIWeights, ReadCostsAndGains})
        read(*this, file);
}

std::string TRgnDecisionDef::GetRandomSound() const {
    const int count = CountFields(SoundsPlayed);
    return count <= 1 ? SoundsPlayed : std::string(GetField(SoundsPlayed, Dice(count)));
}

std::string TRgnDecisionDef::GetLargePanelImage() const {
    const std::string name = Concat("LG_", StripLastExtension(ImagePanel));
    return Display().ImageSize(name) ? name : "NothingBitmap";
}

TRgnDecisionDefs::TRgnDecisionDefs() : TDefList(ListInfo) {}

void TRgnDecisionDefs::Load() {
    LoadFromFile(RgnDecisionsFolder);
}

std::vector<int> TRgnDecisionDefs::ListOfKind(int kind) const {
    std::vector<int> indexes;
    for (int index = 0; index < Count(); ++index)
        if (Items[index]->Kind == kind) indexes.push_back(index);
    return indexes;
}

const TRgnDecisionDef* TRgnDecisionDefs::FindByAttribute(std::string_view text) const {
    return FindIf([&](const TRgnDecisionDef& def) { return def.HasAttribute(text); });
}
