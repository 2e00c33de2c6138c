// Reading map hazard definitions. A number that is absent or bad leaves the default that the header gives.
#include "rules/UMapAleaDef.h"

#include "foundation/files/UPaths.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULabels.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TMapAleaDefs.LoadFromFile",
    .Extension = "ale",
    .Loaded = "TMapAleaDef loaded, from ",
    .Files = "files.",
    .GapIn = "Definitions",
    .Getter = "TMapAleaDefs.Get",
    .OutOfRange = "xxxx Index out of range (Index/MaxIndex):",
};

constexpr int MaxEnableRange = 3;

} // namespace

TMapAleaDefs MapAleaDefs;

void TMapAleaDef::Read(const TDefFile& file) {
    Kind = file.Int("Kind");
    Color = file.Color("Color");
    Attributes = TAttributes(file.TextOrNull("Attributes"));
    Name = file.Text("Name");
    Text = file.Text("Text");
    ImageSmall = file.Text("ImageSmall");
    ImageMedium = file.Text("ImageMedium");

    TurnIndexes = file.Text("TurnIndexes");
    TurnProba = file.Int("TurnProba", TurnProba);
    MinSUTrigger = file.Int("MinSUTrigger", MinSUTrigger);
    RegionProba = file.Int("RegionProba", RegionProba);
    RgnProbaChgPerSU = file.Int("RgnProbaChgPerSU", RgnProbaChgPerSU);
    MinWeather = file.Int("MinWeather", MinWeather);
    MaxWeather = file.Int("MaxWeather", MaxWeather);
    LocalEnable_Attrib = file.Text("LocalEnable_Attrib");
    LocalEnable_MaxAttrib = file.Int("LocalEnable_MaxAttrib", LocalEnable_MaxAttrib);
    LocalEnable_MinAttrib = file.Int("LocalEnable_MinAttrib", LocalEnable_MinAttrib);
    LocalEnable_Range = std::min(file.Int("LocalEnable_Range"), MaxEnableRange);

    Region_Icon = file.Text("Region_Icon");
    Region_Tooltip = file.Text("Region_Tooltip");
    Sound_Over = file.Int("Sound_Over", Sound_Over);
    SoundProba_Over = file.Int("SoundProba_Over", SoundProba_Over);
    SoundRare_Over = file.Int("SoundRare_Over", SoundRare_Over);

    Effect_OnlyIfAttrib = file.Flag("Effect_OnlyIfAttrib");
    Effect_CanKill = file.Flag("Effect_CanKill");
    Effect_CohLossPerc = file.Int("Effect_CohLossPerc", Effect_CohLossPerc);
    Effect_HitLossPerc = file.Int("Effect_HitLossPerc", Effect_HitLossPerc);
    Effect_SupLossPerc = file.Int("Effect_SupLossPerc", Effect_SupLossPerc);
    Effect_MaxOccurs = file.Int("Effect_MaxOccurs", Effect_MaxOccurs);
    Effect_LockDuration = file.Int("Effect_LockDuration", Effect_LockDuration);
    Effect_AreaDesc = file.Text("Effect_AreaDesc");
    Effect_UnitDesc = file.Text("Effect_UnitDesc");
    Effect_ScriptFileName = file.Text("Effect_ScriptFileName");
    Effect_ScriptName = file.Text("Effect_ScriptName");
    Effect_OwnFaction = file.Text("Effect_OwnFaction");
}

bool TMapAleaDef::IsInSeason(int turn) const {
    for (Fields turns(TurnIndexes); !turns.AtEnd();)
        if (turns.NextInt(-1) == TurnInYear(turn)) return true;
    return TurnIndexes.empty();
}

bool TMapAleaDef::AllowsWeather(int weather) const {
    return (MinWeather == AnyWeather || weather >= MinWeather) && (MaxWeather == AnyWeather || weather <= MaxWeather);
}

TMapAleaDefs::TMapAleaDefs() : TDefList(ListInfo) {}

void TMapAleaDefs::Load() {
    LoadFromFile(MapAleasFolder);
}
