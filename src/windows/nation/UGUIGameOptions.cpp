// Showing and signing the options of a ministry.
#include "windows/nation/UGUIGameOptions.h"

#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UHintParts.h"
#include "presentation/parts/UOptionTerms.h"
#include "settings/UInterfaceSettings.h"
#include "windows/ledger/UOptionSwitch.h"

namespace {

/// Of the kinds of options from Actor::FirstGenericOption on.
constexpr const char* Titles[] = {
    "$strGUIGMO_TitleMilitary",   "$strGUIGMO_TitleVarious",    "$strGUIGMO_TitleDiplomacy",
    "$strGUIGMO_TitleColonial",   "$strGUIGMO_TitleTechnology", "$strGUIGMO_TitleTrade",
    "$strGUIGMO_TitleGovernment", "$strGUIGMO_TitleSocial",     "$strGUIGMO_TitleReligious",
    "$strGUIGMO_TitleIndustrial", "$strGUIGMO_TitleNaval",      "$strGUIGMO_TitlePopulation",
    "$strGUIGMO_TitleReinforce",  "$strGUIGMO_TitlePolitical",  "$strGUIGMO_TitleFinance"};

/// What the form keeps, each as "1": the description is part of the hint; the hint has colours; it ends with what the
/// nation has.
enum Storage { TextInHint = 1, ColouredHint = 3, AssetsInHint };

bool IsPortrait(const std::string& picture) {
    const auto size = Display().ImageSize(picture);
    return size && size->Width < size->Height;
}

} // namespace

void TGUIGameOptions::OnOpen() {
    Ministry = TGameStatesHandler::GetGameOptionValue(GameStates.GameOptionsPage);
    if (Ministry == NoUID) {
        LogMsg(
            {"TGUIGameOptions.Init", "Initialization error, a page has been defined for a type of option not defined."},
            Error);
        return GameStates.Show(stGameOptions, false);
    }
    First = 0;
    Update();
}

void TGUIGameOptions::Init() {
    SetText("lbRemark", GetLocalString("$strGUIGMO_Remark"));
    Places = CountOf(FindFamily<TZekImage>("imgMainImage"));
    const auto turn = [this](std::string_view button, int step) { OnChoice(button, [this, step] { First += step; }); };
    turn("btLeftArrow", -Places);
    turn("btRightArrow", Places);
}

void TGUIGameOptions::ShowTitle() const {
    const int title = Ministry - Actor::FirstGenericOption;
    SetText("lbTitle", GetLocalString(IsIndexOf(title, Titles) ? Titles[title] : "$strGUIGMO_Title"));
}

TActorPoolRec TGUIGameOptions::GetOption(int entry) const {
    return TFaction::ParseActorPool(GameSim->PlayerFaction->Economy.ActorPool.TextAt(Entries[entry].Option));
}

/// Many pages have but one option, and room for more.
void TGUIGameOptions::ListEntries() {
    Entries.clear();
    const auto add = [this](int ministry) {
        for (const int option : GameSim->PlayerFaction->ListActorPoolIndexes(ministry))
            Entries.push_back({ministry, option});
    };
    add(Ministry);
    constexpr int pages = TGameStatesHandler::GameOptionPages;
    for (int step = 1; step < pages; ++step) {
        const int ministry =
            TGameStatesHandler::GetGameOptionValue((GameStates.GameOptionsPage - 1 + step) % pages + 1);
        if (ministry > 0 && std::ranges::find(Entries, ministry, &TEntry::Ministry) == Entries.end()) add(ministry);
    }
}

void TGUIGameOptions::Fill() {
    ListEntries();
    const int last = std::max(CountOf(Entries) - Places, 0);
    First = std::clamp(First, 0, last);
    SetVisible("btLeftArrow", First > 0);
    SetVisible("btRightArrow", First < last);
    ShowPageRow(last > 0);
    ShowTitle();
    ForEach<TZekGraphicButton>("imgLedgerTab", [](TZekGraphicButton& tab, int page) {
        tab.Checked = TGameStatesHandler::GetGameOptionPage(page) == GameStates.GameOptionsPage;
    });
    for (int place = 1; place <= Places; ++place) {
        ClearPlace(place);
        if (const int entry = First + place - 1; entry < CountOf(Entries)) ShowOption(place, entry);
    }
    if (Entries.empty()) SetText("lbOptTitle1", GetLocalString("$strGUIGMO_NoOptions"));
}

/// All options in sight need neither arrows nor another page that shows the same.
void TGUIGameOptions::ShowPageRow(bool shown) const {
    SetVisible("lbMorePages", shown);
    constexpr int firstOfRow = 16;
    ForEach<TZekGraphicButton>("imgLedgerTab", [&](TZekGraphicButton& tab, int page) {
        if (page >= firstOfRow) tab.Show(shown && TGameStatesHandler::GetGameOptionPage(page) > 0);
    });
}

void TGUIGameOptions::ClearPlace(int place) const {
    for (std::string_view family :
         {"imgMainImage", "imgMainImagePortrait", "imgSeal", "lbOptTitle", "lbText", "lbPrice", "lbEffect"})
        if (auto* widget = Find(Concat(family, place), Missing::Ignore)) Clear(*widget);
    SetVisible(Concat("btnSign", place), false);
}

