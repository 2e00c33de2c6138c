// Agendas, the list that a group keeps of them, and their definitions.
#include "ai/UAIAgenda.h"

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

TAgendaDefs AgendaDefs;

namespace {

constexpr std::string_view UnknownKind = "Unknown objective";

constexpr std::string_view KindNames[Goal::Count] = {"no goal",
                                                     "Attack",
                                                     "Defend",
                                                     "Resupply",
                                                     "Transport",
                                                     "Naval Superiority",
                                                     "Intercept (Master)",
                                                     UnknownKind,
                                                     "Merge (slave)",
                                                     "Recover",
                                                     UnknownKind,
                                                     "Landing",
                                                     "Reserve Arty",
                                                     "Reserve Supply",
                                                     "Gather to GHQ",
                                                     "All Goal, invalid!",
                                                     "Garrison",
                                                     "Keep Position",
                                                     "Break Siege",
                                                     "Wait for help",
                                                     "Assault structure",
                                                     "Naval Docking",
                                                     "Naval Calling",
                                                     "Recon&Raid",
                                                     "Build Depot",
                                                     "Wait for embarkment",
                                                     "Naval Blockade",
                                                     "Synchronize",
                                                     "Patrol Convoy Box",
                                                     "Patrol Blockade Box",
                                                     "Convoy Transport",
                                                     "Hunt Convoy Fleet",
                                                     "Blockade Box Run",
                                                     "Repair Railroad",
                                                     "Prep. Amphibious",
                                                     "Amphib. Operation",
                                                     "Concentrate"};

// The fields of the text form after the owner. Where there is none, the text has a word that is not read.
constexpr int TAIAgenda::* SavedFields[] = {&TAIAgenda::LandingRegion,
                                            &TAIAgenda::Kind,
                                            &TAIAgenda::Value,
                                            &TAIAgenda::TargetRegion,
                                            &TAIAgenda::Fitness,
                                            &TAIAgenda::Lock,
                                            &TAIAgenda::StartTurn,
                                            &TAIAgenda::EndTurn,
                                            &TAIAgenda::TargetFaction,
                                            &TAIAgenda::TargetUnit,
                                            nullptr,
                                            &TAIAgenda::TargetGroup,
                                            &TAIAgenda::NewPosture,
                                            &TAIAgenda::Order1,
                                            &TAIAgenda::Order2,
                                            &TAIAgenda::Order3};
constexpr std::string_view Placeholders = "|PH0|PH1|PH2|PH3|PH4|PH5|PH6|PH7|PH8|PH9";
constexpr int TextFieldCount = 27;

constexpr int ShakenCohesionPercent = 35;

bool IsObsolete(const TAIAgenda& agenda, const TGroup& group, int turn) {
    const TAgendaDef& def = Need(AgendaDefs.Get(agenda.Kind), "agenda definition");
    const TRegion& here = Need(group.pStartRegion(), "region of a group");
    const TRegion* target = here.GetFaction().Regions->Fetch(agenda.TargetRegion);
    if (agenda.EndTurn < turn || (target == &here && def.ClearOnArrival)) return true;

    const bool wary =
        group.IsLeadersOnly() || group.GetCohesionPercent() <= ShakenCohesionPercent || def.ClearIfHostile;
    return wary && ((target && target->IsContested()) || here.IsContested());
}

/// Asks from the last agenda to the first.
template <class Test>
bool RemoveIf(TAIAgendas& agendas, Test test) {
    const int before = agendas.Count();
    for (int index = before - 1; index >= 0; --index)
        if (test(*agendas[index])) agendas.Remove(agendas[index]);
    return agendas.Count() < before;
}

template <class Test>
TAIAgenda* BestAbove(const TAIAgendas& agendas, int threshold, Test test) {
    TAIAgenda* best = nullptr;
    for (TAIAgenda* agenda : agendas) {
        if (!test(agenda->Kind) || agenda->GetValue() <= threshold) continue;
        best = agenda;
        threshold = agenda->GetValue();
    }
    return best;
}

const TDefListInfo AgendaListInfo{.Loader = "TAgendaDefs.LoadFromFile",
                                  .Extension = "zek",
                                  .BadUID = TDefFile::IncorrectUID,
                                  .Loaded = " AI Agendas loaded from ",
                                  .Files = " AI Agendas files.",
                                  .GapIndex = "Index",
                                  .Gap = "",
                                  .Getter = "TAgendaDefs.Get",
                                  .OutOfRange = "AgendaDef Index out of range (Index/MaxIndex):"};

} // namespace

