// Reading faction attributes and their overrides.
#include "rules/UFacAttribDef.h"

#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"

namespace {

constexpr TDefListInfo AttributesInfo{
    .Loader = "TFacAttribDefs.LoadFromFile",
    .Extension = "att",
    .BadUID = TDefFile::IncorrectUID,
    .Loaded = " Faction Atttributes loaded from ",
    .Files = " Attributes Definition files.",
    .GapIndex = "Index",
    .GapIn = "Faction Attributes definitions",
    .Getter = "TFacAttribDefs.Get",
};

constexpr TDefListInfo OverridesInfo{
    .Loader = "TFacAttribsOverride.LoadFromFile",
    .Extension = "fao",
    .BadUID = TDefFile::IncorrectUID,
    .Loaded = " F.A. Overrides loaded from ",
    .Files = " Attributes Definition files.",
    .GapLoader = "TFacAttribsOverrides.LoadFromFile",
    .GapIndex = "Index",
    .GapIn = "F.A. Overrides definitions",
    .Getter = "TFacAttribsOverrides.Get",
};

std::string ReadName(const TDefFile& file) {
    std::string name = file.Text("Name");
    if (name.size() <= 3) file.Complain("Incorrect entry for database object (Name): Length < 3");
    return name;
}

} // namespace

TFacAttribDefs FacAttribDefs;
TFacAttribsOverrides FacAttribsOverrides;

void TFacAttribDef::Read(const TDefFile& file) {
    Kind = file.RequiredInt("Kind", TDefFile::IncorrectValueOf("Kind"));
    SubType = file.RequiredInt("SubType", TDefFile::IncorrectValueOf("SubType"));
    Name = ReadName(file);
    Text = file.Text("Text");
    ImageSmall = file.Text("ImageSmall");
    ImageMedium = file.Text("ImageMedium");
    ImageLarge = file.Text("ImageLarge");
    ElectionRuler = file.Int("ElectionRuler");
    ElectionCabinet = file.Int("ElectionCabinet");
    for (const std::string& value : file.Series("Modifier")) {
        if (const int uid = SafeStrToInt(value, NotANumber); uid != NotANumber)
            Modifiers.push_back(uid);
        else
            LogMsg({file.Loader, "Alias not parsed correctly", value, file.Path()}, Error);
    }
}

TFacAttribDefs::TFacAttribDefs() : TDefList(AttributesInfo) {}

void TFacAttribDefs::Load() {
    LoadFromFile(FacAttribsFolder);
}

const TFacAttribDef* TFacAttribDefs::Find(int kind, int subType) const {
    return FindIf([&](const TFacAttribDef& def) { return def.Kind == kind && def.SubType == subType; });
}

void TFacAttribsOverride::Read(const TDefFile& file) {
    Kind = file.RequiredInt("Kind", "Incorrect entry for Kind in DB file");
    Value = file.RequiredInt("Value", "Incorrect entry for Value in DB file");
    Priority = std::min(file.RequiredInt("Priority", "Incorrect entry for Priority in DB file"), MaxPriority);
    if (Priority < 0) file.Complain("Incorrect entry for Priority in DB file, must be a positive value");
    Name = ReadName(file);
    Text = file.Text("Text");
}

TFacAttribsOverrides::TFacAttribsOverrides() : TDefList(OverridesInfo) {}

void TFacAttribsOverrides::Load() {
    LoadFromFile(FacAttOverrideFolder);
}
