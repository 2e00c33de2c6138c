// Reading the settings files into the settings.
#include "settings/USettings.h"

#include "foundation/UGuard.h"
#include "foundation/files/UDataFile.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "platform/FileSystem.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UNetworkSettings.h"
#include "settings/UPictureSettings.h"

#include <algorithm>

namespace {

constexpr int MaxTintAlpha = 125;

/// How each kind of setting reads its text.
namespace Convert {
bool Flag(std::string_view text, int) {
    return StrToBool1(text);
}
int Int(std::string_view text, int) {
    return SafeStrToInt(text);
}
int Positive(std::string_view text, int) {
    return std::max(1, SafeStrToInt(text));
}
std::uint16_t Short(std::string_view text, int) {
    return static_cast<std::uint16_t>(SafeStrToInt(text));
}
int Checked(std::string_view text, int fallback) {
    return StrToIntDef(text, fallback);
}
std::string Text(std::string_view text, int) {
    return std::string(text);
}
TColor Color(std::string_view text, int) {
    return StrToRGBA(text);
}
TColor Tint(std::string_view text, int) {
    return LimitAlpha(StrToRGBA(text), MaxTintAlpha);
}
} // namespace Convert

struct TSettingRow {
    std::string_view Key;
    void* Setting;
    void (*Store)(void* setting, std::string_view text, int fallback);
    int Fallback = NotANumber;
};

template <class Type, Type (*Read)(std::string_view, int)>
void StoreAs(void* setting, std::string_view text, int fallback) {
    *static_cast<Type*>(setting) = Read(text, fallback);
}

#define KEY_FOR(kind, key, setting, ...)                                                                               \
    {#key, static_cast<SettingType::kind*>(&setting), StoreAs<SettingType::kind, Convert::kind>, __VA_ARGS__},

/// Older names of some keys. They are read first, so the setting's own key wins in a file that has both.
// clang-format off
constexpr TSettingRow OlderKeys[] = {
    KEY_FOR(Int, RandomGenerals, rulRandomGenerals, )
    KEY_FOR(Int, ForeignEntry, rulForeignEntry, )
    KEY_FOR(Flag, RemoveDivHQ, rulCombi, )
    KEY_FOR(Checked, ActivationLevel, rulActivationLevel, )
    KEY_FOR(Flag, LimitMapScen, LimitMapScn, )
    KEY_FOR(Text, Winterized, WeatherResistance1, )
    KEY_FOR(Text, Tropicalized, WeatherResistance2, )
    KEY_FOR(Text, Desert_Trained, WeatherResistance3, )
};
// clang-format on

constexpr TSettingRow OwnKeys[] = {
#define SETTING(kind, key, value, ...) KEY_FOR(kind, key, key, __VA_ARGS__)
#include "foundation/keys/Base.inc"
#include "foundation/keys/Colors.inc"
#include "settings/keys/All.inc"
#undef SETTING
};

/// Settings that say how often something is done, or how long a table is. Each limit is far beyond any game's need.
constexpr struct {
    std::string_view Key;
    int* Setting;
    int Most;
} Limits[] = {
#define LIMIT(key, most) {#key, &key, most}
    LIMIT(cbtNbRoundsPerDay, 100),
    LIMIT(ctlChgControlCoeff, 1000),
    LIMIT(expMaxLevel, 10'000),
    LIMIT(inoMaxScriptOptions, 1000),
    LIMIT(ldrCommandMaximaRank1, 1000),
    LIMIT(ldrGHQBonusMaxIter, 1000),
    LIMIT(popConscriptChanceCost, 10'000),
    LIMIT(rgdMaxIterMultiplier, 100),
    LIMIT(rgdMaxNumMultiplier, 100),
    LIMIT(stcCityMaxLevel, 1000),
    LIMIT(supNbIter, 100),
#undef LIMIT
};

/// Addresses, paths and passwords are taken as they are written: "$" names no alias, and a comment begins only behind
/// a blank.
constexpr std::string_view KeysAsWritten[] = {"sysPatchURL", "sysVersionsURL", "LastPlayedGame", "Password",
                                              "OldPassword", "MPSqlPassword",  "MPFtpPassword"};

/// A file that holds one of them is for its owner alone.
constexpr std::string_view Secrets[] = {"Password",      "OldPassword",   "FormerPasswords", "MultiplayerPass",
                                        "MPSqlPassword", "MPFtpPassword", "ArchivePassword"};

/// These count twice in the line that ends the loading.
constexpr std::string_view KeysCountedTwice[] = {
    "devLvlMaxStyleVar1", "ledMilOptions",     "omwRunnerWSUCoeff", "popAdvRevoltCoeffAdjCenter",
    "weaLandHarshDmgH",   "weaLandVHarshDmgH", "weaNavHarshDmgH",   "weaNavVHarshDmgH",
    "weaAirHarshDmgH",    "weaAirVHarshDmgH"};

/// Reads one file, and counts the values that it gives.
class TSettingsReader {
public:
    TSettingsReader(const DataFile& file, int& count)
        : File(file), Written(DataFile::FromLines(ReadLines(file.Path()).value_or(Lines()), file.Path())),
          Count(count) {}

    void Read() {
        ReadCityPop(); // before stcCityMaxLevel, which only holds for the files after this one
        ReadRows(OlderKeys);
        ReadRows(OwnKeys);
        ApplyLimits();
        ReadAffinities();
        ReadScriptOptions();
        ReadPopulationTables();
        ReadRulesOfEngagement();
        ReadSpecialOrders();
        ArchivePassword = FindAsWritten("ArchivePassword").value_or(ArchivePassword);

        if (File.Has("aiAutoTurn")) aiAutoTurnCount = aiAutoTurn;
        MusicOn = MusicDelay != 0;
        if (sysNFS) TurnExt = HostExt;
    }

private:
    std::optional<std::string_view> Indexed(std::string_view name, int index) const {
        return File.Find(Concat(name, index));
    }

    std::optional<std::string_view> FindAsWritten(std::string_view key) const {
        const auto text = Written.Find(key);
        if (!text) return text;
        return TrimRight(text->starts_with("//") ? "" : TextBefore(*text, " //"));
    }

    void ReadRows(std::span<const TSettingRow> rows) {
        for (const TSettingRow& row : rows) {
            const auto text = Contains(KeysAsWritten, row.Key) ? FindAsWritten(row.Key) : File.Find(row.Key);
            if (!text || (row.Setting == &Use3D && !inoCanUse3DStuff)) continue;
            row.Store(row.Setting, *text, row.Fallback);
            Count += Contains(KeysCountedTwice, row.Key) ? 2 : 1;
        }
    }

    void ApplyLimits() const {
        for (const auto& [key, setting, most] : Limits) {
            if (*setting >= -most && *setting <= most) continue;
            *setting = std::clamp(*setting, -most, most);
            LogMsg({"USettings.LoadSettings", key, "is out of range, corrected to", *setting, "in", File.Path()},
                   Error);
        }
    }

    void ReadAffinities() {
        // The last row has no key.
        for (int row = 0; row < CountOf(AIAffinity) - 1; ++row)
            if (const auto text = Indexed("AIAffinity", row)) {
                ReadAffinityPairs(*text, row);
                ++Count;
            }
    }

    static void ReadAffinityPairs(std::string_view text, int row) {
        Fields fields(text);
        for (int pairs = CountFields(text) / 2; pairs > 0; --pairs) {
            const int family = fields.NextInt(NoAffinity);
            const int value = fields.NextInt(NoAffinity);
            if (!IsIndexOf(family, AIAffinity[row]) || value == NoAffinity) {
                LogMsg({"Settings:", "Erroneous value or family alias while reading an AI Affinity", "Reading Affinity",
                        row},
                       Error);
                return;
            }
            AIAffinity[row][family] = value;
        }
    }

    /// Every file decides all of them: those that it does not name are off.
    void ReadScriptOptions() {
        if (inoMaxScriptOptions <= 0) return;
        inoScriptOption.assign(inoMaxScriptOptions, false);
        for (int option = 0; option < inoMaxScriptOptions; ++option)
            if (const auto text = Indexed("inoScriptOption", option)) {
                inoScriptOption[option] = StrToBool1(*text);
                ++Count;
            }
    }

    void ReadCityPop() {
        for (int level = 1; level <= stcCityMaxLevel; ++level)
            if (const auto text = Indexed("CityPop", level)) {
                if (CityPop.empty()) CityPop.resize(stcCityMaxLevel + 1);
                if (!IsIndexOf(level, CityPop)) CityPop.resize(level + 1);
                CityPop[level] = SafeStrToInt(*text);
                ++Count;
            }
    }

    /// Fills the rows only from a text with exactly one field for each of their cells.
    template <std::size_t Columns>
    void ReadCells(std::string_view name, int index, std::array<int, Columns>* firstRow, std::size_t rows) const {
        const auto text = Indexed(name, index);
        if (!text || CountFields(*text) != static_cast<int>(rows * Columns)) return;
        Fields fields(*text);
        for (auto& row : std::span(firstRow, rows))
            for (int& cell : row) cell = fields.NextInt();
    }

    void ReadClassTable(std::string_view name, TClassTable& table) const {
        for (int block = 0; block < CountOf(table); ++block)
            ReadCells(name, block, table[block].data(), table[block].size());
    }

    void ReadPopulationTables() const {
        for (int row = 0; row < CountOf(PopBehaviorMatrix); ++row)
            ReadCells("PopBehaviorMatrix", row, &PopBehaviorMatrix[row], 1);
        ReadClassTable("PopNeedsGoodsMatrix", PopNeedsGoodsMatrix);
        ReadClassTable("PopContentTaxMatrix", PopContentTaxMatrix);
    }

    void ReadRoundsTable(std::string_view name, TRoundsTable& table) {
        for (int rule = 0; rule < CountOf(table); ++rule)
            if (const auto text = Indexed(name, rule)) {
                table[rule].resize(CountFields(*text));
                Fields fields(*text);
                for (int& value : table[rule]) value = fields.NextInt();
                Count += CountOf(table[rule]);
            }
    }

    void ReadRulesOfEngagement() {
        ReadRoundsTable("roeRetreatWill", roeRetreatWill);
        ReadRoundsTable("roeRetreatChance", roeRetreatChance);
        ReadRoundsTable("roeCombatCoeffOwn", roeCombatCoeffOwn);
        ReadRoundsTable("roeCombatCoeffOpp", roeCombatCoeffOpp);
    }

    void ReadSpecialOrders() {
        for (int order = 0; order < CountOf(SpecOrder); ++order)
            if (const auto text = Indexed("SpecOrder", order)) {
                SpecOrder[order] = SafeStrToInt(*text);
                ++Count;
            }
    }

    const DataFile& File;
    const DataFile Written; ///< the same, with its aliases as they stand there
    int& Count;
};

} // namespace

void LoadSettings(std::string_view folder) {
    const Lines paths = FindFiles(Concat(folder, "\\*.opt"), Recurse::Yes);
    int count = 0;
    const OnExit closingLine([&] {
        LogMsg({"USettings.LoadSettings ", count, " settings loaded, out of ", CountOf(paths), " settings files."});
    });
    for (const std::string& path : paths) {
        const DataFile file(path, StripComments::Yes);
        if (!file.IsLoaded()) continue;
        TSettingsReader(file, count).Read();
        if (std::ranges::any_of(Secrets, [&](auto key) { return !file.Text(key).empty(); }) &&
            !platform::MakePrivate(path))
            LogMsg({"USettings.LoadSettings", "Others may be able to read the password in", path}, Warning);
    }
}
