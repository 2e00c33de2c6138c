// The card with its four pages of values.
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontNames.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UModelTexts.h"
#include "presentation/parts/UUnitTexts.h"
#include "rules/UFactionDef.h"
#include "windows/hud/UGUIModelDetail.h"

namespace {

struct TValue {
    std::string_view Name; ///< the key of a text, or a text
    std::string Text;
    std::string_view Hint;
};
using TValues = std::vector<TValue>;

/// The values of an element, or those that its model has when it is raised.
struct TSource {
    const TModel& M;
    const TSubUnit* E;

    template <class Getter, class... Arguments>
    int Get(int ofModel, Getter getter, Arguments... arguments) const {
        return E ? static_cast<int>((E->*getter)(arguments...)) : ofModel;
    }
    TCosts Costs() const { return E ? E->GetCosts() : M.Cost; }
    int DaysOn(int terrain) const {
        const TTerrainDef* def = TerrainDefs.TryGet(terrain);
        return E ? E->GetTerrainDayCost(terrain, 0) : def ? def->GetDayCost(0, M.MoveType) : 0;
    }
};

std::string Pair(int first, int second) {
    return first == 0 && second == 0 ? WriteCell(0) : Concat(WriteFigure(first), " / ", WriteFigure(second));
}

std::string Percent(int value) {
    return Concat(value, "%");
}

std::string_view YesOrNo(bool yes) {
    return yes ? strYes : strNo;
}

/// The percentage of the usual, after what that comes to for us.
std::string DescribeUpkeep(const TSource& of) {
    const TFaction& player = *GameSim->PlayerFaction;
    const bool isOurs = !of.E || of.E->GetFaction() == &player;
    const double money = isOurs ? player.GetMoneyUpkeep(of.M, of.Costs(), of.E ? of.E->GetGroup() : nullptr) : 0;
    constexpr double large = 9.95, least = 0.05;
    const std::string share = Percent(of.M.UpkeepCoeff);
    return money < least ? share : Concat(FormatFixed(money, money < large ? 1 : 0), " ", strMoneys, ", ", share);
}

// --- Overview

TValues DescribeLeader(const TSource& of) {
    const TModel& m = of.M;
    const bool hasRisen = of.E && of.E->GetSeniority() != m.Seniority;
    const std::string seniority = hasRisen ? Pair(of.E->GetSeniority(), m.Seniority) : Concat(m.Seniority);
    return {
        {"strSeniority", seniority, "strGUIMDL_SeniorityHint"},
        {"strPolitic", Concat(of.Get(m.POLValue, &TSubUnit::PoliticalValue)), "strGUIMDL_PoliticHint"},
    };
}

/// How long its stores last; whoever uses none never runs out.
double Turns(double store, double usage) {
    constexpr double full = 100;
    return usage > 0 ? store / usage : full;
}

TValues DescribeTroops(const TSource& of) {
    const TModel& m = of.M;
    const TSubUnit* e = of.E;
    const double supply = e ? Turns(e->SupplyGen, e->GetSupplyUsage()) : Turns(m.SupplyStore, m.SupplyUsage);
    const double ammo = e ? Turns(e->SupplyAmmo, e->GetAmmoUsage()) : Turns(m.AmmoStore, m.AmmoUsage);
    const std::string spirit = e ? MoraleRatingLabel(e->GetCohesionPercent(), e->GetEffectiveCohesion(), e->TQ())
                                 : MoraleRatingLabel(100, m.Cohesion, m.TQ);
    return {
        {"strGUIMDL_CombatPower", CombatValueLabel(Round(e ? e->GetPower() : m.GetPowerValue())),
         "strGUIMDL_CombatPowerHint"},
        {"strGUIMDL_Speed", std::string(Trim(SpeedLabel(m.MoveRatio))), "strGUIMDL_SpeedHint"},
        {"strGUIMDL_Passability", PassabilityLabel(m.MoveType), "strGUIMDL_PassabilityHint"},
        {"strGUIMDL_SupplyLevel", SupplyLevelLabel(supply), "strGUIMDL_SupplyLevelHint"},
        {"strGUIMDL_AmmoLevel", AmmoLevelLabel(Round(ammo)), "strGUIMDL_AmmoLevelHint"},
        {"strGUIMDL_Health", HealthLabel(e ? e->GetHitsPercent() : 100), "strGUIMDL_HealthHint"},
        {"strGUIMDL_Morale", spirit, "strGUIMDL_MoraleRatingHint"},
    };
}

TValues Overview(const TSource& of) {
    return of.M.IsLeader() ? DescribeLeader(of) : DescribeTroops(of);
}

// --- The other pages

TValues Combat(const TSource& of) {
    using enum AssaultRole;
    constexpr int medium = RangeBand::Medium;
    const TModel& m = of.M;
    const bool naval = m.Kind != ForceKind::Land;
    const int open = of.DaysOn(naval ? 1 : 0);
    const int closed = naval ? of.DaysOn(13) : (of.DaysOn(6) + of.DaysOn(14) + of.DaysOn(16)) / 3;
    TValues values = {
        {"strGUIMDL_Firepower",
         Pair(of.Get(m.OffFire, &TSubUnit::OffFire, medium), of.Get(m.DefFire, &TSubUnit::DefFire, medium)),
         "strGUIMDL_FirepowerHint"},
        {"strRange", Concat(of.Get(m.Range, &TSubUnit::Range, int(RangeBand::Long))), "strGUIMDL_RangeHint"},
        {"strInitiative", Concat(of.Get(m.Initiative, &TSubUnit::Initiative, medium)), "strGUIMDL_InitHint"},
        {"strROF", Concat(of.Get(m.ROF, &TSubUnit::ROF, medium)), "strGUIMDL_ROFHint"},
        {"strGUIMDL_Protection",
         Pair(of.Get(m.Protection, &TSubUnit::Protection), of.Get(m.Penetration, &TSubUnit::Penetration, medium)),
         "strGUIMDL_ProtHint"},
        {"strQuality", Concat(of.Get(m.TQ, &TSubUnit::TQ)), "strGUIMDL_DisciplineHint"},
        {"strGUIMDL_FireDamage",
         Pair(of.Get(m.DmgDone, &TSubUnit::DmgDone, medium), of.Get(m.CohDone, &TSubUnit::CohDone, medium)),
         "strGUIMDL_DmgRangeHint"},
        {"strGUIMDL_Assault",
         Pair(of.Get(m.Assault, &TSubUnit::Assault, Attack), of.Get(m.Assault, &TSubUnit::Assault, Defence)),
         "strGUIMDL_AssaultHint"},
        {"strDamageClose", Concat(of.Get(m.AsltCohDone, &TSubUnit::AsltCohDone, int(RangeBand::Close))),
         "strGUIMDL_DmgCloseHint"},
        {"strGUIMDL_FrontageOpen", Concat(open),
         naval ? "strGUIMDL_FrontageNavOpenHint" : "strGUIMDL_FrontageOpenHint"},
        {"strGUIMDL_FrontageClosed", Concat(closed),
         naval ? "strGUIMDL_FrontageNavClosedHint" : "strGUIMDL_FrontageClosedHint"},
        {"strGUIMDL_Signature", Percent(of.Get(m.CbtSignature, &TSubUnit::GetCbtSignature)), "strGUIMDL_SignatureHint"},
    };
    if (m.CapturePerc > 0)
        values.push_back({"strGUIMDL_CapturePerc", Concat(m.CapturePerc), "strGUIMDL_CapturePercHint"});
    if (m.FirstShockCoeff != 100)
        values.push_back({"strGUIMDL_FirstShock", Concat(m.FirstShockCoeff), "strGUIMDL_FirstShockHint"});
    return values;
}

TValues Mobility(const TSource& of) {
    const TModel& m = of.M;
    const TSubUnit* e = of.E;
    return {
        {"strMoveType", MovementTypeLabel(m.MoveType), "strGUIMDL_MoveTypeHint"},
        {"strMoveRatio", Concat(m.MoveRatio), "strGUIMDL_MoveRatioHint"},
        {"strDetectLand", Concat(of.Get(m.DetectLand, &TSubUnit::DetectLand)), "strGUIMDL_DetectLandHint"},
        {"strDetectSea", Concat(of.Get(m.DetectSea, &TSubUnit::DetectSea)), "strGUIMDL_DetectSeaHint"},
        {"strHideValue", Concat(of.Get(m.HideValue, &TSubUnit::HideValue)), "strGUIMDL_HideHint"},
        {"strGUIMDL_Patrol", Concat(of.Get(m.Patrol, &TSubUnit::Patrol)), "strGUIMDL_PatrolHint"},
        {"strGUIMDL_Evasion", Concat(of.Get(m.Evasion, &TSubUnit::Evasion)), "strGUIMDL_EvasionHint"},
        {"strWeight", m.Weight == NotTransportable ? strNotTransportable : Concat(m.Weight), "strGUIMDL_WeightHint"},
        {"strGenSupply", Pair(e ? e->SupplyGen : m.SupplyStore, of.Get(m.SupplyStore, &TSubUnit::SupplyStore)),
         "strGUIMDL_SupplyHint"},
        {"strAmmoSupply", Pair(e ? e->SupplyAmmo : m.AmmoStore, of.Get(m.AmmoStore, &TSubUnit::AmmoStore)),
         "strGUIMDL_AmmosHint"},
    };
}

TValues Various(const TSource& of) {
    const TModel& m = of.M;
    const TCosts costs = of.Costs();
    TValues values;
    const auto add = [&](bool applies, std::string_view name, std::string text, std::string_view hint) {
        if (applies) values.push_back({name, std::move(text), hint});
    };
    const auto nameOfModel = [](int uid) { return Models.TryGet(uid) ? Models.TryGet(uid)->Name : std::string(); };
    const int home = of.Get(m.HomeArea, &TSubUnit::GetHomeArea);
    const int blockade = of.Get(0, &TSubUnit::GetBlockade);

    const bool isLeader = m.IsLeaderOnly();
    add(!isLeader, "strIsSupport", std::string(YesOrNo(m.IsSupport)), "strGUIMDL_IsSupportHint");
    add(of.E && of.E->SpawnerUID != NoUID, "strGUIMDL_IsSpawned", strYes, "strGUIMDL_IsSpawnedHint");
    add(true, "strPolice", Concat(of.Get(m.Police, &TSubUnit::Police)), "strGUIMDL_PoliceHint");
    add(blockade > 0, "strGUIMDL_Blockade", Concat(blockade), "strGUIMDL_BlockadeHint");
    add(true, "strGUIMDL_BuildDays", Concat(costs.Days), "strGUIMDL_BuildDaysHint");
    add(costs.Conscripts > 0, "strGUIMDL_Conscripts", Concat(costs.Conscripts), "strGUIMDL_ConscriptsHint");
    add(costs.Money > 0, "strGUIMDL_Money", Concat(costs.Money), "strGUIMDL_MoneyHint");
    add(costs.WSU > 0, "strGUIMDL_WSU", Concat(costs.WSU), "strGUIMDL_WSUHint");
    add(!isLeader, "strGUIMDL_VP", Pair(costs.VP, m.VPValue), "strGUIMDL_VPHint");
    add(!isLeader, "strGUIMDL_NationalMorale", Pair(costs.Morale, m.POLValue), "strGUIMDL_MoraleHint");
    add(isLeader && m.VPValue > 0, "strGUIMDL_VPLost", Concat(m.VPValue), "strGUIMDL_VPLostHint");
    add(isLeader && m.POLValue > 0, "strGUIMDL_MoraleLost", FormatFixed(m.POLValue / 10.0, m.POLValue % 10 != 0),
        "strGUIMDL_MoraleLostHint");
    add(true, "strGUIMDL_UpkeepCoeff", DescribeUpkeep(of), "strGUIMDL_UpkeepCoeffHint");
    if (Areas.IsArea(home)) add(true, "strGUIMDL_HomeArea", Areas.Get(home)->Name, "strGUIMDL_HomeAreaHint");
    add(!m.Generation.empty(), "strGUIMDL_Generation", m.Generation, "strGUIMDL_GenerationHint");
    add(m.TechUpg != NoUID, "strGUIMDL_UpgradeTo", nameOfModel(m.TechUpg), "strGUIMDL_TechUpgToHint");
    add(m.TrainUpg != NoUID, "strGUIMDL_TrainTo", nameOfModel(m.TrainUpg), "strGUIMDL_TrainUpgToHint");
    return values;
}

/// Of one man most values of troops are nothing or one.
bool SaysNothing(const TValue& value) {
    constexpr std::string_view little[] = {"0", "1", "0 / 1", "1 / 0", "1 / 1"};
    return value.Text == WriteCell(0) || Contains(little, value.Text);
}

constexpr TValues (*Pages[])(const TSource&) = {Overview, Combat, Mobility, Various};

std::string DescribeStrength(const TModel& model, const TSubUnit* element) {
    std::string text;
    for (const Strength each : GetStrengthOrder()) {
        const TStrengthKind& kind = GetStrengthKind(each);
        const int now = element ? (element->*kind.Now)() : (model.*kind.OfModel)();
        if (now <= 0) continue;
        const std::string full = element ? Concat("/", WriteFigure((element->*kind.Full)())) : "";
        text += Concat("@image=", kind.Picture, "@ ", WriteFigure(now), full, " ", kind.Label, "  ");
    }
    return text;
}

} // namespace

