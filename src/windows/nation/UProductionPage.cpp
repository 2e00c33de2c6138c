// Showing recruits and ships as cards, and ordering replacements.
#include "windows/nation/UProductionPage.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/forces/UForceTexts.h"
#include "commands/nation/UShortfall.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/military/UReplacements.h"
#include "factions/military/UTraining.h"
#include "factions/politics/UGameActors.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/units/UUnit.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "presentation/parts/UHintParts.h"
#include "presentation/parts/UUnitPlates.h"
#include "presentation/parts/UUnitTexts.h"
#include "rules/UFactionDef.h"
#include "rules/UMerchandise.h"
#include "windows/nation/UNationWidgets.h"
#include "world/views/URegion.h"

namespace {

constexpr int LastTurnPicture = 23;
constexpr std::string_view ReplacementParts[] = {"btnReplacement", "imgNATOBack", "imgNATOSymbol",
                                                 "lbNATOName",     "lbNATOCost",  "lbNATONumber",
                                                 "imgNATOMiss",    "lbNATOMiss",  "imgNATOAdd"};

bool IsMadeOfParts(int family) {
    return IsShipFamily(family);
}

/// The hits that its troops in the field lack, and how badly they need replacements.
struct TMissing {
    std::string Text;
    TColor Color;
    bool IsUrgent;
};
TMissing DescribeMissing(int hits, int most) {
    constexpr int few = 10; // that is never so bad
    const int urgency = hits > 3 * most ? 3 : hits > 2 * most ? 2 : 2 * hits > 3 * most ? 1 : 0;
    const std::string marks(std::max(urgency - (hits < few ? 1 : 0), 0), '!');
    return {marks.empty() ? WriteCell(hits) : Concat(hits, " ", marks), hits == 0 ? InkColor : InkWarningColor,
            !marks.empty()};
}

/// A ship that has left the slips, and is being fitted out.
bool IsAfloat(const TUnit& unit) {
    return unit.GetUnitDef().GetKind() == ForceKind::Naval &&
           2 * unit.GetAverageCohesion() > unit.GetAverageMaxCohesion();
}

bool IsWide(const TUnit& unit) {
    return unit.GetUnitDef().DoubleLength;
}

/// "4 units, the next: April", or "February to April" when the people's mood or the nation's morale may change
/// meanwhile.
std::string DescribeTraining() {
    const std::vector<TUnit*> units = GameSim->PlayerFaction->ListUnitsInBuild();
    if (units.empty()) return {};
    TTrainingDays days = ForecastTraining(*units.front());
    for (const TUnit* unit : units) {
        const TTrainingDays own = ForecastTraining(*unit);
        days = {std::min(days.Soonest, own.Soonest), std::min(days.Latest, own.Latest)};
    }
    const std::string next = TellMonthAfter(days);
    return units.size() == 1 ? FormatLocal(GetLocalString("strMilProdNextAlone"), {next})
                             : FormatLocal(GetLocalString("strMilProdNext"), {CountOf(units), next});
}

/// What all nations have in common is raised under the player's own flag, unless arms of his own have that: then it has
/// been captured.
const TFactionDef* FindNation(const std::string& tag) {
    const TFaction& player = *GameSim->PlayerFaction;
    const bool sharesFlag =
        tag == FactionTag::Common && !Contains(SplitToList(player.ReplacementMaximaText()), player.GetTag());
    return sharesFlag ? &player.GetDef() : FactionDefs.GetByTag(tag);
}

/// What the player has ordered in this turn.
int GetOrdered(const std::string& nation, int family) {
    return GameSim->PlayerFaction->GetComplexActor(Actor::Replacements, nation, IntToStrZ(family)).Count;
}

/// Whole elements are gone from them, whose hits nobody counts as lost.
int CountUnitsToComplete(const std::string& nation, int family) {
    return CountWhere(GameSim->PlayerFaction->GetAllUnits(), [&](TUnit* unit) {
        const ScopedValue kept(unit->CombinedInfo, unit->CombinedInfo); // looking changes nothing
        const TModel* missing = Models.TryGet(unit->GetMissingModel(family));
        return missing && missing->NationTag == nation;
    });
}

} // namespace

