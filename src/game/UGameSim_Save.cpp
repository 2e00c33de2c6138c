// The block that is a whole saved game: a header of single lines, then factions, regions, weather and event states.
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/economy/UEconomy.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/lists/USymMatrix.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "script/UEventStates.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/weather/UMapAlea.h"
#include "world/weather/UWeather.h"

namespace {

constexpr std::string_view GameTag = "Gamesim";

// --- The rules that travel with a game

constexpr int OptionFieldCount = 49, FewestOptionFields = 40;
constexpr std::string_view NoProductionIndexes = "A";

// clang-format off
const std::variant<bool*, int*, std::string*> SavedOptions[] = {
    &rulNewTrench, &rulCohesion, &rulSupply, &rulBlockade, &rulNationalMorale, &rulCaptureWSU, &rulPrisoners,
    &rulOpReserve, &rulStraitBlockOn, &rulExtFortFiring, &rulBreachForAssault, &rulRiverMove, &rulRailMove,
    &rulWindGauge, &rulROE, &rulRiverFreeTrpstSup, &rulAutoGarrison, &rulCombi, &rulAutoInterceptLand,
    &rulAutoInterceptNav, &rulAutoInterceptAir, &rulHasSteamShips, &rulSimpleLoyalty, &rulShipsUseRepl,
    &rulEngagementPts, &rulEconomyMode, &rulCommerceMode, &rulColonialMode, &rulDiplomacyMode, &rulSocialMode,
    &rulExploration, &rulResearches, &rulPrestige, &rulCrossNationGHQ, &rulGenericPromotions, &rulSupplyFrequency,
    &rulUnitMaintainance, &rulProductionIndexes, &rulCommandChain, &rulAirRules, &rulSupplyDecay, &rulPoliticalMode};
// clang-format on

std::string OptionText(const bool* flag) {
    return std::string(BoolToStr1(*flag));
}
std::string OptionText(const int* number) {
    return std::to_string(*number);
}
std::string OptionText(const std::string* text) {
    return text->empty() ? std::string(NoProductionIndexes) : *text;
}

void ReadOption(bool* flag, std::string_view field) {
    *flag = StrToIntDef(field, 0) == 1;
}
void ReadOption(std::string* text, std::string_view field) {
    *text = field == NoProductionIndexes ? "" : field;
}
void ReadOption(int* number, std::string_view field) {
    // Older files have a placeholder where the upkeep rule stands now.
    *number = number == &rulUnitMaintainance && field == "PH2" ? 2 : StrToIntDef(field, 0);
}

// --- The header

/// One line of the header. Without a reader it is only there for the lists of games.
struct THeaderRow {
    int Line;
    std::string (*Write)(const TGameSim&);
    void (*Read)(TGameSim&, std::string_view) = nullptr;
};

template <int TGameSim::* Field>
constexpr THeaderRow NumberRow(int line) {
    return {line, [](const TGameSim& game) { return std::to_string(game.*Field); },
            [](TGameSim& game, std::string_view text) { game.*Field = StrToIntDef(text, 0); }};
}

template <bool TGameSim::* Field>
constexpr THeaderRow FlagRow(int line) {
    return {line, [](const TGameSim& game) { return std::string(BoolToStr1(game.*Field)); },
            [](TGameSim& game, std::string_view text) { game.*Field = StrToBool1(text); }};
}

using Texts = TGameSim::ScenarioTexts;
template <std::string Texts::* Field>
constexpr THeaderRow TextRow(int line) {
    return {line, [](const TGameSim& game) { return game.Scenario.*Field; },
            [](TGameSim& game, std::string_view text) { game.Scenario.*Field = text; }};
}

bool IsScenario(const TGameSim& game) {
    return game.GameFileKind == GameFile::Scenario;
}

std::string WriteScenarioName(const TGameSim& game) {
    return EditorMode && IsScenario(game) ? std::string(FileNameNoExt(game.GameFilePath)) : game.ScenarioName;
}

template <std::string Texts::* Side>
std::string WriteGoals(const TGameSim& game) {
    const TFaction* leader = game.Factions->GetFactionByTag((game.Scenario.*Side).substr(0, 3));
    return leader ? leader->Slots[Slot::VictoryConditions] : "--";
}

void ReadSeed(TGameSim& game, std::string_view text) {
    if (RenewSeed)
        game.RenewGameSeed();
    else
        game.Seed = StrToIntDef(text, 0);
}

std::string WriteMapBounds(const TGameSim& game) {
    const auto& bounds = game.MapBounds;
    return Concat(bounds.Left, '|', bounds.Top, '|', bounds.Right, '|', bounds.Bottom);
}

void ReadMapBounds(TGameSim& game, std::string_view text) {
    if (!LimitMapScn || text.size() <= 10) return game.UseDefaultMapBounds();
    game.MapBounds = {GetIntField(text, 1), GetIntField(text, 2), GetIntField(text, 3), GetIntField(text, 4)};
    game.DefaultMapBounds = false;
}

/// The fields after the name; none unless the line has that name and that many.
Fields NamedFields(std::string_view text, std::string_view name, int count) {
    Fields fields(text);
    return CountFields(text) == count + 1 && fields.Next() == name ? fields : Fields("");
}

std::string WriteSupplyMods(const TGameSim& game) {
    return Concat("GlobSupplyMod|", game.SupplyProductionMod, '|', game.SupplyConsumptionMod);
}

void ReadSupplyMods(TGameSim& game, std::string_view text) {
    Fields fields = NamedFields(text, "GlobSupplyMod", 2);
    game.SupplyProductionMod = fields.NextInt(100);
    game.SupplyConsumptionMod = fields.NextInt(100);
}

std::string WriteMinimap(const TGameSim& game) {
    const auto& map = game.CustomMinimap;
    return Concat("ScenMM|", NullIfEmpty(map.Image), '|', std::max(100, map.Scale), '|', map.OriginX, '|', map.OriginY);
}

void ReadMinimap(TGameSim& game, std::string_view text) {
    Fields fields = NamedFields(text, "ScenMM", 4);
    auto& map = game.CustomMinimap;
    map.Image = EmptyIfNull(fields.Next());
    map.Scale = fields.NextInt(100);
    map.OriginX = fields.NextInt();
    map.OriginY = fields.NextInt();
}

void ReadPrices(TGameSim& game, std::string_view text) {
    if (rulCommerceMode == RuleMode::Advanced) game.Economy->UnSerialize(text);
}

template <auto Table>
constexpr THeaderRow DiplomacyRow(int line) {
    return {line,
            [](const TGameSim& game) {
                return rulDiplomacyMode > DiplomacyMode::AllAtWar ? (game.*Table)->Serialize() : "RSV-DIPLO";
            },
            [](TGameSim& game, std::string_view text) {
                if (rulDiplomacyMode == DiplomacyMode::AllAtWar || text == "RSV-DIPLO") return;
                if constexpr (requires { (game.*Table)->Unserialize(text); })
                    (game.*Table)->Unserialize(text);
                else
                    (game.*Table)->UnSerialize(text);
            }};
}

void ReadRelations(TGameSim& game, std::string_view text) {
    DiplomacyRow<&TGameSim::Relations>(HeaderLine::Relations).Read(game, text);
    for (TIntegerList& row : game.Relations->Rows)
        for (int& value : row)
            if (value != Relationship::None) value = std::clamp(value, Relationship::Min, Relationship::Max);
}

std::string WriteReservedDiplomacy(const TGameSim& game) {
    return rulDiplomacyMode > DiplomacyMode::AllAtWar ? std::to_string(game.ReservedDiplomacyValue) : "RSV-DIPLO";
}

void ReadReservedDiplomacy(TGameSim& game, std::string_view text) {
    if (rulDiplomacyMode > DiplomacyMode::AllAtWar) game.ReservedDiplomacyValue = StrToIntDef(text, 0);
}

std::string WriteDiploObjects(const TGameSim& game) {
    return rulDiplomacyMode > DiplomacyMode::AllAtWar ? game.DiploObjects->Serialize()
                                                      : "You don't really want to know what should be there...";
}

void ReadDiploObjects(TGameSim& game, std::string_view text) {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties) return;
    game.DiploObjects->SetLookup(DiploLookup::No);
    game.DiploObjects->UnSerialize(text);
}

