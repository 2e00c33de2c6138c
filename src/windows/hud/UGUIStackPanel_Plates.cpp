// The plates of the units: what they show, and picking units on them.
#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UForcePictures.h"
#include "presentation/parts/UUnitPlates.h"
#include "presentation/parts/UUnitTexts.h"
#include "settings/UInterfaceSettings.h"
#include "windows/hud/UGUICombiUnits.h"
#include "windows/hud/UGUIStackPanel.h"

namespace {

constexpr TColor FixedColor = MakeRGBA(180, 60, 50, 255), StaticColor = MakeRGBA(150, 110, 70, 255);

/// Commands all forces in the theater.
bool IsCommanderInChief(const TUnit& unit) {
    const TSubUnit* leader = unit.GetLeader();
    const TArea* theater = leader ? Areas.GetGrandAreaOfRegion(unit.StartSubSpace) : nullptr;
    const TFaction* faction = unit.GetFaction();
    return theater && faction && faction->GetAreaCommander(theater->UID) == leader;
}

std::string DescribeChief(const TUnit& unit) {
    const TSubUnit& leader = *unit.GetLeader();
    return "\xA7" + FormatLocal(GetLocalString(leader.IsLandLeader() ? "strLandCicIndicator" : "strNavalCicIndicator"),
                                {leader.GetName(), Areas.GetGrandAreaOfRegion(unit.StartSubSpace)->Name});
}

} // namespace

std::vector<TZekDxComponent*> TGUIStackPanel::ListParts(int plate) const {
    std::vector<TZekDxComponent*> parts;
    const auto add = [&](const std::string& name) {
        if (auto* part = Find(name, Missing::Ignore)) parts.push_back(part);
    };
    for (std::string_view family : {"btnBack", "btnUnit", "btnUnitPlate", "btnGaugeA", "btnGaugeB", "btnNATO",
                                    "btnPower", "lbUnit", "lbRank", "imgXP", "imgChevronBack", "imgChevron", "imgLock"})
        add(Concat(family, plate));
    for (int place = 0; place < Root->GetStorageInt(AbilitiesStored); ++place)
        for (std::string_view family : {"imgAbiesBack", "imgAbies"}) add(CellName(family, plate, place));
    return parts;
}

void TGUIStackPanel::ClearPlates() const {
    ForEach<TZekGraphicButton>("btnBack", [&](TZekGraphicButton&, int plate) {
        for (TZekDxComponent* part : ListParts(plate)) {
            Clear(*part);
            if (auto* button = dynamic_cast<TZekGraphicButton*>(part)) button->SetCaption("");
        }
    });
}

/// The unit may be gone when the event comes.
TWidgetEvent TGUIStackPanel::MakeUnitEvent(const TUnit& unit, std::function<void(TUnit&)> action) {
    return MakeEvent([uid = unit.UID, action = std::move(action)] {
        TUnit* found = GetSelGroup() ? GetSelGroup()->GetUnitByUID(uid) : nullptr;
        if (found)
            action(*found);
        else
            LogMsg({"TGUIStackPanel.OnClickUnit", "Unable to fetch unit"}, Warning);
    });
}

void TGUIStackPanel::SetPart(std::string_view family, int plate, std::string_view picture, const TUnit& unit) {
    TZekGraphicButton* part = Button(family, plate);
    if (!part) return;
    part->SetAllImages(picture);
    part->OnClick = MakeUnitEvent(unit, [this](TUnit& clicked) { PickUnit(clicked); });
    part->OnRightClick = MakeUnitEvent(unit, [this](TUnit& clicked) { StepThroughElements(clicked, true); });
    if (family == "btnUnit" || family == "btnUnitPlate")
        part->BindGameObject(unit.UID, EltType::Unit, unit.ParentGroupUID, unit.FactionUID);
}

void TGUIStackPanel::FillPlate(int plate, const TUnit& unit) {
    SetPart("btnBack", plate, "Unit_Back.png", unit);
    if (auto* back = Button("btnBack", plate)) back->SetTint(GetPlateColor(unit.GetUnitDef(), *unit.GetFaction()));

    SetPart("btnUnit", plate, GetPlatePicture(unit), unit);
    if (auto* picture = Button("btnUnit", plate)) {
        picture->SetTint(IsGivingUp(*unit.GetParentGroup()) ? colRed : colWhite);
        picture->SetHint(GetUnitInfoText(unit) + (IsCommanderInChief(unit) ? DescribeChief(unit) : ""));
    }
    SetPart("btnUnitPlate", plate, GetPlateNamePicture(unit), unit);
    FillName(plate, unit);
    FillGauges(plate, unit);
    FillSign(plate, unit);
    FillExperience(plate, unit);
    FillAbilities(plate, unit);
    FillPower(plate, unit);
    FillLock(plate, unit);
    // It is picked and dragged by whatever part of its plate the mouse takes hold of.
    for (TZekDxComponent* part : ListParts(plate)) part->GripOfUID = unit.UID;
}

