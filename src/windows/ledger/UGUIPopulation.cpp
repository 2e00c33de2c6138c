// Filling the page about the people, mostly through the dataset.
#include "windows/ledger/UGUIPopulation.h"

#include "drawing/UPalette.h"
#include "factions/economy/UPopRelease.h"
#include "factions/politics/UGameActors.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "presentation/USocialClasses.h"
#include "rules/UEthnic.h"
#include "windows/nation/UNationWidgets.h"

#include <numeric>

namespace {

enum Slot { ChartTitleSlot = 575, ChartSlot = 581, NeedsSlot = 587 };

constexpr int Reform = 5032, NameColumn = 1;
/// Of moods, status, railways, faiths and peoples. All others but the names hold numbers.
constexpr int WordColumns[] = {5, 9, 22, 27, 28, 29};

/// How the people feel, who they are, what has been built for them, and their faiths and peoples.
constexpr int MoodColumns[] = {2, 3, 4, 5, 6, 7, 9}, ClassColumns[] = {12, 10, 11, 13, 14, 15, 16, 17, 18},
              WorksColumns[] = {8, 22, 19, 20, 21, 23, 24, 25}, FaithColumns[] = {26, 27, 28, 29};
constexpr std::span<const int> Pages[] = {MoodColumns, ClassColumns, WorksColumns, FaithColumns};

/// Blue and amber are two colours to everybody.
constexpr TColor ReachedColor = MakeRGBA(111, 165, 196, 255), LackingColor = AmberColor;

/// By social class. Neighbours differ by light and dark.
constexpr TColor ClassColors[] = {PaperRimColor,  MakeRGBA(201, 168, 96, 255), MakeRGBA(47, 88, 102, 255),
                                  PanelTextColor, MakeRGBA(168, 92, 44, 255),  MakeRGBA(74, 58, 104, 255)};

constexpr const char* ChartTitles[] = {"$strPSContent",   "$strPSSocClasses", "$strPSMilitantism",
                                       "$strPSEducation", "$strPSReligions",  "$strPSEthnics"};

constexpr std::string_view LineEnd = "\r\n";

std::string MakeSlice(int percent, TColor color, std::string_view label) {
    return Concat(percent, "*", RGBAToStr(color), "*", label, LineEnd);
}

struct THalf {
    TColor Color;
    const char* Label;
};
/// A share and the rest of the circle.
std::string MakeHalves(int percent, const THalf& share, const THalf& rest) {
    const auto slice = [](int size, const THalf& half) {
        return MakeSlice(size, half.Color, FormatLocal(GetLocalString(half.Label), {size}));
    };
    return slice(percent, share) + slice(100 - percent, rest);
}

/// Rounded shares may miss the full circle by some percent, which the largest hardly feels.
void FillCircle(std::span<int> shares) {
    const int sum = std::accumulate(shares.begin(), shares.end(), 0);
    if (sum > 0) *std::ranges::max_element(shares) += 100 - sum;
}

/// Whole numbers in these proportions that add up to the total: those with the largest remainders are rounded up.
std::vector<int> ShareOut(int total, const std::vector<int>& proportions) {
    const int sum = std::max(1, std::accumulate(proportions.begin(), proportions.end(), 0));
    std::vector<int> shares;
    std::vector<std::pair<std::int64_t, int>> remainders;
    for (const int proportion : proportions) {
        const std::int64_t exact = std::int64_t{total} * proportion;
        remainders.emplace_back(-(exact % sum), CountOf(shares));
        shares.push_back(static_cast<int>(exact / sum));
    }
    std::ranges::sort(remainders);
    int missing = total - std::accumulate(shares.begin(), shares.end(), 0);
    for (const auto& [remainder, place] : remainders)
        if (remainder < 0 && missing-- > 0) ++shares[place];
    return shares;
}

template <class Defs, class GetShare>
std::string MakePeoplesChart(const TIntList& uids, const Defs& defs, GetShare&& getShare) {
    std::string chart;
    int sum = 0;
    for (const int uid : uids) {
        const int share = getShare(uid);
        sum += share;
        if (const auto* people = defs.TryGet(uid))
            chart += MakeSlice(share, people->Color, Concat(people->Name, ": ", share, "%"));
    }
    if (sum < 100)
        chart += MakeSlice(100 - sum, MutedColor, Concat(GetLocalString("strGUIPop_Other"), ": ", 100 - sum, "%"));
    return chart;
}

template <class Defs>
std::string NameOf(const Defs& defs, int uid) {
    const auto* people = defs.TryGet(uid);
    return people ? people->Name : std::string();
}

} // namespace

