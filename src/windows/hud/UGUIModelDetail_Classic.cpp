// The classic card, most of whose widgets show texts of the dataset, and its table of combat values.
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UModelTexts.h"
#include "presentation/parts/UUnitTexts.h"
#include "rules/UFactionDef.h"
#include "rules/UMerchandise.h"
#include "windows/hud/UGUIModelDetail.h"

namespace {

/// Where the card's widgets look for their texts.
namespace CardSlot {
enum : int {
    Kind = 2,
    FirstStar = 3,
    Symbol = 46,
    Portrait = 47,
    ShipPortrait = 48,
    LeaderPortrait = 49,
    NationTag = 50,
    Flag = 51,
    FirstValue = 52,
    Strategic = 75,
    Offensive = 76,
    Defensive = 77,
    CostNames = 80,
    CostAmounts = 88,
    Text = 111,
    CombatTable = 112,
    SymbolBack = 430,
    RosterCounts = 431,
    RosterPictures = 569,
    PortraitBack = 588,
    ShipBack = 589,
    FirstHit = 590,
    WideBack = 630,
    WidePortrait = 631,
};
}

constexpr int Stars = 10, CostRows = 8, RosterPlaces = 3, HitFigures = 40;

std::string Pair(int first, int second) {
    return Concat(WriteFigure(first), "/", WriteFigure(second));
}

/// One line for each cell: the columns' heads, then the name and the values of each distance.
std::string MakeCombatTable(const TModel& m, const TSubUnit* e) {
    struct TColumn {
        std::string_view Picture;
        const std::string& Label;
        int TRangeBandValues::* OfModel;
        int (TSubUnit::*Ask)(int) const;
    };
    const TColumn columns[] = {
        {"Offensive Fire.png", strOffFire, &TRangeBandValues::Fire, &TSubUnit::OffFire},
        {"Defensive Fire.png", strDefFire, &TRangeBandValues::Defence, &TSubUnit::DefFire},
        {"Range.png", strRange, &TRangeBandValues::Range, &TSubUnit::Range},
        {"Initiative.png", strInitiative, &TRangeBandValues::Initiative, &TSubUnit::Initiative},
        {"Rate of Fire.png", strROF, &TRangeBandValues::ROF, &TSubUnit::ROF},
        {"Penetration.png", strPenetration, &TRangeBandValues::Penetration, &TSubUnit::Penetration},
        {"Damage Done.png", strDmgDone, &TRangeBandValues::DmgDone, &TSubUnit::DmgDone},
        {"Cohesion Done.png", strCohDone, &TRangeBandValues::CohDone, &TSubUnit::CohDone},
    };
    constexpr std::pair<std::string_view, int> bands[] = {{"Long", RangeBand::Long},
                                                          {"Medium", RangeBand::Medium},
                                                          {"Short", RangeBand::Short},
                                                          {"Close", RangeBand::Close}};
    Lines cells{""};
    for (const TColumn& column : columns) cells.push_back(Concat("@", column.Picture, "|", column.Label));
    for (const auto& [name, band] : bands) {
        cells.push_back(Concat("@", name, ".png"));
        for (const TColumn& column : columns) {
            const int value = e ? (e->*column.Ask)(band) : m.GetBand(band).*column.OfModel;
            cells.push_back(value == 0 && band != RangeBand::Close ? "--" : Concat(value));
        }
    }
    return Join(cells, "\r\n");
}

void FillRoster(const TModel& model, const TSubUnit* element,
                const std::function<void(int, std::string_view)>& setHint) {
    int place = 0;
    for (const Strength each : {Strength::Men, Strength::Horses, Strength::Guns, Strength::Planes, Strength::Armour,
                                Strength::Ships, Strength::Vehicles}) {
        const TStrengthKind& kind = GetStrengthKind(each);
        const int now = element ? (element->*kind.Now)() : (model.*kind.OfModel)();
        if (model.IsLeader() || now < 1 || place == RosterPlaces) continue;
        Dataset[CardSlot::RosterCounts + place] = element ? Pair(now, (element->*kind.Full)()) : WriteFigure(now);
        Dataset[CardSlot::RosterPictures + place] = kind.Picture;
        setHint(place++, kind.Label);
    }
    for (; place < RosterPlaces; ++place) {
        Dataset[CardSlot::RosterCounts + place].clear();
        Dataset[CardSlot::RosterPictures + place] = NoPicture;
        setHint(place, "");
    }
}

void FillPictures(const TModel& model, const TSubUnit* element, TColor color) {
    const auto back = [&](std::string_view picture) { return Concat(picture, ";", RGBAToStr(color)); };
    constexpr int widestSoldier = 161;
    for (const int slot : {CardSlot::Portrait, CardSlot::ShipPortrait, CardSlot::LeaderPortrait, CardSlot::PortraitBack,
                           CardSlot::ShipBack, CardSlot::WideBack, CardSlot::WidePortrait})
        Dataset[slot] = NoPicture;
    const TUnit* unit = element ? element->GetUnit() : nullptr;
    const bool isShip = unit ? unit->GetUnitDef().GetKind() == ForceKind::Naval : model.Kind == ForceKind::Naval;
    if (model.IsLeader()) {
        Dataset[CardSlot::LeaderPortrait] = ReplaceEach(model.Portrait, "Unit", "mdl");
    } else if (isShip) {
        Dataset[CardSlot::ShipPortrait] = model.Portrait;
        Dataset[CardSlot::ShipBack] = back("mdl_NavalBack.png");
    } else if (PictureWidth(model.Portrait) > widestSoldier) {
        Dataset[CardSlot::WidePortrait] = model.Portrait;
        Dataset[CardSlot::WideBack] = back("mdl_LargeUnitBack.png");
    } else {
        Dataset[CardSlot::Portrait] = model.Portrait;
        Dataset[CardSlot::PortraitBack] = back("mdl_SoldierBack.png");
    }
}

void FillPips(const TModel& model, const TSubUnit* element) {
    const int level = element ? element->GetExperienceLevel() : 0;
    for (int star = 0; star < Stars; ++star)
        Dataset[CardSlot::FirstStar + star] = star < level ? "ModelDetails XpYes.png" : "ModelDetails XpNo.png";
    const int hits = element ? element->Hits : model.Hits, most = element ? element->MaxHits() : model.Hits;
    for (int hit = 0; hit < HitFigures; ++hit)
        Dataset[CardSlot::FirstHit + hit] = hit < hits ? "Hits_Man.png" : hit < most ? "Hits_Man_grey.png" : "blank";
}

void FillCosts(const TModel& model) {
    for (int row = 0; row < CostRows; ++row) {
        const bool used = row < model.CostList.Count();
        const TMerchandise* merchandise = used ? Merchandises.Get(model.CostList.KeyAt(row)) : nullptr;
        Dataset[CardSlot::CostNames + row] = merchandise ? merchandise->Name : "";
        Dataset[CardSlot::CostAmounts + row] = merchandise ? Concat(model.CostList.ValueAt(row)) : "";
    }
}

} // namespace

