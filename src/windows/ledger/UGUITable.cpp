// Sorting, filtering and scrolling the rows of a table.
#include "windows/ledger/UGUITable.h"

#include "commands/UClickSounds.h"
#include "commands/game/UGameFolders.h"
#include "drawing/UPalette.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UShortTexts.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int FirstTextSlot = 100, NameColumn = 2;

/// Numbers at the start of a name are compared as if they had three digits: "3rd" comes before "12th".
std::string PadNumber(const std::string& name) {
    constexpr std::size_t digits = 3;
    const std::size_t found = std::min(name.find_first_not_of("0123456789"), name.size());
    return found == 0 || found >= digits ? name : std::string(digits - found, '0') + name;
}

/// In both directions, equal rows keep the order in which they were collected.
template <class Key>
void SortBy(std::vector<const TTableRow*>& rows, bool ascending, Key&& key) {
    using TKeyed = std::pair<std::decay_t<decltype(key(*rows.front()))>, const TTableRow*>;
    std::vector<TKeyed> keyed;
    keyed.reserve(rows.size());
    for (const TTableRow* row : rows) keyed.emplace_back(key(*row), row);
    std::ranges::stable_sort(keyed, [ascending](const TKeyed& left, const TKeyed& right) {
        return ascending ? left.first < right.first : right.first < left.first;
    });
    std::ranges::transform(keyed, rows.begin(), &TKeyed::second);
}

} // namespace

TGUITable::TGUITable(std::string_view form, std::string_view texts) : TLedgerPage(form), Texts(texts) {}

void TGUITable::Reset() {
    TLedgerPage::Reset();
    Sorted.clear();
    Rows.clear();
}

std::vector<TZekGraphicButton*> TGUITable::FindButtons(std::string_view prefix) const {
    const std::string start = Concat(Root->Name, ".", prefix);
    std::vector<TZekGraphicButton*> found;
    for (TZekDxComponent* widget : Root->GetWidgets())
        if (auto* button = dynamic_cast<TZekGraphicButton*>(widget); button && widget->Name.starts_with(start))
            found.push_back(button);
    return found;
}

void TGUITable::ForgetOrder() {
    Filters.reset();
    Sort = FirstSort;
    Root->SetScrollPos(0);
}

void TGUITable::Init() {
    // The next turn of a game is no new one for the player, who has ordered his lists.
    if (const std::string game = GetGameInPlay(); std::exchange(Game, game) != game) ForgetOrder();
    Root->OnScrollUp = [this](TZekDxComponent&) { ScrollWithSound(-1); };
    Root->OnScrollDown = [this](TZekDxComponent&) { ScrollWithSound(1); };
    Root->OnUpdate = [this](TZekDxComponent&) { Update(); };
    for (TZekGraphicButton* head : FindButtons("btnHead"))
        OnClick(*head, [this, slot = head->DatasetIdx] { ClickHead(slot); });
    for (TZekGraphicButton* button : FindButtons("btnFilter")) {
        const int filter = std::abs(button->DatasetIdx) - 1;
        if (filter < 0 || filter >= FilterCount) continue;
        button->Checked = Filters[filter];
        OnClick(*button, [this, button, filter] { SetFilter(filter, button->Checked); });
    }
}

void TGUITable::ScrollWithSound(int rows) {
    PlaySoftTick();
    Scroll(rows);
}

void TGUITable::ClickHead(int slot) {
    const int column = std::abs(slot);
    const int chosen = column > FirstTextSlot ? column - FirstTextSlot : column;
    const bool numeric = slot >= 1 - FirstTextSlot;
    if (chosen < 1 || chosen > TTableRow::Columns) return;
    if (chosen == Sort.Column && numeric == Sort.Numeric) Sort.Ascending = !Sort.Ascending;
    Sort.Column = chosen;
    Sort.Numeric = numeric;
    PlayTick();
    SortRows();
    Update();
}

void TGUITable::SetFilter(int filter, bool hides) {
    Filters[filter] = hides;
    PlayTick();
    Refill();
}

void TGUITable::Refill() {
    const TBusyCursor cursor(curWait);
    Guarded(Concat("T", Root->Name, ".Refill").c_str(), [&] {
        InitOnce();
        Sorted.clear();
        Rows.clear();
        CollectRows();
        SortRows();
    });
    Update();
}

void TGUITable::SortRows() {
    Sorted.clear();
    for (const TTableRow& row : Rows) Sorted.push_back(&row);
    const int column = Sort.Column;
    if (Sort.Numeric)
        SortBy(Sorted, Sort.Ascending, [column](const TTableRow& row) { return row.Numbers[column]; });
    else if (column == NameColumn)
        SortBy(Sorted, Sort.Ascending, [](const TTableRow& row) { return PadNumber(row.Texts[NameColumn]); });
    else
        SortBy(Sorted, Sort.Ascending, [column](const TTableRow& row) { return std::string_view(row.Texts[column]); });
}

