// What a regional decision is like in the game in play, and its description for the player.
#include "foundation/lists/ULists.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"
#include "rules/UStrucDef.h"
#include "rules/UTerrainDef.h"
#include "world/URegionTypes.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

using Decision = TRgnDecisionDef;

bool InTutorial() {
    return GameSim && GameSim->IsTutorial;
}

/// Localised lines, joined as they are: they bring their own breaks. Each heading begins a part.
struct TDescription {
    void Add(std::string_view key, std::initializer_list<TLocalArgument> values = {}) {
        Parts.back().Text += FormatLocal(GetLocalString(key), values);
    }
    void AddIf(bool holds, std::string_view key, std::initializer_list<TLocalArgument> values = {}) {
        if (holds) Add(key, values);
    }
    void AddNonZero(std::string_view key, int value) { AddIf(value != 0, key, {value}); }
    void AddSigned(std::string_view key, int value) { AddIf(value != 0, key, {WriteFigure(value, Figure::Change)}); }
    /// The better forces hide, the worse they are found.
    void AddHiding(std::string_view key, int value) { AddSigned(key, -value); }
    void AddNonEmpty(std::string_view key, const std::string& value) { AddIf(!value.empty(), key, {value}); }

    template <class Named>
    void AddNameOf(std::string_view key, const Named* named) {
        if (named) Add(key, {named->Name});
    }

    void AddAssets(std::string_view headingKey, const TCosts& assets) {
        if (AssetsAreEmpty(assets)) return;
        StartPart(headingKey);
        Parts.back().Text = AssetsToText(assets, AssetMarkup::Plain) + BlockDelimiter;
        Parts.emplace_back(); // what follows is a sentence of its own
    }

    /// A change of loyalty or control, followed by in whose regions.
    void AddChange(const TRgnDecisionInput& block, int amount, std::string_view areaKey, std::string_view regionKey) {
        if (amount <= 0) return;
        Add(block.OnArea ? areaKey : regionKey, {amount});
        AddIf(block.OwnKind == OwnKind::Own, "strRGDSpecialChangeOwn");
        AddIf(block.OwnKind == OwnKind::Enemy, "strRGDSpecialChangeEnemy");
        AddIf(block.OwnKind == OwnKind::Everyone, "strRGDSpecialChangeEveryone");
    }

    void StartPart(std::string_view headingKey) { Parts.push_back({GetLocalString(headingKey), ""}); }
    /// The same after an empty line.
    void StartSection(std::string_view headingKey) {
        Parts.back().Text += BlockDelimiter;
        StartPart(headingKey);
    }

    std::string GetText() const {
        std::string text;
        for (const TPart& part : Parts) text += part.Heading + part.Text;
        return text;
    }

    struct TPart {
        std::string Heading, Text;
    };
    std::vector<TPart> Parts{1};
};

std::string InOneLine(std::string_view text) {
    return std::string(Trim(ReplaceEach(RemoveChar(text, '@'), "\xA7", " ")));
}

/// "only at sea; not during a siege."
std::string InOneSentence(std::string_view text) {
    Lines clauses;
    for (const std::string& line : SplitToList(text, BlockDelimiter)) {
        std::string clause(Trim(line));
        if (clause.empty()) continue;
        if (clause.back() == '.') clause.pop_back();
        clauses.push_back(LowerCase(clause.substr(0, 1)) + clause.substr(1));
    }
    return clauses.empty() ? "" : Join(clauses, "; ") + ".";
}

/// Percents of the level of a town are read as amounts. Whole ones are better told for each level.
void DescribeShares(const Decision& def, TDescription& out) {
    const TCosts perLevel = def.GetYieldPerLevel();
    if (AssetsAreEmpty(perLevel)) return out.AddAssets("strRGDAssetsRelative", def.Output.Rel);
    out.AddAssets("strRGDAssetsPerLevel", perLevel);
}

void DescribeYields(const Decision& def, TDescription& out) {
    out.AddAssets("strRGDAssetsHeader", def.Output.Abs);
    DescribeShares(def, out);
    out.AddChange(def.Output, def.Output.Control, "strRGDMCAreaChange", "strRGDMCRegionChange");
    out.AddChange(def.Output, def.Output.Loyalty, "strRGDLoyAreaChange", "strRGDLoyRegionChange");
}