void TGUIPopulation::Init() {
    BindScrolling();
    BindArrows("btnProdOptionLeft", "btnProdOptionRight", FirstOption);
    SetText("lbTitle", GetLocalString("$strGUIPop_Title"));
    SetText("lbRemark", GetLocalString("strGUIPop_Remark"));
    for (int column = 1; column <= Columns; ++column)
        OnClick(Concat("imgRgnLstColHead", column), [this, column] {
            Ascending = column != SortColumn || !Ascending;
            SortColumn = column;
            Update();
        });
    ForEach<TZekGraphicButton>(
        "btnPage", [this](TZekGraphicButton& button, int page) { OnChoice(button, [this, page] { Page = page; }); });
    for (std::string_view filter : {"btnRgnNatFilter", "btnRgnColFilter", "btnRgnOtherFilter"})
        OnClick(filter, [this] { Update(); });
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        SetHint(Concat("imgPopNeedCol", socialClass + 1), GetLocalString(SocialClassNames[socialClass]));
}

void TGUIPopulation::Fill() {
    if (!GameSim->PlayerFaction) return;
    ShowPage();
    FillTable();
    FillOptionRow(Reform, {.Buttons = "imgReformItem"});
    const bool hasReforms = !GameSim->PlayerFaction->ListActorPoolIndexes(Reform).empty();
    SetText("lbNoOptions", hasReforms ? "" : GetLocalString("strPopNoMeasures"));
    FillCharts();
    FillNeeds();
}

// --- The table

std::vector<int> TGUIPopulation::ListShownColumns() const {
    std::vector<int> columns = {NameColumn};
    columns.insert(columns.end(), Pages[Page].begin(), Pages[Page].end());
    return columns;
}

/// Its heads, and the cells, which end where their heads do.
void TGUIPopulation::ShowPage() const {
    const std::vector<int> shown = ListShownColumns();
    for (int column = 1; column <= Columns; ++column)
        SetVisible(Concat("imgRgnLstColHead", column), Contains(shown, column));
    if (auto* grid = Find<TZekStringGrid>("GRegionTable")) {
        int left = grid->Left;
        for (int place = 0; place < CountOf(shown); ++place) {
            const auto* head = Find(Concat("imgRgnLstColHead", shown[place]));
            if (!head) continue;
            const int right = head->Left + head->Width;
            for (int row = 0; row < grid->GetRowCount(); ++row)
                if (auto* cell = grid->GetCell(row, place)) cell->Width = right - left;
            left = right;
        }
    }
    ForEach<TZekGraphicButton>("btnPage",
                               [this](TZekGraphicButton& button, int page) { button.Checked = page == Page; });
    MarkHead(Contains(shown, SortColumn) ? Find(Concat("imgRgnLstColHead", SortColumn)) : nullptr, Ascending);
}

TGUIPopulation::TCell TGUIPopulation::MakeNumber(double number) {
    return {"", number, WriteCell(static_cast<int>(number))};
}

TGUIPopulation::TCell TGUIPopulation::MakeLevel(const TStructure* structure) {
    return structure ? MakeNumber(structure->Level) : TCell{"", -1, WriteCell(0)};
}

TGUIPopulation::TCell TGUIPopulation::MakePeople(const std::string& name, int share) {
    return {name, 0, name.empty() ? WriteCell(0) : Concat(name, " ", share, "%")};
}

TGUIPopulation::TCell TGUIPopulation::MakeMood(int behaviour) {
    constexpr int first = 3, last = 10;
    const int mood = behaviour + first;
    return {"", double(mood),
            mood >= 1 && mood <= last ? GetLocalString(Concat("$strPopBehavior", mood)) : WriteCell(0)};
}

TGUIPopulation::TCell TGUIPopulation::MakeColony(int status) {
    constexpr const char* names[] = {
        "strPopHintColWild",   "strPopHintColUnclaimed", "strPopHintColInfluenced", "strPopHintColProtectorat",
        "strPopHintColColony", "strPopHintColColony",    "strPopHintColDominion",   "strPopOther",
        "strPopNational"};
    const int known = status - ColonyStatus::Unknown;
    return {"", double(status), IsIndexOf(known, names) ? GetLocalString(names[known]) : WriteCell(0)};
}