std::string PlaceholderOf(int line) {
    return Concat("Placeholder", line - HeaderLine::FirstPlaceholder);
}

/// One that older games, and scenarios, have only a placeholder for.
template <std::string TGameSim::* Field, int Line>
constexpr THeaderRow LaterRow() {
    return {Line, [](const TGameSim& game) { return (game.*Field).empty() ? PlaceholderOf(Line) : game.*Field; },
            [](TGameSim& game, std::string_view text) { game.*Field = text == PlaceholderOf(Line) ? "" : text; }};
}

using Game = const TGameSim&;
using Text = std::string_view;

// In the order of reading. The game's own rules come first, since they decide which other lines count.
// clang-format off
constexpr THeaderRow Header[] = {
    {HeaderLine::OptionFlags, [](Game) { return TGameSim::WriteOptionFlags(); },
                              [](TGameSim&, Text text) { TGameSim::ReadOptionFlags(text); }},
    NumberRow<&TGameSim::CurrentTurn>(HeaderLine::CurrentTurn),
    NumberRow<&TGameSim::LastTurn>(HeaderLine::LastTurn),
    {HeaderLine::ScenarioName, WriteScenarioName, [](TGameSim& game, Text text) { game.ScenarioName = text; }},
    TextRow<&Texts::DisplayName>(HeaderLine::DisplayName),
    TextRow<&Texts::Description>(HeaderLine::Description),
    TextRow<&Texts::Side1>(HeaderLine::Side1),
    TextRow<&Texts::Side2>(HeaderLine::Side2),
    FlagRow<&TGameSim::IsTutorial>(HeaderLine::Tutorial),
    TextRow<&Texts::Favored>(HeaderLine::Favored),
    TextRow<&Texts::Background1>(HeaderLine::Background1),
    TextRow<&Texts::Background2>(HeaderLine::Background2),
    {HeaderLine::Side1Goals, WriteGoals<&Texts::Side1>},
    {HeaderLine::Side2Goals, WriteGoals<&Texts::Side2>},
    FlagRow<&TGameSim::LoyaltyRule>(HeaderLine::LoyaltyRule),
    {HeaderLine::Version, [](Game) { return strVersionLabel; },
                          [](TGameSim& game, Text text) { game.LoadedVersion = text; }},
    {HeaderLine::TurnsPerYear, [](Game) { return std::to_string(TurnsPerYear); },
                               [](TGameSim&, Text text) { UseCalendar(StrToIntDef(text, 0)); }},
    {HeaderLine::StartTurn, [](Game game) { return std::to_string(IsScenario(game) ? game.CurrentTurn : game.StartTurn); },
                            [](TGameSim& game, Text text) { game.StartTurn = StrToIntDef(text, 0); }},
    {HeaderLine::Seed, [](Game game) { return std::to_string(game.Seed); }, ReadSeed},
    {HeaderLine::MapBounds, WriteMapBounds, ReadMapBounds},
    TextRow<&Texts::LoadingPicture>(HeaderLine::LoadingPicture),
    {HeaderLine::SupplyMods, WriteSupplyMods, ReadSupplyMods},
    {HeaderLine::Prices, [](Game game) { return game.Economy->Serialize(); }, ReadPrices},
    {HeaderLine::Relations, DiplomacyRow<&TGameSim::Relations>(HeaderLine::Relations).Write, ReadRelations},
    DiplomacyRow<&TGameSim::Treaties>(HeaderLine::Treaties),
    {HeaderLine::ReservedDiplomacy, WriteReservedDiplomacy, ReadReservedDiplomacy},
    {HeaderLine::DiploObjects, WriteDiploObjects, ReadDiploObjects},
    {HeaderLine::MapAleas, [](Game game) { return game.MapAleas->Serialize(); },
                           [](TGameSim& game, Text text) { game.MapAleas->UnSerialize(text); }},
    TextRow<&Texts::ImageBox>(HeaderLine::ImageBox),
    {HeaderLine::DistantBlockades, [](Game game) { return game.DistantBlockades.Serialize(); },
                                   [](TGameSim& game, Text text) { game.DistantBlockades.UnSerialize(text); }},
    {HeaderLine::ForcedWeather, [](Game game) { return game.Weather->GetForcedWeatherText(); },
                                [](TGameSim& game, Text text) { game.Weather->SetForcedWeatherText(text); }},
    {HeaderLine::Minimap, WriteMinimap, ReadMinimap},
    {HeaderLine::HasEventScript, [](Game game) { return std::string(BoolToStr1(game.EventStates->HasScript)); },
                                 [](TGameSim& game, Text text) { game.EventStates->HasScript = StrToBool1(text); }},
    LaterRow<&TGameSim::GameID, HeaderLine::GameID>(),
    LaterRow<&TGameSim::DataDigest, HeaderLine::DataDigest>(),
    LaterRow<&TGameSim::HostingID, HeaderLine::HostingID>(),
};
// clang-format on