bool TGUIGameOptions::Keeps(int value) const {
    return Root->GetStorageValue(value) == "1";
}

std::string TGUIGameOptions::Describe(const TActorPoolRec& option) const {
    std::string text = JoinTexts({option.Title, option.ToolString}, "\xA7\xA7");
    const AssetMarkup markup = Keeps(ColouredHint) ? AssetMarkup::Highlight : AssetMarkup::None;
    if (const std::string description = GetOptionText(option.MsgString); Keeps(TextInHint) && !description.empty())
        text += "\xA7" + description;
    if (const TCosts price = SplitAssets(option.Cost).Price; !AssetsAreEmpty(price))
        text += Concat("\xA7", strCosts, ": ", AssetsToText(price, markup));
    if (Keeps(AssetsInHint))
        text += Concat("\xA7", GetLocalString("strCurrentAssets"), " ",
                       AssetsToText(GameSim->PlayerFaction->GetBalanceAsCosts(), markup));
    if (!Keeps(ColouredHint)) return text;
    return ColourSections(text, {{"strAT_Effects", "$colAlmondGreen2"},
                                 {"strAT_Desc", "$colPeachPuff3"},
                                 {"strAT_Background", "$colSienna2"},
                                 {"strAT_Costs", "$colTomato"},
                                 {"strAT_Various", "$colCyan4"},
                                 {"strAT_Conditions", "$colOrchid"}});
}

void TGUIGameOptions::Switch(int entry) {
    if (entry >= CountOf(Entries)) return;
    SwitchOption(Entries[entry].Ministry, GetOption(entry));
}

void TGUIGameOptions::Bind(TZekImage& image, int entry) {
    image.Tag = entry;
    OnClick(image, [this, entry] { Switch(entry); });
}

/// They are counted only where the page has no room for all.
std::string TGUIGameOptions::GetOptionTitle(int entry, const TActorPoolRec& option) const {
    const std::string title = GetLocalString(option.Title);
    if (CountOf(Entries) <= Places) return title;
    constexpr std::string_view italic = "@fontid=3@", bold = "@fontid=5@";
    return Concat(italic, ColorTag(PaperRimColor), entry + 1, "/", CountOf(Entries), bold, ColorTag(InkColor), " ",
                  title);
}

void TGUIGameOptions::ShowOption(int place, int entry) {
    const TFaction& player = *GameSim->PlayerFaction;
    const int ministry = Entries[entry].Ministry;
    const TActorPoolRec option = GetOption(entry);
    SetText(Concat("lbOptTitle", place), GetOptionTitle(entry, option));
    // That of a draft or a loan is the message that tells of its yield.
    const std::string description = GetOptionText(option.MsgString);
    const bool isMessage = description.find(Placeholder) != std::string::npos;
    if (!Keeps(TextInHint))
        SetText(Concat("lbText", place), isMessage ? GetOptionText(option.ToolString) : description);
    const TOptionTerms terms = DescribeOptionTerms(player, ministry, option);
    SetText(Concat("lbPrice", place), terms.Price);
    SetText(Concat("lbEffect", place), terms.Gain);

    const std::string lack = DescribeLackFor(player, ministry, option);
    const std::string_view family = IsPortrait(option.ImageID) ? "imgMainImagePortrait" : "imgMainImage";
    if (auto* image = Find<TZekImage>(Concat(family, place))) {
        image->SetImage(Display().ImageSize(option.ImageID) ? option.ImageID : "Option_Plain.png");
        if (const auto* text = Find(Concat("lbText", place))) // a wide one is drawn as wide as the card
            image->ScalePercent = std::min(NaturalSize, NaturalSize * text->Width / std::max(image->Width, 1));
        image->PlainHint = Keeps(ColouredHint);
        image->SetHint(Concat(Describe(option), LineBelow(lack)));
        if (!IsOptionIdle(player, ministry, option)) Bind(*image, entry);
    }
    ShowSigning(place, entry, option, lack);
}

/// The button below the option, and the seal of one that is signed.
void TGUIGameOptions::ShowSigning(int place, int entry, const TActorPoolRec& option, std::string_view lack) {
    const TFaction& player = *GameSim->PlayerFaction;
    const int ministry = Entries[entry].Ministry;
    const bool isSigned = player.GetComplexActor(ministry, option.SubType).Count > 0;
    if (auto* button = Find<TZekGraphicButton>(Concat("btnSign", place), Missing::Ignore)) {
        button->Show();
        const bool isInForce = IsOptionInForce(player, ministry);
        isInForce || IsOptionIdle(player, ministry, option) ? button->ShowDisabled() : button->ShowNormal();
        button->SetTint(lack.empty() ? colWhite : FaintTint);
        button->SetHint(lack);
        button->SetCaption(GetLocalString(isSigned && !isInForce ? "strGUIGMO_Withdraw" : "strGUIGMO_Sign"));
        OnClick(*button, [this, entry] { Switch(entry); });
    }
    auto* seal = Find<TZekImage>(Concat("imgSeal", place));
    if (!seal || !isSigned) return;
    seal->SetImage(player.GetSignatureSmallImage());
    seal->SetHint(GetOptionText(option.ToolString));
    Bind(*seal, entry);
}