void TGUIModelDetail::FillPages(const TSubject& subject) {
    FillCard(subject);
    FillPicture(subject);
    FillAbilities(subject);
    FillPage(subject);
}

void TGUIModelDetail::FillCard(const TSubject& subject) const {
    const auto& [model, element] = subject;
    std::string name = element && !HidesElementNames() ? element->GetName() : model.Name, title;
    if (model.IsLeaderOnly()) {
        const std::string nickname = GetFirstNickname(model);
        title = !nickname.empty() ? Concat("'", nickname, "'") : element ? element->GetRankTitle() : model.Title;
        title += Concat(" \x96 ", DescribeCommand(model, element));
    } else {
        title = ModelFamilyLabel(model.Family);
        if (const TUnit* unit = element ? element->GetUnit() : nullptr) {
            name += Concat(" ", unit->IndexOfSubUnit(*element) + 1, "/", unit->Count());
            const bool isNamed = !HidesElementNames() && !SameText(model.Name, title);
            if (isNamed) title = Concat(model.Name, ", ", title);
        }
    }
    SetText("lbName", RemoveChar(name, '@'));
    SetText("lbTitle", title);
    SetText("lbTOE", model.IsLeader() ? "" : DescribeStrength(model, element));
    SetText("lbHits", model.IsLeaderOnly()
                          ? ""
                          : Concat(GetLocalString("strGUIMDL_Hits"), " ",
                                   element ? Pair(element->Hits, element->MaxHits()) : Concat(model.Hits)));
    SetText("lbCohesion",
            Concat(GetLocalString("strGUIMDL_Cohesion"), " ",
                   element ? Pair(element->GetEffectiveCohesion(), element->MaxCohesion()) : Concat(model.Cohesion)));

    constexpr int besideStrength = 112;
    auto *strength = Find<TZekLabel>("lbHits"), *cohesion = Find<TZekLabel>("lbCohesion");
    if (strength && cohesion) cohesion->Left = strength->Left + (model.IsLeaderOnly() ? 0 : besideStrength);

    for (int star = 1; auto* image = Find<TZekImage>(Concat("imgExp", star), Missing::Ignore); ++star) {
        const bool isEarned = element && star <= element->GetExperienceLevel();
        image->SetImage(isEarned ? "GUIModelDetails XpYes.png" : NoPicture);
        image->SetHint(DescribeExperience(element));
    }
    // A leader has no strength beside which his counter's sign would stand, only cohesion.
    const bool isLeader = model.IsLeaderOnly();
    SetImage("imgNatoSymbol", isLeader  ? "abi_CohesionBonus.png"
                              : element ? element->GetCounterImage()
                                        : model.ImageID);
    SetImage("imgNatoSymbolBg", isLeader ? NoPicture : "BR-OTANBack.bmp");
    if (auto *back = Find<TZekImage>("imgNatoSymbolBg"), *sign = Find<TZekImage>("imgNatoSymbol"); back && sign) {
        constexpr int column = 26;
        back->Color = model.Color;
        sign->Left = back->Left + (column - sign->Width) / 2;
    }
    const TFactionDef* nation = FactionDefs.GetByTag(element ? element->GetNationTag() : model.NationTag);
    if (!nation) nation = &GameSim->PlayerFaction->GetDef();
    SetImage("imgFactionFlag", Concat("Roundel_", nation->FactionTag, ".png"));
    constexpr int besideItsName = 61; // in percent
    if (auto* flag = Find<TZekImage>("imgFactionFlag")) flag->ScalePercent = besideItsName;
    SetText("lbFactionTag", nation->ShortName);
}

