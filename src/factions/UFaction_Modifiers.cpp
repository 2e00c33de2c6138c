// The modifiers of a faction: the groups that rulers, attributes, research and scripts bring, and their sums.
#include "factions/UFaction.h"

#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "factions/politics/URuler.h"
#include "foundation/UGuard.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionMods.h"
#include "rules/URulerDef.h"
#include "settings/USettings.h"

namespace {

/// The order in which their groups are added; later groups can overwrite earlier ones.
constexpr int AttributeCodes[] = {FacAttrib::Organization, FacAttrib::Tech,        FacAttrib::Trade,
                                  FacAttrib::Government,   FacAttrib::Social,      FacAttrib::Religion,
                                  FacAttrib::Economy,      FacAttrib::Military,    FacAttrib::Projection,
                                  FacAttrib::Education,    FacAttrib::NationIdent, FacAttrib::Bureaucracy};

std::span<const int> GroupsOfAttribute(int code, int value) {
    const TFacAttribDef* def = FacAttribDefs.Find(code, value);
    return def ? std::span<const int>(def->Modifiers) : std::span<const int>();
}

/// Of two for the same attribute, the later.
const TFacAttribsOverride* ActiveOverride(const TFaction& faction, int code) {
    const TFacAttribsOverride* active = nullptr;
    for (int uid : faction.Politics.FAOverrides)
        if (const TFacAttribsOverride* each = FacAttribsOverrides.Get(uid); each && each->Kind == code) active = each;
    return active;
}

void AddToTable(TModifierTable& table, const TFactionMod& group) {
    for (const auto& [modifier, value] : group.Modifiers) {
        if (modifier == Modifier::Unconverted)
            LogMsg({"TFaction.CalcFactionModifiers",
                    " Faction Modifier of UID 0, should not be used (used to track unconverted alias), in Mod",
                    group.Name},
                   Error);
        if (value == 0) continue;
        if (group.Scope.IsEmpty()) table.AddEverywhere(modifier, value);
        for (int scope : group.Scope) table.AddScoped(modifier, scope, value);
    }
}

/// Takes away the groups of all attributes, changes the overrides, and gives the groups that hold then.
void ChangeOverrides(TFaction& faction, auto change) {
    const TRulerItem* head = faction.Rulers->GetByPosition(RulerPosition::HeadOfState);
    const TRulerDef* ruler = head ? head->GetDefinition() : nullptr;
    if (ruler) {
        faction.FM_RemFactionModifiersFromRuler(ruler);
        faction.RemoveOverrideGroups();
    }
    change(faction.Politics.FAOverrides);
    if (ruler) faction.FM_AddFactionModifiersFromRuler(*ruler, nullptr, RemoveOld::No);
    faction.CalcFactionModifiers();
}

/// Kept apart, since the question that it belongs to is asked millions of times in a turn.
[[gnu::noinline]] void ReportMissingScope(int modifier) {
    LogMsg(
        {"TFaction.FM_GetFacModValue", "The Faction Modifier", modifier, "should not have a scope defined in the DB."},
        Error);
}

void Trace(LogValues values) {
    LogMsg(values, Reporting, HostLog);
}

} // namespace

// --- The table

void TModifierTable::AddEverywhere(int modifier, int value) {
    if (!IsIndexOf(modifier, Rows)) return;
    TRow& row = Rows[modifier];
    row.Everywhere = Get(modifier, 0) + value;
    row.ByScope.clear();
}

void TModifierTable::AddScoped(int modifier, int scope, int value) {
    if (!IsIndexOf(modifier, Rows) || scope < 0 || scope >= Modifier::ScopeCount) return;
    TRow& row = Rows[modifier];
    row.ByScope.resize(Modifier::ScopeCount, row.Everywhere);
    row.ByScope[scope] += value;
    row.Scoped = true;
}

int TFaction::FM_GetFacModValue(int modifier, int scope) const {
    if (scope != Modifier::Unscoped) return FacMods.Get(modifier, scope);
    if (FullDebug && FacMods.IsScoped(modifier)) ReportMissingScope(modifier);
    return FacMods.Get(modifier, Modifier::UnscopedSlot);
}

void TFaction::CalcFactionModifiers() {
    FacMods.Clear();
    for (int uid : Politics.FacModGroups)
        if (const TFactionMod* group = FactionMods.Get(uid)) AddToTable(FacMods, *group);
}

int TFaction::GetMaxEntrenchLevel() const {
    return Military.MaxEntrenchBase + FM_GetFacModValue(Modifier::MaxEntrenchment);
}

int TFaction::GetTradePercA() const {
    return std::max(0, 100 + FM_GetFacModValue(Modifier::TradeSell));
}

int TFaction::GetTradePercB() const {
    return std::max(0, 100 + FM_GetFacModValue(Modifier::TradeBuy));
}

// --- The groups. One that several sources bring is held once, and goes with the first of them.

void TFaction::AddFacModGroup(int groupUID, Recalc recalc) {
    if (Politics.FacModGroups.AddUnique(groupUID) && recalc == Recalc::Yes) CalcFactionModifiers();
}

void TFaction::RemFacModGroup(int groupUID, Recalc recalc) {
    if (Politics.FacModGroups.RemoveInt(groupUID) && recalc == Recalc::Yes) CalcFactionModifiers();
}

int TFaction::GetFacModGroupCount() const {
    return Politics.FacModGroups.Count();
}

