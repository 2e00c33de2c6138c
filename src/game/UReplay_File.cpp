// The binary file of a replay. Integers have 32 bits, lowest byte first; texts and lists follow their length.
#include "foundation/UGuard.h"
#include "foundation/files/UZekZip.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UReplay.h"
#include "settings/USettings.h"

#include <algorithm>
#include <bit>

namespace {

constexpr std::string_view Magic = "\x03RPL";
constexpr int Version = 2;
/// Each record has room for so many integers and texts.
constexpr int SpareFields = 10;
constexpr int IntSize = 4;

class TFileWriter {
public:
    template <class... Values>
    void Fields(const Values&... values) {
        (Put(values), ...);
    }
    template <class... Numbers>
    void NumbersAsTexts(const Numbers&... numbers) {
        (Put(Concat(numbers)), ...);
    }
    void Blanks(int count) { Bytes.append(count * IntSize, '\0'); }
    void SpareInts(int count) { Blanks(count); }
    void SpareTexts(int count) { Blanks(count); }

    template <class Item>
    int Count(const std::vector<Item>& items) {
        Put(CountOf(items));
        return CountOf(items);
    }
    template <class Item>
    static Item& At(std::vector<Item>& items, int index) {
        return items[index];
    }

    std::string Bytes{Magic};

private:
    void PutBits(std::uint64_t bits, int size) {
        for (; size > 0; --size, bits >>= 8) Bytes += static_cast<char>(bits & 0xFF);
    }
    template <class Number>
    void Put(Number number) {
        PutBits(static_cast<std::uint32_t>(number), IntSize);
    }
    void Put(double real) { PutBits(std::bit_cast<std::uint64_t>(real), sizeof real); }
    void Put(const std::string& text) {
        Put(CountOf(text));
        Bytes += text;
    }
};

/// Throws where the file promises more than it holds.
class TFileReader {
public:
    explicit TFileReader(std::string_view bytes) : Rest(bytes) {}

    template <class... Values>
    void Fields(Values&... values) {
        (Get(values), ...);
    }
    template <class... Numbers>
    void NumbersAsTexts(Numbers&... numbers) {
        ((numbers = StrToIntDef(NextText(), 0)), ...);
    }
    void SpareInts(int count) { Take(count * IntSize); }
    void SpareTexts(int count) {
        for (; count > 0; --count) NextText();
    }

    /// Lists grow as their items are read, so that a false count gets no memory.
    template <class Item>
    int Count(const std::vector<Item>&) {
        const int count = NextInt();
        if (count < 0 || static_cast<std::size_t>(count) > Rest.size() / IntSize)
            throw TFault("A list is longer than the file");
        return count;
    }
    template <class Item>
    static Item& At(std::vector<Item>& items, int) {
        return items.emplace_back();
    }

    int NextInt() { return static_cast<std::int32_t>(NextBits(IntSize)); }

private:
    std::string_view Take(int size) {
        if (size < 0 || static_cast<std::size_t>(size) > Rest.size()) throw TFault("The file ends too early");
        const std::string_view taken = Rest.substr(0, size);
        Rest.remove_prefix(size);
        return taken;
    }
    std::uint64_t NextBits(int size) {
        const std::string_view bytes = Take(size);
        std::uint64_t bits = 0;
        while (size > 0) bits = bits << 8 | static_cast<unsigned char>(bytes[--size]);
        return bits;
    }
    std::string_view NextText() { return Take(NextInt()); }

    template <class Number>
    void Get(Number& number) {
        number = static_cast<Number>(NextInt());
    }
    void Get(double& real) { real = std::bit_cast<double>(NextBits(sizeof real)); }
    void Get(std::string& text) { text = NextText(); }