/// A leader's portrait and the troops' picture are high, those of ships and planes wide.
void TGUIModelDetail::FillPicture(const TSubject& subject) const {
    constexpr int widestSoldier = 161, ofTroops = 190, ofLeaders = 214;
    const TModel& model = subject.Model;
    const int height = model.IsLeaderOnly() ? ofLeaders : ofTroops; // whose strength isn't told
    const std::string picture = model.IsLeader() ? ReplaceEach(model.Portrait, "Unit", "mdl") : model.Portrait;
    const bool isWide = PictureWidth(picture) > widestSoldier;
    const auto place = [&](std::string_view name, std::string_view shown) {
        auto* image = Find<TZekImage>(name);
        if (!image) return;
        image->SetImage(shown);
        image->Left = (GetLeftOfPages() - image->Width) / 2;
        image->Top = Find("rgDataTab")->Top + (height - image->Height) / 2;
        image->SetHint(model.Text);
    };
    place("imgUnitBack", model.IsLeader() ? NoPicture : isWide ? "mdl_LargeUnitBack.png" : "mdl_SoldierBack.png");
    if (auto* back = Find<TZekImage>("imgUnitBack")) back->Color = GetOwnColor(subject);
    place("imgUnit", picture);
}

/// Strategy, attack and defence of a leader.
void TGUIModelDetail::ShowRatings(const TSubject& subject, bool shown) const {
    const TSource of{subject.Model, subject.Element};
    const TModel& m = subject.Model;
    const int ratings[] = {of.Get(m.Strategic, &TSubUnit::StrategicRating),
                           of.Get(m.Offensive, &TSubUnit::OffensiveRating),
                           of.Get(m.Defensive, &TSubUnit::DefensiveRating)};
    for (int place = 1; place <= CountOf(ratings); ++place) {
        SetText(Concat("lbRating", place), std::to_string(ratings[place - 1]));
        for (const char* family : {"imgRating", "lbRating", "lbRatingName"}) SetVisible(Concat(family, place), shown);
    }
}