TProductionPage::TProductionPage(std::string_view form, std::string_view hiddenForm) : TLedgerPage(form) {
    if (auto* hidden = Widgets.Get<TZekMainForm>(hiddenForm, Missing::Ignore)) hidden->GameState = stNone;
}

void TProductionPage::Reset() {
    TLedgerPage::Reset();
    SelectedUID = NoUID;
}

void TProductionPage::Init() {
    BindScrolling();
    SetText("lbRemark", GetLocalString("strMilProdRemark"));
    OnClick("btnRaise", [this] {
        PlayTick();
        GameStates.Show(Root->GameState, false);
        GameStates.ShowRecruits();
    });
    CardColumns = Root->GetStorageInt(1);
    CardRows = CountFamily("btnCard") / std::max(CardColumns, 1);
    NationPlaces = CountOf(FindFamily<TZekGraphicButton>("img_ProdStocksFacBtn"));
    ReplacementPlaces = CountOf(FindFamily<TZekGraphicButton>("btnReplacement"));
    BindArrows("btn_ProdStocksFacLeft", "btn_ProdStocksFacRight", FirstNation);
    LetMouseThrough(*Root,
                    {".imgNATO", ".imgCard", ".img_ProdStocksFacImg", ".imgROPortraitBg", ".imgROPortraitDoubleBg"});
}

void TProductionPage::FillCards(const std::vector<TCard>& cards) {
    const auto hasUnit = [](const TCard& card) { return card.Unit != nullptr; };
    const auto isSelected = [this](const TCard& card) { return card.Unit && card.Unit->UID == SelectedUID; };
    if (const auto first = std::ranges::find_if(cards, hasUnit);
        first != cards.end() && std::ranges::none_of(cards, isSelected))
        SelectedUID = first->Unit->UID;
    const int rows = (CountOf(cards) + CardColumns - 1) / std::max(CardColumns, 1);
    FillRows(CardRows, rows, [&](int row, int entry) {
        for (int column = 0; column < CardColumns; ++column) {
            const int card = entry * CardColumns + column;
            FillCard(row * CardColumns + column, entry >= 0 && card < CountOf(cards) ? cards[card] : TCard{});
        }
    });
    for (const std::string_view name : {"lbNoUnits", "imgNoUnits"}) SetVisible(name, cards.empty());
    SetText("lbTrainingCount", DescribeTraining());
}

void TProductionPage::AddCard(std::vector<TCard>& cards, const TUnit& unit) const {
    const bool isWide = IsWide(unit);
    if (isWide && CountOf(cards) % CardColumns == CardColumns - 1) cards.push_back({});
    cards.push_back({&unit});
    if (isWide) cards.push_back({});
}

// --- Units in training

