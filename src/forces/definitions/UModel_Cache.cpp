// "Models.Cached": all models in one file, a line for each, which is read in place of the model files.
#include "forces/definitions/UDefTexts.h"
#include "forces/definitions/UModel.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UFiles.h"
#include "foundation/texts/UText.h"
#include "rules/UCosts.h"

namespace {

/// The fields that are packed into a text of their own.
struct TPackedFields {
    std::string Attributes, Costs, AbilityUIDs, Bands, CustomNames;
    std::string AbilityLevels; ///< Last on the line; older files lack it.
};

void VisitFields(auto& fields, auto& m, auto& packed) {
    fields(m.UID, m.Kind, m.Name, m.Text, m.Class, m.ImageID, m.Portrait, m.ShortName, m.Color, m.NationTag,
           m.Sound_FactionTag, packed.Attributes);
    fields(m.OffFire, m.DefFire, m.Initiative, m.Range, m.ROF, m.Protection, m.TQ, m.Assault, m.Police, m.Patrol,
           m.Evasion);
    fields(m.Hits, m.MenPerHit, m.GunsPerHit, m.HorsesPerHit, m.PlanesPerHit, m.ArmouredPerHit, m.VehiclesPerHit,
           m.HitsPerShip, m.Cohesion, m.CohMove, m.AtrMove);
    fields(m.DmgDone, m.AsltDmgDone, m.CohDone, m.AsltCohDone, m.TargetType, m.Blockade, m.HomeArea, m.CbtSignature,
           m.BaseCohLoss, m.BaseAttrition, m.WindGauge);
    fields(m.MoveType, m.MoveRatio, m.DetectLand, m.DetectSea, m.HideValue, m.IsSupport, m.Weight, m.ProgRate,
           m.SurvivesZeroHits, m.TechUpg, m.TrainUpg, m.SubType, m.Family, m.VPValue, m.POLValue, m.CapturePerc);
    fields(m.LeaderRank, m.Seniority, m.CombatDeathChance, m.DeathChance, m.DeathChanceInc, m.DeathBySicknessThresold,
           m.LandLeader, m.NavalLeader, m.ReservedFlag, m.Strategic, m.Offensive, m.Defensive, m.Title, m.GenPromotable,
           m.CanBeGHQStack, m.CanBeHQStack);
    fields(m.SupplyUsage, m.PowerUsage, m.AmmoUsage, m.SupplyStore, m.PowerStore, m.AmmoStore, m.ShareSupply,
           m.SupHitPen, m.SupMovePen, m.SupCbtPen, m.AIRole_Raider, m.AIRole_Skirmisher, m.RateOverride);
    fields(packed.Costs, packed.AbilityUIDs, packed.Bands, packed.CustomNames, m.Generation, m.TechUpgCost,
           m.TechLevel);
    fields(m.AirCombat, m.AirRecon, m.AirSpotting, m.AirBombing, m.AirTacRange, m.AirStratRange, m.AirMissionNb);
    fields(m.AIAffinity, m.DateIn, m.DateOut, m.natoSize, m.ProvLeaderTag);
    fields(m.SoundRangedRare, m.SoundRangedCmn, m.SoundCloseRare, m.SoundCloseCmn, m.SoundDamaged, m.SoundDestroyed);
    fields(m.FirstShockCoeff, m.UpkeepCoeff, m.Penetration, m.CounterName);
}

constexpr int TRangeBandValues::* BandFields[] = {
    &TRangeBandValues::Fire, &TRangeBandValues::Defence,     &TRangeBandValues::Range,   &TRangeBandValues::Initiative,
    &TRangeBandValues::ROF,  &TRangeBandValues::Penetration, &TRangeBandValues::DmgDone, &TRangeBandValues::CohDone};

TPackedFields Pack(const TModel& model) {
    constexpr std::size_t AbilityPlaces = 25;
    TIntList uids, levels, bands;
    for (const TAbiModel& ability : model.Abilities) {
        uids.push_back(ability.AbiUID);
        levels.insert(levels.end(), {ability.Level, ability.ProgRate, ability.MaxUse});
    }
    uids.resize(std::max(uids.size(), AbilityPlaces), NoUID);
    for (const TRangeBandValues& band : model.RangeBands)
        for (auto field : BandFields) bands.push_back(band.*field);

    return {.Attributes = model.Attributes.Text(),
            .Costs = model.CostList.Serialize(),
            .AbilityUIDs = uids.ToStr(),
            .Bands = bands.ToStr(),
            .CustomNames = TMixedDoubleList(model.CustomNames).Serialize(ReplaceAmpersands::Yes),
            .AbilityLevels = levels.ToStr()};
}

void UnpackAbilities(const TPackedFields& packed, TModel& model) {
    Fields uids(packed.AbilityUIDs), levels(EmptyIfNull(packed.AbilityLevels));
    for (int uid = uids.NextInt(NoUID); uid >= 0; uid = uids.NextInt(NoUID)) {
        const TAbiDef* def = AbilityDefs.TryGet(uid);
        TAbiModel ability{.AbiUID = uid, .Def = def};
        ability.Level = levels.NextInt(def ? def->Level : 0);
        ability.ProgRate = levels.NextInt(def ? def->ProgRate : 0);
        ability.MaxUse = levels.NextInt(def ? def->MaxUse : 0);
        if (def)
            model.Abilities.push_back(ability);
        else
            LogMsg({"TModels.Unserialize", model.UID, model.Name, "Unknown ability", uid}, Error);
    }
}

void Unpack(const TPackedFields& packed, TModel& model) {
    model.Attributes = TAttributes(EmptyIfNull(packed.Attributes));
    model.CostList.UnSerialize(packed.Costs);
    model.Cost = ResourceListToCostRecord(model.CostList);
    model.CustomNames.UnSerialize(packed.CustomNames);
    UnpackAbilities(packed, model);
    Fields bands(packed.Bands);
    for (TRangeBandValues& band : model.RangeBands)
        for (auto field : BandFields) band.*field = bands.NextInt();
}

void RestoreTexts(TModel& model) {
    ClearIfNull(model.Sound_FactionTag, model.Title, model.Generation, model.ProvLeaderTag);
    model.ResolveAliases();

    // So short a description is only a key that has no text.
    constexpr std::size_t LongestKey = 15;
    if (model.Text.size() <= LongestKey) model.Text = "(..)";
    if (model.TechUpgCost == NullText) model.TechUpgCost = "100";
    if (model.DateOut.ends_with("/31/12")) model.DateOut.replace(model.DateOut.size() - 6, 6, "/12/31");
}

} // namespace