void TFaction::FM_AddFactionModifiersFromRuler(const TRulerDef& newRuler, const TRulerDef* oldRuler,
                                               RemoveOld removeOld) {
    if (removeOld == RemoveOld::Yes && oldRuler)
        FM_RemFactionModifiersFromRuler(oldRuler);
    else if (removeOld == RemoveOld::Yes)
        LogMsg({"TFaction.FM_AddFactionModifiersFromRuler",
                " Cannot remove the FMGs from the old ruler, because it is not assigned"},
               Error);

    int overruled = 0;
    for (int code : AttributeCodes) {
        int value = newRuler.GetFacAttrib(code);
        if (const TFacAttribsOverride* forced = ActiveOverride(*this, code);
            forced && forced->Priority > newRuler.Administration) {
            value = forced->Value;
            ++overruled;
        }
        for (int group : GroupsOfAttribute(code, value)) AddFacModGroup(group, Recalc::No);
        Attributes.SetValue(code, value);
    }

    Trace({GetName(), "Faction Modifiers added from FAs of", newRuler.Name});
    if (overruled > 0) Trace({GetName(), "Faction Attribute Overrides active:", overruled});
}

void TFaction::FM_RemFactionModifiersFromRuler(const TRulerDef* ruler) {
    if (!ruler) {
        LogMsg({"TFaction.FM_RemFactionModifiersFromRuler",
                " Cannot remove the FMGs from this ruler, because it does not exist"},
               Error);
        return;
    }
    for (int code : AttributeCodes)
        for (int group : GroupsOfAttribute(code, ruler->GetFacAttrib(code))) RemFacModGroup(group, Recalc::No);
    Trace({GetName(), "Faction Modifiers removed from FAs of", ruler->Name});
}

void TFaction::RemoveOverrideGroups() {
    Trace({GetName(), "Removing Faction Modifiers from Faction Attributes Override"});
    for (int uid : Politics.FAOverrides) {
        const TFacAttribsOverride* forced = FacAttribsOverrides.Get(uid);
        if (!forced) continue;
        for (int group : GroupsOfAttribute(forced->Kind, forced->Value)) RemFacModGroup(group, Recalc::No);
        Trace({GetName(), "Faction Modifiers removed from FAO:", forced->Name});
    }
}

void TFaction::SetFAOverride(int overrideUID) {
    if (Politics.FAOverrides.Contains(overrideUID))
        return Trace({GetName(), "SetFAOverride - Cannot add the FAOID, it is already present - FAOID:", overrideUID});

    Trace({GetName(), "SetFAOverride - Adding new Faction Attribute Override - UID:", overrideUID});
    ChangeOverrides(*this, [&](TIntList& overrides) { overrides.AddInt(overrideUID); });
    Trace({GetName(), "SetFAOverride - Finished Updating FMGs coming from FAs."});
}

void TFaction::RemFAOverride(int overrideUID) {
    if (!Politics.FAOverrides.Contains(overrideUID))
        return Trace({GetName(), "RemFAOverride - Cannot remove the FAOID, it is NOT present - FAOID:", overrideUID});

    Trace({GetName(), "RemFAOverride - Removing Faction Attribute Override - UID:", overrideUID});
    ChangeOverrides(*this, [&](TIntList& overrides) { overrides.RemoveInt(overrideUID); });
    Trace({GetName(), "RemFAOverride - Finished Updating FMGs coming from FAs."});
}

void TFaction::ApplyResearchModifierGroups(const TResearchItem& item) {
    const TResearchDef& def = Need(item.GetDefinition(), "research definition");
    for (int group : def.FacModAdd) AddFacModGroup(group, Recalc::No);
    for (int group : def.FacModRem) RemFacModGroup(group, Recalc::No);
    Trace({GetName(), "Faction Modifiers updated from ResearchItem:", item.Name});
}

// --- Modifiers for one turn. Their slot holds entries "id&tags&area&amount", at most one for each id.

namespace {

constexpr std::string_view ForcedMarchMod = "*forcedmarchmod*";

struct TOneTurnMod {
    std::string_view ID, Tags;
    int AreaUID = NoUID, Amount = 0;

    static TOneTurnMod Parse(std::string_view entry) {
        Fields fields(entry, '&', Collapse::No);
        return {fields.Next(), fields.Next(), fields.NextInt(), fields.NextInt()};
    }
    std::string Text() const { return Concat(ID, '&', Tags, '&', AreaUID, '&', Amount); }
};

} // namespace

void TFaction::SetOneTurnMod(std::string_view id, std::string_view tags, int areaUID, int amount) {
    std::string& text = Slots[Slot::OneTurnMods];
    TOneTurnMod wanted{id, tags, areaUID, amount};

    Lines entries = SplitToList(text);
    const auto entry =
        std::find_if(entries.begin(), entries.end(), [&](const std::string& each) { return ContainsStr(each, id); });
    if (entry == entries.end()) {
        if (amount != ResetAmount) text += (text.empty() ? "" : "|") + wanted.Text();
        return;
    }

    const TOneTurnMod held = TOneTurnMod::Parse(*entry);
    const bool sameTarget = held.Amount != ResetAmount && held.Tags == tags && held.AreaUID == areaUID;
    if (sameTarget && amount == ResetAmount) {
        entries.erase(entry);
    } else {
        if (sameTarget) wanted.Amount += held.Amount;
        *entry = wanted.Text();
    }

    text.clear();
    for (const std::string& each : entries) text += each + '|';
}

int TFaction::GetOneTurnMod(std::string_view tag, int areaUID) const {
    TOneTurnMod mod;
    for (std::string_view entry : Fields(Slots[Slot::OneTurnMods]))
        if (ContainsStr(entry, ForcedMarchMod)) mod = TOneTurnMod::Parse(entry);

    const bool applies = ContainsStr(mod.Tags, tag) && (mod.AreaUID == NoUID || mod.AreaUID == areaUID);
    return applies && mod.Amount != ResetAmount ? mod.Amount : 0;
}

void TFaction::ResetOneTurnMods() {
    Slots[Slot::OneTurnMods].clear();
}
