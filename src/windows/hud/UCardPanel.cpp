// Cards, their scrolling and their filters.
#include "windows/hud/UCardPanel.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "foundation/display/UShortTexts.h"
#include "game/UGameSim.h"
#include "gui/UFittedText.h"

namespace {

constexpr int CardsStored = 1;

} // namespace

TCardPanel::TCardPanel(std::string_view rootName, std::string_view thing, Lines ownParts)
    : TGUIWindow(rootName), Thing(thing), OwnParts(std::move(ownParts)) {
    BindScrolling();
    SetHint("btnArrowLeft", "$ScrollLeft");
    SetHint("btnArrowRight", "$ScrollRight");
    // By a page, of which one card stays in view. The wheel moves single cards.
    OnClick("btnArrowLeft", [this] { ScrollBy(std::min(1 - VisibleCards, -1)); });
    OnClick("btnArrowRight", [this] { ScrollBy(std::max(VisibleCards - 1, 1)); });
}

void TCardPanel::Init() {
    VisibleCards = GetStorageForWidth(CardsStored);
}

void TCardPanel::ScrollBy(int cards) {
    PlaySoftTick();
    Scroll(cards);
}

int TCardPanel::GetFirstShown(int count) const {
    return std::clamp(Root->ScrollPos, 0, std::max(count - VisibleCards, 0));
}

int TCardPanel::KeepInView(int entry, int count) const {
    const int first = GetFirstShown(count);
    return std::min(std::clamp(entry, first, first + std::max(VisibleCards, 1) - 1), count - 1);
}

TZekGraphicButton* TCardPanel::Button(std::string_view family, int index) const {
    return Find<TZekGraphicButton>(Concat(family, index), Missing::Ignore);
}

void TCardPanel::TellBesideCards(int count, const std::string& name, std::string story, Lines text) const {
    constexpr int gap = 24, rim = 16, leastWidth = 240;
    auto *title = Find<TZekLabel>("lbChosen"), *prose = Find<TZekLabel>("lbChosenText");
    const int cards = std::min(VisibleCards, count);
    const auto* last = cards > 0 ? Button("btnBack", cards - 1) : nullptr;
    if (!title || !prose) return;
    Root->FitPicture(); // which is as wide as the screen has room for
    const int left = last ? last->Left + last->Width + gap : 0, room = Root->Width - rim - left;
    const bool isTold = !name.empty() && last && room >= leastWidth;
    for (TZekLabel* label : {title, prose}) label->Show(isTold);
    if (!isTold) return;
    title->Left = prose->Left = left;
    title->Width = prose->Width = prose->DesignWidth = room;
    title->SetCaption(name);
    const auto fits = [&](const char* font) {
        prose->FontID = font;
        prose->SetCaption(Concat(story, story.empty() ? "" : "\xA7", Join(text, "\xA7")));
        return prose->GetTextHeight() <= prose->Height;
    };
    prose->SetHint("");
    if (fits(Font::Large) || fits(Font::Text)) return;
    prose->SetHint(prose->GetCaption());
    while (!story.empty()) {
        if (!DropLastSentence(story)) story.clear();
        if (fits(Font::Text)) return;
    }
    if (fits(Font::Small)) return;
    ShowLinesThatFit(*prose, text, prose->Height);
}

void TCardPanel::SetTitle(std::string_view label, const std::string& text, int count) const {
    SetText(label, Concat(text, " (", count, ")"));
}

void TCardPanel::AllowArrows(int cards) const {
    const auto allow = [&](std::string_view name, bool usable) {
        if (auto* arrow = Find<TZekGraphicButton>(name)) usable ? arrow->ShowNormal() : arrow->ShowDisabled();
    };
    const int first = GetFirstShown(cards);
    allow("btnArrowLeft", first > 0);
    allow("btnArrowRight", first + VisibleCards < cards);
}

