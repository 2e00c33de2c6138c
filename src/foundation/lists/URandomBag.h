// Weighted draws: an item of weight w lies in the bag w times.
#pragma once

#include "foundation/maths/UDice.h"

#include <algorithm>

/// Where the rules cap a weight before it goes into a bag.
inline constexpr int MaxBagWeight = 255;

/// One Add counts for at most 256; in a large bag 2560 (integers) or 4096 (objects).
enum class LargeBag : bool { No, Yes };
enum class RemoveDrawn : bool { No, Yes };
enum class RemoveAll : bool { No, Yes };

/// What both kinds of bag share. `Nothing` is drawn from an empty bag.
template <class Item, Item Nothing>
class TBag {
public:
    /// The sum of the weights.
    int Count() const { return ::CountOf(Entries); }
    bool IsEmpty() const { return Entries.empty(); }
    int CountOf(Item item) const { return static_cast<int>(std::count(Entries.begin(), Entries.end(), item)); }
    void Clear() { Entries.clear(); }

    Item Draw(RemoveDrawn remove = RemoveDrawn::No, RemoveAll all = RemoveAll::No) {
        if (Entries.empty()) return Nothing;
        const Item item = Entries[Random(Count())];
        if (remove == RemoveDrawn::Yes) Remove(item, all);
        return item;
    }
    /// Draws an item that cannot come again.
    Item DrawOnce() { return Draw(RemoveDrawn::Yes, RemoveAll::Yes); }

    void Remove(Item item, RemoveAll all) {
        if (all == RemoveAll::Yes)
            std::erase(Entries, item);
        else if (auto first = std::find(Entries.begin(), Entries.end(), item); first != Entries.end())
            Entries.erase(first);
    }

    std::vector<Item> Entries;
};

/// A bag of integers; NotANumber is drawn from an empty one.
class TRandomBag : public TBag<int, NotANumber> {
public:
    /// The weight is rounded; below 1 it adds nothing.
    void Add(int value, LargeBag large, double weight);
    void Add(int value, double weight = 1) { Add(value, LargeBag::No, weight); }
};

/// The number of entries that an object of this weight gets.
int ObjectBagEntries(LargeBag large, double weight);

/// A bag of objects that it does not own.
template <class T>
class TRandomPntBag : public TBag<T*, nullptr> {
public:
    void Add(T* object, LargeBag large, double weight) {
        this->Entries.insert(this->Entries.end(), ObjectBagEntries(large, weight), object);
    }
    void Add(T* object, double weight = 1) { Add(object, LargeBag::No, weight); }
};

/// The indexes of the weights in the order in which DrawOnce would empty a bag of them, but quickly also when there are
/// many. Those of a weight below 1 are left out.
std::vector<int> DrawAllByWeight(std::span<const int> weights);
