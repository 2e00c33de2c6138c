// The ledger's page of forces: all units, or all groups, sorted and filtered.
#include "commands/UScreen.h"
#include "commands/forces/UForceTexts.h"
#include "factions/UFaction.h"
#include "factions/UFactionTypes.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/classic/ULedger.h"
#include "presentation/classic/USymbols.h"
#include "presentation/parts/UUnitTexts.h"

namespace {

enum Place {
    SecondColumn = 19,
    ThirdColumn,
    FourthColumn,
    SignPlace, ///< before the name, whose line begins behind it
    RowEnd,
    FilterPlace,
    FilterBackShift,
    FilterName = 29
};
enum Picture { RowBack = 10, FilterBack, SwitchSign, ChosenFilterBack, SwitchBack = 16 };

/// Most forces are ready: theirs is a little paler than the paper, and what isn't stands out.
constexpr int BackAlpha = 70, UnreadyAlpha = 90;

/// One text of a row. Clicked, it sorts the list by its column; only the name leads to the force, as its sign does.
struct TCell {
    int Line;
    int Place; ///< one of the columns; 0 is the first
    int Column;
    std::string Text;
    TColor Color = InkColor;
    bool EndsAtRight = false;
    bool IsBold = false;
    std::string Behind; ///< the text, in a plain font
};
constexpr int FirstColumn = 0;
/// The name of a force stands out from what is told about it, and the sign of its troops stands before it.
constexpr std::string_view NameFont = Font::Button;
constexpr int NameShift = 32;

std::string Rating(const std::string& label, int value) {
    return Concat(label, " ", value);
}

std::string NameUnitFilter(int filter) {
    return ModelFamilyLabel(GetUnitFilterFamily(filter));
}

/// With the limit that decides what is listed.
std::string DescribeGroupFilter(int filter) {
    const int code = GetGroupFilterCode(filter);
    const std::string name = UnitFilterLabel(code);
    switch (GroupFilter(code)) {
    case GroupFilter::LowSupply:
    case GroupFilter::LowAmmo:
    case GroupFilter::LowHits:
    case GroupFilter::LowCohesion: return FormatLocal(GetLocalString("strLedgerAtMost"), {name, LowGroupPercent});
    case GroupFilter::BadlyCommanded: return FormatLocal(GetLocalString("strLedgerAtLeast"), {name, BadCommandPenalty});
    default: return name;
    }
}

/// What both lists do alike.
struct TRosterKind {
    PanelSlot Columns, Filters;
    int FilterCount;
    std::string (*NameOfColumn)(int column);
    std::string (*NameOfFilter)(int filter);
    std::string (*DescribeFilter)(int filter);
    std::string (*SignOfFilter)(int filter);
    int Switch; ///< index of the button that leads to the other list
    const std::string& SwitchHint;
    std::string_view Range, All; ///< which rows are shown, and what a grey one means
};

const TRosterKind UnitRoster{PanelSlot::UnitColumn,
                             PanelSlot::UnitFilterButton,
                             24,
                             [](int column) { return GetLocalString(Concat("strSortColumn", column)); },
                             NameUnitFilter,
                             NameUnitFilter,
                             [](int filter) { return GetFamilySymbol(GetUnitFilterFamily(filter)); },
                             0,
                             strLedgerOpenGroupList,
                             "strLedgerUnitRange",
                             "strLedgerUnitAll"};

const TRosterKind GroupRoster{PanelSlot::GroupColumn,
                              PanelSlot::GroupFilterButton,
                              11,
                              [](int column) { return strSortColumnGL[column]; },
                              [](int filter) { return UnitFilterLabel(GetGroupFilterCode(filter)); },
                              DescribeGroupFilter,
                              [](int filter) { return GetGroupFilterSymbol(GetGroupFilterCode(filter)); },
                              1,
                              strLedgerOpenUnitList,
                              "strLedgerGroupRange",
                              "strLedgerGroupAll"};

class TRosterPainter {
public:
    TRosterPainter(const TLedgerView& ledger, const TRosterKind& kind, const TListOrder& order)
        : Ledger(ledger), Panel(ledger.Panel), Kind(kind), Order(order) {}

