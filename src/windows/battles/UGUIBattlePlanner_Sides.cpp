// Who meets whom: the generals, their staff, and what their armies are made of.
#include "windows/battles/UGUIBattlePlanner.h"

#include "combat/UBattleEngine.h"
#include "combat/records/UBattleRecords.h"
#include "commands/UMapForces.h"
#include "commands/forces/UForceTexts.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "presentation/map/UTipText.h"
#include "presentation/parts/UBattleTexts.h"
#include "presentation/parts/UUnitTexts.h"
#include "settings/UInterfaceSettings.h"
#include "windows/battles/UBattleReport.h"
#include "world/UGroupTests.h"
#include "world/weather/UWeather.h"

namespace {

TArmCounts CountArms(const TListGroups& groups) {
    TArmCounts arms;
    for (const TGroup* group : groups)
        for (const TSubUnit* element : group->Elements()) AddToArms(arms, element->GetFamily());
    return arms;
}

/// Of a force that does not open the battle, as far as the player knows of it. Allies may be at peace with the enemy.
bool MayJoinLater(const TGroup& group, const TListGroups& engaged) {
    const auto isEnemy = [&](const TGroup& other) { return IsEnemyOf(group, other.FactionUID); };
    return !IsPassive(group) && IsGroupShown(group) && AnyWhere(engaged, isEnemy) &&
           group.GetDisengageState() != DisengageState::Retreated &&
           !GameSim->Regions->KeepsToItsWalls(group, group.StartSubSpace);
}

int PostureOfLargest(const TListGroups& groups) {
    const auto largest = std::ranges::max_element(groups, {}, &TGroup::GetSubUnitCount);
    return largest == groups.end() ? -1 : (*largest)->Posture;
}

/// The elements of each arm in words, or with signs where there is no room for them.
std::string DescribeArms(const std::string& posture, const TArmCounts& arms, const TZekLabel& label) {
    const auto [words, signs] = TellArms(arms);
    const std::string told = Concat(posture, " ", Join(words, ", "));
    return TextWidthByFont(told, label.FontID) <= label.Width ? told : Concat(posture, " ", Join(signs, "   "));
}

std::string DescribeForce(const TGroup& group) {
    return Concat(group.GetName(), ", ", GetTOEFormatedString(group));
}

std::string DescribeModel(const TSubUnit& leader) {
    constexpr int shortestStory = 50;
    const std::string& text = leader.GetModel().Text;
    return CountOf(text) > shortestStory ? Concat(text, "\xA7") : "";
}

/// What he does in the army.
std::string DescribeDuty(const TSubUnit& leader) {
    const TGroup& group = *leader.GetGroup();
    const TUnit& unit = *leader.GetUnit();
    if (group.GetCommander() == &leader)
        return Concat(GetLocalString("strGUI_BP_StackCommand"), " ", DescribeForce(group));
    if (unit.GetLeader() == &leader)
        return Concat(GetLocalString("strGUI_BP_UnitCommand"), " ", unit.GetDisplayName(), ", ",
                      GetTOEFormatedString(group));
    return Concat(GetLocalString("strGUI_BP_StaffOfficer"), " ", DescribeForce(group));
}

std::vector<const TSubUnit*> ListStaff(const TListGroups& groups, const TSubUnit* commander) {
    std::vector<const TSubUnit*> staff;
    for (const TGroup* group : groups)
        for (const TSubUnit* element : group->Elements())
            if (element != commander && element->IsLeader() && element->IsLandLeader()) staff.push_back(element);
    std::ranges::stable_sort(staff, std::greater(), &TSubUnit::GetLeaderRank);
    return staff;
}

} // namespace

TGUIBattlePlanner::TSide TGUIBattlePlanner::Survey(Relation relation) const {
    const TFaction& player = *GameSim->PlayerFaction;
    const TRegionCmns& regions = *GameSim->Regions;
    const Relation members = relation == Relation::Self ? Relation::Allied : relation;
    const TRegionCmn& field = regions.GetItem(Region);
    const TListGroups engaged = TBattleEngine::GetEngagedGroups(field);
    TSide side{.Leader = regions.GetBestLeaderInRegion(player, Region, relation)};
    TListGroups heldBack;
    for (TGroup* group : field.Groups) {
        if (!group->IsLand() || !StandsInRelation(*group, members, &player)) continue;
        if (Contains(engaged, group))
            side.Groups.push_back(group);
        else if (MayJoinLater(*group, engaged))
            heldBack.push_back(group);
    }
    if (side.Groups.empty()) side.Groups.swap(heldBack); // ships open the battle, in the harbour
    side.HeldBack = SumOver(heldBack, &TGroup::GetStrength);
    side.Arms = CountArms(side.Groups);
    side.Stand = TakeStock(side.Groups, ForceKind::Land);
    side.Posture = PostureOfLargest(side.Groups);
    if (side.Leader) ListDeployments(side);
    return side;
}

