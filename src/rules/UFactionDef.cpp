// Reading and finding faction definitions.
#include "rules/UFactionDef.h"

#include "foundation/files/UPaths.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULocalize.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TFactionDefs.LoadFromFile",
    .Extension = "fac",
    .BadUID = "FactionDef UID is not a numeric in file",
    .SkipsBadUID = true,
    .Loaded = " FactionDef loaded, out of ",
    .Files = " FactionDef files.",
    .GapIndex = nullptr,
    .Gap = "FactionDef definitions have some discrepancies, make sure that 1 - the factions UID are numbered in "
           "sequence, 2 - Start from zero",
    .Getter = "TFactionDefs.Get",
    .OutOfRange = "FactionDefs Index out of range (Index/MaxIndex):",
};

constexpr int FieldsPerGHQ = 4;

int NeededInt(const TDefFile& file, std::string_view key, std::string_view what) {
    if (const int value = file.Int(key, NotANumber); value != NotANumber) return value;
    LogMsg({file.Loader, Concat(what, " is not a numeric in file"), file.Path()}, Error);
    return 0;
}

/// The fallback also for a key without a value.
std::string FilledText(const TDefFile& file, std::string_view key, std::string_view fallback) {
    const std::string text = file.Text(key);
    return text.empty() ? std::string(fallback) : text;
}

/// Reads the text key that is named like the field.
#define READ(field, absent) def.field = file.Text(#field, absent)

void ReadIdentity(TFactionDef& def, const TDefFile& file) {
    def.Kind = NeededInt(file, "Kind", "FactionDef kind");
    READ(Name, "");
    READ(ShortName, "");
    READ(AdjectiveF, "");
    READ(AdjectiveM, "");
    READ(Text, "");
    READ(PopName, "");
    READ(FactionTag, "");
    READ(NativeTag, "");
    def.FactionFileID = FilledText(file, "FactionFileID", def.FactionTag);
    def.DisplayTag = FilledText(file, "DisplayTag", def.FactionTag);
    def.CoopTag = FilledText(file, "CoopTag", def.FactionTag);
}

void ReadForceNames(TFactionDef& def, const TDefFile& file) {
    def.GroupNumbering = NeededInt(file, "GroupNumbering", "Group numbering");
    def.UnitNumbering = NeededInt(file, "UnitNumbering", "Unit numbering");
    READ(ForceName, "");
    READ(DetachName, def.ForceName);
    READ(LeaderForce, def.ForceName);
    READ(HQStackName, def.ForceName);
    READ(FleetName, "");
    READ(LeaderFleetName, def.FleetName);
    READ(Leader1Force, def.LeaderForce);
    READ(Leader2Force, def.LeaderForce);
    READ(Leader3Force, def.LeaderForce);
    READ(Leader1ColoForce, def.DetachName);
    READ(Leader2ColoForce, def.ForceName);
    READ(Leader3ColoForce, def.ForceName);
    READ(ColoName, def.ForceName);
    READ(SmallCombiName, "");
    READ(MedCombiName, "");
    READ(LargeCombiName, "");
    READ(LeaderRank1, "");
    READ(LeaderRank2, "");
    READ(LeaderRank3, "");
    def.LdrNameInHQ = file.Flag("LdrNameInHQ");
}

void ReadPictures(TFactionDef& def, const TDefFile& file) {
    READ(BackgroundBmp, NoImage);
    READ(MiniFlagImg, NoImage);
    READ(CSFlagImg, NoImage);
    READ(RightFlagImg, NoImage);
    READ(LeftFlagImg, NoImage);
    READ(InspectorBmp, NoImage);
    READ(ArmyBullet, NoImage);
    READ(FleetBullet, NoImage);
    READ(LedgerImage, NoImage);
    READ(LedgerSigImg, NoImage);
    READ(LedgerSigImgSmall, NoImage);
    READ(LedgerFinancialsImg, NoImage);
    READ(LedgerDraftsImg, NoImage);
    READ(LedgerPoliticsImg, NoImage);
    READ(EventBackImg, NoImage);
    READ(FactionPickFlag, "");
    READ(FactionPickFlagHL, def.FactionPickFlag);
    READ(HQStackBadge, "");
    READ(Cursor, "cursor_32.png");
    def.CapitalSymbol = FilledText(file, "CapitalSymbol", "Star1.png");
    for (int index = 0; index < CountOf(def.InterfElts); ++index)
        def.InterfElts[index] = file.Text(Concat("InterfElt", index + 1));
    def.CSFlagNb = file.StrictInt("CSFlagNb");
    def.HQStackBadNb = file.SafeInt("HQStackBadNb");
    def.BlockadeCoo.FromText(file.Text("BlockadeCoo"));

    def.Color = file.Color("Color");
    def.SecondaryColor = file.Color("Secondary Color");
    def.MinimapColor = file.Color("MinimapColor");
    def.CounterColor = file.Color("CounterColor", "255|255|255|255");
    def.CounterWkColor = file.Color("CounterWkColor", "0|0|0|255");
    def.ShadowCounterColor = file.Flag("ShadowCounterColor", true);
}

