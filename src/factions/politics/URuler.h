// A faction's rulers: the head of state and the cabinet.
#pragma once

#include "factions/UFactionTypes.h"
#include "foundation/lists/UOwnedList.h"

class TFaction;
class TRulerDef;

class TRulerItem {
public:
    int UID = NoUID; ///< of the definition
    int Kind = -1;
    std::string Name;
    int Imperialism = 0, Diplomacy = 0, Administration = 0;
    int Position = -1; ///< a RulerPosition

    /// Copies the name and the ratings, each up to 9.
    void AssignRulerDef(int defUID);
    const TRulerDef* GetDefinition() const;

    /// Separators in the name are replaced, in the item too.
    std::string Serialize();
    bool UnSerialize(std::string_view text);
};

class TRulerList : public TOwnedList<TRulerItem> {
public:
    explicit TRulerList(TFaction* owner) : Owner(owner) {}

    /// An index outside the list is logged and gives the first item.
    TRulerItem* Get(int index) const;
    TRulerItem* GetByPosition(int position) const;
    TRulerItem* FindByDefUID(int defUID) const;
    bool HasRuler(int defUID) const { return FindByDefUID(defUID); }

    /// Only a head of state brings modifier groups, but whoever leaves takes his special groups along.
    TRulerItem* SetRulerOnPosition(int defUID, int position, RemoveOld removeOld, ApplyGroups applyGroups);

    /// The sums over both rulers, within the limits of the settings.
    int GetImperialism() const { return SumOf(&TRulerItem::Imperialism); }
    int GetAdministration() const { return SumOf(&TRulerItem::Administration); }
    int GetDiplomacy() const { return SumOf(&TRulerItem::Diplomacy); }

    std::string Serialize();
    /// One unreadable item leaves the list empty.
    bool UnSerialize(std::string_view text);

private:
    int SumOf(int TRulerItem::* rating) const;
    void Dismiss(const TRulerItem& ruler);
    void ApplyGroupsOf(const TRulerDef& def);

    TFaction* Owner;
};