void TGUIBattlePlanner::FillAnalysis() const {
    FillPlace(Region, GameSim->Weather->GetWeather(Region));
    Lines lines;
    AddTerrainToolTipLines(lines, Region);
    for (const char* picture : {"imgLandscape", "imgRegion_Weather"})
        if (auto* image = Find(picture)) {
            image->PlainHint = true;
            image->SetHint(Join(lines, "\xA7"));
        }

    const bool hasGround = HasGroundToDefend(Region, GameSim->Weather->GetWeather(Region));
    const auto describe = [&](const std::string& whose, const TSide& side) {
        SetText(Concat("lb", whose, "Name"), side.Leader->GetName());
        SetText(Concat("lb", whose, "Power"), WriteFigure(side.Stand.Strength));
        Lines stand{TellDefences(side.Stand, hasGround),
                    FormatLocal(GetLocalString("strGUI_BP_HeldBack"), {side.HeldBack})};
        std::erase(stand, "");
        SetText(Concat("lb", whose, "Stand"), Join(stand, "\xA7"));
        auto* analysis = Find<TZekLabel>(Concat("lb", whose, "Analysis"));
        if (!analysis) return;
        const std::string posture = GetLocalString(side.Posture == Posture::Offensive ? "strGUI_BP_Posture0"
                                                   : side.Posture == Posture::Passive ? "strGUI_BP_Posture2"
                                                                                      : "strGUI_BP_Posture1");
        analysis->SetCaption(
            Concat(DescribeRatings(*side.Leader), "\xA7", DescribeArms(posture, side.Arms, *analysis)));
        analysis->SetHint(GetLocalString("strGUI_BP_ArmsHint"));
    };
    describe("Own", Own);
    describe("Enm", Enemy);
    SetImage("imgGauge", GetSharePicture(GetPercentOfBoth(Own.Stand.Strength, Enemy.Stand.Strength)));
    FillLeader("Left", *Own.Leader);
    FillLeader("Right", *Enemy.Leader);
    FillStaff("Left", Own);
    FillStaff("Right", Enemy);
}

void TGUIBattlePlanner::FillLeader(std::string_view side, const TSubUnit& leader) const {
    const std::string image = Concat("img", side, "Portrait");
    SetImage(image, leader.GetModel().Portrait);
    SetHint(image, Concat(leader.GetName(), "\xA7", DescribeModel(leader), DescribeDuty(leader)));
}

void TGUIBattlePlanner::FillStaff(std::string_view side, const TSide& own) const {
    const auto staff = inoDisableImpBattlePlanner ? std::vector<const TSubUnit*>() : ListStaff(own.Groups, own.Leader);
    ForEach<TZekImage>(Concat("img", side, "Leader"), [&](TZekImage& image, int place) {
        Clear(image);
        if (place >= CountOf(staff)) return;
        constexpr int smallPortrait = 40; // in percent
        const TSubUnit& leader = *staff[place];
        image.SetImage(GetSmallPortrait(leader.GetModel()));
        image.ScalePercent = smallPortrait;
        image.SetHint(Concat(NameWithRatings(leader.GetName(), {leader.StrategicRating(), leader.OffensiveRating(),
                                                                leader.DefensiveRating()}),
                             "\xA7", DescribeModel(leader), DescribeDuty(leader)));
    });
    NameStaff(side, staff);
}

/// Behind their pictures: by their names alone, or their number, where there is no room for more.
void TGUIBattlePlanner::NameStaff(std::string_view side, const std::vector<const TSubUnit*>& staff) const {
    constexpr int step = 24, gap = 4, places = 6;
    const auto* first = Find(Concat("img", side, "Leader0"));
    auto* label = Find<TZekLabel>(Concat("lb", side, "Leaders"));
    if (!label || !first) return;
    const int right = label->Left + label->Width, shown = std::min(CountOf(staff), places);
    label->Left = first->Left + (shown > 0 ? shown * step + gap : 0);
    label->Width = label->DesignWidth = right - label->Left;
    Lines list;
    for (const TSubUnit* leader : staff) list.push_back(leader->GetName());
    const std::string names = Join(list, ", ");
    const auto write = [](const std::string& who) { return FormatLocal(GetLocalString("strGUI_BP_Staff"), {who}); };
    const auto fits = [=](const std::string& text) {
        return FitTextToWidth(text, label->FontID, label->Width) == text;
    };
    std::string text = !staff.empty()               ? write(names)
                       : inoDisableImpBattlePlanner ? ""
                                                    : GetLocalString("strGUI_BP_NoStaff");
    if (!staff.empty() && !fits(text)) text = fits(names) ? names : write(Concat(staff.size()));
    label->SetCaption(text);
}
