// What a faction is called and how it is drawn: its definition, and what scripts have put in its place.
#include "factions/UFaction.h"

#include "foundation/UGuard.h"
#include "foundation/texts/ULocalize.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

namespace {

/// A shorter text cannot hold a list of keys.
bool IsOverride(const std::string& slot) {
    return slot.size() > 10;
}

std::string LookUpField(const std::string& slot, int field) {
    return GetLocalString(GetField(slot, field));
}

/// Fields count from 1.
const std::string& Overridden(const std::string& slot, std::span<std::string> cache, int field,
                              const std::string& own) {
    if (!IsOverride(slot)) return own;
    std::string& text = cache[field - 1];
    if (text.empty()) text = LookUpField(slot, field);
    return text;
}

const std::string& NameOf(const TFaction& faction, int field, const std::string& own) {
    return Overridden(faction.Slots[Slot::DisplayNames], faction.Caches.Names, field, own);
}

const std::string& ForceNameOf(const TFaction& faction, int field, const std::string& own) {
    return Overridden(faction.Slots[Slot::DisplayForceNames], faction.Caches.ForceNames, field, own);
}

TColor ColorOf(const TFaction& faction, int field, TColor own) {
    const std::string& slot = faction.Slots[Slot::DisplayColors];
    if (!IsOverride(slot)) return own;
    TColor& color = faction.Caches.Colors[field - 1];
    if (SplitRGBA(color).Alpha == 0) color = StrToRGBA(LookUpField(slot, field));
    return color;
}

std::string ImageOf(const TFaction& faction, std::string_view prefix, const std::string& own) {
    return inoFactionAutocalcImgName ? Concat(prefix, faction.GetDisplayTag()) : own;
}

} // namespace

// --- The definition

const TFactionDef& TFaction::GetDef() const {
    return Need(FactionDefs.Get(DefUID), "faction definition");
}

const std::string& TFaction::GetDisplayTag() const {
    const std::string& tag = Slots[Slot::DisplayTag];
    return tag.size() == 3 ? tag : GetDef().DisplayTag;
}

bool TFaction::HasNativeTag(std::string_view nationTag) const {
    return ContainsStr(GetGroupTag(), nationTag);
}

int TFaction::GetResilience() const {
    const TFactionDef& def = GetDef();
    switch (AILevel) {
    case PlayedBy::NormalAI: return def.NationResilienceAIN;
    case PlayedBy::HardAI: return def.NationResilienceAIH;
    case PlayedBy::VeryHardAI: return def.NationResilienceAIVH;
    default: return def.NationResilience;
    }
}

int TFaction::CountGHQ(std::string_view nationTag) const {
    return GetDef().CountGHQ(nationTag);
}

const TGHQInfo& TFaction::GetGHQ(int index) const {
    return GetDef().GetGHQ(index);
}

const std::string& TFaction::GetTag() const {
    return GetDef().FactionTag;
}

const std::string& TFaction::GetGroupTag() const {
    return GetDef().NativeTag;
}

const std::string& TFaction::GetCoopTag() const {
    return GetDef().CoopTag;
}

const std::string& TFaction::GetFileID() const {
    return GetDef().FactionFileID;
}

const std::string& TFaction::GetCapitalSymbol() const {
    return GetDef().CapitalSymbol;
}

int TFaction::GetGroupNumbering() const {
    return GetDef().GroupNumbering;
}

int TFaction::GetUnitNumbering() const {
    return GetDef().UnitNumbering;
}

int TFaction::GetCSFlagNb() const {
    return GetDef().CSFlagNb;
}

int TFaction::GetMaxCapitalNb() const {
    return GetDef().MaxCapitalNb;
}

int TFaction::GetForeignEntryKind() const {
    return GetDef().ForeignEntryKind;
}

int TFaction::GetWarWeariness() const {
    return GetDef().WarWeariness;
}

int TFaction::GetRecoverRate() const {
    return GetDef().RecoverRate;
}

const TListCoo& TFaction::GetBlockadeCoo() const {
    return GetDef().BlockadeCoo;
}

// --- Names and colours

void TFaction::SetDisplayOverride(Slot::Live slot, std::string_view keys) {
    Slots[slot] = keys;
    ForgetDisplayOverrides();
}

void TFaction::ForgetDisplayOverrides() {
    Caches.Names = {};
    Caches.ForceNames = {};
    Caches.Colors = {};
}

const std::string& TFaction::GetName() const {
    return NameOf(*this, 1, GetDef().Name);
}

const std::string& TFaction::GetShortName() const {
    return NameOf(*this, 2, GetDef().ShortName);
}