std::string_view AgendaKindName(int kind) {
    return IsIndexOf(kind, KindNames) ? KindNames[kind] : UnknownKind;
}

// --- One agenda

int TAIAgenda::GetValue() const {
    const auto product = static_cast<std::uint64_t>(std::int64_t{Value} * Fitness) * static_cast<std::uint64_t>(Lock);
    return static_cast<int>(static_cast<std::int64_t>(product) / 100);
}

std::string TAIAgenda::GetDebugText() const {
    std::string text = Concat("Agenda: ", AgendaKindName(Kind), ", Value: ", GetValue());
    if (TargetRegion >= 0 && TargetRegion < RegionDefs.Count())
        text += Concat(", Region: ", TargetRegion, " ", RegionDefs.Get(TargetRegion)->Name);
    return text;
}

std::string TAIAgenda::ToText() const {
    std::string text = std::to_string(OwnerUID);
    for (auto field : SavedFields) text += field ? Concat('|', this->*field) : "|DEPREC";
    return text.append(Placeholders);
}

void TAIAgenda::FromText(std::string_view text) {
    *this = {};
    if (CountFields(text) != TextFieldCount) return;
    Fields fields(text);
    fields.Next();
    for (auto field : SavedFields)
        if (const int value = fields.NextInt(); field) this->*field = value;
}

// --- A group's agendas

TAIAgenda* TAIAgendas::Add(const TAIAgenda& record) {
    if (FullDebug && record.OwnerUID == NoUID) LogMsg({"TAIAgenda.Create", "Unknown owner group for agenda"}, Error);
    return TOwnedList::Add(std::make_unique<TAIAgenda>(record));
}

void TAIAgendas::Assign(const TAIAgendas& other, int ownerUID) {
    if (&other == this) return;
    Clear();
    for (const TAIAgenda* agenda : other) TOwnedList::Add(std::make_unique<TAIAgenda>(*agenda))->OwnerUID = ownerUID;
}

void TAIAgendas::Clear() {
    for (auto& agenda : ExtractAll()) Retire(std::move(agenda));
}

std::string TAIAgendas::ToText() const {
    std::string text;
    for (const TAIAgenda* agenda : *this) text.append(agenda->ToText()).append("&");
    return text;
}

void TAIAgendas::FromText(int ownerUID, std::string_view text) {
    Clear();
    for (std::string_view field : Fields(text, '&')) {
        TAIAgenda* agenda = TOwnedList::Add(std::make_unique<TAIAgenda>());
        agenda->FromText(field);
        agenda->OwnerUID = ownerUID;
    }
}

int TAIAgendas::DumpTo(Lines& lines) const {
    for (const TAIAgenda* agenda : *this) lines.push_back(agenda->GetDebugText());
    return Count();
}

bool TAIAgendas::PurgeAgendas(const TGroup& group, int turn) {
    return RemoveIf(*this, [&](const TAIAgenda& agenda) { return IsObsolete(agenda, group, turn); });
}

void TAIAgendas::RemoveKinds(TGoalSet kinds) {
    RemoveIf(*this, [&](const TAIAgenda& agenda) { return kinds.Has(agenda.Kind); });
}

void TAIAgendas::KeepKinds(TGoalSet kinds, BestOnly bestOnly) {
    RemoveIf(*this, [&](const TAIAgenda& agenda) { return !kinds.Has(agenda.Kind); });
    if (bestOnly == BestOnly::Yes && Count() > 1)
        RemoveIf(*this, [&](const TAIAgenda& agenda) { return &agenda != BestOfKind(agenda.Kind); });
}

