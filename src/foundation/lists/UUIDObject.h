// Things with a UID and a name, and the list that owns them.
#pragma once

#include "foundation/lists/UOwnedList.h"

struct TUIDObject {
    int UID = 0;
    int Kind = 0;
    std::string Name;
    std::string Text;
    /// Set by whoever then sorts by value.
    int Value = 0;
};

/// Orders for TOwnedList::Sort and std::stable_sort.
inline bool CompareByUID(const TUIDObject* a, const TUIDObject* b) {
    return a->UID < b->UID;
}
inline bool CompareByValue(const TUIDObject* a, const TUIDObject* b) {
    return a->Value < b->Value;
}

/// The index of the UID in a list of pointers that is sorted by UID; -1 when absent.
template <class List>
int FastFind(const List& list, int uid) {
    if (IsIndexOf(uid, list) && list[uid]->UID == uid) return uid;
    const auto found = std::partition_point(list.begin(), list.end(), [&](auto* item) { return item->UID < uid; });
    return found != list.end() && (*found)->UID == uid ? static_cast<int>(found - list.begin()) : -1;
}

void ReportRedundantUID(int uid, std::string_view context);

/// Owns items that have a UID. Adding does not test for duplicates.
template <class T>
class TUIDObjectList : public TOwnedList<T> {
public:
    /// Throws for an index outside the list.
    T* Get(int index) const { return (*this)[index]; }

    /// Nothing when absent. Immediate where UID i sits at index i, else a scan.
    T* FindByUID(int uid) const {
        if (T* item = this->TryGet(uid); item && item->UID == uid) return item;
        for (T* item : *this)
            if (item->UID == uid) return item;
        return nullptr;
    }

    /// Whether the UID is taken; if so, that is logged with the context.
    bool IsRedundant(int uid, std::string_view context) const {
        if (!FindByUID(uid)) return false;
        ReportRedundantUID(uid, context);
        return true;
    }
};

/// The critical line of a getter: operation, "<list> Index out of range (Index/MaxIndex):", index, count - 1.
void ReportIndexOutOfRange(std::string_view operation, std::string_view listName, int index, int count);