void TCardPanel::ShowCard(int place, const TCard& card, std::function<void()> click) {
    const auto fill = [&](const std::string& family, std::string_view picture) {
        TZekGraphicButton* button = Button(family, place);
        if (!button) return;
        button->SetAllImages(picture);
        button->PlainHint = true;
        button->SetHint(card.Hint);
        OnClick(*button, click);
    };
    fill("btnBack", "Unit_Back.png");
    fill("btn" + Thing, card.Picture);
    fill("btn" + Thing + "Plate", card.Plate);
    constexpr TColor pale = MakeRGBA(255, 255, 255, 90), paleBack = MakeRGBA(90, 90, 90, 255);
    if (TZekGraphicButton* back = Button("btnBack", place)) back->SetTint(card.IsSpent ? paleBack : card.Back);
    if (TZekGraphicButton* picture = GetPicture(place)) picture->SetTint(card.IsSpent ? pale : colWhite);
    if (auto* name = Find<TZekLabel>(Concat("lb", Thing, place), Missing::Ignore))
        name->SetCaption(ShortenName(card.Name, name->FontID, name->DesignWidth));
    SetText(Concat("lbNote", place), card.Note);
    if (auto* selector = Find<TZekImage>(RowName("imgSelector", place), Missing::Ignore); selector && card.IsSelected)
        selector->SetImage("Unit_Selector.png");
}

void TCardPanel::OnHover(int place, std::function<void()> choose) {
    TZekGraphicButton* picture = GetPicture(place);
    if (!picture) return;
    picture->OnEnter = MakeEvent([choose = std::move(choose)] {
        if (Screen.Drag.EltUID == NoUID) choose();
    });
}

void TCardPanel::SetLateHint(int place, const std::function<std::string()>& write) const {
    for (TZekGraphicButton* part :
         {Button("btnBack", place), GetPicture(place), Button("btn" + Thing + "Plate", place)})
        if (part) part->LateHint = write;
}

std::vector<TZekDxComponent*> TCardPanel::ListParts(int place) const {
    Lines names{RowName("imgSelector", place)};
    for (const std::string& family :
         {std::string("btnBack"), "btn" + Thing, "btn" + Thing + "Plate", "lb" + Thing, std::string("lbNote")})
        names.push_back(Concat(family, place));
    for (const std::string& family : OwnParts) names.push_back(Concat(family, place));
    std::vector<TZekDxComponent*> parts;
    for (const std::string& name : names)
        if (auto* part = Find(name, Missing::Ignore)) parts.push_back(part);
    return parts;
}

void TCardPanel::BindToThing(int place, int uid, std::string_view eltType) const {
    const int player = GameSim->PlayerFaction->UID;
    for (TZekGraphicButton* part : {GetPicture(place), Button("btn" + Thing + "Plate", place)})
        if (part) part->BindGameObject(uid, eltType, player, player);
    for (TZekDxComponent* part : ListParts(place)) part->GripOfUID = uid;
}

void TCardPanel::ClearCard(int place) const {
    for (TZekDxComponent* part : ListParts(place)) Clear(*part);
}

// --- Filters

void TCardPanel::BindMenu(std::string_view menu, std::string_view family) {
    ShowMenu(family, false);
    if (!Contains(Menus, family)) Menus.emplace_back(family);
    OnClick(menu, [this, family = std::string(family)] {
        PlaySoftTick();
        const TZekGraphicButton* first = Button(family, 0);
        const bool opens = first && !first->Visible;
        for (const std::string& each : Menus) ShowMenu(each, opens && each == family);
        Update();
    });
}

void TCardPanel::ShowMenu(std::string_view family, bool shown) const {
    ForEach<TZekGraphicButton>(family, [&](TZekGraphicButton& button, int) { button.Show(shown); });
}

void TCardPanel::SetMenuLooks(std::string_view menu, std::string_view family, std::string_view picture,
                              bool isFiltering, std::string_view hint) const {
    auto* button = Find<TZekGraphicButton>(menu);
    if (!button) return;
    SetLooks(*button, picture);
    button->SetHint(hint);
    const TZekGraphicButton* first = Button(family, 0);
    if (isFiltering || (first && first->Visible)) button->SetDefaultImage(Concat(picture, "_on.png"));
}

void TCardPanel::SetLooks(TZekGraphicButton& button, std::string_view picture) {
    button.SetDefaultImage(Concat(picture, "_off.png"));
    button.SetOverImage(Concat(picture, "_hl.png"));
    button.SetDownImage(Concat(picture, "_on.png"));
}
