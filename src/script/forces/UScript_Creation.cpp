// Creation blocks: a keyword opens one, property lines describe the object, and Apply builds it.
#include "forces/UForceTypes.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UStrucDef.h"
#include "script/UAmounts.h"
#include "script/UKeywords.h"
#include "script/forces/UBuilds.h"

namespace {

using Kinds = TPendingObject::Kinds;

std::string_view TagOf(Kinds kind) {
    constexpr std::string_view tags[] = {"", "{Group}", "{Unit}", "{SubUnit}", "{Structure}", "{Pop}"};
    return tags[static_cast<int>(kind)];
}

template <Kinds kind>
void OpenBlock(TCall& call) {
    TPendingObject& pending = call.Engine.Pending;
    if (pending.Object != Kinds::None)
        call.Report({"=> CreateObject, was working on a", TagOf(pending.Object), "switching to another object"});
    pending.Object = kind;
    if (call.Count() == 0) return;
    if (kind == Kinds::SubUnit) {
        pending.Count = StrToIntDef(call.Text(0), 1);
        return;
    }
    const int uid = MakeGameUID();
    call.Engine.BindAlias(call.Text(0), uid);
    call.Engine.PendingUIDs.push_back(uid);
}

template <bool custom>
void OpenUnitBlock(TCall& call) {
    call.Engine.Pending.CustomUnit = custom;
    OpenBlock<Kinds::Unit>(call);
}

void Apply(TCall& call) {
    TPendingObject& pending = call.Engine.Pending;
    switch (pending.Object) {
    case Kinds::None: return call.Error({"=> Apply command, but nothing to do"});
    case Kinds::Group: ApplyCreateGroup(call); break;
    case Kinds::Unit: ApplyCreateUnit(call); break;
    case Kinds::SubUnit: ApplyCreateSubUnit(call); break;
    case Kinds::Structure: ApplyCreateStruc(call); break;
    case Kinds::Pop: break;
    }
    pending.Object = Kinds::None;
    pending.Name = GenName;
    pending.FlavorName = pending.ElementNames = "";
}

// --- Properties

void Store(TCall& call, std::string_view name, int& property) {
    if (call.NeedCount(1, name)) property = Bounded(call.Int(0));
}

void Store(TCall& call, std::string_view name, std::string& property) {
    if (call.NeedCount(1, name)) property = call.Text(0);
}

void SetName(TCall& call) {
    Store(call, "SetName", call.Engine.Pending.Name);
}

void SetEntrenchment(TCall& call) {
    Store(call, "SetEntranch", call.Engine.Pending.Entrenchment);
}

int ParseKind(std::string_view text) {
    if (SameText(text, "Land")) return ForceKind::Land;
    return SameText(text, "Nav") ? ForceKind::Naval : StrToIntDef(text, -1);
}

void SetKind(TCall& call) {
    if (!call.NeedCount(1, "SetKind")) return;
    const int kind = call.Engine.Pending.Kind = ParseKind(call.Text(0));
    call.Check(kind >= ForceKind::Land && kind <= ForceKind::Naval,
               {"=> SetKind command, failed to recognize this kind: ", call.Text(0)});
}

void SetType(TCall& call) {
    if (!call.NeedCount(1, "SetType")) return;
    TPendingObject& pending = call.Engine.Pending;
    const std::string_view text = call.Text(0);
    if (const auto uid = ParseInt(text))
        pending.Type = *uid;
    else if (pending.Object != Kinds::Structure)
        call.Error({"=> SetType command", "Unknown identifier (check if Alias is OK):", text, "This kind of object",
                    TagOf(pending.Object), "must have his identifier specified as a numeric"});
    else if (const auto* named = StrucDefs.FindIf([&](const TStrucDef& def) { return SameText(def.Name, text); }))
        pending.Type = named->UID;
    else
        call.Error({"=> SetType command, unable to convert the string", text, "into a valid structure identifier"});
}

void SetInStructure(TCall& call) {
    if (call.NeedCount(1, "SetInCS")) call.Engine.Pending.InStructure = call.Flag(0);
}

void SetFixTurns(TCall& call) {
    if (!call.NeedCount(1, "SetFixType")) return;
    const bool isDate = ContainsStr(call.Text(0), "/");
    call.Engine.Pending.FixTurns = isDate ? call.Turn(0) - GameSim->CurrentTurn : call.Int(0);
}

void SetPosture(TCall& call) {
    if (call.Check(call.Count() == 1, {"=> Posture command, erroneous number of params", call.Count(),
                                       "you need to enter posture as an integer (or alias)"}))
        call.Engine.Pending.Posture = call.Int(0);
}

constexpr TKeyword Keywords[] = {
    {"CreateGroup", InActions, OpenBlock<Kinds::Group>},
    {"CreateUnit", InActions, OpenUnitBlock<false>},
    {"CustomUnit", InActions, OpenUnitBlock<true>},
    {"CreateSubUnit", InActions, OpenBlock<Kinds::SubUnit>},
    {"CreateStruc", InActions, OpenBlock<Kinds::Structure>},
    {"CreatePop", InActions, OpenBlock<Kinds::Pop>},
    {"Apply", InActions, Apply},

    {"SetName", InActions, SetName},
    {"ShortName", InActions, SetName},
    {"Text", InActions, SetName},
    {"FlavorName", InActions, [](TCall& call) { Store(call, "SetFlavorName", call.Engine.Pending.FlavorName); }},
    {"SUFlavorName", InActions, [](TCall& call) { call.Engine.Pending.ElementNames = call.PackedParams(); }},
    {"SetKind", InActions, SetKind},
    {"SetType", InActions, SetType},
    {"SetCommit", InActions, [](TCall& call) { Store(call, "SetSpecialCommit", call.Engine.CommitMode); }},
    {"GMEParam", InActions, [](TCall& call) { Store(call, "SetGMEParams", call.Engine.GMEParam); }},
    {"SetHealth", InActions, [](TCall& call) { Store(call, "SetHealth", call.Engine.Pending.Health); }},
    {"SetCohesion", InActions, [](TCall& call) { Store(call, "SetCohesion", call.Engine.Pending.Cohesion); }},
    {"SetLevel", InActions, [](TCall& call) { Store(call, "SetLevel", call.Engine.Pending.Level); }},
    {"LoyaltyEth", InActions, [](TCall& call) { Store(call, "SetLoyaltyEth", call.Engine.Pending.EthnicLoyalty); }},
    {"NumCreate", InActions, [](TCall& call) { Store(call, "SetNumCreate", call.Engine.Pending.Count); }},
    {"SetEntrench", InActions, SetEntrenchment},
    {"Entranch", InActions, SetEntrenchment},
    {"InCS", InActions, SetInStructure},
    {"FixType", InActions, SetFixTurns},
    {"Posture", InActions, SetPosture},
};

} // namespace

std::span<const TKeyword> CreationKeywords() {
    return Keywords;
}
