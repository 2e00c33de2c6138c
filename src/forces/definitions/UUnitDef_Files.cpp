// Reading the unit-definition files, and "Units.Cached", which holds them all, a line for each.
#include "forces/definitions/UDefTexts.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"

namespace {

void AppendQuotas(const TUnitDef& def, const TDoubleList& pairs, std::vector<TElementQuota>& quotas) {
    constexpr int MostOfOneKind = 256;
    for (const auto& pair : pairs) {
        const int count = std::clamp(pair.Value, 0, MostOfOneKind);
        if (count != pair.Value)
            LogMsg(
                {"While loading unit definition: ", def.UID, "Number of elements", pair.Value, "corrected to", count},
                Error);
        quotas.push_back({pair.Key, count});
    }
}

void AppendQuota(const TUnitDef& def, std::string_view text, std::vector<TElementQuota>& quotas) {
    TDoubleList pair;
    pair.AddEltFromString(text, CheckText::Yes, Concat("UD: ", def.UID, " ", def.Name));
    AppendQuotas(def, pair, quotas);
}

// --- The definition files

void ReadTexts(const TDefFile& file, TUnitDef& def) {
    def.Name = file.Text("Name");
    def.ShortName = file.Text("ShortName");
    def.Text = file.Text("Text");
    for (std::string* text : {&def.Name, &def.ShortName, &def.Text}) FitToLanguage(*text);
    def.Bitmap = file.Text("Bitmap");
    def.SymbolID = file.Text("SymbolID");
    def.PoolGeneration = file.Text("PoolGeneration");
    def.NationTag = Trim(file.Text("NationTag"));
    def.OverrideTag = Trim(file.Text("OverrideTag", def.NationTag));
    def.ArmyNames = file.Text("ArmyNames");
    def.Attributes = TAttributes(file.Text("Attributes"));
    def.BuildAttributes = TAttributes(file.Text("BuildAttributes"));
    def.CustomNames = ParseCustomNames(file.Text("CustomNames"), CustomNamesOf::UnitDef, def.UID);
    if (file.Has("Color")) def.Color = StrToRGBA(Trim(file.Text("Color")));
}

/// A value that is no number would spoil every sum that it enters.
int ReadNumber(const TDefFile& file, std::string_view key, int absent) {
    const int value = file.StrictInt(key, absent);
    if (value != NotANumber) return value;
    LogMsg({"TListUnitDefs.Create", "Not a number:", key, "in file", file.Path()}, Error);
    return absent;
}

void ReadNumbers(const TDefFile& file, TUnitDef& def) {
    def.ForcePool = ReadNumber(file, "ForcePool", -1);
    def.AutoRaise = ReadNumber(file, "AutoRaise", -1);
    def.Area = file.StrictInt("Area", NoUID);
    def.AltArea = file.StrictInt("AltArea", NoUID);
    def.HomeArea = file.StrictInt("HomeArea", NoUID);
    def.CmdCost = file.Int("CmdCost", 1);
    def.Pillage = file.Int("Pillage", 0);
    def.TechAutoUpg = file.StrictInt("TechAutoUpg", NoUID);
    def.TrainAutoUpg = file.StrictInt("TrainAutoUpg", NoUID);
    def.TechUpgAlt = file.StrictInt("TechUpgAlt", NoUID);
    def.RaiseRule = ReadNumber(file, "BuildRule", ReadNumber(file, "RaiseRule", 0));
    def.BuildWeight = ReadNumber(file, "BuildWeight", 0);
    def.AIColAffinity = file.Int("AIColAffinity", 0);
    def.AISiegeAffinity = file.Int("AISiegeAffinity", 0);
    def.AIPowerAffinity = file.Int("AIPowerAffinity", 0);
    def.DoubleLength = file.Flag("DoubleLength");
    if (def.TrainAutoUpg == NotANumber)
        LogMsg({"Unit Definitions", def.UID, def.Name, "TrainAutoUpg alias is incorrect"}, Error);
}

void CorrectAreas(TUnitDef& def) {
    auto fallBackToWorld = [&](std::string_view reason) {
        LogMsg({"TListUnitDefs.Create", "This unit", def.UID, def.Name, reason}, Error);
        def.Area = 0;
    };
    if (def.AutoRaise != -1 && def.Area == NoUID && def.AltArea == NoUID)
        fallBackToWorld("has an autoraise rule but no area defined. Corrected to Area 0");
    if (def.Area < NoUID || def.Area >= Areas.Count())
        fallBackToWorld("This unit has an invalid area. Corrected to Area 0");
    if (def.AltArea == NoUID) def.AltArea = def.Area;
    if (def.Area == NoUID) def.Area = def.AltArea;
}

void ReadComposition(const TDefFile& file, TUnitDef& def) {
    auto hasCount = [&](const std::string& value, std::string_view complaint) {
        if (CountFields(value) > 1) return true;
        LogMsg({"While loading unit definition: ", def.UID, complaint}, Error);
        return false;
    };
    for (const std::string& value : file.Series("ModelType"))
        if (hasCount(value, "No Specified number of models")) def.AddModelText(value);
    for (const std::string& value : file.Series("FamilyType"))
        if (hasCount(value, "No Specified number of families")) def.AddFamilyText(value);
}

// --- The cache file

/// The fields that are packed into a text of their own.
struct TPackedFields {
    std::string Attributes, BuildAttributes, Models, Families, CustomNames;
};

void VisitFields(auto& fields, auto& d, auto& packed) {
    fields(d.UID, d.Name, d.Text, d.Bitmap, d.ShortName, d.NationTag, d.OverrideTag, d.ArmyNames, d.SymbolID,
           d.PoolGeneration, packed.Attributes, packed.BuildAttributes);
    fields(d.Reserved, d.ForcePool, d.AutoRaise, d.Area, d.AltArea, d.Color, d.CmdCost, d.Pillage, d.TechAutoUpg,
           d.TrainAutoUpg, d.RaiseRule, d.BuildWeight, d.DoubleLength, d.TechUpgAlt);
    fields(packed.Models, packed.Families, packed.CustomNames);
    fields(d.AIColAffinity, d.HomeArea, d.AISiegeAffinity, d.AIPowerAffinity);
}

std::string QuotasToText(const std::vector<TElementQuota>& quotas) {
    TDoubleList pairs;
    for (const TElementQuota& quota : quotas) pairs.Add(quota.Key, quota.Count);
    return pairs.Serialize();
}

void Unpack(const TPackedFields& packed, TUnitDef& def) {
    def.Attributes = TAttributes(EmptyIfNull(packed.Attributes));
    def.BuildAttributes = TAttributes(EmptyIfNull(packed.BuildAttributes));
    TDoubleList pairs;
    pairs.UnSerialize(packed.Models);
    AppendQuotas(def, pairs, def.Models);
    pairs.UnSerialize(packed.Families);
    AppendQuotas(def, pairs, def.Families);
    def.CustomNames.UnSerialize(packed.CustomNames, sysIsPrototype ? CheckText::No : CheckText::Yes);
    ClearIfNull(def.Name, def.Text, def.ShortName, def.Bitmap, def.OverrideTag, def.ArmyNames, def.SymbolID,
                def.PoolGeneration);
}

void ResolveAliases(TUnitDef& def) {
    for (std::string* text : {&def.Name, &def.ShortName, &def.Text}) ResolveTextAlias(*text);
}

} // namespace