    void AddFilters() const {
        // The few of the groups stand wide apart.
        constexpr int widest = 30, room = 510;
        const int step = Panel.Place(FilterName) == TPoint{} ? Panel.Place(LedgerPlace::LineStep).Y
                                                             : std::min(widest, room / (Kind.FilterCount + 1));
        const auto add = [&](int row, int uid, const std::string& sign, const std::string& name,
                             const std::string& hint, int back) {
            const TPoint place = Panel.Place(FilterPlace) + TPoint{0, row * step};
            const bool isOn = back == ChosenFilterBack;
            Panel.AddPicture(Panel.Def.GetStrParam(back), place + Panel.Place(FilterBackShift), uid);
            Panel.AddPicture(sign, place, uid);
            AddFilterName(name, place, uid, isOn);
            Panel.AddHint(uid, {hint});
        };
        for (int filter = 0; filter < Kind.FilterCount; ++filter) {
            const std::string name = Kind.NameOfFilter(filter);
            add(filter, GetSlotUID(Kind.Filters, filter), Kind.SignOfFilter(filter), name,
                FormatLocal(strLedgerFilterHint, {Kind.DescribeFilter(filter)}),
                filter == Order.Filter ? ChosenFilterBack : FilterBack);
        }
        add(Kind.FilterCount, GetSlotUID(PanelSlot::ListSwitch, Kind.Switch), Panel.Def.GetStrParam(SwitchSign),
            Kind.SwitchHint, Kind.SwitchHint, IsIndexOf(SwitchBack, Panel.Def.StrParams) ? SwitchBack : FilterBack);
    }

    void AddRange(int first, int count) const {
        if (count == 0 && Order.Filter >= 0)
            return Ledger.AddRemark(
                FormatLocal(GetLocalString("strLedgerNothing"), {Kind.DescribeFilter(Order.Filter)}));
        const int last = std::min(count, first + Panel.Def.Capacity);
        if (count > 1 && first == 0 && last == count)
            return Ledger.AddRemark(FormatLocal(GetLocalString(Kind.All), {Kind.NameOfColumn(Order.Column), count}));
        Ledger.AddRemark(FormatLocal(GetLocalString(Kind.Range),
                                     {Kind.NameOfColumn(Order.Column), count == 0 ? 0 : first + 1, last, count}));
    }

    /// `forceUID` is what a click on its sign or name goes to.
    void AddRow(int slot, int forceUID, const std::string& sign, TColor back, const std::vector<TCell>& cells) const {
        constexpr TPoint backShift{-8, -3};
        const auto corner = Panel.Row(slot);
        if (!corner) return;
        Panel.AddPicture(Panel.Def.GetStrParam(RowBack), *corner + backShift).Color =
            back == colSilver ? LimitAlpha(back, UnreadyAlpha) : LimitAlpha(colWhite, BackAlpha);
        const TPoint signPlace = *corner + Panel.Place(SignPlace);
        Panel.AddPicture("symbol_Back26x15.png", signPlace, forceUID).Color = back;
        Panel.AddPicture(sign, signPlace, forceUID);
        Panel.AddHint(forceUID, {strLedgerUnitListFocus});
        for (const TCell& cell : cells) {
            TPoint place = *corner + cell.Line * Panel.Place(LedgerPlace::LineStep) +
                           (cell.Place == FirstColumn ? TPoint{} : Panel.Place(cell.Place));
            const bool isName = cell.Line == 0 && cell.Place == FirstColumn;
            if (!isName) Panel.AddPicture("StringSupport80x15.bmp", place, GetSlotUID(Kind.Columns, cell.Column));
            if (cell.EndsAtRight) place.X = corner->X + Panel.Place(RowEnd).X - TextWidthByFont(cell.Text, Font::Text);
            if (isName) {
                place = place + TPoint{NameShift, -1}; // larger letters, on the line of the others
                Panel.AddClickedPlace(place, TextWidthByFont(cell.Text, NameFont), forceUID);
            }
            Panel.AddText(cell.Text, isName ? NameFont : cell.IsBold ? Font::Head : Font::Text, place, cell.Color);
            if (!cell.Behind.empty())
                Panel.AddText(cell.Behind, Font::Text, place + TPoint{TextWidthByFont(cell.Text, NameFont), 1},
                              cell.Color);
        }
    }

    /// Only where the panel has room for it, between the sign and the rows.
    void AddFilterName(const std::string& name, TPoint filter, int uid, bool isOn) const {
        constexpr std::string_view font = Font::Small;
        constexpr int rowMargin = 11;
        const auto firstRow = Panel.Row(0);
        if (Panel.Place(FilterName) == TPoint{} || !firstRow) return;
        const TPoint place = filter + Panel.Place(FilterName);
        Panel.AddClickedText(ShortenName(name, font, firstRow->X - rowMargin - place.X), font, place,
                             isOn ? InkWarningColor : InkColor, uid);
    }

    int GetNameWidth() const { return Panel.Place(SecondColumn).X - NameShift; }
    int GetLongNameWidth() const { return Panel.Place(FourthColumn).X - NameShift; }