void TProductionPage::FillCard(int place, const TCard& shown) {
    const TUnit* unit = shown.Unit;
    const bool isWide = unit && IsWide(*unit), isAfloat = unit && IsAfloat(*unit);
    const auto part = [&](std::string_view family) { return Concat(family, place); };
    for (const std::string_view family : {"btnCard", "imgCardBand", "lbCard", "imgCardTurns", "imgCardFlag"})
        SetVisible(part(family), unit);
    SetVisible(part("btnCardBack"), isWide);
    SetVisible(part("imgCardRim"), unit && unit->UID == SelectedUID);
    SetVisible(part("imgCardLaid"), isAfloat);
    SetText(part("lbSection"), shown.Text);
    if (!unit) return;

    const int turns = GetTurnsInTraining(*unit);
    const std::string delay = GetTrainingDelay(*unit);
    const auto fill = [&](std::string_view family, std::string_view picture) {
        auto* button = Find<TZekGraphicButton>(part(family));
        if (!button) return;
        button->SetAllImages(picture);
        button->SetHint(Concat(unit->GetDisplayName(), "\xA7",
                               FormatLocal(GetLocalString("strMilProdTurns"), {TellTurnsInTraining(*unit)}),
                               LineBelow(delay), isAfloat ? "\xA7" + GetLocalString("strMilProdAfloat") : ""));
        OnChoice(*button, [this, uid = unit->UID] { SelectedUID = uid; });
    };
    fill("btnCard", GetPlatePicture(*unit));
    if (isWide) fill("btnCardBack", "MilProd_Double.png");
    SetImage(part("imgCardRim"), isWide ? "MilProd_DoubleChosen.png" : "MilProd_Chosen.png");
    SetImage(part("imgCardBand"), isWide ? "double_unit_name_bgd.png" : "rgd_name_bgd.png");
    if (auto* label = Find<TZekLabel>(part("lbCard"))) {
        constexpr int width = 98, doubleWidth = 210, flagWidth = 31;
        label->Width = label->DesignWidth = isWide ? doubleWidth : width;
        label->SetCaption(FitPlateName(unit->GetRegion() ? unit->GetRegion()->GetDef().Name : "", *label));
        if (auto* flag = Find<TZekImage>(part("imgCardFlag"))) // in the upper right corner
            flag->Left = label->Left + label->DesignWidth - flagWidth;
    }
    SetImage(part("imgCardTurns"), Concat("MilScreen_Turns.png|", std::clamp(turns - 1, 0, LastTurnPicture)));
    SetImage(part("imgCardFlag"), unit->GetFaction()->GetMiniFlagImage());
}

void TProductionPage::FillDetails() {
    const TFaction& player = *GameSim->PlayerFaction;
    const std::vector<TUnit*> units = player.ListUnitsInBuild();
    const auto found = std::ranges::find(units, SelectedUID, &TUnit::UID);
    const TUnit* unit = found == units.end() ? nullptr : *found;
    if (!unit) SelectedUID = NoUID;

    ShowMeans(!unit);
    SetText("lbProdInfosTitle", unit ? unit->GetDisplayName() : GetLocalString("strProdInfosTitle"));
    const TSubUnit* first = unit && unit->Count() > 0 ? unit->GetSubUnit(0) : nullptr;
    const std::string portrait = first ? first->GetModel().Portrait : "blank";
    const auto size = Display().ImageSize(portrait);
    const bool isNarrow = size && size->Width < size->Height;
    SetImage("imgROPortrait", first && isNarrow ? portrait : "blank");
    SetImage("imgROPortraitDouble", first && !isNarrow ? portrait : "blank");
    SetImage("imgROPortraitBg", first && isNarrow ? "MilProd_Frame.png" : "blank");
    SetImage("imgROPortraitDoubleBg", first && !isNarrow ? "MilProd_DoubleFrame.png" : "blank");
    const std::string text = unit ? unit->GetUnitDef().Text : "";
    for (const std::string_view name : {"imgROPortrait", "imgROPortraitDouble"})
        if (auto* image = Find<TZekImage>(name)) image->SetHint(text.empty() && first ? first->GetModel().Text : text);
    for (int place = 1; place <= CountOf(FindFamily<TZekLabel>("lbROName")); ++place)
        ShowElement(place, unit && place <= unit->Count() ? unit->GetSubUnit(place - 1) : nullptr);

    for (const std::string_view label : {"lbUnitPower", "lbUnitInProd", "lbUnitInFP", "lbUnitOnMap"})
        SetText(label, "");
    if (!unit) return;
    const TUnitDef& def = unit->GetUnitDef();
    const auto isSame = [&](const TUnit* other) { return other->UnitType == unit->UnitType; };
    const int onMap = player.GetUnitDefCounts(def.UID);
    const auto tell = [&](std::string_view label, std::string_view text, int value) {
        SetText(label, Concat(GetLocalString(text), " ", value));
    };
    tell("lbUnitPower", "strMilProdPower", def.GetPowerValue());
    tell("lbUnitInProd", def.GetKind() == ForceKind::Naval ? "strMilProdConstruction" : "strMilProdFormation",
         static_cast<int>(std::ranges::count_if(units, isSame)));
    tell("lbUnitInFP", "strMilProdOnMap", onMap);
    tell("lbUnitOnMap", "strMilProdInFP", std::max(0, player.GetForcePoolAvailable(def.UID) - onMap));
}

