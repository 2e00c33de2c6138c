// What all lists of definitions share: one file per definition, UIDs from 0 without a gap, access by UID.
#pragma once

#include "foundation/UProfiler.h"
#include "foundation/lists/UOwnedList.h"
#include "rules/UDefFile.h"

#include <exception>
#include <optional>
#include <unordered_set>

/// All that the common frame must know of a list. rules/UEthnic.cpp is the shortest example of a whole list.
struct TDefListInfo {
    const char* Loader;    ///< the name in its log lines, such as "TEthnics.LoadFromFile"
    const char* Extension; ///< without the dot

    /// What is said of a file without a usable UID. It is either skipped, which is critical, or kept under the
    /// UID NotANumber, which makes the sequence check fail.
    std::string_view BadUID = TDefFile::IncorrectValue;
    bool SkipsBadUID = false;
    const char* DuplicateContext = "";

    /// The summary line: loader, definitions kept, Loaded, files found, Files and, when timed, the milliseconds.
    const char* Loaded;
    const char* Files;
    bool Timed = false;

    /// The line for a gap in the UIDs: GapLoader or else Loader, GapIndex and the index (left out when null), and the
    /// usual text about GapIn, such as "Ethnics definitions", or else Gap. Without the two nothing is checked. In a
    /// line with GapShowsItem, the index and the UID found there follow.
    const char* GapLoader = nullptr;
    const char* GapIndex = "Index:";
    const char* GapIn = nullptr;
    const char* Gap = nullptr;
    bool GapShowsItem = false;

    /// The line for an index outside the list: Getter, OutOfRange, the index, the last index.
    const char* Getter = "";
    const char* OutOfRange = "Index out of range (Index/MaxIndex):";
    bool FallsBackToFirst = true;

    bool ChecksGaps() const { return GapIn || Gap; }
    void ReportGap(int index, int uid) const;
    void ReportOutOfRange(int index, int count) const;
};

/// Walks the files of a list's folder and its subfolders.
class TDefScan {
public:
    TDefScan(const TDefListInfo& info, std::string_view folder);

    /// The next file whose UID is usable and not yet taken; nothing at the end.
    const TDefFile* Next();
    int UID() const { return CurrentUID; }
    /// The file of the last Next gave a definition, so its UID is taken.
    void Keep() { Taken.insert(CurrentUID); }

    void ReportFailure(const std::exception& failure) const;
    void LogSummary() const;

private:
    const TDefListInfo& Info;
    TStopwatch Stopwatch;
    Lines Paths;
    std::size_t NextPath = 0;
    std::optional<TDefFile> Current;
    int CurrentUID = NoUID;
    std::unordered_set<int> Taken;
};

/// `Def` has an `int UID`, which is also its index.   for (const TEthnic* ethnic : Ethnics)
template <class Def>
class TDefList {
public:
    int Count() const { return Items.Count(); }
    bool IsEmpty() const { return Items.IsEmpty(); }
    std::size_t size() const { return Items.size(); }
    const Def* const* begin() const { return Items.begin(); }
    const Def* const* end() const { return Items.end(); }

    /// Nothing, and no log line, for an index outside the list.
    const Def* TryGet(int index) const { return Items.TryGet(index); }

    /// An index outside the list is critical and gives the first definition or nothing, as the list says.
    const Def* Get(int index) const {
        if (IsIndexOf(index, Items)) return begin()[index];
        Info.ReportOutOfRange(index, Count());
        return Info.FallsBackToFirst ? TryGet(0) : nullptr;
    }

    /// The first definition that passes the test, which takes a `const Def&`.
    template <class Test>
    const Def* FindIf(Test test) const {
        for (const Def* def : *this)
            if (test(*def)) return def;
        return nullptr;
    }

    /// For loaders and tests; a game only looks at its definitions.
    Def* Add(std::unique_ptr<Def> def) { return Items.Add(std::move(def)); }
    Def& Edit(int index) { return *Items[index]; }
    void Clear() { Items.Clear(); }

protected:
    explicit TDefList(const TDefListInfo& info) : Info(info) {}

    /// Empties the list and refills it through `void Def::Read(const TDefFile&)`. False when the UIDs have a gap.
    bool LoadFiles(std::string_view folder) {
        return LoadFiles(folder, [](Def& def, const TDefFile& file) {
            def.Read(file);
            return true;
        });
    }

    /// The same through `bool read(Def&, const TDefFile&)`, which may refuse a file. The UID is set before.
    template <class Reader>
    bool LoadFiles(std::string_view folder, Reader read) {
        Clear();
        TDefScan scan(Info, folder);
        try {
            while (const TDefFile* file = scan.Next()) {
                auto def = std::make_unique<Def>();
                def->UID = scan.UID();
                if (!read(*def, *file)) continue;
                Add(std::move(def));
                scan.Keep();
            }
        } catch (const std::exception& failure) {
            scan.ReportFailure(failure);
        }
        scan.LogSummary();
        return SortAndCheck();
    }

    bool SortAndCheck() {
        Items.Sort([](const Def* first, const Def* second) { return first->UID < second->UID; });
        for (int index = 0; Info.ChecksGaps() && index < Count(); ++index) {
            if (Items[index]->UID == index) continue;
            Info.ReportGap(index, Items[index]->UID);
            return false;
        }
        return true;
    }

    const TDefListInfo& Info;
    TOwnedList<Def> Items;
};