TGUIPopulation::TCell TGUIPopulation::MakeNetwork(const TRegionCmn& region) {
    return {"", double(GetNetwork(region)), NetworkLabel(region.TransportLvl)};
}

TGUIPopulation::TRow TGUIPopulation::MakeRow(const TRegion& region) const {
    const TRegionCmn& record = region.GetCmn();
    const TRegionCmns& all = *GameSim->Regions;
    const int uid = region.UID, stateReligion = region.GetFaction().GetCapitalReligion();
    const int faith = all.GetTopEntryExcept(uid, stateReligion);
    const int people = all.GetTopEntry(uid), others = all.GetSecondEthnic(uid);
    const bool hasMood = record.Owner && record.Owner->GetNationalRegions().Contains(uid); // as on the map
    const std::string risk =
        region.GetRevoltRisk() == 0 ? WriteCell(0) : FormatFixed(region.GetRevoltRisk() / 100.0, 1);

    TRow row = {{region.GetName(), 0, region.GetName()},
                MakeNumber(region.GetLoyalty()),
                MakeNumber(region.Control),
                MakeNumber(record.Contentment),
                hasMood ? MakeMood(record.PopBehaviour) : TCell{"", -1, WriteCell(0)},
                MakeNumber(record.Militancy),
                {"", region.GetRevoltRisk() / 100.0, risk},
                MakeNumber(record.Development),
                MakeColony(region.ColonialStatus),
                {"", region.GetGrowthRate(), FormatFixed(region.GetGrowthRate(), 2)},
                MakeNumber(record.Education),
                MakeNumber(region.GetFactionPopulation())};
    std::vector<int> classes;
    for (int socialClass = SocialClass::Count - 1; socialClass >= 0; --socialClass)
        classes.push_back(region.GetClassShare(socialClass));
    for (const int members : ShareOut(region.GetFactionPopulation(), classes)) row.push_back(MakeNumber(members));
    for (const TStructure* structure : {region.FindCity(), region.FindHarbor(), region.FindDepot()})
        row.push_back(MakeLevel(structure));
    row.push_back(MakeNetwork(record));
    for (const int subKind : {1, 2, 3}) row.push_back(MakeNumber(region.Structures.CountSubKind(subKind)));
    row.push_back(MakeNumber(all.GetReligionShare(uid, stateReligion)));
    row.push_back(MakePeople(NameOf(Religions, faith), all.GetReligionShare(uid, faith)));
    row.push_back(MakePeople(NameOf(Ethnics, people), all.GetEthnicShare(uid, people)));
    row.push_back(MakePeople(NameOf(Ethnics, others), all.GetEthnicShare(uid, others)));
    return row;
}

bool TGUIPopulation::IsPressed(std::string_view filter) const {
    const auto* button = Find<TZekGraphicButton>(filter, Missing::Ignore);
    return button && button->Checked;
}

bool TGUIPopulation::IsShown(const TRegion& region) const {
    if (RegionDefs.IsSpecialTerrain(region.UID) || (region.Control <= 0 && region.ColonialCP <= 0)) return false;
    if (region.GetFaction().GetNationalRegions().Contains(region.UID)) return IsPressed("btnRgnNatFilter");
    return IsPressed(GameSim->Regions->IsColonialRegion(region.UID) ? "btnRgnColFilter" : "btnRgnOtherFilter");
}

/// Numbers end where the word above them does, and the names begin at the left edge.
void TGUIPopulation::AlignCell(TZekStringGrid::TCell& cell, int column) const {
    if (!cell.Label || Contains(WordColumns, column)) return;
    if (column == NameColumn) {
        cell.Label->Alignment = TAlignment::Left;
        return;
    }
    const auto* head = Find<TZekGraphicButton>(Concat("imgRgnLstColHead", column));
    if (!head) return;
    cell.Label->Alignment = TAlignment::Right;
    cell.Label->Width = (cell.Width + TextWidthByFont(head->GetCaption(), Font::Head)) / 2;
}