void TGUIStackPanel::FillName(int plate, const TUnit& unit) const {
    auto* label = Find<TZekLabel>(Concat("lbUnit", plate), Missing::Ignore);
    if (!label) return;
    label->SetCaption(ShowsStrengths ? GetTOEFormatedString(unit) : GetPlateName(unit, *label));
    const bool isChief = IsCommanderInChief(unit);
    label->FontColor = !isChief ? PanelTextColor : unit.GetLeader()->IsNavalLeader() ? NavalColor : GiltColor;
    const bool isPromotable = unit.Count() > 0 && unit.GetSubUnit(0)->IsPromotable();
    label->PulseComponent = isPromotable || isChief ? TZekLabel::Pulse::Alpha : TZekLabel::Pulse::None;
}

void TGUIStackPanel::FillGauges(int plate, const TUnit& unit) {
    const auto name = [&](std::string_view gauge, const std::string& text) {
        if (TZekGraphicButton* button = Button(gauge, plate)) button->SetHint(text);
    };
    if (!unit.IsLeaderOnly() && unit.GetSubType() != SubType::Supply) {
        SetPart("btnGaugeA", plate, GetUnitGaugeImage(unit.GetHitsPercent()), unit);
        SetPart("btnGaugeB", plate, GetUnitCohesionImage(unit.GetAverageCohesion(), unit.GetAverageMaxCohesion()),
                unit);
        name("btnGaugeA", Concat(strHits, ": @", unit.GetHitsPercent(), "%"));
        name("btnGaugeB", Concat(strCohesion, ": @", unit.GetAverageCohesion(), "/@", unit.GetAverageMaxCohesion()));
    } else if (unit.CountElementsOfType(Family::Supply) > 0) {
        const bool hasStores = unit.GetTotalSuppliesStorage(SupplyType::General) > 0;
        const int percent = unit.GetSupplyPercent(hasStores ? SupplyType::General : SupplyType::Ammo);
        SetPart("btnGaugeA", plate, GetSupplyGaugeImage(percent), unit);
        name("btnGaugeA", Concat(hasStores ? strGenSupply : strAmmoSupply, ": @", percent, "%"));
    }
}

void TGUIStackPanel::FillExperience(int plate, const TUnit& unit) const {
    constexpr int withChevrons = 2;
    if (inoBulletSUNbAndXPStyle != withChevrons || unit.IsLeaderOnly()) return;
    const TChevronImages chevrons = GetChevronImages(unit.GetUnitDef().GetModelCount(), unit.Count());
    const auto show = [&](std::string_view family, const std::string& picture, const std::string& hint) {
        auto* image = Find<TZekImage>(Concat(family, plate), Missing::Ignore);
        if (!image) return;
        image->SetImage(picture);
        image->SetHint(hint);
    };
    const std::string elements = FormatLocal(GetLocalString("strElementsPresent"),
                                             {unit.Count(), std::max(unit.GetUnitDef().GetModelCount(), unit.Count())});
    show("imgXP", GetXPLevelImage(unit.GetExperienceLevel()),
         Concat(strExperienceDetail, ": @", unit.GetExperienceLevel()));
    show("imgChevronBack", chevrons.Full, elements);
    show("imgChevron", chevrons.Present, elements);
}

void TGUIStackPanel::FillAbilities(int plate, const TUnit& unit) const {
    const int places = Root->GetStorageInt(AbilitiesStored);
    const bool isChief = IsCommanderInChief(unit);
    std::vector<int> shown;
    for (const TSubUnit* element : unit.Elements)
        for (const TAbiSubU* ability : ChooseAbilities(element->Abilities, places)) {
            if (CountOf(shown) == places || Contains(shown, ability->AbiUID)) continue;
            const std::string cell = CellName("", plate, CountOf(shown));
            auto* badge = Find<TZekImage>("imgAbiesBack" + cell, Missing::Ignore);
            SetAbility(badge, Find<TZekImage>("imgAbies" + cell, Missing::Ignore), *ability, element);
            // Of the chief's they are green, unless they are red for being of no use now.
            if (badge && isChief && badge->Color == ability->Def->Color) badge->Color |= MakeRGBA(0, 255, 0, 0);
            shown.push_back(ability->AbiUID);
        }
}

