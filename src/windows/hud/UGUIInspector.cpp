// Which of its three views the inspector shows, and the two that list elements or models.
#include "windows/hud/UGUIInspector.h"

#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/URecruits.h"
#include "presentation/parts/UUnitPlates.h"
#include "presentation/parts/UUnitTexts.h"
#include "settings/UInterfaceSettings.h"
#include "windows/hud/UGUIModelDetail.h"
#include "windows/hud/UGUIRecruitPanel.h"

namespace {

/// What the form keeps for this window.
enum Storage { TallFromStored = 3, NameColorStored = 4, BottomStored = 5 };

constexpr int BackWidth = 30; ///< of an element's sign

std::string DamagePicture(int hitsPercent) {
    constexpr int stepsOfPercent = 20, steps = 5;
    return Concat("Nato_damage", std::clamp(steps - hitsPercent / stepsOfPercent, 1, steps), ".bmp");
}

/// "8 crowns", "28-31 days"
std::string DescribeCost(const TUnitDef& def, int merchandise, int amount) {
    if (merchandise == AssetMerchandise[Asset::Day])
        return Concat(DescribeRecruitPrice(def, *GameSim->PlayerFaction, merchandise, amount), " ",
                      amount == 1 ? strDay : strDays);
    TDoubleList price;
    price.Add(merchandise, amount);
    const std::string text = AssetsToText(ResourceListToCostRecord(price));
    return text.empty() ? Concat(amount, " ", GetLocalString(Merchandises.Get(merchandise)->DisplayName)) : text;
}

/// The unit that was picked last, or else the first selected one.
const TUnit* GetShownUnit() {
    const TSelection& selection = Screen.Selection;
    return selection.DetailUnit ? selection.DetailUnit : selection.Units.empty() ? nullptr : selection.Units[0];
}

} // namespace

TGUIInspector::TGUIInspector() : TGUIWindow("GUIInspector") {
    if (const auto* title = Find<TZekLabel>("lbTitle1")) TitleFontID = title->FontID;
    if (const std::string& color = Root->GetStorageValue(NameColorStored); !color.empty())
        NameColor = StrToRGBA(color);
    else if (const auto* label = Find<TZekLabel>("lbEltName0"))
        NameColor = label->FontColor;
}

void TGUIInspector::Init() {
    Root->Top = GetStorageForWidth(BottomStored);
    auto* panel = Widgets.Get<TZekMainForm>("GUIStackPanel"); // that of units to raise is as wide
    if (!panel) return;
    panel->FitPicture();
    const bool isBeside = Root->Top == 0;
    Root->Left = panel->Left + panel->Width - (isBeside ? 0 : Root->Width);
}

void TGUIInspector::Fill() {
    ClearRows();
    if (GameStates.IsInState(stGUIStackPanel)) {
        const TUnit* unit = Screen.Selection.UnitPicked ? GetShownUnit() : nullptr;
        if (unit)
            ShowUnitElements(*unit);
        else if (const TGroup* group = GetSelGroup(); group && !group->IsEmpty())
            ShowStackStatus(*group);
    } else if (GameStates.IsInState(stGUIRecruitPanel) && Screen.Selection.Recruit) {
        ShowUnitDefModels(*Screen.Selection.Recruit);
    }
    for (int row = 0; const auto parts = GetRow(row); ++row) parts->Text->Hint = parts->Picture->Hint;
}

std::optional<TGUIInspector::TRow> TGUIInspector::GetRow(int row) const {
    auto* back = Find<TZekGraphicButton>(Concat("btnBack", row), Missing::Ignore);
    auto* picture = Find<TZekGraphicButton>(Concat("btnElt", row), Missing::Ignore);
    auto* text = Find<TZekLabel>(Concat("lbEltName", row), Missing::Ignore);
    if (!back || !picture || !text) return std::nullopt;
    constexpr int tabs = 28; // of the forces beside it, which may lie on its foot
    const bool isFolded = Root->GetFold().Height > 0;
    if (isFolded && text->Top + text->Height > Root->Height - tabs) return std::nullopt;
    return TRow{back, picture, text};
}

void TGUIInspector::Warn(const TRow& row) {
    row.Text->FontColor = BadTextColor;
}

