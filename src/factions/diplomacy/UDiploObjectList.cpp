// The lists of diplomatic objects, and the lookup that finds what stands between two factions at once.
#include "factions/diplomacy/UDiploObject.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"

#include <unordered_map>

/// One cell for each ordered pair of factions that has any object. The table is only searched, never walked.
class TDiploObjectList::TLookup {
public:
    struct TCell {
        TDiploObjects Objects; ///< by option, then in the order added
        unsigned Traits = 0;   ///< of all their options
    };

    const TCell* Find(int fromUID, int toUID) const {
        const auto found = Cells.find(Key(fromUID, toUID));
        return found == Cells.end() ? nullptr : &found->second;
    }

    void Add(TDiploObject& object) {
        const TDiplomacyDef* option = object.GetDefinition();
        if (!option || !object.GetFromFaction() || !object.GetToFaction()) {
            LogMsg({"TDiploObjectList.Add", "Can't add uninitialized diplo object"}, Error);
            return;
        }
        TCell& cell = Cells[Key(object.FromFactionUID, object.ToFactionUID)];
        const auto place = std::partition_point(cell.Objects.begin(), cell.Objects.end(),
                                                [&](auto* other) { return other->DefUID <= object.DefUID; });
        cell.Objects.insert(place, &object);
        cell.Traits |= option->GetTraits();
    }

    void Remove(const TDiploObject& object) {
        const auto found = Cells.find(Key(object.FromFactionUID, object.ToFactionUID));
        if (found == Cells.end()) return;
        TCell& cell = found->second;
        std::erase(cell.Objects, &object);
        cell.Traits = 0;
        for (const TDiploObject* other : cell.Objects)
            if (const TDiplomacyDef* option = other->GetDefinition()) cell.Traits |= option->GetTraits();
    }

private:
    static std::uint64_t Key(int fromUID, int toUID) {
        return std::uint64_t{static_cast<std::uint32_t>(fromUID)} << 32 | static_cast<std::uint32_t>(toUID);
    }

    std::unordered_map<std::uint64_t, TCell> Cells;
};

namespace {

void Append(TDiploObjects& objects, const TDiploObjects& more) {
    objects.insert(objects.end(), more.begin(), more.end());
}

TDiploObjects WithAnyAttribute(TDiploObjects objects, std::string_view attributes) {
    std::erase_if(objects, [&](const TDiploObject* object) {
        const TDiplomacyDef* option = object->GetDefinition();
        return !option || !option->HasAnyAttribute(attributes);
    });
    return objects;
}

void ReportMissingLookup(const char* operation, const TFaction& faction) {
    LogMsg({operation, "This function should only be used if a lookup has been built", faction.GetName()}, Critical);
}

} // namespace

TDiploObjectList::TDiploObjectList(DiploLookup lookup) {
    SetLookup(lookup);
}

TDiploObjectList::~TDiploObjectList() = default;

int TDiploObjectList::Add(std::unique_ptr<TDiploObject> object) {
    TDiploObject* added = Items.Add(std::move(object));
    if (Lookup) Lookup->Add(*added);
    return Count() - 1;
}

TDiploObject& TDiploObjectList::AddFromStruc(const TDiploObjectStruc& record) {
    return *Get(Add(std::make_unique<TDiploObject>(record)));
}

void TDiploObjectList::Delete(int index) {
    std::unique_ptr<TDiploObject> object = Items.ExtractAt(index);
    if (object && Lookup) Lookup->Remove(*object);
    Retire(std::move(object));
}

void TDiploObjectList::Remove(const TDiploObject* object) {
    Delete(IndexOf(object));
}

void TDiploObjectList::RemoveCharged(TFaction& payer, const TDiploObject& object, ChargeCosts charge) {
    if (charge == ChargeCosts::Yes) object.PayCosts(payer);
    Remove(&object);
}

void TDiploObjectList::Clear() {
    Items.Clear();
    if (Lookup) *Lookup = {};
}

void TDiploObjectList::SetLookup(DiploLookup lookup) {
    if (lookup == DiploLookup::No) {
        Lookup.reset();
    } else if (!Lookup) {
        Lookup = std::make_unique<TLookup>();
        for (TDiploObject* object : Items) Lookup->Add(*object);
    }
}

std::string TDiploObjectList::Serialize() const {
    std::string text;
    for (const TDiploObject* object : Items) text += object->Serialize();
    return text;
}

