// Reading bundles of faction modifiers, and telling players what they do.
#include "rules/UFactionMods.h"

#include "foundation/UGlobConst.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "rules/UMerchandise.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TFactionMods.LoadFromFile",
    .Extension = "fmd",
    .Loaded = " Faction Modifiers loaded, from ",
    .Files = " files, in",
    .Timed = true,
    .GapIn = "Faction Modifiers definitions",
    .Getter = "TFactionMods.Get",
    .OutOfRange = "TFactionMods Index out of range (Index/MaxIndex):",
};

constexpr int BadScope = -1;

int ArmOf(int family) {
    if (family >= Family::AirCategory) return Family::AllAir;
    return family >= Family::ShipCategory ? Family::AllNaval : Family::AllLand;
}

TIntList ReadScope(const TDefFile& file) {
    const std::string text = file.Text("Scope");
    TIntList scope;
    Fields fields(text);
    for (int left = CountFields(text); left > 0; --left) {
        const int entry = fields.NextInt(BadScope);
        if (entry == BadScope) file.Complain("Incorrect Value for Scope in file");
        if (entry != Family::AllLand && entry != Family::AllNaval && entry != Family::AllAir) {
            scope.push_back(entry);
            continue;
        }
        for (int family : ModelFamilies)
            if (ArmOf(family) == entry) scope.push_back(family);
    }
    return scope;
}

/// A whole arm is told in a word.
Lines FamilyLabels(const TIntList& scope) {
    const auto isWhole = [&](int arm) {
        return std::ranges::all_of(ModelFamilies,
                                   [&](int family) { return ArmOf(family) != arm || scope.Contains(family); });
    };
    Lines labels;
    for (const auto& [arm, key] : {std::pair(Family::AllLand, "strFMAllLand"),
                                   {Family::AllNaval, "strFMAllNaval"},
                                   {Family::AllAir, "strFMAllAir"}})
        if (isWhole(arm)) labels.push_back(GetLocalString(key));
    for (int family : scope)
        if (!isWhole(ArmOf(family))) labels.push_back(ModelFamilyLabel(family));
    return labels;
}

std::string MerchandiseLabel(int uid) {
    const TMerchandise* merchandise = Merchandises.Get(uid);
    return merchandise ? GetLocalString(merchandise->Name) : std::string();
}

std::string ScopeText(const TFactionMod& mod) {
    const auto list = [&](std::string_view heading, std::string (*label)(int)) {
        Lines labels;
        for (int entry : mod.Scope) labels.push_back(label(entry));
        return GetLocalString(heading) + Join(labels, ", ");
    };
    switch (mod.Kind) {
    case FacModKind::Military: return GetLocalString("strFMScopeMilitary") + Join(FamilyLabels(mod.Scope), ", ");
    case FacModKind::Industrial: return list("strFMScopeIndustrial", StructureFamilyLabel);
    case FacModKind::Commercial: return list("strFMScopeCommercial", MerchandiseLabel);
    default: return {};
    }
}

/// "Offensive fire: +15%". A text with "\xA4/100" tells a value that is kept in hundredths: -250 as "-2.5". One with
/// "\xA4/6" has sixths.
std::string DescribeEffect(std::string text, int value, const std::string& scope) {
    const std::string inParts = Concat(Placeholder, '/');
    const std::size_t place = text.find(inParts), number = place + inParts.size();
    if (place == text.npos) return FormatLocal(text, {WriteFigure(value, Figure::Change), scope});
    const std::size_t end = std::min(text.find_first_not_of("0123456789", number), text.size());
    const int parts = std::max(1, StrToIntDef(text.substr(number, end - number), 1));
    const int hundredths = Round(100.0 * value / parts);
    const std::string told = Concat(value > 0 ? "+" : "", FloatToStr(hundredths / 100.0));
    text.replace(place, end - place, told);
    return FormatLocal(text, {scope});
}

} // namespace

TFactionMods FactionMods;

void TFactionMod::Read(const TDefFile& file) {
    Name = file.Text("Name");
    Text = file.Text("Text");
    Kind = file.StrictInt("Kind", FacModKind::None);
    ImageSmall = file.Text("ImageSmall");
    ImageMedium = file.Text("ImageMedium");
    Attributes = TAttributes(file.Text("Attributes"));
    Scope = ReadScope(file);
    for (const std::string& pair : file.Series("Modifier")) {
        const int number = GetIntField(pair, 1, '|', -1);
        const int value = GetIntField(pair, 2, '|', NotANumber);
        if (number < 0 || number >= Modifier::Count) file.Complain(TDefFile::IncorrectValue);
        if (value == NotANumber) file.Complain(TDefFile::IncorrectValue);
        Modifiers.Add(number, value);
    }
}

std::string TFactionMod::GetEffectText() const {
    if (Modifiers.IsEmpty()) return GetLocalString("strFMEffectNoModifiers");
    const std::string scope = ScopeText(*this);
    std::string text = BlockDelimiter + GetLocalString("strFMEffectFacMods") + BlockDelimiter;
    for (const auto& [number, value] : Modifiers)
        text += DescribeEffect(GetLocalString(Concat("strFMText", number)), value, scope) + BlockDelimiter;
    return text;
}

TFactionMods::TFactionMods() : TDefList(ListInfo) {}

void TFactionMods::Load() {
    LoadFromFile(FacModsFolder);
}
