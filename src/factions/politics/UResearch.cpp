// What a faction knows and has mastered, what mastery does, and the saved text.
#include "factions/politics/UResearch.h"

#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/UResearchDef.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UFactionMods.h"
#include "settings/USettings.h"
#include "world/UTriggeredScript.h"

namespace {

constexpr int SavedFields = 11;

bool HasTag(const Lines& tags, const TFaction& nation) {
    return std::ranges::any_of(tags, [&](const std::string& tag) { return SameText(tag, nation.GetTag()); });
}

} // namespace

// --- Who may work on what

std::string FindResearchBar(const TFaction& nation, const TResearchDef& def, ResearchNeeds needs) {
    const auto unmet = [](std::string_view need, int uid) { return Concat(need, " ", uid, " = False"); };
    const int kind = nation.GetKind();
    const TResearchList& research = *nation.Research;
    if (!def.FactionKindMustBe.IsEmpty() && !def.FactionKindMustBe.Contains(kind)) return "FactionKindMustBe = False";
    if (def.FactionKindMustNotBe.Contains(kind)) return "FactionKindMustNotBe = False";
    if (!def.FactionTagMustBe.empty() && !HasTag(def.FactionTagMustBe, nation)) return "FactionTagMustBe = False";
    if (HasTag(def.FactionTagMustNotBe, nation)) return "FactionTagMustNotBe = False";

    if (needs == ResearchNeeds::All)
        for (int uid : def.RIMustMaster)
            if (!research.IsMastered(uid)) return unmet("RIMustMaster", uid);
    for (int uid : def.RIMustNotMaster)
        if (research.IsMastered(uid)) return unmet("RIMustNotMaster", uid);
    for (int uid : def.RIMustNotKnow)
        if (research.IsKnown(uid)) return unmet("RIMustNotKnow", uid);
    return "";
}

// --- One research

void TResearchItem::SetProgress(int percent) {
    Progress = Clamp(percent, 0, Mastery);
}

void TResearchItem::AddProgress(int delta) {
    SetProgress(ClampToInt(std::int64_t{Progress} + delta));
}

void TResearchItem::SetProgressBounded(int percent) {
    const TResearchDef* def = GetDefinition();
    if (!def) return;
    if (Progress < def->MaxPerc) Progress = std::min(percent, def->MaxPerc);
    SetProgress(std::max(Progress, def->MinPerc));
}

const TResearchDef* TResearchItem::GetDefinition() const {
    return ResearchDefs.GetByUID(UID);
}

void TResearchItem::ApplyEffects(RunScript script) {
    Guarded("TResearchItem.ApplyEffects", [&] {
        const TResearchDef& def = Need(GetDefinition(), "research definition");
        if (!def.FacModAdd.IsEmpty() || !def.FacModRem.IsEmpty()) {
            Owner.ApplyResearchModifierGroups(*this);
            Owner.CalcFactionModifiers();
        }
        if (script == RunScript::Yes && !def.Triggers.empty())
            RunTriggeredScript({def.TemplateFile, def.Triggers, Name, Owner, NoUID});
    });
}

std::string TResearchItem::GetFacModTexts() const {
    const TResearchDef* def = GetDefinition();
    return def ? def->GetFacModTexts() : std::string();
}

std::string TResearchItem::Serialize() {
    if (Name.empty()) Name = "RI";
    for (char separator : {'&', '|'}) ReplaceChar(Name, separator, '_');
    return Concat(UID, '|', Kind, '|', Name, '|', Progress, '|', TurnKnown, '|', TurnMastered, '|',
                  BoostRequested ? 1 : 0, "|PH1|PH2|PH3|PH4");
}

bool TResearchItem::UnSerialize(std::string_view text) {
    if (CountFields(text) != SavedFields) {
        LogMsg({"TResearchItem.UnSerialize", "Unable to unserialize the Research item, string: ", text}, Error);
        return false;
    }
    Fields fields(text);
    UID = fields.NextInt();
    Kind = fields.NextInt();
    Name = fields.Next();
    Progress = fields.NextInt();
    TurnKnown = fields.NextInt();
    TurnMastered = fields.NextInt();
    BoostRequested = fields.NextInt() == 1;
    return true;
}

// --- The list

TResearchItem* TResearchList::AddNew() {
    return Add(std::make_unique<TResearchItem>(Owner));
}

TResearchItem* TResearchList::AddNew(const TResearchDef& def) {
    TResearchItem* item = AddNew();
    item->UID = def.UID;
    item->Name = def.Name;
    item->Kind = def.Kind;
    return item;
}

TResearchItem* TResearchList::Get(int index) const {
    if (TResearchItem* item = TryGet(index)) return item;
    LogMsg({"TResearchList.Get", "Research Index out of range (Index/MaxIndex):", index, Count() - 1}, Critical);
    return TryGet(0);
}

TResearchItem* TResearchList::FindByDef(int defUID) const {
    for (TResearchItem* item : *this)
        if (item->UID == defUID) return item;
    return nullptr;
}

bool TResearchList::IsMastered(int defUID) const {
    const TResearchItem* item = FindByDef(defUID);
    return item && item->IsMastered();
}

std::string TResearchList::Serialize() {
    std::string text;
    for (TResearchItem* item : *this) text += item->Serialize() + '&';
    return text;
}

bool TResearchList::UnSerialize(std::string_view text) {
    Clear();
    for (std::string_view field : Fields(text, '&')) {
        TResearchItem& item = *AddNew();
        if (!item.UnSerialize(field)) {
            LogMsg({"TResearchList.UnSerialize", "Unable to unserialize the Research item, string: ", text}, Error);
            Clear();
            return false;
        }
        if (item.IsMastered()) item.BoostRequested = false;
    }
    return true;
}

void TResearch::Log(LogValues values, LogLevel level, ForceFlush flush) {
    if (Verbosity_Tech) LogMsg(values, level, PadFirst::No, flush, HostLog);
}

// --- The faction

void TFaction::GiveResearch(int researchUID, AddToCurrent add, int percent, RunScript script) {
    const TResearchDef* def = ResearchDefs.GetByUID(researchUID);
    if (!def || Research->IsMastered(researchUID)) return;
    if (percent == -1) percent = def->BasePerc;
    const bool inPlay = GameSim->GameFileKind != GameFile::Scenario;

    TResearchItem* item = Research->FindByDef(researchUID);
    const bool isNew = !item;
    if (isNew) item = Research->AddNew(*def);
    add == AddToCurrent::Yes ? item->AddProgress(percent) : item->SetProgress(percent);
    if (!item->IsMastered()) {
        if (isNew && inPlay) Events->MakeTechKnownEvent(item->Name);
        return;
    }

    if (inPlay) Events->MakeTechMasteredEvent(item->Name);
    item->ApplyEffects(script);
}

TCosts TFaction::GetResearchBoostCost() const {
    TCosts total;
    for (const TResearchItem* item : *Research)
        if (const TResearchDef* def = item->BoostRequested ? item->GetDefinition() : nullptr)
            ::AddAssets(total, def->BoostCost);
    return total;
}