bool TDiploObjectList::UnSerialize(std::string_view text) {
    constexpr std::string_view marker = TDiploObject::Marker;
    Clear();
    for (auto start = text.find(marker); start != text.npos; start = text.find(marker)) {
        text.remove_prefix(start + marker.size());
        const auto end = text.find(marker);
        if (end == text.npos) {
            LogMsg({"TDiploObjectList.UnSerialize", "The last item is cut off:", text}, Error);
            return false;
        }
        auto object = std::make_unique<TDiploObject>();
        object->UnSerialize(text.substr(0, end));
        Add(std::move(object));
        text.remove_prefix(end + marker.size());
    }
    return true;
}

TDiploObject* TDiploObjectList::FindByTarget(const TFaction& to, int optionUID) const {
    for (TDiploObject* object : Items)
        if (object->ToFactionUID == to.UID && object->DefUID == optionUID) return object;
    return nullptr;
}

TDiploObject* TDiploObjectList::FetchDiploObjectUniDir(const TFaction& from, const TFaction& to, int optionUID) const {
    for (TDiploObject* object : FetchDiploObjectsUniDir(from, to))
        if (object->DefUID == optionUID) return object;
    return nullptr;
}

TDiploObjects TDiploObjectList::FetchDiploObjectsUniDir(const TFaction& from, const TFaction& to) const {
    TDiploObjects found;
    if (!Lookup) {
        for (TDiploObject* object : Items)
            if (object->FromFactionUID == from.UID && object->ToFactionUID == to.UID) found.push_back(object);
    } else if (const TLookup::TCell* cell = Lookup->Find(from.UID, to.UID)) {
        for (TDiploObject* object : cell->Objects)
            if (found.empty() || found.back()->DefUID != object->DefUID) found.push_back(object);
    }
    return found;
}

TDiploObjects TDiploObjectList::FetchDiploObjectsBiDir(const TFaction& first, const TFaction& second) const {
    TDiploObjects found = FetchDiploObjectsUniDir(first, second);
    Append(found, FetchDiploObjectsUniDir(second, first));
    return found;
}

TDiploObjects TDiploObjectList::FetchDiploObjectsUniDirWithAttrib(const TFaction& from, const TFaction& to,
                                                                  std::string_view attributes) const {
    return WithAnyAttribute(FetchDiploObjectsUniDir(from, to), attributes);
}

TDiploObjects TDiploObjectList::FetchDiploObjectsBiDirWithAttrib(const TFaction& first, const TFaction& second,
                                                                 std::string_view attributes) const {
    return WithAnyAttribute(FetchDiploObjectsBiDir(first, second), attributes);
}

TDiploObjects TDiploObjectList::FetchAllDiploObjects(const TFaction& faction) const {
    TDiploObjects found;
    if (!Lookup) {
        ReportMissingLookup("TDiploObjectList.FetchAllDiploObjects", faction);
        return found;
    }
    for (const TFaction* other : *GameSim->Factions)
        if (other->UID != faction.UID) Append(found, FetchDiploObjectsBiDir(faction, *other));
    return found;
}

TDiploObjects TDiploObjectList::FetchAllDiploObjectsThisAttrib(const TFaction& faction,
                                                               std::string_view attribute) const {
    if (!Lookup) {
        ReportMissingLookup("TDiploObjectList.FetchAllDiploObjectsThisAttrib", faction);
        return {};
    }
    return WithAnyAttribute(FetchAllDiploObjects(faction), attribute);
}

bool TDiploObjectList::Holds(int fromUID, int toUID, DiploTrait trait) const {
    if (Lookup) {
        const TLookup::TCell* cell = Lookup->Find(fromUID, toUID);
        return cell && (cell->Traits & static_cast<unsigned>(trait));
    }
    return std::any_of(begin(), end(), [&](const TDiploObject* object) {
        return object->FromFactionUID == fromUID && object->ToFactionUID == toUID && object->Has(trait);
    });
}

bool TDiploObjectList::Joins(int firstUID, int secondUID, DiploTrait trait) const {
    return Holds(firstUID, secondUID, trait) || Holds(secondUID, firstUID, trait);
}

bool TDiploObjectList::JoinsAnybody(int factionUID, DiploTrait trait) const {
    return std::any_of(begin(), end(), [&](const TDiploObject* object) {
        const bool isFrom = object->FromFactionUID == factionUID, isTo = object->ToFactionUID == factionUID;
        return isFrom != isTo && object->Has(trait) &&
               GameSim->Factions->GetFactionByUID(isFrom ? object->ToFactionUID : object->FromFactionUID);
    });
}

void TDiploObjectList::ChangeWarBalance(const TFaction& gainer, const TFaction& other, int amount) {
    if (amount == 0) return;
    if (TDiploObject* war = gainer.GetWarObject(other))
        war->Warscore += war->FromFactionUID == gainer.UID ? amount : -amount;
}
