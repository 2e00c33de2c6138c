// Opening the window, and what both looks share.
#include "windows/hud/UGUIModelDetail.h"

#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UUnitPlates.h"
#include "settings/UInterfaceSettings.h"
#include "windows/hud/UGUIInspector.h"

namespace {

constexpr int PagesStyle = 3, SlidingStyle = 2;
constexpr std::string_view PagesForm = "GUIModelDetail", ClassicForm = "ModelDetail";

} // namespace

TGUIModelDetail::TGUIModelDetail() : TGUIWindow(inoModelDetailsStyle == PagesStyle ? PagesForm : ClassicForm) {
    // Both belong to the same state, and only one of them shows.
    const std::string_view other = inoModelDetailsStyle == PagesStyle ? ClassicForm : PagesForm;
    if (auto* form = Widgets.Get<TZekMainForm>(other, Missing::Ignore)) form->GameState = stNone;
    if (inoModelDetailsStyle == PagesStyle) {
        BindPages();
    } else if (auto* button = Find<TZekGraphicButton>("BtnMove", Missing::Ignore)) {
        button->Show(inoModelDetailsStyle == SlidingStyle);
        OnClick(*button, [this] { StartSlide(); });
    }
}

void TGUIModelDetail::BindPages() {
    auto* pages = Find<TZekRadioGroup>("rgDataTab");
    if (!pages) return;
    std::string pictures, chosen;
    for (std::string_view page : {"Generalities", "Combat", "Mobility", "Miscellaneous"}) {
        pictures += Concat(pictures.empty() ? "" : "|", "MD_TabIcons_", page, ".png");
        chosen += Concat(chosen.empty() ? "" : "|", "MD_TabIcons_", page, "_ON.png");
    }
    pages->SetItemImages(pictures);
    pages->SetItemDownImages(chosen);
    OnChoice(*pages, [this, pages] { Page = pages->GetItemIndex(); });
}

void TGUIModelDetail::Init() {
    constexpr int leftStored = 1;
    if (inoModelDetailsStyle == PagesStyle) Root->Left = FindLeftOfInspector().value_or(GetStorageForWidth(leftStored));
    Root->OffsetX = 0;
    Sliding = false;
}

/// No strip of the map stays between the two. On the largest screens the inspector stands below.
std::optional<int> TGUIModelDetail::FindLeftOfInspector() const {
    const auto* inspector = Window<TGUIInspector>;
    if (!inspector || inspector->GetRoot()->Top == 0) return std::nullopt;
    Root->FitPicture();
    return MulDiv(inspector->GetRoot()->Left, NaturalSize, Root->GetZoom()) - Root->Width;
}

/// They keep their distance from the right edge.
int TGUIModelDetail::GetLeftOfPages() const {
    constexpr int width = 388, margin = 20;
    Root->FitPicture();
    return Root->Width - margin - width;
}

std::optional<TGUIModelDetail::TSubject> TGUIModelDetail::GetSubject() const {
    const TSelection& selection = Screen.Selection;
    if (selection.DetailElement) return TSubject{selection.DetailElement->GetModel(), selection.DetailElement};
    if (selection.DetailModel) return TSubject{*selection.DetailModel, nullptr};
    return std::nullopt;
}

void TGUIModelDetail::OnFrame() {
    const auto subject = GetSubject();
    if (!subject) return GameStates.Show(stModelDetail, false);
    Slide();
    const void* wanted = subject->Element ? static_cast<const void*>(subject->Element) : &subject->Model;
    if (wanted != Shown) Update();
}

void TGUIModelDetail::OnClose() {
    TGUIWindow::OnClose();
    Shown = nullptr;
    Screen.Selection.DetailElement = nullptr;
    Screen.Selection.DetailModel = nullptr;
}

void TGUIModelDetail::Fill() {
    const auto subject = GetSubject();
    if (!subject) return;
    Shown = subject->Element ? static_cast<const void*>(subject->Element) : &subject->Model;
    if (inoModelDetailsStyle == PagesStyle)
        FillPages(*subject);
    else
        FillClassic(*subject);
}

TColor TGUIModelDetail::GetOwnColor(const TSubject& subject) {
    const TFaction* owner = subject.Element ? subject.Element->GetFaction() : GameSim->PlayerFaction;
    return owner ? owner->GetColor1() : colWhite;
}

void TGUIModelDetail::FillAbilities(const TSubject& subject) const {
    constexpr int most = 14, places = 15;
    std::vector<const TAbiModel*> shown;
    const auto add = [&](const auto& abilities) {
        for (const TAbiModel& ability : abilities)
            if (ability.Def->Kind != AbilityKind::Composite && CountOf(shown) < most) shown.push_back(&ability);
    };
    subject.Element ? add(subject.Element->Abilities) : add(subject.Model.Abilities);
    for (int place = 1; place <= places; ++place) {
        auto *badge = Find<TZekImage>(Concat("ImgAbiBg", place)), *sign = Find<TZekImage>(Concat("ImgAbi", place));
        for (TZekImage* image : {badge, sign})
            if (image) Clear(*image);
        if (place <= CountOf(shown)) SetAbility(badge, sign, *shown[place - 1], subject.Element);
    }
    if (inoModelDetailsStyle == PagesStyle) NameAbilities(shown);
}

/// Beside their signs while these leave room, else below. The first page says what they do, on the others a single one
/// has room for that.
void TGUIModelDetail::NameAbilities(const std::vector<const TAbiModel*>& abilities) const {
    constexpr int beside = 3, inOneRow = 8, step = 26, gap = 5, air = 20, overview = 0;
    const int count = CountOf(abilities);
    Lines names, texts;
    for (const TAbiModel* ability : abilities) {
        const TAbiDef& def = *ability->Def;
        names.push_back(def.Name);
        texts.push_back(Concat(ColorTag(InkColor), def.Name, ":", ColorTag(PaperRimColor), " ", def.Text));
    }
    if (count == 1 && Page != overview) names[0] += Concat(": ", abilities[0]->Def->Text);
    SetText("lbAbilities", Page == overview ? Join(texts, "\xA7") : "");
    auto* label = Find<TZekLabel>("lbAbilityNames");
    const auto* sign = Find("ImgAbi1");
    if (!label || !sign) return;
    const int indent = count <= beside ? count * step + gap : 0;
    label->Left = sign->Left + indent;
    label->Top = sign->Top + (count <= beside ? 2 : step);
    label->Width = label->DesignWidth = GetLeftOfPages() - air - label->Left;
    label->SetCaption(count <= inOneRow ? Join(names, ", ") : "");
}