void DescribeChanges(const Decision& def, TDescription& out) {
    out.AddChange(def.Input, def.Input.Loyalty, "strRGDLoyAreaCost", "strRGDLoyRegionCost");
    out.AddChange(def.Input, def.Input.Control, "strRGDMCAreaCost", "strRGDMCRegionCost");
    out.AddNameOf("strRGDStructure", StrucDefs.TryGet(def.Effect_StartStructure));
    out.AddIf(def.Effect_RevealUnknownRgn, "strRGDExplore");
    out.AddIf(def.Effect_Pillage, "strRGDPillage");
    out.AddIf(def.Effect_ResDiscoverChance > 0, "strRGDProspect", {def.Effect_ResDiscoverChance});
    out.AddIf(def.Effect_CPChange != 0, "strRGDCPChange",
              {WriteFigure(def.Effect_CPChange, Figure::Change), def.Effect_CPCap});
    out.AddIf(def.Effect_RevoltTriggerChance > 0, "strRGDRevolt", {def.Effect_RevoltTriggerChance});
    out.AddIf(def.Effect_RevoltRiskMod > 0, "strRGDRevoltRiskRises", {def.Effect_RevoltRiskMod});
    out.AddIf(def.Effect_RevoltRiskMod < 0, "strRGDRevoltBaseChange",
              {-def.Effect_RevoltRiskMod, def.Effect_RevoltRiskModMin});
    out.AddSigned("strRGDDevChange", def.Effect_DevLevelMod);
    out.AddIf(def.Effect_EduMod != 0, "strRGDEducationChange",
              {WriteFigure(def.Effect_EduMod, Figure::Change), def.Effect_EduCap});
    out.AddSigned("strRGDTransportChange", def.Effect_TrsptLevelMod);
    out.AddSigned("strRGDPopSameRepartitionChange", def.Effect_ChangeLocalPop);
    out.AddSigned("strRGDPopAlterRepartitionChange", def.Effect_ChangePopAsNat);
    out.AddIf(def.Effect_RiseOwnColStatusTo != -1, "strRGDColStatusChange",
              {ColonialTypeLabel(def.Effect_RiseOwnColStatusTo)});
    out.AddIf(def.Effect_LowerOthColStatusTo != -1, "strRGDColStatusOtherChange",
              {ColonialTypeLabel(def.Effect_LowerOthColStatusTo)});
    out.AddNonZero("strRGDCrisisTrigger", def.Effect_Crisis);
    if (!def.Effect_ScriptFileName.empty() && !def.Effect_ScriptName.empty())
        out.Add("strRGDTriggerScript", {GetLocalString(def.Effect_ScriptName)});
    out.AddNonEmpty("strRGDRemoveOtherThisAttrib", def.Effect_RemoveOtherThisAttrib);
    out.AddHiding("strRGDHideModReconSelf", def.Effect_HideModReconSelf);
    out.AddHiding("strRGDHideModSelf", def.Effect_HideModSelf);
    out.AddHiding("strRGDHideModReconOther", def.Effect_HideModReconOther);
    out.AddHiding("strRGDHideModOther", def.Effect_HideModOther);
}

bool MayBeEndedByTribes(const Decision& def) {
    return def.Kind == DecisionKind::Colonial && !def.MustBeOwnedRegion && rgdRemChanceAgainstHostile > 0;
}

/// One that ends in its first turn has not been paid for yet.
std::string_view GetTribesText(const Decision& def) {
    return def.Effect_PostponeEnd && def.GetDuration() > 1 ? "strRGDHostileTribesCost" : "strRGDHostileTribes";
}

void DescribeProgress(const Decision& def, TDescription& out) {
    const int turns = def.GetDuration();
    const std::string length = FormatLocal(GetLocalString(turns == 1 ? "strRGDOneTurn" : "strRGDTurns"), {turns});
    const bool isHiding = def.Effect_HideModSelf != 0 || def.Effect_HideModReconSelf != 0 ||
                          def.Effect_HideModOther != 0 || def.Effect_HideModReconOther != 0;
    if (def.Effect_IsOneShot && !def.Effect_PostponeEnd && turns == 1 && !isHiding)
        out.Add("strRGDAtOnce"); // and what it does lasts longer
    else if (def.Effect_IsOneShot)
        out.Add(def.Effect_PostponeEnd ? "strRGDPostponed" : "strRGDContinuous", {length});
    else
        out.Add("strRGDDuration", {length});
    out.AddIf(def.BaseDecay > 0, "strRGDDecayRate", {def.BaseDecay});
    out.AddIf(MayBeEndedByTribes(def), GetTribesText(def), {rgdRemChanceAgainstHostile});
    out.AddIf(def.CanAbortPostRequest, "strRGDAbortable");
    out.AddIf(def.Effect_RemoveFromFP, "strRGDRemoveFP");
    out.AddIf(def.OwnerMustBeThisKind != -1, "strRGDOwnerKind", {FactionKindLabel(def.OwnerMustBeThisKind)});
}