/// The stocks that units are raised with.
void TProductionPage::ShowMeans(bool shown) const {
    int place = 0;
    for (const int asset : {Asset::Money, Asset::Conscript, Asset::Officer, Asset::WSU, Asset::Mfg}) {
        ++place;
        const TMerchandise* good = shown ? Merchandises.TryGet(AssetMerchandise[asset]) : nullptr;
        SetVisible(Concat("imgMeans", place), good);
        SetText(Concat("lbMeans", place), good ? WriteFigure(GameSim->PlayerFaction->GetBalanceValue(good->UID)) : "");
        SetText(Concat("lbMeansName", place), good ? GetLocalString(good->DisplayName) : "");
    }
}

void TProductionPage::ShowElement(int place, const TSubUnit* element) const {
    SetVisible(Concat("imgROBack", place), element);
    SetImage(Concat("imgROSymbol", place), element ? element->GetModel().ImageID : "blank");
    SetText(Concat("lbROName", place), element ? element->GetName() : "");
    if (auto* back = Find<TZekImage>(Concat("imgROBack", place)); back && element) back->Color = PaperRimColor;
    if (auto* symbol = Find<TZekImage>(Concat("imgROSymbol", place)))
        symbol->SetHint(element ? element->GetModel().Name : "");
}

// --- Replacements

int TProductionPage::GetMissingHits(const std::string& nation, int family) {
    for (const TReplacementRecord& record : GameSim->PlayerFaction->ListMissingElements(nation))
        if (record.Key == nation) return record.Slots[family];
    return 0;
}

void TProductionPage::FillNations() {
    TFaction& player = *GameSim->PlayerFaction;
    player.CalcReplacements();
    const Lines nations = SplitToList(player.ReplacementMaximaText());
    if (!Contains(nations, Nation)) Nation = nations.empty() ? "" : nations.front();
    const int last = std::max(CountOf(nations) - NationPlaces, 0);
    FirstNation = std::clamp(FirstNation, 0, last);
    ShownNations.assign(nations.begin() + FirstNation,
                        nations.begin() + std::min(FirstNation + NationPlaces, CountOf(nations)));
    SetVisible("btn_ProdStocksFacLeft", FirstNation > 0);
    SetVisible("btn_ProdStocksFacRight", FirstNation < last);
    for (int place = 0; place < NationPlaces; ++place) {
        const int entry = FirstNation + place;
        const std::string flag = Concat("img_ProdStocksFacImg", place + 1);
        auto* button = Find<TZekGraphicButton>(Concat("img_ProdStocksFacBtn", place + 1));
        if (!button) continue;
        button->Show(entry < CountOf(nations) && CountOf(nations) > 1);
        SetVisible(flag, button->Visible);
        if (!button->Visible) continue;
        const std::string& tag = nations[entry];
        const TFactionDef* nation = FindNation(tag);
        SetImage(flag, Concat("MiniFlag_", nation ? nation->DisplayTag : player.GetDisplayTag(), ".png"));
        button->SetHint(nation ? nation->Name : tag);
        button->Checked = tag == Nation;
        OnChoice(*button, [this, tag] { Nation = tag; });
    }
}

void TProductionPage::ClearReplacement(int place) const {
    for (const std::string_view part : ReplacementParts) SetVisible(Concat(part, place), false);
}

