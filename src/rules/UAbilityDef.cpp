// Reading abilities, and the tests of where and on whom they work.
#include "rules/UAbilityDef.h"

#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TAbiDefs.Create",
    .Extension = "abi",
    .BadUID = "Ability UID is not a numeric in file",
    .SkipsBadUID = true,
    .Loaded = " Abilities loaded, out of ",
    .Files = " abilities files.",
};

constexpr int LastFamily = AbilityFamilyCount - 1;
/// The last text and the last list parameter have no key.
constexpr int KeyedTexts = 7;

void ReadParameters(TAbiDef& def, const TDefFile& file) {
    // A battle ability names categories of elements here, and by default none.
    if (def.Kind == AbilityKind::Battle)
        def.Params[BattleParam::OwnCategory] = def.Params[BattleParam::OpposingCategory] = NoUID;
    for (int index = 0; index < TAbiDef::EffectivityParam; ++index)
        if (const std::string value = file.Text(Concat("Param", index)); !value.empty())
            def.Params[index] = StrToIntDef(value);
    def.Params[TAbiDef::EffectivityParam] = file.Int("Effectivity");
    def.Params[TAbiDef::AreaParam] = file.Int("Area", TAbiDef::Any, NoUID);

    for (int index = 0; index < KeyedTexts; ++index) {
        def.StrParams[index] = Trim(file.Text(Concat("StrParam", index)));
        def.ListParams[index].FromStr(file.Text(Concat("ListParams", index)));
    }
}

bool IsFamily(int index, const char* operation) {
    if (index > LastFamily) LogMsg({operation, "Family Index", index, "too high"}, Critical);
    return index >= 0 && index <= LastFamily;
}

} // namespace

TAbiDefs AbilityDefs;

bool TAbiDef::Read(const TDefFile& file) {
    Kind = file.Int("Kind", NotANumber);
    if (Kind == NotANumber) {
        LogMsg({file.Loader, "Ability type is not a numeric in file", file.Path()}, Critical);
        return false;
    }
    Name = file.Text("Name");
    Text = file.Text("Text");
    ImageID = file.Text("ImageID", NoImage);
    Color = file.Color("Color", "255|255|255|255");
    Level = file.Int("Level", 1);
    ProgRate = file.Int("ProgRate");
    MaxUse = file.Int("MaxUse");
    Appliance = Kind == AbilityKind::Transport ? ::Appliance::Group : ApplianceFromText(file.Text("Appliance"));
    Family = file.Int("Family");
    if (Family > LastFamily) {
        LogMsg({file.Loader, "Family number to high, set to the maximum: Ability UID/Name, Maximun:", UID, Name,
                LastFamily},
               Error);
        Family = LastFamily;
    }
    ReadParameters(*this, file);
    return true;
}

int TAbiDef::ApplianceFromText(std::string_view text) {
    if (SameText(text, "UNIT")) return ::Appliance::Unit;
    if (SameText(text, "GROUP")) return ::Appliance::Group;
    if (SameText(text, "LEADER")) return ::Appliance::Leader;
    return ::Appliance::Self;
}

bool TAbiDef::BearsOnBattle() const {
    return Kind == AbilityKind::Battle || Kind == AbilityKind::Engineering || Kind == AbilityKind::Surprise ||
           Kind == AbilityKind::Retreat;
}

int TAbiDef::ModelKind() const {
    if (Kind == AbilityKind::CommanderInChief) return ::Appliance::TheaterIfCIC;
    if (Kind == AbilityKind::Command) {
        if (Params[CommandParam::NeedsCIC] == 1) return ::Appliance::TheaterIfCIC;
        if (Params[CommandParam::NeedsGHQ] == 1) return ::Appliance::StackIfGHQ;
        if (Params[CommandParam::NeedsHQ] == 1) return ::Appliance::StackIfHQ;
    }
    return Appliance;
}

bool TAbiDef::AllowsValue(int value) const {
    return InList(0, value) || Contains(ListParams[0], Any);
}

bool TAbiDef::InList(int list, int value) const {
    return ListParams[list].empty() || Contains(ListParams[list], value);
}

TAbiDefs::TAbiDefs() : TDefList(ListInfo) {}

void TAbiDefs::Load() {
    LoadFromFile(AbilitiesFolder);
}

void TAbiDefs::LoadFromFile(std::string_view folder) {
    ClearFamilies();
    LoadFiles(folder, [](TAbiDef& def, const TDefFile& file) { return def.Read(file); });
}

const TAbiDef* TAbiDefs::Get(int index) const {
    const TAbiDef* def = TryGet(index);
    if (def && def->UID == index) return def;
    if (def)
        LogMsg({"TAbiDefs.Get", "Data container for abilities definitions has some discrepancies, for UID", index},
               Critical);
    else if (index >= 0)
        LogMsg({"TAbiDefs.Get", "Ability UID", index, "too high"}, Critical);
    return nullptr;
}

const TAbiSubU* TAbiDefs::GetFamily(int index) const {
    return IsFamily(index, "TAbiDefs.GetFamily") ? Families[index] : nullptr;
}

void TAbiDefs::SetFamily(int index, const TAbiSubU* ability) {
    if (IsFamily(index, "TAbiDefs.SetFamily")) Families[index] = ability;
}
