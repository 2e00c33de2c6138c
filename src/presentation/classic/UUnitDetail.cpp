// Listing the elements of a unit, or the models of a definition, in the panel DETAILWIN.
#include "presentation/classic/UUnitDetail.h"

#include "commands/USelection.h"
#include "factions/UFaction.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/parts/UForcePictures.h"
#include "presentation/parts/UModelTexts.h"
#include "presentation/parts/UStackTexts.h"
#include "presentation/parts/UUnitTexts.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// Texts of the panel's file. Those of a row count from its gauge.
enum Place {
    PortraitPlace = 0,
    TitlePlace,
    NamePlace,
    GaugePlace,
    FirstRating = 5,
    LargeShift = 10,
    LargeBackPlace,
    ForcePlace
};
enum Number { NameWidth = 0, LargeFrom, TitleWidth };

constexpr int Unhurtable = -1; ///< without a gauge: a leader alone, and what can be raised

struct TDetailRow {
    int UID;
    std::string_view EltType;
    int Parent, Supar, Region;
    int HitsPercent;
    std::string Picture, Name, Hint;
};

class TDetailPainter {
public:
    TDetailPainter(const TPanelView& panel, int elements)
        : Panel(panel), ShortNames(elements > inoDetailPanelTwoColumns) {
        IsLarge = IsDetailLarge(Panel.Def, elements);
        const TPoint corner = IsLarge ? Enlarge(std::min(elements, Panel.Def.BaseCapacity)) : TPoint{};
        if (const std::string portrait = GameSim->PlayerFaction->GetInspectorImage(); !portrait.empty())
            Panel.AddPicture(portrait, corner + Panel.Place(PortraitPlace));
    }

    void AddTitle(const std::string& title) const {
        constexpr int halfLine = 9;
        const TPoint place = Panel.Place(TitlePlace) + Shift;
        const int width = Panel.Def.GetParam(TitleWidth, false);
        if (TextWidthByFont(title, Font::Button) <= width)
            return Panel.AddText(title, Font::Button, place, GiltColor, {.Shadow = true});
        const TTextBlock lines = Panel.AddBlock({title}, Font::Head, place, GiltColor, width);
        lines.Elt.Y -= (lines.LineCount - 1) * halfLine;
    }

    bool HasRoom() const { return Panel.Row(Rows).has_value(); }

    void AddRow(const TDetailRow& row) {
        const TPoint gauge = Panel.Place(GaugePlace), place = Panel.OnScreen(*Panel.Row(Rows++) + Shift + gauge);
        TGameElt& elt =
            AddGameElt(Panel.List, {.UID = row.UID,
                                    .FrontEndUID = Panel.Thing.UID,
                                    .Subspace = row.Region,
                                    .Level = Panel.Thing.Level + 2,
                                    .X = place.X,
                                    .Y = place.Y,
                                    .Picture = row.HitsPercent == Unhurtable ? "StringSupport80x15.bmp"
                                                                             : GetStrengthGaugeImage(row.HitsPercent),
                                    .EltType = row.EltType,
                                    .Parent = row.Parent,
                                    .Supar = row.Supar,
                                    .Pickable = true});
        elt.AddImage(row.Picture, -gauge.X, -gauge.Y, {.HasEvent = true, .UID = row.UID});
        const TPoint name = Panel.Place(NamePlace);
        elt.AddImage("StringSupport80x15.bmp", name.X, name.Y, {.HasEvent = true, .UID = row.UID});
        constexpr int shortLength = 7;
        const std::string text = ShortNames ? row.Name.substr(0, shortLength) : row.Name;
        elt.AddFormattedText(ShortenName(text, Font::Small, Panel.Def.GetParam(NameWidth, false) - name.X), Font::Small,
                             name.X, name.Y, PanelTextColor, {});
        Panel.AddHint(row.UID, {row.Hint});
    }

    /// Of a leader, below his row.
    void AddRatings(const std::array<int, 4>& values) const {
        constexpr int valueEnd = 88;
        const std::string* const labels[] = {&strStrategic, &strOffensive, &strDefensive, &strSeniority};
        for (int i = 0; i < CountOf(values); ++i) {
            const TPoint place = *Panel.Row(0) + Shift + Panel.Place(GaugePlace) + Panel.Place(FirstRating + i);
            Panel.AddText(*labels[i], Font::Small, place, PanelTextColor);
            Panel.Thing.AddFEETextFormatted({.X = place.X + valueEnd,
                                             .Y = place.Y,
                                             .Text = std::to_string(values[i]),
                                             .FontID = Font::SmallBold,
                                             .Color = GiltColor,
                                             .RightAlign = true});
        }
    }

    /// What the signs of the whole force mean, below a unit of few elements.
    void AddForce(const TGroup& group) const {
        constexpr int mostRows = 3, lineHeight = 19, signScale = 80;
        constexpr TPoint textFromSign{22, 0};
        if (IsLarge || Rows > mostRows || !Panel.HasPlace(ForcePlace)) return;
        TPoint place = Panel.Place(ForcePlace);
        if (const auto next = Panel.Row(Rows)) place.Y = std::max(place.Y, next->Y);
        const auto add = [&](std::string_view sign, const std::string& line) {
            Panel.AddPicture(sign, place).Scale = signScale;
            Panel.AddText(line, Font::Small, place + textFromSign, PanelTextColor);
            place.Y += lineHeight;
        };
        add("icon-hide.bmp", TellHiding(group));
        add("icon-detect.bmp", TellSight(group));
        if (group.IsLand()) add("icon-entrench.bmp", TellTrenches(group));
    }