const std::string& TFaction::GetNameField4() const {
    return NameOf(*this, 4, GetDef().AdjectiveM);
}

const std::string& TFaction::GetNameField5() const {
    return NameOf(*this, 5, GetDef().AdjectiveF);
}

const std::string& TFaction::GetNameField6() const {
    return NameOf(*this, 6, GetDef().PopName);
}

const std::string& TFaction::GetHQStackName() const {
    return ForceNameOf(*this, 1, GetDef().HQStackName);
}

const std::string& TFaction::GetForceName() const {
    return ForceNameOf(*this, 2, GetDef().ForceName);
}

const std::string& TFaction::GetDetachName() const {
    return ForceNameOf(*this, 3, GetDef().DetachName);
}

const std::string& TFaction::GetFleetName() const {
    return ForceNameOf(*this, 4, GetDef().FleetName);
}

const std::string& TFaction::GetLeaderFleetName() const {
    return ForceNameOf(*this, 5, GetDef().LeaderFleetName);
}

const std::string& TFaction::GetLeader3Force() const {
    return ForceNameOf(*this, 6, GetDef().Leader3Force);
}

const std::string& TFaction::GetLeader2Force() const {
    return ForceNameOf(*this, 7, GetDef().Leader2Force);
}

const std::string& TFaction::GetLeader1Force() const {
    return ForceNameOf(*this, 8, GetDef().Leader1Force);
}

const std::string& TFaction::GetLeader3ColoForce() const {
    return ForceNameOf(*this, 9, GetDef().Leader3ColoForce);
}

const std::string& TFaction::GetLeader2ColoForce() const {
    return ForceNameOf(*this, 10, GetDef().Leader2ColoForce);
}

const std::string& TFaction::GetLeader1ColoForce() const {
    return ForceNameOf(*this, 11, GetDef().Leader1ColoForce);
}

const std::string& TFaction::GetColoName() const {
    return ForceNameOf(*this, 12, GetDef().ColoName);
}

const std::string& TFaction::GetLargeCombiName() const {
    return ForceNameOf(*this, 15, GetDef().LargeCombiName);
}

TColor TFaction::GetColor1() const {
    return ColorOf(*this, 1, GetDef().Color);
}

TColor TFaction::GetColor2() const {
    return ColorOf(*this, 2, GetDef().SecondaryColor);
}

TColor TFaction::GetColor3() const {
    return ColorOf(*this, 3, GetDef().MinimapColor);
}

// --- Pictures

std::string TFaction::GetMiniFlagImage() const {
    return ImageOf(*this, "MiniFlag_", GetDef().MiniFlagImg);
}

std::string TFaction::GetFactionPickImage() const {
    return ImageOf(*this, "FactionPick_", GetDef().FactionPickFlag);
}

std::string TFaction::GetFactionPickHLImage() const {
    return ImageOf(*this, "FactionPickHL_", GetDef().FactionPickFlagHL);
}

std::string TFaction::GetBattleLeftFlag() const {
    return ImageOf(*this, "Battle_LeftFlag_", GetDef().LeftFlagImg);
}

std::string TFaction::GetBattleRightFlag() const {
    return ImageOf(*this, "Battle_RightFlag_", GetDef().RightFlagImg);
}

std::string TFaction::GetSignatureImage() const {
    return ImageOf(*this, "Signature_", GetDef().LedgerSigImg);
}

std::string TFaction::GetSignatureSmallImage() const {
    return ImageOf(*this, "SignatureSmall_", GetDef().LedgerSigImgSmall);
}

std::string TFaction::GetEventBackImage() const {
    return ImageOf(*this, "EventBack_", GetDef().EventBackImg);
}

std::string TFaction::GetInspectorImage() const {
    return ImageOf(*this, "InspectorImg_", GetDef().InspectorBmp);
}

std::string TFaction::GetCursorImage() const {
    return ImageOf(*this, "cursor_32_", GetDef().Cursor);
}

std::string TFaction::GetTopLeftBanner() const {
    return ImageOf(*this, "TopLeft_banner_", GetDef().InterfElts[0]);
}

std::string TFaction::GetBottomLeftBanner() const {
    return ImageOf(*this, "BottomLeft_Banner_", GetDef().InterfElts[1]);
}

std::string TFaction::GetArmyBullet() const {
    return ImageOf(*this, "ArmyBullet_", GetDef().ArmyBullet);
}

std::string TFaction::GetCSFlagImage() const {
    return GetDef().CSFlagImg;
}

std::string TFaction::GetLedgerImage() const {
    return GetDef().LedgerImage;
}

std::string TFaction::GetCounterImage() const {
    return "Counter_" + GetDisplayTag();
}