void TGUIInspector::SetPicture(const TRow& row, std::string_view picture, int width) {
    constexpr int height = 21;
    const int gap = width > 0 ? 8 : 0;
    const int right = row.Text->Left + row.Text->DesignWidth;
    row.Picture->SetAllImages(picture);
    row.Picture->Left = row.Back->Left + (width - PictureWidth(picture)) / 2;
    row.Picture->Top = row.Back->Top + (height - PictureHeight(picture)) / 2;
    row.Text->Left = row.Back->Left + width + gap;
    row.Text->Width = row.Text->DesignWidth = right - row.Text->Left;
}

void TGUIInspector::ClearRows() const {
    Root->SetFold({});
    SetTitles("", "", "");
    Root->BackImage = NoPicture; // until there is something to show
    if (auto* header = Find<TZekImage>("imgHeader", Missing::Ignore)) Clear(*header);
    for (int row = 0; const auto parts = GetRow(row); ++row) {
        Clear(*parts->Back);
        Clear(*parts->Picture);
        Clear(*parts->Text);
        parts->Text->FontColor = NameColor;
    }
}

void TGUIInspector::SetTitles(std::string_view first, std::string_view second, std::string_view third,
                              int signWidth) const {
    if (auto* title = Find<TZekLabel>("lbTitle1")) {
        const int room = title->DesignWidth - signWidth;
        title->FontID = TitleFontID;
        for (std::string_view smaller : {Font::Button, Font::SmallBold})
            if (TextWidthByFont(first, title->FontID) >= room) title->FontID = smaller;
        title->SetCaption(FitTextToWidth(first, title->FontID, room));
    }
    SetText("lbTitle2", second);
    SetText("lbTitle3", third);
    for (std::string_view title : {"lbTitle2", "lbTitle3"}) SetHint(title, "");
}

void TGUIInspector::SetBack(int elements) const {
    Root->BackImage =
        elements < Root->GetStorageInt(TallFromStored) ? "Inspector_Back.png" : "Inspector_Back_double.png";
    Root->FitPicture();
    constexpr int corner = 24, fade = 24;
    const int covered = std::max(Root->Height + Root->Top + EndOfBars - RenderInfos.ScreenHeight, 0);
    Root->SetFold({Root->Height - corner - covered, covered, fade});
}

void TGUIInspector::ShowUnitElements(const TUnit& unit) const {
    const TUnitDef& def = unit.GetUnitDef();
    const auto* title = Find<TZekLabel>("lbTitle1");
    const auto fits = [&](const std::string& text) {
        return !title || TextWidthByFont(text, title->FontID) <= title->DesignWidth;
    };
    const std::string name = fits(unit.GetDisplayName()) ? unit.GetDisplayName() : unit.GetShortName();
    if (unit.IsLeaderOnly())
        SetTitles(name, unit.GetLeader()->GetRankTitle(), DescribeRatings(*unit.GetLeader()));
    else
        SetTitles(name, def.Name == name ? "" : def.Name, "");
    SetBack(unit.Count());
    for (int index = 0; index < unit.Count(); ++index) {
        const auto row = GetRow(index);
        if (!row) return;
        if (const int more = unit.Count() - index; more > 1 && !GetRow(index + 1)) {
            SetPicture(*row, NoPicture, BackWidth);
            row->Text->SetCaption(FormatLocal(GetLocalString("strAndMore"), {more}));
            return;
        }
        const TSubUnit& element = *unit.GetSubUnit(index);
        const std::string hint = GetElementInfoText(element);
        row->Back->SetAllImages(DamagePicture(element.GetHitsPercent()));
        row->Back->SetHint(hint);
        SetPicture(*row, element.GetCounterImage(), BackWidth);
        row->Picture->BindGameObject(element.UID, EltType::SubUnit, unit.UID, unit.FactionUID);
        row->Picture->SetHint(hint);
        // The hits that its frame stands for.
        row->Text->SetCaption(element.IsLeader()
                                  ? element.GetName()
                                  : Concat(element.GetName(), "  ", element.Hits, "/", element.MaxHits()));
    }
    if (unit.IsLeaderOnly()) ShowAbilities(*unit.GetLeader(), unit.Count());
}