    /// Of one that can be raised, below its models.
    void AddPrice(const TCosts& price) const {
        constexpr int mostRows = 4, gap = 10, width = 214;
        const auto next = Panel.Row(Rows);
        if (!IsLarge && Rows <= mostRows && next && !AssetsAreEmpty(price))
            Panel.AddBlock({Concat(strCosts, " ", KeepGoodsWhole(AssetsToText(price)))}, Font::Text,
                           *next + TPoint{0, gap}, PanelTextColor, width);
    }

private:
    /// A back that is named by the number of elements is a whole panel, which grows by a step for each that the small
    /// one has no room for. Gives how far its corner moves.
    TPoint Enlarge(int elements) {
        const std::string name = Panel.Def.GetStrParam(0), back = FormatLocal(name, {elements});
        const bool grows = back != name;
        const int steps = grows ? elements - Panel.Def.GetParam(LargeFrom, false) + 1 : 1;
        Shift = steps * Panel.Place(LargeShift);
        Panel.AddPicture(back, steps * Panel.Place(LargeBackPlace));
        return grows ? Shift : TPoint{};
    }

    const TPanelView& Panel;
    TPoint Shift;
    bool IsLarge = false, ShortNames;
    int Rows = 0;
};

bool IsLeaderAlone(const TUnit& unit) {
    return unit.IsLeaderOnly() && unit.Count() == 1;
}

std::string GetTitle(const TUnit& unit) {
    const TSubUnit* leader = unit.GetLeader();
    if (leader && (unit.HasTroopsWithLeader() || (unit.IsLeaderOnly() && unit.HasCombiKind())))
        return Concat(strCmdRatings, " ", leader->StrategicRating(), " - ", leader->OffensiveRating(), " - ",
                      leader->DefensiveRating());
    if (leader && IsLeaderAlone(unit)) return leader->GetName(); // his rank stands below it
    if (const std::string title = unit.GetLeaderTitle(); !title.empty()) return title;
    // His name stands in his row.
    return leader && unit.IsLeaderOnly() ? Concat(leader->GetRankTitle(), " ", leader->GetModel().ShortName)
                                         : unit.GetDisplayName();
}

std::string GetRowName(const TUnit& unit, const TSubUnit& element) {
    if (IsLeaderAlone(unit)) return element.GetRankTitle();
    return HidesElementNames() && !element.IsLeader() ? ModelFamilyLabel(element.GetFamily()) : element.GetName();
}

/// The elements of the units that were combined into it stand together, below the leader.
TSubUnits OrderElements(const TUnit& unit) {
    TSubUnits elements(unit.Elements.begin(), unit.Elements.end());
    if (!inoEltsDisplayTableFormat) return elements;
    const auto& entries = unit.GetCombinedEntries();
    std::ranges::stable_sort(elements, {}, [&](const TSubUnit* element) {
        if (element == unit.GetLeader()) return std::ptrdiff_t(-1);
        const auto holds = [&](const TCombinedEntry& entry) { return Contains(entry.ElementUIDs, element->UID); };
        return std::ranges::find_if(entries, holds) - entries.begin();
    });
    return elements;
}

std::optional<TPanelView> FindPanel(TListThings& list) {
    auto panel = TPanelView::Find(list, "DETAILWIN");
    if (!panel) LogOnce({"TGameSim.ExportData", " Detail window element not found"}, Critical);
    return panel;
}

} // namespace

void ExportUnitDetail(TListThings& list, const TUnit& unit) {
    const auto panel = FindPanel(list);
    if (!panel || unit.Count() == 0) return;
    TDetailPainter painter(*panel, unit.Count());
    painter.AddTitle(GetTitle(unit));
    for (const TSubUnit* element : OrderElements(unit)) {
        if (!painter.HasRoom()) break;
        painter.AddRow({.UID = element->UID,
                        .EltType = EltType::SubUnit,
                        .Parent = unit.UID,
                        .Supar = unit.FactionUID,
                        .Region = unit.StartSubSpace,
                        .HitsPercent = IsLeaderAlone(unit) ? Unhurtable : element->GetHitsPercent(),
                        .Picture = element->GetCounterImage(),
                        .Name = GetRowName(unit, *element),
                        .Hint = GetElementInfoText(*element)});
    }
    if (const TSubUnit& first = *unit.GetSubUnit(0); IsLeaderAlone(unit))
        painter.AddRatings(
            {first.StrategicRating(), first.OffensiveRating(), first.DefensiveRating(), first.GetSeniority()});
    if (const TGroup* group = unit.GetParentGroup()) painter.AddForce(*group);
}

void ExportUnitDefDetail(TListThings& list, const TUnitDef& def) {
    const auto panel = FindPanel(list);
    if (!panel) return;
    TDetailPainter painter(*panel, def.GetModelCount());
    painter.AddTitle(def.Name);
    const TFaction& player = *GameSim->PlayerFaction;
    for (const auto& [modelUID, quota] : player.GetUpgradedModelList(def)) {
        const TModel* model = Models.TryGet(modelUID);
        for (int count = 0; model && count < quota && painter.HasRoom(); ++count)
            painter.AddRow({.UID = model->UID,
                            .EltType = EltType::SubModel,
                            .Parent = def.UID,
                            .Supar = player.UID,
                            .Region = panel->Def.UID,
                            .HitsPercent = Unhurtable,
                            .Picture = model->ImageID,
                            .Name = model->Name,
                            .Hint = GetModelInfoText(*model)});
    }
    if (const TModel* first = def.GetFirstModel(); first && first->IsLeader() && def.GetModelCount() == 1)
        painter.AddRatings({first->Strategic, first->Offensive, first->Defensive, first->Seniority});
    else
        painter.AddPrice(player.GetUnitDefCost(def.UID));
}