    void AddColumnHint() const {
        const int column = IndexOfSlot(Kind.Columns, RenderInfos.HoveredUID);
        if (column < 0) return;
        Panel.AddHint(RenderInfos.HoveredUID, {column == Order.Column ? strAlreadySorting : Kind.NameOfColumn(column)});
    }

private:
    const TLedgerView& Ledger;
    const TPanelView& Panel;
    const TRosterKind& Kind;
    const TListOrder& Order;
};

// --- Units

std::vector<TCell> DescribeLeader(const TUnit& unit, const TSubUnit& leader) {
    const TColor color = unit.GetSubUnit(0)->IsPromotable() ? InkWarningColor : InkColor;
    return {{0, FirstColumn, int(UnitSort::Name), leader.GetName(), color},
            {0, ThirdColumn, int(UnitSort::Seniority), Rating(strLeaderRank, leader.GetLeaderRank())},
            {1, FirstColumn, int(UnitSort::Region), unit.GetParentGroup()->GetStartRegionName()},
            {1, SecondColumn, int(UnitSort::SubType), strLeader},
            {1, ThirdColumn, int(UnitSort::Seniority), Rating(strSeniority, leader.GetSeniority())},
            {2, FirstColumn, int(UnitSort::Strategic), Rating(strStrategic, leader.StrategicRating())},
            {2, SecondColumn, int(UnitSort::Offensive), Rating(strOffensive, leader.OffensiveRating())},
            {2, ThirdColumn, int(UnitSort::Defensive), Rating(strDefensive, leader.DefensiveRating())}};
}

std::string DescribeStore(const TUnit& unit, int type, const std::string& label) {
    return Concat(label, " ", unit.GetTotalCurrentSupplies(type), "/", unit.GetTotalSuppliesStorage(type));
}

/// `nameWidth` is the room before the second column. A longer name takes that too.
std::vector<TCell> DescribeTroops(const TUnit& unit, int nameWidth) {
    constexpr int gap = 6;
    const bool isNameLong = TextWidthByFont(unit.GetDisplayName(), NameFont) + gap >= nameWidth;
    std::vector<TCell> cells{
        {0, FirstColumn, int(UnitSort::Name), unit.GetDisplayName()},
        {0, isNameLong ? ThirdColumn : SecondColumn, int(UnitSort::Elements), CountElements(unit.Count())},
        {1, FirstColumn, int(UnitSort::Region), unit.GetParentGroup()->GetStartRegionName()},
        {1, SecondColumn, int(UnitSort::SubType), UnitTypeLabel(unit.GetSubType())},
        {1, ThirdColumn, int(UnitSort::Cohesion), Concat(strCohesion, " ", unit.GetAverageCohesion())},
        {2, FirstColumn, int(UnitSort::Supply), DescribeStore(unit, SupplyType::General, strGenSupply)},
        {2, SecondColumn, int(UnitSort::Ammo), DescribeStore(unit, SupplyType::Ammo, strAmmoSupply)},
        {2, FourthColumn, int(UnitSort::Power), Concat(strCbtStrength, " ", unit.GetCachedPower())}};
    // What was combined has no size of its own.
    const std::string full = unit.GetCombinedCount() > 0 ? "" : Concat("/", unit.GetNominalHits());
    if (!isNameLong)
        cells.push_back({0, ThirdColumn, int(UnitSort::Hits), Concat(strHealth, " ", unit.GetTotalHits(), full)});
    return cells;
}

void AddUnit(const TRosterPainter& painter, int slot, const TUnit& unit) {
    const bool filtersLeaders = Screen.Pages.Units.Filter == 0;
    const TSubUnit* leader = unit.GetLeader();
    const bool showsLeader = leader && (unit.IsLeaderOnly() || filtersLeaders);
    const TColor back = leader ? GameSim->PlayerFaction->GetColor1() : colSilver;
    painter.AddRow(slot, unit.UID, unit.GetSubUnit(0)->GetCounterImage(), back,
                   showsLeader ? DescribeLeader(unit, *leader) : DescribeTroops(unit, painter.GetNameWidth()));
}

/// Fixed troops of other nations are not his to move.
bool IsForeignAndFixed(const TUnit& unit) {
    return unit.IsFixed() && unit.GetUnitDef().NationTag != GameSim->PlayerFaction->GetTag();
}

// --- Groups

/// Behind the name of his force. Where there is no room for his first name, only by the last.
std::string DescribeCommander(const TGroup& group, int room) {
    const TSubUnit* leader = group.GetCommander();
    if (!leader) return {};
    const auto describe = [&](const std::string& name) { return Concat(" (", name, " ", GetRatings(*leader), ")"); };
    const std::string full = describe(leader->GetName());
    const int width = TextWidthByFont(group.GetName(), NameFont) + TextWidthByFont(full, Font::Text);
    return width < room ? full : describe(leader->GetModel().ShortName);
}

/// "Supply 71%". What is full needs no words, so that the eye finds what is not.
TCell DescribeShare(int line, int place, GroupSort column, const std::string& name, int percent) {
    constexpr int full = 100, low = 50;
    return {line,
            place,
            int(column),
            percent < full ? Concat(name, " ", percent, "%") : "",
            percent < low ? InkWarningColor : InkColor,
            place == FourthColumn};
}

/// `nameWidth` is the room before what the command lacks.
std::vector<TCell> DescribeGroup(const TGroup& group, int nameWidth) {
    std::vector<TCell> cells{
        {.Line = 0,
         .Place = FirstColumn,
         .Column = int(GroupSort::Name),
         .Text = group.GetName(),
         .Behind = DescribeCommander(group, nameWidth)},
        {1, FirstColumn, int(GroupSort::Region), group.GetStartRegionName()},
        DescribeShare(1, SecondColumn, GroupSort::Cohesion, strCohesion, group.GetCohesionPercent()),
        DescribeShare(1, FourthColumn, GroupSort::Hits, strHealth, group.GetHitsPercent(HitsAgainst::Nominal)),
        {2, FirstColumn, int(GroupSort::Units), Concat(group.Count(), " ", group.Count() == 1 ? strUnit : strUnits)},
        {2, SecondColumn, int(GroupSort::Strength), Concat(strCbtStrength, " ", group.GetStrength()), InkColor, false,
         true},
        DescribeShare(2, FourthColumn, GroupSort::Supply, strSupply, group.GetSupplyPercent(SupplyType::General))};
    constexpr int severe = 20; // most forces lack a little
    if (const int penalty = group.GetStackCmdPenaltyDefault(); penalty > 0)
        cells.push_back({0, FourthColumn, int(GroupSort::CommandPenalty),
                         FormatLocal(GetLocalString("strCommandLoss"), {penalty}),
                         penalty < severe ? InkPaleColor : InkWarningColor, true});
    return cells;
}

void AddGroup(const TRosterPainter& painter, int slot, const TGroup& group) {
    const TUnit& first = *group.GetUnit(0);
    painter.AddRow(slot, first.UID, first.GetSubUnit(0)->GetCounterImage(),
                   group.IsActivated() ? GameSim->PlayerFaction->GetColor1() : colSilver,
                   DescribeGroup(group, painter.GetLongNameWidth()));
}

template <class Force, class Add>
void ShowList(const TLedgerView& ledger, const TRosterPainter& painter, std::vector<Force*>& forces, int& scroll,
              Add&& add) {
    const int first = scroll = StartList(ledger.Panel.Def, CountOf(forces));
    painter.AddFilters();
    painter.AddRange(first, CountOf(forces));
    for (int row = first; row < std::min(CountOf(forces), first + ledger.Panel.Def.Capacity); ++row)
        add(painter, row - first, *forces[row]);
    painter.AddColumnHint();
}

} // namespace