void WriteHeader(TBlockWriter& out, const TGameSim& game, const TFaction* player) {
    std::array<std::string, HeaderLine::Count> lines;
    for (int line = HeaderLine::FirstPlaceholder; line < HeaderLine::Count; ++line) lines[line] = PlaceholderOf(line);
    lines[HeaderLine::PlayerFaction] = std::to_string(player ? player->UID : NoUID);
    for (const THeaderRow& row : Header) lines[row.Line] = row.Write(game);
    for (const std::string& line : std::span(lines).subspan(1)) out.Line(line);
}

// --- The nested blocks

bool ReadFactions(TGameSim& game, const std::vector<LineSpan>& blocks) {
    for (LineSpan block : blocks) {
        const int uid = TFaction::PeekBlockUID(block);
        if (uid < 0 || game.Factions->GetFactionByUID(uid)) throw TFault(Concat("Bad or repeated faction UID ", uid));
        if (!game.Factions->CreateEmpty(uid)->UnSerialize(block)) return false;
    }
    return true;
}

void ReadEventStates(TGameSim& game, LineSpan lines) {
    for (LineSpan block : FindBlocks(lines, "EventState"))
        if (TEventState state; state.UnSerialize(block)) game.EventStates->Add(std::move(state));
}

bool ReadWorld(TGameSim& game, LineSpan body) {
    // The factions are nearly all of a game, and all else stands behind them.
    const std::vector<LineSpan> factions = FindBlocks(body, "Faction");
    const LineSpan rest = factions.empty() ? body : LineSpan(factions.back().end(), body.end());

    for (LineSpan block : FindBlocks(rest, "GlobalRegionData")) game.Regions->UnSerializeRegion(block);
    if (const auto weather = FindBlocks(rest, "Weather Patterns"); !weather.empty())
        game.Weather->UnSerialize(weather.front());
    if (!ReadFactions(game, factions)) return false;
    game.DiploObjects->SetLookup(DiploLookup::Yes);
    ReadEventStates(game, rest);
    return true;
}