void TGUIInspector::ShowAbilities(const TSubUnit& leader, int place) const {
    constexpr int most = 8;
    for (const TAbiSubU* ability : ChooseAbilities(leader.Abilities, most)) {
        const auto row = GetRow(place++);
        if (!row) return;
        const TAbilityLook look = GetAbilityLook(*ability, &leader);
        row->Back->SetAllImages("abi_circle_Wide.png");
        row->Back->SetTint(look.Color);
        row->Back->SetHint(look.Hint);
        SetPicture(*row, ability->Def->ImageID, BackWidth);
        row->Picture->SetHint(look.Hint);
        row->Text->SetCaption(ability->Def->Name);
    }
}

void TGUIInspector::ShowUnitDefModels(const TUnitDef& def) {
    const TFaction& player = *GameSim->PlayerFaction;
    const int pool = player.GetForcePoolAvailable(def.UID);
    SetTitles(def.Name, Concat(GetLocalString("strMilProdPower"), " ", def.GetPowerValue()),
              pool == UnlimitedForcePool
                  ? ""
                  : Concat(GetLocalString("strRecAvailable"), " ", pool - player.GetUnitDefCounts(def.UID)));
    const TDoubleList price = player.GetUnitDefCostResources(def.UID);
    SetBack(def.GetModelCount() + price.Count() + 1);
    int place = 0;
    for (const auto& [modelUID, quota] : player.GetUpgradedModelList(def)) {
        const TModel* model = Models.TryGet(modelUID);
        if (!model || quota < 1) continue;
        const auto row = GetRow(place++);
        if (!row) return;
        const std::string hint = GetModelInfoText(*model);
        row->Back->SetAllImages(DamagePicture(100));
        row->Back->SetHint(hint);
        SetPicture(*row, model->ImageID, BackWidth);
        // No game object: a definition of a unit, which can be dragged beside it, may have the same UID.
        OnClick(*row->Picture, [model] {
            if (inoModelDetailsStyle > 0) ToggleModelDetail(*model);
        });
        row->Picture->SetHint(hint);
        row->Text->SetCaption(quota == 1 ? model->Name
                                         : FormatLocal(GetLocalString("strBattleKindOfTroops"), {quota, model->Name}));
    }
    if (const auto row = GetRow(place); row && !price.IsEmpty()) {
        SetPicture(*row, NoPicture, 0);
        row->Text->SetCaption(GetLocalString("strRecConstructionCosts"));
        row->Text->FontColor = GiltColor;
    }
    ShowRallyPlaces(ShowPrice(def, price, place + 1));
}

/// What we lack stands out.
int TGUIInspector::ShowPrice(const TUnitDef& def, const TDoubleList& price, int place) const {
    for (const auto& [merchandise, amount] : price) {
        const auto row = GetRow(place);
        if (!row) return place;
        ++place;
        const TMerchandise& good = *Merchandises.Get(merchandise);
        SetPicture(*row, good.ImageSmall, BackWidth);
        const bool isStored = merchandise != AssetMerchandise[Asset::Day];
        const bool isShort = isStored && !GameSim->PlayerFaction->HasBalance(merchandise, amount);
        row->Text->SetCaption(Concat(isShort ? "! " : "", DescribeCost(def, merchandise, amount)));
        if (isShort) Warn(*row);
    }
    return place;
}

void TGUIInspector::ShowRallyPlaces(int place) const {
    const auto* recruits = Window<TGUIRecruitPanel>;
    const std::vector<int> regions = recruits ? recruits->ListUnnamedPlaces() : std::vector<int>();
    const int end = place + 1 + CountOf(regions);
    if (regions.empty() || end >= Root->GetStorageInt(TallFromStored)) return;
    const auto write = [&](const std::string& text, TColor color) {
        const auto row = GetRow(place++);
        if (!row) return;
        SetPicture(*row, NoPicture, 0);
        row->Text->SetCaption(text);
        row->Text->FontColor = color;
    };
    write(GetLocalString("strGUI_RP_Places"), GiltColor);
    for (int index = 0; index < CountOf(regions); ++index)
        write(Concat(index + 1, "   ", RegionDefs.Get(regions[index])->Name), NameColor);
}