void TProductionPage::ShowReplacement(int place, const std::string& nation, int family) {
    const TFaction& player = *GameSim->PlayerFaction;
    for (const std::string_view part : ReplacementParts) SetVisible(Concat(part, place), true);
    const int most = player.GetRemplNumber(nation, family, ReplacementList::Maxima);
    const int stock = player.GetRemplNumber(nation, family, ReplacementList::Current);
    const int ordered = GetOrdered(nation, family), hits = GetMissingHits(nation, family);

    SetText(Concat("lbNATOName", place), ModelFamilyLabel(family));
    const TCosts price = player.GetReplacementCost(nation, family);
    SetText(Concat("lbNATOCost", place), WriteCell(price.Money));
    const bool isFull = ordered >= CountReplacementsToBuy(player, nation, family);
    const std::string lack = isFull ? "" : DescribeShortfall(price);
    const char* obstacle = isFull ? "strReplaceFull" : lack.empty() ? nullptr : "strCannotPay";
    if (auto* add = Find<TZekImage>(Concat("imgNATOAdd", place))) add->Color = obstacle ? FaintTint : colWhite;
    SetText(Concat("lbNATONumber", place), ordered > 0 ? Concat(stock, " (+", ordered, ")") : WriteCell(stock));
    SetImage(Concat("imgNATOSymbol", place), Concat("$ImgFam", family));
    const TFactionDef* owner = FindNation(nation);
    // Their colour tells allied troops from our own.
    if (auto* back = Find<TZekImage>(Concat("imgNATOBack", place)))
        back->Color = owner && owner != &player.GetDef() ? owner->Color : PaperRimColor;
    const TMissing missing = DescribeMissing(hits, most);
    SetVisible(Concat("imgNATOMiss", place), hits > 0);
    if (auto* label = Find<TZekLabel>(Concat("lbNATOMiss", place))) {
        label->SetCaption(missing.Text);
        label->FontColor = missing.Color;
    }
    auto* cell = Find<TZekGraphicButton>(Concat("btnReplacement", place));
    if (!cell) return;
    const auto line = [](std::string_view text, const auto& value) {
        return Concat("\xA7", GetLocalString(text), " ", value);
    };
    const int incomplete = CountUnitsToComplete(nation, family);
    cell->SetHint(Concat(owner && ShownNations.size() > 1 ? owner->Name + "\xA7" : "", ModelFamilyLabel(family),
                         IsMadeOfParts(family) ? GetLocalString("strReplaceParts") : "", line("strMilProdMaxRpl", most),
                         line("strMilProdRsvRpl", stock), line("strMilProdReqRpl", ordered),
                         line("strReplaceMissingHits", hits),
                         incomplete > 0 ? line("strReplaceIncomplete", incomplete) : "",
                         missing.IsUrgent ? "\xA7" + GetLocalString("strReplaceUrgent") : "", "\xA7",
                         GetLocalString("strReplaceRule"), line("strMilProdCostRpl", AssetsToText(price)), "\xA7",
                         GetLocalString(obstacle ? obstacle : "strMilProdClickRpl"), lack.empty() ? "" : " ", lack));
    BindReplacement(*cell, nation, family);
}

void TProductionPage::OrderReplacement(const std::string& nation, int family, int change) {
    TFaction& player = *GameSim->PlayerFaction;
    const int ordered = GetOrdered(nation, family);
    const int room = CountReplacementsToBuy(player, nation, family) - ordered;
    if (change > 0 && room <= 0) return SetStatusMessage(GetLocalString("strReplaceFull"));
    change = std::clamp(change, -ordered, std::max(room, 0));
    if (change == 0) return;
    if (change > 0) {
        TCosts price;
        int affordable = 0;
        for (; affordable < change; ++affordable) {
            AddAssets(price, player.GetReplacementCost(nation, family));
            if (!player.HasResourcesFor(price)) break;
        }
        if (affordable == 0) return RefuseToPay(GetLocalString("strCannotPay"), price);
        change = affordable;
    }
    player.ChangeComplexActorBuilt(Actor::Replacements,
                                   {.SubType = nation, .SubKey = IntToStrZ(family), .Count = change});
    Display().PlaySound("$sndGUIMilProdRplClick");
    UpdateAfterOrder();
}