void TUnitDef::AddModelText(std::string_view text) {
    AppendQuota(*this, text, Models);
}

void TUnitDef::AddFamilyText(std::string_view text) {
    AppendQuota(*this, text, Families);
}

bool TListUnitDefs::ReadDefinitionFiles(std::string_view folder) {
    bool complete = true;
    LoadFiles(folder, [&](TUnitDef& def, const TDefFile& file) {
        const bool read = Guarded({"TListUnitDefs.LoadFromFile", Critical}, false, [&] {
            ReadTexts(file, def);
            ReadNumbers(file, def);
            CorrectAreas(def);
            ReadComposition(file, def);
            return true;
        });
        complete &= read;
        return read;
    });
    return complete;
}

bool TListUnitDefs::Load() {
    return LoadFromFile(UnitsFolder);
}

bool TListUnitDefs::LoadFromFile(std::string_view folder) {
    const std::string cachePath = Concat(folder, "\\Units.Cached");
    if (sysCachedModels && LoadCache(cachePath)) return true;

    const bool complete = ReadDefinitionFiles(folder);
    if (!CheckDatas()) {
        LogMsg({"UnitDefs.LoadFromFile", "Error(s) while checking datas, the application will now terminate."},
               Critical);
        return false;
    }
    if (sysCachedModels) {
        if (complete) SaveCacheFile(Info.Loader, cachePath, WriteCache());
        for (TUnitDef* def : Items) ResolveAliases(*def);
    }
    return true;
}

Lines TListUnitDefs::WriteCache() const {
    Lines lines;
    for (const TUnitDef* def : *this) {
        const TPackedFields packed{def->Attributes.Text(), def->BuildAttributes.Text(), QuotasToText(def->Models),
                                   QuotasToText(def->Families), def->CustomNames.Serialize()};
        TCacheWriter fields;
        VisitFields(fields, *def, packed);
        lines.push_back(std::move(fields.Line));
    }
    return lines;
}

bool TListUnitDefs::ReadCache(const Lines& lines) {
    Clear();
    bool sound = true;
    for (const std::string& line : lines) {
        if (line.empty()) continue;
        TUnitDef& def = *Add(std::make_unique<TUnitDef>());
        TPackedFields packed;
        TCacheReader fields(line);
        VisitFields(fields, def, packed);
        sound = !fields.Damaged;
        if (!sound) break;
        Unpack(packed, def);
        ResolveAliases(def);
    }
    SortAndCheck();
    for (int index = 0; index < Count(); ++index) sound &= Items[index]->UID == index;
    if (!sound) Clear();
    return !IsEmpty();
}

bool TListUnitDefs::LoadCache(std::string_view path) {
    const TStopwatch stopwatch;
    const std::optional<Lines> lines = ReadLines(path);
    if (!lines) return false;
    if (!ReadCache(*lines)) {
        LogMsg({"TListUnitDefs.ReadCache", "Damaged cache, reading the definition files instead:", path}, Warning);
        return false;
    }
    LogMsg({"TListUnitDefs.Create ", lines->size(), " (Cached) Units loaded in", stopwatch.Milliseconds(), "ms"});
    return true;
}
