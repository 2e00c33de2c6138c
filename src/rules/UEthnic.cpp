// Reading ethnic groups and religions.
#include "rules/UEthnic.h"

#include "foundation/files/UPaths.h"

namespace {

constexpr TDefListInfo EthnicsInfo{
    .Loader = "TEthnics.LoadFromFile",
    .Extension = "eth",
    .Loaded = " Ethnics loaded, from ",
    .Files = " Ethnics files.",
    .GapIn = "Ethnics definitions",
    .Getter = "TEthnics.Get",
    .OutOfRange = "Ethnics Index out of range (Index/MaxIndex):",
};

constexpr TDefListInfo ReligionsInfo{
    .Loader = "TReligions.LoadFromFile",
    .Extension = "rel",
    .Loaded = " Religions loaded, from ",
    .Files = " Religions files.",
    .GapIn = "Definitions",
    .Getter = "TReligions.Get",
    .OutOfRange = "Religion Index out of range (Index/MaxIndex):",
};

} // namespace

TEthnics Ethnics;
TReligions Religions;

void TPeopleDef::Read(const TDefFile& file) {
    Name = file.Text("Name");
    Text = file.Text("Text");
    ImageSmall = file.Text("ImageSmall");
    ImageMedium = file.Text("ImageMedium");
    Attributes = TAttributes(file.Text("Attributes"));
    Color = file.Color("Color");
}

TEthnics::TEthnics() : TDefList(EthnicsInfo) {}

void TEthnics::Load() {
    LoadFromFile(EthnicsFolder);
}

TReligions::TReligions() : TDefList(ReligionsInfo) {}

void TReligions::Load() {
    LoadFromFile(ReligionsFolder);
}