void TGUITable::Fill() {
    FillRows(GetVisibleRows(), CountOf(Sorted), [this](int row, int entry) {
        const std::string place = std::to_string(row + 1);
        ClearRow(place);
        if (entry >= 0) ShowRow(place, *Sorted[entry]);
    });
    ShadeRows();
    ShowOrder();
    MarkSortedHead();
}

/// Every second of those that are filled.
void TGUITable::ShadeRows() const {
    constexpr TColor shade = MakeRGBA(91, 69, 45, 19);
    auto* stripes = Find<TZekImage>("imgStripes", Missing::Ignore);
    const auto *first = Find("btnGoTo1", Missing::Ignore), *second = Find("btnGoTo2", Missing::Ignore);
    const auto* bar = Find("sbRows", Missing::Ignore);
    if (!stripes || !first || !second || !bar) return;
    stripes->ImageUID = NoUID;
    stripes->Marks.clear();
    const int height = second->Top - first->Top, width = bar->Left + bar->Width - stripes->Left;
    for (int row = 1; row < std::min(GetVisibleRows(), CountOf(Sorted)); row += 2)
        stripes->Marks.push_back({0, row * height, width, height, shade});
}

void TGUITable::ClearRow(const std::string& place) const {
    const auto belongsToRow = [&](std::string_view name) {
        const std::size_t digits = name.size() - std::min(name.size(), place.size());
        return name.ends_with(place) && digits > 0 && !std::isdigit(static_cast<unsigned char>(name[digits - 1]));
    };
    for (TZekDxComponent* widget : Root->GetWidgets()) {
        const bool isCell = dynamic_cast<TZekLabel*>(widget) || dynamic_cast<TZekImage*>(widget);
        if (isCell && belongsToRow(widget->Name)) Clear(*widget);
    }
    if (auto* link = Find("btnGoTo" + place, Missing::Ignore)) link->Hide();
}

void TGUITable::ShowOrder() const {
    if (Texts.empty()) return;
    if (Sorted.empty()) return SetText("lbTableTitle", GetLocalString("strListNothing"));
    const std::string column = GetLocalString(Concat(Texts, Sort.Numeric ? "iCol" : "sCol", Sort.Column));
    const int count = CountOf(Sorted), first = std::min(Root->ScrollPos + 1, count),
              last = std::min(Root->ScrollPos + GetVisibleRows(), count);
    const std::string_view order = Sort.Ascending ? "Asc" : "Desc";
    const std::string text =
        count <= GetVisibleRows()
            ? FormatLocal(GetLocalString(Concat(Texts, "All", order)), {count, column})
            : FormatLocal(GetLocalString(Concat(Texts, "Description", order)), {first, last, count, column});
    SetText("lbTableTitle", text + GetRemark());
}

void TGUITable::MarkSortedHead() const {
    const int slot = -(Sort.Column + (Sort.Numeric ? 0 : FirstTextSlot));
    const auto heads = FindButtons("btnHead");
    const auto head = std::ranges::find(heads, slot, &TZekGraphicButton::DatasetIdx);
    MarkHead(head == heads.end() ? nullptr : *head, Sort.Ascending);
}

// --- Rows

void TGUITable::ShowNumbers(const std::string& place, const TTableRow& row, std::span<const TNumberCell> cells) const {
    constexpr int paleInk = 110;
    for (const TNumberCell& cell : cells) {
        auto* label = Find<TZekLabel>(Concat(cell.Label, place));
        if (!label) continue;
        const int number = row.Numbers[cell.Column];
        const bool isNothing = number == cell.Nothing && !cell.IsLevel;
        label->SetCaption(isNothing ? WriteCell(0) : WriteFigure(number, cell.Kind));
        if (cell.Kind == Figure::Change) label->FontColor = number < 0 ? InkWarningColor : InkColor;
        label->FontColor = WithAlpha(label->FontColor, isNothing ? paleInk : 255);
    }
}

void TGUITable::ShowName(const std::string& label, std::string_view name) const {
    if (auto* widget = Find<TZekLabel>(label)) widget->SetCaption(ShortenName(name, widget->FontID, widget->Width));
}

void TGUITable::ShowLink(const std::string& place, std::string_view hint, const TTableRow& row) {
    auto* link = Find<TZekGraphicButton>("btnGoTo" + place, Missing::Ignore);
    if (!link) return;
    link->Show();
    link->SetHint(hint);
    OnClick(*link, [this, region = row.RegionUID, group = row.GroupUID] { GoTo(region, group); });
}

void TGUITable::ShowFlag(const std::string& image, std::string_view picture, std::string_view hint,
                         const TTableRow& row) {
    auto* flag = Find<TZekImage>(image, Missing::Ignore);
    if (!flag) return;
    flag->SetImage(picture);
    flag->SetHint(hint);
    OnClick(*flag, [this, region = row.RegionUID, group = row.GroupUID] { GoTo(region, group); });
}