void DescribeElementsNeeded(const Decision& def, TDescription& out) {
    // Only the texts of the ranged conditions have a place for the range.
    const auto attribute = [&](std::string_view key, const std::string& tag) {
        out.AddIf(!tag.empty(), key, {def.MustHaveNumQualify, tag, def.MustBeWithinRange});
    };
    const auto families = [&](std::string_view key, const std::string& list) {
        TByteSet set;
        ParseByteSet(list, set);
        out.AddIf(!list.empty(), key, {def.MustHaveNumQualify, ModelFamilyListLabel(set), def.MustBeWithinRange});
    };
    families("strRGDConstraintFamily", def.MustHaveInThisSUFamily);
    families("strRGDConstraintFamilyAdj", def.MustHaveAdjThisSUFamily);
    families("strRGDConstraintFamilyRng", def.MustHaveRngThisSUFamily);
    attribute("strRGDConstraintAttrib", def.MustHaveInThisSUAttrib);
    attribute("strRGDConstraintAttribAdj", def.MustHaveAdjThisSUAttrib);
    attribute("strRGDConstraintAttribRng", def.MustHaveRngThisSUAttrib);
}

void DescribeRegionNeeded(const Decision& def, TDescription& out) {
    out.AddIf(def.MustBeHeadOfMidHierarchy || def.MustBeHeadOfHighHierarchy, "strRGDConstraintHeadRegion");
    out.AddIf(def.MustBeCapital, "strRGDConstraintCapital");
    out.AddIf(def.MustBeColCapital, "strRGDConstraintColonialCapital");
    out.AddIf(def.MustBeOwnedRegion, "strRGDConstraintOwnRegion");
    out.AddIf(def.MustNotBeOwnedRegion, "strRGDConstraintNotOwnRegion");
    out.AddIf(def.MustBeUnderRevolt, "strRGDConstraintRevolt");
    out.AddIf(!def.MustBeLand, "strRGDAllowNotLand");
    out.AddIf(def.MustBeWater, "strRGDConstraintWater");
    out.AddIf(def.MustNotBePillaged, "strRGDConstraintNotPillage");
    out.AddIf(def.MustNotBeBesieged, "strRGDConstraintNotBesieged");
    out.AddIf(def.OwnMustBeBesieged, "strRGDConstraintOwnBesieged");
    out.AddIf(def.OppMustBeBesieged, "strRGDConstraintOppBesieged");

    out.AddNonEmpty("strRGDConstraintOwnRGDAttrib", def.NeedThisAttribSelf);
    out.AddNonEmpty("strRGDConstraintOtherRGDAttrib", def.NeedThisAttribOther);
    out.AddNonEmpty("strRGDConstraintOwnNotRGDAttrib", def.ExcludeThisAttribSelf);
    out.AddNonEmpty("strRGDConstraintOtherNotRGDAttrib", def.ExcludeThisAttribOther);
    out.AddNonEmpty("strRGDConstraintNeedThisStrucAttribAny", def.NeedThisStrucAttribAny);
    out.AddNonEmpty("strRGDConstraintNeedThisStrucAttribAdjSelf", def.NeedThisStrucAttribAdjSelf);
    out.AddNonEmpty("strRGDConstraintNeedThisStrucAttribAny", def.NeedThisStrucAttribAdjAny);

    const int lowest = def.MinMustHaveThisColAreaSelf, highest = def.MaxMustHaveThisColAreaSelf;
    const auto standing = [](int status) {
        return ColonialTypeLabel(std::clamp(status, ColonyStatus::Lowest, ColonyStatus::National));
    };
    if (lowest == highest)
        out.Add("strRGDConstraintOneColStatus", {standing(lowest)});
    else if (lowest > Decision::NoLowestStatus || highest < Decision::NoHighestStatus)
        out.Add("strRGDConstraintColStatus", {standing(lowest), standing(highest)});
    out.AddIf(def.ExcludeThisColAreaStatusOther < Decision::NoHighestStatus, "strRGDConstraintOthColStatus",
              {ColonialTypeLabel(def.ExcludeThisColAreaStatusOther)});
    if (RegionDefs.IsRegion(def.MustBeThisRgnUID))
        out.AddNameOf("strRGDConstraintSpecificRegion", RegionDefs.Get(def.MustBeThisRgnUID));
    if (Areas.IsArea(def.MustBeThisAreaUID))
        out.AddNameOf("strRGDConstraintSpecificArea", Areas.Get(def.MustBeThisAreaUID));
}