void TGUIModelDetail::FillPage(const TSubject& subject) const {
    const int page = std::clamp(Page, 0, CountOf(Pages) - 1);
    TValues values = Pages[page]({subject.Model, subject.Element});
    if (page > 0 && subject.Model.IsLeaderOnly()) std::erase_if(values, SaysNothing);
    const bool hasRatings = page == 0 && subject.Model.IsLeader();
    ShowRatings(subject, hasRatings);
    constexpr int ofRatings = 3; // the lines that they cover
    const int first = hasRatings ? ofRatings : 0;
    // Few values stand farther apart, in larger letters; very few are explained.
    constexpr int narrow = 21, wide = 28, explained = 46, room = 315, largeLetters = 4, stretch = 30, belowValues = 12;
    int least = narrow;
    for (const int wider : {wide, explained})
        if (first * narrow + CountOf(values) * wider <= room) least = wider;
    auto* abilities = Find<TZekLabel>("lbAbilities");
    const bool hasAbilities = abilities && !abilities->GetCaption().empty();
    const int told = hasAbilities ? abilities->GetTextHeight() + belowValues : 0;
    const int share = (room - first * narrow - told) / std::max(CountOf(values), 1);
    const int step = least == narrow ? least : std::clamp(share, least, least + stretch);
    const auto* top = Find("lbRating1"); // which never moves
    // As much air above the first as between two, if there is room for all.
    const int free = room - first * narrow - told - CountOf(values) * step + (hasAbilities ? 0 : step - least);
    const int above = std::clamp((step - least) / 2, 0, std::max(free, 0));
    const bool isFollowed = hasAbilities && least == explained; // by a text like those of the values
    ForEach<TZekLabel>("lbHeader", [&](TZekLabel& header, int row) {
        const TValue* value = IsIndexOf(row - first, values) ? &values[row - first] : nullptr;
        const int place = (top ? top->Top : 0) + std::min(row, first) * narrow + std::max(row - first, 0) * step +
                          (row < first ? 0 : above);
        const std::string hint = value ? GetLocalString(value->Hint) : "";
        const bool isLast = value && value == &values.back();
        for (std::string_view family : {"lbHeader", "lbData"})
            if (auto* label = Find<TZekLabel>(Concat(family, row))) {
                label->Top = place;
                label->FontID = least > narrow ? Font::Large : Font::Text;
            }
        header.SetCaption(value ? Capitalised(GetLocalString(value->Name)) : " ");
        SetText(Concat("lbData", row), value ? value->Text : " ");
        if (auto* line = Find<TZekImage>(Concat("imgData", row), Missing::Ignore)) {
            const int below = least == explained ? narrow : least == wide ? largeLetters : 0;
            line->Top = place + below + (step - least) / 2;
            line->Show(value && (!isLast || isFollowed)); // it parts two texts
            line->SetHint(hint);
        }
        header.SetHint(isLast ? hint : "");
        if (auto* remark = Find<TZekLabel>(Concat("lbExplained", row - first), Missing::Ignore)) {
            remark->Top = place + narrow - 2;
            remark->SetCaption(least == explained ? hint : "");
        }
    });
    const auto* end = Find(Concat("lbHeader", values.size() + first), Missing::Ignore);
    if (abilities && end) abilities->Top = end->Top + (isFollowed ? 0 : belowValues);
}