void TGUIPopulation::FillTable() {
    std::vector<TRow> rows;
    for (const TRegion* region : GameSim->PlayerFaction->Regions->Snapshot())
        if (IsShown(*region)) rows.push_back(MakeRow(*region));
    std::ranges::stable_sort(rows, [this](const TRow& left, const TRow& right) {
        const TCell &one = left[SortColumn - 1], &other = right[SortColumn - 1];
        return Ascending ? std::tie(one.Text, one.Number) < std::tie(other.Text, other.Number)
                         : std::tie(other.Text, other.Number) < std::tie(one.Text, one.Number);
    });
    auto* grid = Find<TZekStringGrid>("GRegionTable");
    if (!grid) return;
    const std::vector<int> columns = ListShownColumns();
    std::string text;
    FillRows(grid->GetRowCount(), CountOf(rows), [&](int, int entry) {
        for (int place = 0; place < grid->GetColCount(); ++place) {
            if (entry >= 0 && place < CountOf(columns)) text += rows[entry][columns[place] - 1].Shown;
            text += LineEnd;
        }
    });
    grid->SetText(text);
    for (int row = 0; row < grid->GetRowCount(); ++row)
        for (int place = 0; place < std::min(grid->GetColCount(), CountOf(columns)); ++place)
            AlignCell(*grid->GetCell(row, place), columns[place]);
    const TReligion* faith = Religions.TryGet(GameSim->PlayerFaction->GetCapitalReligion());
    SetHint("imgRgnLstColHead26",
            Concat(GetLocalString("$strPopHintStateReligion"), faith ? "\xA7" + faith->Name : ""));
}

// --- Charts and needs

void TGUIPopulation::FillCharts() const {
    TFaction& player = *GameSim->PlayerFaction;
    constexpr auto national = PopRegions::NationalOnly;
    for (int chart = 0; chart < CountOf(ChartTitles); ++chart)
        Dataset[ChartTitleSlot + chart] = GetLocalString(ChartTitles[chart]);
    std::string* charts = &Dataset[ChartSlot];
    charts[0] = MakeHalves(player.GetAvgContentmentPerc(national), {ReachedColor, "strGUIPop_Contentment"},
                           {LackingColor, "strGUIPop_NotContent"});
    std::array<int, SocialClass::Count> shares{};
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        shares[socialClass] = player.GetAvgSocialPerc(socialClass, national);
    FillCircle(shares);
    charts[1].clear();
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        charts[1] += MakeSlice(shares[socialClass], ClassColors[socialClass],
                               Concat(GetLocalString(SocialClassNames[socialClass]), ": ", shares[socialClass], "%"));
    charts[2] = MakeHalves(100 - player.GetAvgMilitantismPerc(national), {ReachedColor, "strGUIPop_NotMilitant"},
                           {LackingColor, "strGUIPop_Militantism"});
    charts[3] = MakeHalves(player.GetAvgEducationPerc(national), {ReachedColor, "strGUIPop_Education"},
                           {LackingColor, "strGUIPop_NotEducated"});
    player.CalcNationalReligions();
    charts[4] = MakePeoplesChart(player.Territory.NationalReligions, Religions,
                                 [&](int uid) { return player.GetAvgReligionPerc(uid, national); });
    player.UpdateNationalEthnics();
    charts[5] = MakePeoplesChart(player.Territory.NationalEthnics, Ethnics,
                                 [&](int uid) { return player.GetAvgEthnicPerc(uid, national); });
}

/// What the classes need of each kind of goods, in the nation and its colonies, and what they will buy.
void TGUIPopulation::FillNeeds() const {
    TFaction& player = *GameSim->PlayerFaction;
    player.CalcPopNeeds();
    ForecastMarkets(player);
    const auto& needs = player.Population.Needs.ByClass;
    std::string& text = Dataset[NeedsSlot];
    text.clear();
    for (int kind = 0; kind < PopGoodsKinds; ++kind) {
        int sum = 0;
        for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass) {
            const int need =
                needs[PopMarket::National][kind][socialClass] + needs[PopMarket::Colonial][kind][socialClass];
            sum += need;
            text += Concat(WriteCell(need), LineEnd);
        }
        const int bought = std::min(player.SumPopPurchases(NoUID, kind), sum);
        text += Concat(sum == 0 ? WriteCell(0) : Concat(bought, "/", sum), LineEnd);
    }
}