void TGUIStackPanel::FillPower(int plate, const TUnit& unit) {
    TZekGraphicButton* button = Button("btnPower", plate);
    if (!button) return;
    const auto show = [this](bool strengths) {
        return MakeEvent([this, strengths] {
            ShowsStrengths = strengths;
            Update();
        });
    };
    button->OnLeave = show(false); // whatever unit has scrolled under the mouse
    if (unit.GetPower() <= 0 && !unit.IsLeaderOnly()) return;
    button->SetAllImages("unit_back_combat.png");
    if (unit.IsLeaderOnly()) {
        const TSubUnit& leader = *unit.GetLeader();
        button->SetCaption(GetRatings(leader));
        button->SetHint(strCmdRatings);
        SetText(Concat("lbRank", plate), leader.GetRankTitle()); // in the place of gauges
        return;
    }
    button->SetCaption(WriteFigure(unit.GetPower()));
    button->SetHint(Concat(GetLocalString("strMilProdPower"), " ", MarkNumber(unit.GetPower())));
    button->OnEnter = show(true);
}

void TGUIStackPanel::FillLock(int plate, const TUnit& unit) const {
    constexpr int slowest = 35;
    auto* band = Find<TZekImage>(Concat("imgLock", plate), Missing::Ignore);
    if (!band || (!unit.IsFixed() && unit.GetMinMoveRatio() > slowest)) return;
    band->SetImage(unit.IsFixed() ? "Fixed_Band.png" : "alt_Fixed_Band.png");
    band->Color = unit.IsFixed() ? FixedColor : StaticColor;
    const std::string reason = GetFixedText(unit);
    band->SetHint(
        !reason.empty() ? reason : Concat(GetLocalString("strGUIMDL_Speed"), ": ", SpeedLabel(unit.GetMinMoveRatio())));
}

// --- Picking units

void TGUIStackPanel::UpdateSelectors() {
    const TGroup* group = GetSelGroup();
    ForEach<TZekGraphicButton>("btnBack", [&](TZekGraphicButton&, int plate) {
        auto* frame = Find<TZekImage>(RowName("imgSelector", plate), Missing::Ignore);
        if (!frame) return;
        frame->ImageUID = NoUID; // the plate below takes the clicks
        const TUnit* unit = group && plate < VisiblePlates ? group->Units.TryGet(Root->ScrollPos + plate) : nullptr;
        const bool isDescribed = unit && unit->UID == DescribedUID;
        frame->SetImage(isDescribed                          ? "Unit_Described.png"
                        : unit && IndexOfSelUnit(*unit) >= 0 ? "Unit_Selector.png"
                                                             : NoPicture);
    });
}

/// When it was pressed it told the selection already, as a counter on the map does.
void TGUIStackPanel::PickUnit(TUnit& unit) {
    PlaySoftTick();
    Screen.Selection.UnitPicked = true;
    if (!RenderInfos.Ctrl && !RenderInfos.Shift) SelectSingleUnit(unit);
    Update();
}

// --- A right click shows the unit's elements one after the other, and the mouse on its staff sign what it is made of

void TGUIStackPanel::FillSign(int plate, const TUnit& unit) {
    TZekGraphicButton* sign = Button("btnNATO", plate);
    if (!sign) return;
    sign->SetAllImages(GetNATOImage(unit));
    const bool isCombined = unit.HasCombiKind() || unit.GetCombinedCount() > 0;
    sign->SetHint(isCombined ? "" : strNATOClick); // what it is made of says it too
    sign->OnClick = MakeUnitEvent(unit, [this](TUnit& clicked) { StepThroughElements(clicked, false); });
    sign->OnRightClick = MakeUnitEvent(unit, [this](TUnit& clicked) { StepThroughElements(clicked, true); });
    sign->OnLeave = MakeEvent([this] { // whatever unit has scrolled there
        GameStates.Show(stGUICombiUnits, false);
        MarkDescribed(NoUID);
    });
    if (!isCombined) return;
    sign->OnEnter = MakeUnitEvent(unit, [this](TUnit& hovered) {
        auto* list = Window<TGUICombiUnits>;
        if (!list) return;
        list->ShowUnit(hovered);
        MarkDescribed(hovered.UID);
    });
}

/// Its plate has the rim of the list of its parts.
void TGUIStackPanel::MarkDescribed(int unitUID) {
    DescribedUID = unitUID;
    UpdateSelectors();
}

void TGUIStackPanel::StepThroughElements(TUnit& unit, bool opens) {
    PlaySoftTick();
    TSelection& selection = Screen.Selection;
    const bool isOpen = GameStates.IsInState(stModelDetail);
    const int shown = isOpen && selection.DetailElement ? unit.IndexOfSubUnit(*selection.DetailElement) : -1;
    TSubUnit* next = isOpen || opens ? unit.Elements.TryGet(shown + 1) : nullptr;
    GameStates.Show(stModelDetail, false);
    if (!next) return;
    if (shown < 0) {
        SelectSingleUnit(unit);
        selection.UnitPicked = true;
        Update();
    }
    selection.DetailElement = next;
    selection.DetailModel = nullptr;
    GameStates.Show(stModelDetail, true);
}