    std::string_view Rest;
};

// The layout, for both of them.

void Visit(auto& file, TReplayInfos& infos) {
    file.Fields(infos.Created, infos.Turn, infos.ScenarioName, infos.FactionDefUID, infos.OffsetX, infos.OffsetY);
    file.SpareInts(SpareFields);
    file.Fields(infos.Lock);
    file.SpareTexts(SpareFields - 1);
}

void Visit(auto& file, TRpRegion& region) {
    file.Fields(region.UID, region.OwnerDefUID, region.Weather, region.StructuresText, region.Name,
                region.ObjectiveNotHeld, region.ObjectiveHeld, region.Capital);
    file.Fields(region.Known, region.Development, region.CityStyle, region.SpriteFacing, region.WSUProd,
                region.SupplyStock, region.AmmoStock, region.ConscriptProd);
    file.SpareInts(SpareFields - 8);
    file.SpareTexts(SpareFields);
}

void Visit(auto& file, TRpGroup& group) {
    file.Fields(group.UID, group.Name, group.X, group.Y, group.RegionUID, group.Picture, group.StackedCount, group.Kind,
                group.OwnerDefUID, group.InStructure);
    file.Fields(group.Strength, group.HitsPercent, group.CohesionPercent, group.SupplyPercent, group.CommandPenalty,
                group.CommanderRank, group.Entrenchment, group.MaxRange, group.ArtilleryUnits, group.Command);
    file.NumbersAsTexts(group.OwnerUID, group.Bullets, group.HitsPercent);
    file.SpareTexts(SpareFields - 3);
}

void Visit(auto& file, std::string& battle) {
    file.Fields(battle);
}

void VisitList(auto& file, auto& items) {
    const int count = file.Count(items);
    for (int index = 0; index < count; ++index) Visit(file, file.At(items, index));
}

void Visit(auto& file, TReplayItem& shot) {
    file.Fields(shot.Day);
    file.SpareInts(SpareFields);
    file.SpareTexts(SpareFields);
    VisitList(file, shot.Regions);
    VisitList(file, shot.Groups);
    VisitList(file, shot.BattleTexts);
}

void VisitShots(auto& file, TReplay& replay) {
    const int days = file.Count(replay.Days);
    Visit(file, replay.FirstShot);
    for (int day = 0; day < days; ++day) Visit(file, file.At(replay.Days, day));
}

/// The weightiest last, so that it is drawn on top.
void SortForDrawing(TReplayItem& shot) {
    const auto weight = [](const TRpGroup& group) {
        using enum TRpGroup::Headquarters;
        return std::int64_t{group.Strength} + (group.Command == GHQ ? 100000 : group.Command == HQ ? 10000 : 0);
    };
    std::stable_sort(shot.Groups.begin(), shot.Groups.end(),
                     [&](const TRpGroup& first, const TRpGroup& second) { return weight(first) < weight(second); });
}

enum class Read : bool { Header, All };

bool ReadFile(const char* operation, std::string_view path, Read extent, TReplay& target) {
    // Not critical, which would end the program: the player only has to pick another file.
    return Guarded({operation, Error, MainLog, "Exception caught"}, false, [&] {
        const std::optional<TLoadedFile> loaded = LoadFromArchive(path);
        if (!loaded) throw TFault(Concat("Unable to read ", path));
        if (!loaded->Bytes.starts_with(Magic)) {
            LogMsg({"TReplay.Load", "Incorrect replay file", path}, Error);
            return false;
        }
        TFileReader file(std::string_view(loaded->Bytes).substr(Magic.size()));
        if (file.NextInt() != Version) {
            LogMsg({"Loading Replay...", "Incorrect replay file version"}, Warning);
            return false;
        }
        TReplay replay;
        Visit(file, replay.Infos);
        if (extent == Read::All) VisitShots(file, replay);
        target = std::move(replay);
        return true;
    });
}

} // namespace

bool TReplay::Save(std::string_view path) {
    // Not critical either: on a full disk the host refuses the turn itself.
    return Guarded({"TReplay.Save", Error, MainLog, "Exception caught"}, false, [&] {
        SortForDrawing(FirstShot);
        for (TReplayItem& shot : Days) SortForDrawing(shot);
        TFileWriter file;
        file.Fields(Version);
        Visit(file, Infos);
        VisitShots(file, *this);
        if (!SaveToArchive(path, file.Bytes, UseZip ? Wrapped::Yes : Wrapped::No))
            throw TFault(Concat("Unable to write ", path));
        return true;
    });
}

bool TReplay::Load(std::string_view path) {
    return ReadFile("TReplay.Load", path, Read::All, *this);
}

bool TReplay::LoadInfos(std::string_view path) {
    return ReadFile("TReplay.LoadInfos", path, Read::Header, *this);
}
