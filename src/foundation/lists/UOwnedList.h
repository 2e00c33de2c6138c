// Who owns objects, and how long those that were removed live on.
#pragma once

#include "foundation/UTypes.h"

#include <algorithm>
#include <memory>
#include <utility>

/// Keeps an object that has left the game until ReleaseRetired, since callers further up may still hold it.
void RetireObject(void* object, void (*destroy)(void*));

template <class T>
void Retire(std::unique_ptr<T> object) {
    if (object) RetireObject(object.release(), [](void* retired) { delete static_cast<T*>(retired); });
}

/// Frees the retired objects. Called when a host step or a player's command ends.
void ReleaseRetired();

/// A list that owns its items and hands them out as plain pointers:  for (TUnit* unit : group.Units)
/// A loop that can add or remove items walks Snapshot().
template <class T>
class TOwnedList {
public:
    TOwnedList() = default;
    TOwnedList(TOwnedList&& other) noexcept { Items.swap(other.Items); }
    TOwnedList& operator=(TOwnedList&& other) noexcept {
        Items.swap(other.Items);
        return *this;
    }
    ~TOwnedList() { Clear(); }

    int Count() const { return CountOf(Items); }
    bool IsEmpty() const { return Items.empty(); }
    std::size_t size() const { return Items.size(); }
    T* const* begin() const { return Items.data(); }
    T* const* end() const { return Items.data() + Items.size(); }
    std::vector<T*> Snapshot() const { return Items; }

    /// Throws for an index outside the list.
    T* operator[](int index) const { return Items.at(index); }
    /// Nothing for an index outside the list.
    T* TryGet(int index) const { return IsIndexOf(index, Items) ? Items[index] : nullptr; }
    int IndexOf(const T* item) const {
        for (int index = 0; index < Count(); ++index)
            if (Items[index] == item) return index;
        return -1;
    }

    T* Add(std::unique_ptr<T> item) { return Insert(Count(), std::move(item)); }
    T* Insert(int index, std::unique_ptr<T> item) {
        Items.insert(Items.begin() + std::clamp(index, 0, Count()), item.get());
        return item.release();
    }

    /// Takes the item out and hands it over; nothing when it is not in the list.
    std::unique_ptr<T> Extract(const T* item) { return ExtractAt(IndexOf(item)); }
    std::unique_ptr<T> ExtractAt(int index) {
        std::unique_ptr<T> item(TryGet(index));
        if (item) Items.erase(Items.begin() + index);
        return item;
    }

    std::vector<std::unique_ptr<T>> ExtractAll() {
        std::vector<std::unique_ptr<T>> items;
        items.reserve(Items.size());
        for (T* item : std::exchange(Items, {})) items.emplace_back(item);
        return items;
    }

    void Clear() {
        for (T* item : std::exchange(Items, {})) delete item;
    }

    void Exchange(int first, int second) { std::swap(Items.at(first), Items.at(second)); }

    /// Stable. `before` takes two pointers.
    template <class Before>
    void Sort(Before before) {
        std::stable_sort(Items.begin(), Items.end(), before);
    }

private:
    std::vector<T*> Items;
};