Lines TModels::WriteCache() const {
    Lines lines;
    for (const TModel* model : *this) {
        if (model->ImageID == InvalidModelImage)
            LogMsg({"Model", model->UID, model->Name, "has an invalid bitmap"}, Error);
        const TPackedFields packed = Pack(*model);
        TCacheWriter fields;
        VisitFields(fields, *model, packed);
        fields(packed.AbilityLevels);
        lines.push_back(std::move(fields.Line));
    }
    return lines;
}

bool TModels::Unserialize(const Lines& lines) {
    Clear();
    for (const std::string& line : lines) {
        if (line.empty()) continue;
        TModel& model = *Add(std::make_unique<TModel>());
        TPackedFields packed;
        TCacheReader fields(line);
        VisitFields(fields, model, packed);
        if (!fields.AtEnd()) fields(packed.AbilityLevels);
        if (fields.Damaged || model.UID != Count() - 1) {
            Clear();
            return false;
        }

        Unpack(packed, model);
        RestoreTexts(model);
        if (model.Family < 0) {
            LogMsg({"TModels.Unserialize", model.UID, model.Name, "Erroneous Family"}, Error);
            model.Family = 1;
        }
    }
    return !IsEmpty();
}

bool TModels::LoadCache(std::string_view path) {
    const TStopwatch stopwatch;
    const std::optional<Lines> lines = ReadLines(path);
    if (!lines) return false;
    if (!Unserialize(*lines)) {
        LogMsg({"TModels.Unserialize", "Damaged cache, reading the model files instead:", path}, Warning);
        return false;
    }
    LogMsg({"TModels.Create ", lines->size(), " (Cached) Models loaded in", stopwatch.Milliseconds(), "ms"});
    return true;
}