#undef READ

void ReadConstants(TFactionDef& def, const TDefFile& file) {
    def.IsMajor = file.Flag("IsMajor", true);
    def.StateEthnic = file.Int("StateEthnic", NoUID);
    def.AreaUIFilter = file.Int("AreaUIFilter");
    def.ForeignEntryKind = file.Int("ForeignEntryKind");
    def.MaxCapitalNb = file.Int("MaxCapitalNb", 1);
    def.RecoverRate = file.Int("RecoverRate", 100);
    def.NationResilience = file.Int("NationResilience", 1);
    def.NationResilienceAIN = file.Int("NationResilienceAIN", std::max(def.NationResilience, 3));
    def.NationResilienceAIH = file.Int("NationResilienceAIH", std::max(def.NationResilience, 6));
    def.NationResilienceAIVH = file.Int("NationResilienceAIVH", std::max(def.NationResilience, 9));
    def.WarWeariness = file.Int(file.Has("WarWeariness") ? "WarWeariness" : "WarWearyness");
}

void ReadGHQs(TFactionDef& def, const TDefFile& file) {
    std::string text = file.Text("GHQInfos");
    if (LanguageLacksAccents()) text = StripAccents(text);
    const int count = CountFields(text);
    if (count % FieldsPerGHQ != 0)
        LogMsg({"TFactionDef.Create", "Erroneous FactionDef GHQ definitions :", def.UID, def.Name, text}, Error);

    Fields fields(text);
    for (int first = 0; first < count; first += FieldsPerGHQ) {
        TGHQInfo& ghq = def.GHQs.emplace_back();
        ghq.NationTag = fields.Next();
        ghq.Name = fields.Next();
        ghq.Text = fields.Next();
        ghq.RegionUID = fields.NextInt();
    }
}

} // namespace

TFactionDefs FactionDefs;

void TFactionDef::Read(const TDefFile& file) {
    for (auto read : {ReadIdentity, ReadForceNames, ReadPictures, ReadConstants, ReadGHQs}) read(*this, file);
}

int TFactionDef::CountGHQ(std::string_view nationTag) const {
    int count = 0;
    for (const TGHQInfo& ghq : GHQs) count += nationTag.empty() || ghq.NationTag == nationTag;
    return count;
}

const TGHQInfo& TFactionDef::GetGHQ(int index) const {
    if (IsIndexOf(index, GHQs)) return GHQs[index];
    LogMsg({"TFactionDef.GetGHQ", "Too Low/ Too high GHQ index for Faction (UID/Name)", UID, Name, "Index:", index},
           Error);
    static const TGHQInfo none;
    return none;
}

int TFactionDef::FindGHQ(std::string_view name) const {
    const std::string wanted = StripAccents(name);
    for (int index = 0; index < CountOf(GHQs); ++index)
        if (SameText(StripAccents(GHQs[index].Name), wanted)) return index;
    return -1;
}

std::string TFactionDef::MiniFlagImage() const {
    return inoFactionAutocalcImgName ? "MiniFlag_" + DisplayTag : MiniFlagImg;
}

std::string TFactionDef::CounterImage() const {
    return "Counter_" + DisplayTag;
}

std::string TFactionDef::BannerImage() const {
    return inoFactionAutocalcImgName ? "BottomLeft_Banner_" + DisplayTag : InterfElts[1];
}

TFactionDefs::TFactionDefs() : TDefList(ListInfo) {}

void TFactionDefs::Load() {
    LoadFromFile(FactionsFolder);
}

void TFactionDefs::LoadFromFile(std::string_view folder) {
    Common = LoadFiles(folder) ? GetByTag("CMN") : nullptr;
}

const TFactionDef* TFactionDefs::GetByTag(std::string_view tag) const {
    return FindIf([&](const TFactionDef& def) { return def.FactionTag == tag; });
}

const TFactionDef* TFactionDefs::GetByFileID(std::string_view fileID, OwnTagOnly ownTagOnly) const {
    for (int index = Count() - 1; index >= 0; --index) {
        const TFactionDef* def = Items[index];
        if (def->FactionFileID == fileID && (ownTagOnly == OwnTagOnly::No || def->FactionTag == fileID)) return def;
    }
    return nullptr;
}

const TFactionDef* TFactionDefs::GetFactionByUID(int uid, LogMissing log) const {
    const TFactionDef* def = TryGet(FastFind(Items, uid));
    if (!def && log == LogMissing::Yes)
        LogMsg({"TFactionDefs.GetFactionByUID", "The faction of UID", uid, "was not found"}, Critical);
    return def;
}