void TGUIModelDetail::FillClassic(const TSubject& subject) const {
    const TModel& model = subject.Model;
    const TSubUnit* element = subject.Element;
    const TCardTitle title = GetModelTitle(model, element);
    SetText("UnitTitle", RemoveChar(title.Name, '@'));
    Dataset[CardSlot::Kind] = title.Kind;
    SetText("lbCostTitle", GetLocalString("strModelCost"));

    const bool leads = model.IsLeader();
    SetText("lbCommandRating", leads ? strCmdRatings : "");
    SetText("lbStrategic", leads ? strStrategic : "");
    SetText("lbOffensive", leads ? strOffensive : "");
    SetText("lbDefensive", leads ? strDefensive : "");
    const auto rating = [&](int ofModel, int (TSubUnit::*ask)() const) {
        return leads ? Concat(element ? (element->*ask)() : ofModel) : "";
    };
    Dataset[CardSlot::Strategic] = rating(model.Strategic, &TSubUnit::StrategicRating);
    Dataset[CardSlot::Offensive] = rating(model.Offensive, &TSubUnit::OffensiveRating);
    Dataset[CardSlot::Defensive] = rating(model.Defensive, &TSubUnit::DefensiveRating);

    const Lines values = GetModelValues(model, element);
    std::ranges::copy(values, Dataset.begin() + CardSlot::FirstValue);
    SetVisible("LbCohesionVal", rulCohesion);
    FillRoster(model, element, [&](int place, std::string_view hint) { SetHint(Concat("ImgRoster", place), hint); });
    FillPips(model, element);
    for (int star = 0; star < Stars; ++star) SetHint(Concat("Exp", star), DescribeExperience(element));
    for (std::string_view picture : {"imgUnit", "imgBigUnit", "imgDoubleLength", "imgCommand"})
        SetHint(picture, model.Text);
    FillPictures(model, element, GetOwnColor(subject));
    FillCosts(model);
    FillAbilities(subject);

    Dataset[CardSlot::SymbolBack] = "BR-OTANBack.bmp;" + RGBAToStr(GetOwnColor(subject));
    Dataset[CardSlot::Symbol] = element ? element->GetCounterImage() : model.ImageID;
    Dataset[CardSlot::NationTag] = element ? element->GetNationTag() : model.NationTag;
    if (const TFactionDef* def = FactionDefs.GetByTag(Dataset[CardSlot::NationTag]))
        Dataset[CardSlot::Flag] = def->MiniFlagImage();
    Dataset[CardSlot::Text] = model.Text;
    Dataset[CardSlot::CombatTable] = MakeCombatTable(model, element);
}

// --- The card slides aside, and uncovers the table

void TGUIModelDetail::StartSlide() {
    constexpr int step = 2;
    if (Sliding) return;
    SlideStep = Root->OffsetX != 0 ? -step : step;
    Sliding = true;
}

void TGUIModelDetail::Slide() {
    constexpr int farthest = 350;
    if (!Sliding) return;
    Root->OffsetX += SlideStep;
    Sliding = Root->OffsetX > 0 && Root->OffsetX < farthest;
}