/// A turn file leaves out the forces that its player does not see, so what reading has summed up falls short.
void TakeSavedFiguresOfOthers(const TGameSim& game) {
    if (game.GameFileKind != GameFile::Turn || sysNFS) return;
    for (TFaction* faction : *game.Factions) {
        if (faction == game.PlayerFaction) continue;
        faction->LoadPowerValues();
        faction->RestoreHistory();
    }
}

void RankFactions(TGameSim& game) {
    game.LeadingFaction = game.SecondFaction = game.PlayerFaction;
    for (TFaction* faction : *game.Factions) {
        faction->Victory.VPRankMajors = faction->GetVPRank(RankAmong::Majors);
        faction->Victory.VPRank = faction->GetVPRank(RankAmong::All);
        if (faction->GetKind() != FactionKind::Major) continue;
        if (faction->Victory.VPRankMajors == 1) game.LeadingFaction = faction;
        if (faction->Victory.VPRankMajors == 2) game.SecondFaction = faction;
    }
}

} // namespace

std::string TGameSim::WriteOptionFlags() {
    Lines fields;
    for (const auto& option : SavedOptions)
        fields.push_back(std::visit([](const auto* setting) { return OptionText(setting); }, option));
    fields.resize(OptionFieldCount, "999");
    return Join(fields, "|");
}

void TGameSim::ReadOptionFlags(std::string_view line) {
    if (!rulReadFromScen || CountFields(line) < FewestOptionFields) return;
    Fields fields(line);
    for (const auto& option : SavedOptions)
        std::visit([&](auto* setting) { ReadOption(setting, fields.Next()); }, option);
    rulSupplyFrequency = std::max(1, rulSupplyFrequency);
}

void TGameSim::Serialize(TBlockWriter& out, const TFaction* viewer) {
    out.Begin(GameTag);
    WriteHeader(out, *this, viewer ? viewer : PlayerFaction);
    for (TFaction* faction : *Factions) faction->Serialize(out);
    for (const TRegionCmn* region : *Regions) region->Serialize(out);
    Weather->Serialize(out);
    if (!viewer)
        for (const TEventState* state : EventStates->Items()) state->Serialize(out);
    out.End(GameTag);
}

bool TGameSim::UnSerialize(LineSpan lines) {
    ScopedValue loading(Loading, true);
    TBusyCursor cursor(curLoad);
    const OnExit report([stopwatch = TStopwatch()] {
        LogMsg({"Gamesim data", "(excluding DBs) loaded in:", stopwatch.Milliseconds(), "ms"});
    });

    lines = WithoutBlankEnds(lines);
    if (!CheckBlockTags(lines, GameTag, {"TGameSim.UnSerialize"}, Error)) return false;
    if (CountOf(lines) <= HeaderLine::Count) {
        LogMsg({"TGameSim.UnSerialize", "Too few entries", lines.size()}, Error);
        return false;
    }
    return Guarded("TGameSim.UnSerialize", false, [&] {
        Flush();
        ForgetLosses();
        for (const THeaderRow& row : Header)
            if (row.Read) row.Read(*this, lines[row.Line]);
        if (!ReadWorld(*this, lines.subspan(HeaderLine::Count))) return false;
        NoteMissingReferences();

        PlayerFaction = Factions->GetFactionByUID(GetPlayerFactionUID(lines));
        if (!PlayerFaction) LogMsg({"TGameSim.UnSerialize", "No current faction"}, Error);
        TakeSavedFiguresOfOthers(*this);
        RankFactions(*this);
        return FinalizeLoading();
    });
}