void ExportForces(const TLedgerView& ledger) {
    TFaction& player = *GameSim->PlayerFaction;
    TPanelPages& pages = Screen.Pages;
    if (pages.GroupsListed) {
        ledger.AddTitle(strForcesListTitle);
        auto& groups = player.Listed.GroupsList;
        if (groups.empty())
            player.FillGroupsList(GroupSort(pages.Groups.Column), GroupFilter(GetGroupFilterCode(pages.Groups.Filter)));
        std::erase_if(groups, [&](const TGroup* group) {
            return group->IsEmpty() || (group->HasFixedUnit(0) && group->GetDisplayFaction() != &player.GetDef());
        });
        ShowList(ledger, TRosterPainter(ledger, GroupRoster, pages.Groups), groups, pages.GroupsScroll, AddGroup);
    } else {
        ledger.AddTitle(strUnitListTitle);
        auto& units = player.Listed.UnitsList;
        if (units.empty()) player.FillUnitsList(UnitSort(pages.Units.Column), GetUnitFilterFamily(pages.Units.Filter));
        std::erase_if(units, [](const TUnit* unit) { return unit->Count() == 0 || IsForeignAndFixed(*unit); });
        ShowList(ledger, TRosterPainter(ledger, UnitRoster, pages.Units), units, pages.UnitsScroll, AddUnit);
    }
}