TAIAgenda* TAIAgendas::PickWeighted() const {
    if (Count() <= 1) return TryGet(0);
    TIntList weights;
    for (const TAIAgenda* agenda : *this) weights.push_back(agenda->GetValue());
    weights.ScaleToMax(100);
    TRandomBag bag;
    for (int index = 0; index < Count(); ++index) bag.Add(index, std::max(1, weights[index]));
    return TryGet(bag.Draw());
}

std::vector<TAIAgenda*> TAIAgendas::FilterByKinds(TGoalSet kinds) const {
    std::vector<TAIAgenda*> found = Snapshot();
    std::erase_if(found, [&](const TAIAgenda* agenda) { return !kinds.Has(agenda->Kind); });
    return found;
}

bool TAIAgendas::HasKindIn(TGoalSet kinds) const {
    return std::any_of(begin(), end(), [&](const TAIAgenda* agenda) { return kinds.Has(agenda->Kind); });
}

int TAIAgendas::MaxLock() const {
    int lock = 0;
    for (const TAIAgenda* agenda : *this) lock = std::max(lock, agenda->Lock);
    return lock;
}

int TAIAgendas::CountLockAtLeast(int lock) const {
    return std::count_if(begin(), end(), [&](const TAIAgenda* agenda) { return agenda->Lock >= lock; });
}

TAIAgenda* TAIAgendas::BestOfKind(int kind) const {
    return BestAbove(*this, -1, [&](int own) { return kind == AnyKind || own == kind; });
}

TAIAgenda* TAIAgendas::BestOfKinds(TGoalSet kinds) const {
    return BestAbove(*this, 0, [&](int own) { return kinds.Has(own); });
}

// --- The definitions

void TAgendaDef::Read(const TDefFile& file) {
    Kind = file.RequiredInt("Kind", TDefFile::IncorrectValueOf("Kind"));
    Name = file.Text("Name");
    if (Name.size() <= 3) file.Complain("Incorrect entry for database object (Name): Length < 3");
    Description = file.Text("Description");
    TypeInfoString = file.Text("TypeInfoString");
    Lock_F = file.RequiredInt("Lock_F");
    Lock_P = file.Text("Lock_P");
    Duration_F = file.RequiredInt("Duration_F");
    Duration_P = file.Text("Duration_P");
    ClearIfHostile = file.Int("ClearIfHostile") == 1;
    ClearOnArrival = file.Int("ClearOnArrival") == 1;
}

TAgendaDefs::TAgendaDefs() : TDefList(AgendaListInfo) {}

void TAgendaDefs::Load() {
    LoadFromFile(AgendasFolder);
}

const TAgendaDef* TAgendaDefs::TypeInfoToDef(std::string_view typeInfo, Silent silent) const {
    const TAgendaDef* found = FindIf([&](const TAgendaDef& def) { return SameText(def.TypeInfoString, typeInfo); });
    if (!found && silent == Silent::No) LogMsg({"TAgendaDefs.TypeInfoToDef", "TypeInfo", typeInfo}, Error);
    return found;
}

TAIAgenda TAgendaDefs::InitAIADesc(int kind) const {
    TAIAgenda agenda;
    const TAgendaDef* def = TryGet(kind);
    if (!def) {
        ReportIndexOutOfRange("TAgendaDefs.InitAIADesc", "AgendaDefs", kind, Count());
        return agenda;
    }
    agenda.Kind = kind;
    if (def->Lock_F == TAgendaDef::FromParameter) agenda.Lock = SafeStrToInt(def->Lock_P);
    if (def->Duration_F == TAgendaDef::FromParameter) {
        agenda.StartTurn = GameSim->CurrentTurn;
        agenda.EndTurn = GameSim->CurrentTurn + SafeStrToInt(def->Duration_P);
    }
    return agenda;
}

TAIAgenda TAgendaDefs::InitAIADesc(std::string_view typeInfo) const {
    if (const TAgendaDef* def = TypeInfoToDef(typeInfo, Silent::No)) return InitAIADesc(def->UID);
    LogMsg({"TAgendaDefs.InitAIADesc", "AgendaDef not found from TypeInfo", typeInfo}, FullDebug ? Error : Reporting);
    return {};
}
