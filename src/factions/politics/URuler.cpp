// A faction's rulers, the modifier groups that come and go with them, and their saved text.
#include "factions/politics/URuler.h"

#include "factions/UFaction.h"
#include "foundation/texts/UText.h"
#include "rules/URulerDef.h"
#include "settings/USettings.h"

namespace {

constexpr std::string_view ValuesMark = "[RISingle]", AttributesMark = "[RIAttrib]";
constexpr int SavedFields = 7;

} // namespace

// --- One ruler

void TRulerItem::AssignRulerDef(int defUID) {
    const TRulerDef* def = RulerDefs.Get(defUID);
    if (!def) return LogMsg({"TRulerItem.AssignRulerDef", "Could not get ruler def from DB, check UID."}, Error);

    UID = def->UID;
    Name = def->Name;
    Kind = def->Kind;
    Imperialism = std::min(def->Imperialism, TRulerDef::MaxRating);
    Diplomacy = std::min(def->Diplomacy, TRulerDef::MaxRating);
    Administration = std::min(def->Administration, TRulerDef::MaxRating);
}

const TRulerDef* TRulerItem::GetDefinition() const {
    return RulerDefs.TryGet(UID);
}

std::string TRulerItem::Serialize() {
    if (Name.empty()) Name = "RI";
    for (char separator : {'&', '|'}) ReplaceChar(Name, separator, '+');
    return Concat(ValuesMark, UID, '|', Kind, '|', Name, '|', Imperialism, '|', Diplomacy, '|', Administration, '|',
                  Position, ValuesMark, AttributesMark, AttributesMark);
}

bool TRulerItem::UnSerialize(std::string_view text) {
    const std::string_view values = TextBetween(text, ValuesMark, 1);
    if (CountFields(values) != SavedFields) {
        LogMsg({"TRulerItem.UnSerialize",
                "Unable to unserialize the item (wrong number of single elements), string: ", text},
               Error);
        return false;
    }
    Fields fields(values);
    UID = fields.NextInt();
    Kind = fields.NextInt();
    Name = fields.Next();
    Imperialism = fields.NextInt();
    Diplomacy = fields.NextInt();
    Administration = fields.NextInt();
    Position = fields.NextInt(-1);
    return true;
}

// --- The list

TRulerItem* TRulerList::Get(int index) const {
    if (TRulerItem* item = TryGet(index)) return item;
    LogMsg({"TRulerList.Get", "Index out of range (Index/MaxIndex):", index, Count() - 1}, Critical);
    return TryGet(0);
}

TRulerItem* TRulerList::GetByPosition(int position) const {
    for (TRulerItem* item : *this)
        if (item->Position == position) return item;
    return nullptr;
}

TRulerItem* TRulerList::FindByDefUID(int defUID) const {
    for (TRulerItem* item : *this)
        if (item->UID == defUID) return item;
    return nullptr;
}

TRulerItem* TRulerList::SetRulerOnPosition(int defUID, int position, RemoveOld removeOld, ApplyGroups applyGroups) {
    if (const TRulerItem* leaving = GetByPosition(position); leaving && removeOld == RemoveOld::Yes) Dismiss(*leaving);

    TRulerItem* ruler = Add(std::make_unique<TRulerItem>());
    ruler->AssignRulerDef(defUID);
    ruler->Position = position;

    if (applyGroups == ApplyGroups::Yes && Owner && position == RulerPosition::HeadOfState)
        if (const TRulerDef* def = RulerDefs.TryGet(ruler->UID)) ApplyGroupsOf(*def);
    return ruler;
}

void TRulerList::Dismiss(const TRulerItem& ruler) {
    const TRulerDef* def = ruler.GetDefinition();
    if (Owner && ruler.Position == RulerPosition::HeadOfState) Owner->FM_RemFactionModifiersFromRuler(def);
    if (Owner && def) {
        for (int group : def->FacModAdd) {
            Owner->RemFacModGroup(group, Recalc::No);
            LogMsg({def->Name, "Removing Faction Modifier Groups from Ruler:", group}, Reporting, HostLog);
        }
    }
    Retire(Extract(&ruler));
}

void TRulerList::ApplyGroupsOf(const TRulerDef& def) {
    Owner->RemoveOverrideGroups(); // those that he is too strong for
    Owner->FM_AddFactionModifiersFromRuler(def, nullptr, RemoveOld::No);
    for (int group : def.FacModAdd) {
        Owner->AddFacModGroup(group, Recalc::No);
        LogMsg({def.Name, "Adding Faction Modifier Groups from Ruler:", group}, Reporting, HostLog);
    }
    if (!def.FacModAdd.IsEmpty()) LogMsg({def.Name, "Added all special FMGs for this ruler"}, Reporting, HostLog);
    Owner->CalcFactionModifiers();
}

int TRulerList::SumOf(int TRulerItem::* rating) const {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties) return rulerNoChangeValue;
    int sum = 0;
    for (const TRulerItem* item : *this) sum += item->*rating;
    return std::min(std::max(sum, rulerMinValue), rulerMaxValue);
}

std::string TRulerList::Serialize() {
    std::string text;
    for (TRulerItem* item : *this) text += item->Serialize() + '&';
    return text;
}

bool TRulerList::UnSerialize(std::string_view text) {
    Clear();
    for (std::string_view field : Fields(text, '&')) {
        if (Add(std::make_unique<TRulerItem>())->UnSerialize(field)) continue;
        LogMsg({"TRulerList.UnSerialize", "Unable to unserialize the Ruler Item. String: ", text}, Error);
        Clear();
        return false;
    }
    return true;
}