void DescribeLevelsNeeded(const Decision& def, TDescription& out) {
    const auto percentRange = [&](std::string_view key, int low, int high) {
        out.AddIf(low > 0 || high < 100, key, {low, high});
    };
    percentRange("strRGDConstraintMC", def.MinControl, def.MaxControl);
    percentRange("strRGDConstraintLoyalty", def.MinLoyalty, def.MaxLoyalty);
    percentRange("strRGDConstraintCP", def.MinCP, def.MaxCP);
    if (def.DevLevelMin > 0)
        percentRange("strRGDConstraintDev", def.DevLevelMin, def.DevLevelMax);
    else
        out.AddIf(def.DevLevelMax < 100, "strRGDConstraintDevMost", {def.DevLevelMax});
    out.AddIf(def.DevLevelCap != 100, "strRGDConstraintDevCap", {def.DevLevelCap});
    out.AddIf(def.TrsptLevelMin > 0 || def.TrsptLevelMax < Decision::BestNetwork, "strRGDConstraintTransport",
              {NetworkLabel(def.TrsptLevelMin), NetworkLabel(def.TrsptLevelMax)});
    out.AddIf(def.CityMinLevel > 0, "strRGDConstraintMinCity", {def.CityMinLevel});
    out.AddIf(def.CityMaxLevel < Decision::AnyCityLevel, "strRGDConstraintMaxCity", {def.CityMaxLevel});
    out.AddIf(def.AvgCPColonialArea > 0, "strRGDConstraintAvgCP", {def.AvgCPColonialArea});
    out.AddIf(def.MustBeThisTerrain != NoUID, "strRGDConstraintTerrain");
    out.AddIf(!def.MustBeTheseTerrains.empty(), "strRGDConstraintTerrain");
    if (def.HasAttribute("*Prospector*")) {
        const TTerrainDef* terrain = TerrainDefs.TryGet(def.MustBeThisTerrain);
        out.Add("strRGDConstraintNoUnknownRes", {terrain ? terrain->Name : std::string()});
    }
}

void DescribeCostsAndEffects(const Decision& def, TDescription& out) {
    out.AddAssets("strRGDAssetsCostHeader", def.Input.Abs);
    out.AddAssets("strRGDAssetsCostRelative", def.Input.Rel);
    out.StartSection("strRGDEffectsHeader");
    DescribeChanges(def, out);
    DescribeYields(def, out);
}

void DescribeTerms(const Decision& def, TDescription& out) {
    DescribeElementsNeeded(def, out);
    DescribeRegionNeeded(def, out);
    DescribeLevelsNeeded(def, out);
}

} // namespace

int TRgnDecisionDef::GetSuccessChance() const {
    return InTutorial() ? 100 : BaseSuccess;
}

int TRgnDecisionDef::GetDuration() const {
    return InTutorial() ? 1 : Duration;
}

bool TRgnDecisionDef::TakesEffectIn(int turn, int startTurn) const {
    return Effect_PostponeEnd ? startTurn + GetDuration() == turn + 1 : !Effect_IsOneShot || startTurn == turn;
}

TCosts TRgnDecisionDef::GetYieldPerLevel() const {
    const bool byTown =
        Output.RelBaseOwnRgnCityLevel && !Output.RelBaseOwnAreaCityLevel && Output.RelBaseFlatValue == 0;
    const bool areWhole =
        std::ranges::all_of(AssetFields, [&](AssetField field) { return Output.Rel.*field % 100 == 0; });
    if (!byTown || !areWhole) return {};
    TCosts perLevel = Output.Rel;
    ScaleAssets(perLevel, WithDays::No, 0.01);
    return perLevel;
}

std::string TRgnDecisionDef::GetEffectText() const {
    TDescription out;
    DescribeYields(*this, out);
    DescribeChanges(*this, out);
    if (const int turns = GetDuration(); turns > 1 && (Effect_PostponeEnd || !Effect_IsOneShot))
        out.Add(Effect_PostponeEnd ? "strRGDPostponed" : "strRGDDuration",
                {FormatLocal(GetLocalString("strRGDTurns"), {turns})});
    return out.GetText();
}

std::string TRgnDecisionDef::GetTribesRisk() const {
    TDescription out;
    out.AddIf(MayBeEndedByTribes(*this), "strRGDLostToTribes", {rgdRemChanceAgainstHostile});
    return out.GetText();
}

std::string TRgnDecisionDef::GetDescription() const {
    TDescription out;
    DescribeCostsAndEffects(*this, out);
    out.StartSection("strRGDConstraintsHeader");
    DescribeProgress(*this, out);
    DescribeTerms(*this, out);
    return out.GetText();
}

Lines TRgnDecisionDef::GetSummary() const {
    TDescription effects, progress, terms;
    DescribeCostsAndEffects(*this, effects);
    DescribeProgress(*this, progress);
    DescribeTerms(*this, terms);
    Lines summary;
    for (const auto& [heading, text] : effects.Parts)
        if (!InOneLine(text).empty()) summary.push_back(InOneLine(heading + text));
    if (const std::string all = InOneSentence(terms.GetText()); !all.empty())
        summary.push_back(InOneLine(GetLocalString("strRGDConstraintsHeader") + all));
    summary.push_back(InOneLine(progress.GetText()));
    return summary;
}
