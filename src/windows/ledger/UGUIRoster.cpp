// The rows of the lists of forces and of units.
#include "windows/ledger/UGUIRoster.h"

#include "commands/UClickSounds.h"
#include "commands/forces/UForceTexts.h"
#include "drawing/UPalette.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UScreenTexts.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

using namespace RosterColumn;

namespace {

std::string GetSizePicture(const TGroup* group) {
    const bool hasSize = inoForcesListNatoSize && group && !group->IsNaval() && !group->IsLeadersOnly();
    return hasSize ? Concat("Counter_NATOsize48x12_", group->GetNATOSize()) : "blank";
}

/// "O. Harrowgate" where there is no room for his first name.
std::string FitPerson(const std::string& name, const TZekLabel* label) {
    const std::size_t blank = name.find(' ');
    if (!label || blank == std::string::npos || TextWidthByFont(name, label->FontID) < label->Width) return name;
    return Concat(name.substr(0, 1), ".", name.substr(blank));
}

/// The unit's own reason, or that of the one which holds its whole force in place.
std::string TellWhyHeld(const TGroup& group, int unitUID) {
    const TUnit* unit = GameSim->PlayerFaction->GetUnitByUID(unitUID);
    const std::string own = unit ? GetFixedText(*unit) : "";
    return own.empty() ? GetFixedText(group) : own;
}

} // namespace

bool HasMuchAmmo(const TGroup& group, int kind) {
    constexpr int highForShips = 6;
    const double turns = group.GetSupplyDays(SupplyType::Ammo);
    if (kind == ForceKind::Land) return turns >= HighSupply;
    return kind == ForceKind::Naval && turns >= highForShips;
}

void TGUIRoster::ForgetOrder() {
    TGUITable::ForgetOrder();
    ChosenNation = nullptr;
}

void TGUIRoster::Init() {
    TGUITable::Init();
    if (NameInk == 0)
        if (const auto* name = Find<TZekLabel>("lbForceName1")) NameInk = name->FontColor;
    BindFlags();
}

void TGUIRoster::BindFlags() {
    std::vector<const TFactionDef*> nations;
    const std::string tags = GetNationTags();
    for (const std::string_view tag : SplitFields(tags)) {
        if (tag.empty()) continue;
        nations.push_back(FactionDefs.GetByTag(tag));
        if (!nations.back())
            LogMsg({Concat("T", Root->Name, ".Init"), "Unknown faction for Faction tag", tag},
                   FullDebug ? Error : Reporting);
    }
    if (!Contains(nations, ChosenNation)) ChosenNation = nullptr;
    const auto flags = FindFamily<TZekGraphicButton>("btnFlag");
    for (std::size_t place = 0; place < flags.size(); ++place) {
        TZekGraphicButton* flag = flags[place];
        flag->Reset();
        flag->Checked = false;
        const TFactionDef* nation = nations.size() > 1 && place < nations.size() ? nations[place] : nullptr;
        if (!nation) continue;
        const std::string picture = "Filter_" + nation->DisplayTag;
        flag->SetAllImages(picture + "_OFF.png");
        flag->SetOverImage(picture + "_HL.png");
        flag->SetDownImage(picture + "_ON.png");
        flag->SetHint(nation->ShortName);
        flag->Checked = nation == ChosenNation;
        OnClick(*flag, [this, flag, nation] { ClickFlag(*flag, nation); });
    }
}

/// Only one can be pressed.
void TGUIRoster::ClickFlag(TZekGraphicButton& flag, const TFactionDef* nation) {
    for (auto* other : FindFamily<TZekGraphicButton>("btnFlag"))
        if (other != &flag) other->Checked = false;
    ChosenNation = flag.Checked ? nation : nullptr;
    PlayTick();
    Refill();
}

// --- Collecting

void TGUIRoster::TakeGroup(TTableRow& row, const TGroup& group) {
    row.GroupUID = group.UID;
    row.RegionUID = row.Numbers[Region] = group.StartSubSpace;
    row.Numbers[Destination] = group.EndSubSpace;
    row.Numbers[Penalty] = group.GetStackCmdPenaltyDefault();
    row.Numbers[Trench] = group.Entrenchment;
    row.Texts[RegionName] = group.GetStartRegionName();
}

void TGUIRoster::TakeMovement(TTableRow& row, const TGroup& group) const {
    row.OrderPicture = GetField(Root->GetStorageValue(1), group.IsMoving() ? 1 : 2);
    row.OrderHint = group.IsMoving() ? "strListOrderMove" : "strListOrderStand";
}

void TGUIRoster::TakeLeader(TTableRow& row, const TSubUnit* leader) {
    if (!leader) return;
    row.Numbers[Leader] = leader->UID;
    row.Numbers[LeaderRatings] = leader->StrategicRating() + leader->OffensiveRating() + leader->DefensiveRating();
    row.Texts[LeaderName] = leader->GetName();
}

// --- Showing

void TGUIRoster::ShowRow(const std::string& place, const TTableRow& row) {
    static constexpr TNumberCell Cells[] = {{"lbPower", Power},
                                            {"lbPenalty", Penalty, Figure::Percent},
                                            {"lbCohesion", Cohesion, Figure::Percent, true},
                                            {"lbSupply", Supply},
                                            {"lbAmmo", Ammo},
                                            {"lbAutonomy", Autonomy, Figure::Amount, false, TGroup::EndlessSupplyDays},
                                            {"lbNumElements", Elements},
                                            {"lbTrenchLevel", Trench}};
    ShowNumbers(place, row, Cells);
    const bool isPromotable = HasPromotableLeader(row);
    if (auto* name = Find<TZekLabel>("lbForceName" + place)) name->FontColor = isPromotable ? InkWarningColor : NameInk;
    ShowName("lbForceName" + place, row.Texts[Name]);
    ShowName("lbRegionName" + place, row.Texts[RegionName]);
    const TGroup* group = GameSim->PlayerFaction->GetGroupByUID(row.GroupUID);
    ShowLink(place, Concat(isPromotable ? GetLocalString("strPromotable") + "\xA7" : "", strLedgerUnitListFocus), row);
    ShowFlag("imgFacTagBack" + place, GetSizePicture(group), strLedgerUnitListFocus, row);
    ShowFlag("imgFacTag" + place, row.Nation ? row.Nation->MiniFlagImage() : "blank", strLedgerUnitListFocus, row);
    SetImage("imgOrder" + place, row.OrderPicture);
    SetHint("imgOrder" + place, GetLocalString(row.OrderHint));
    const bool isActive = row.Numbers[Active] == 1;
    SetImage("imgActive" + place, GetField(Root->GetStorageValue(3), isActive ? 1 : 2));
    SetHint("imgActive" + place, GetLocalString(isActive ? "strListIsActive" : "strListIsInactive"));
    const int turnsHeld = row.Numbers[Lock];
    SetImage("imgLock" + place, turnsHeld > 0 ? Root->GetStorageValue(4) : "blank");
    SetHint("imgLock" + place, turnsHeld > 0 && group ? TellWhyHeld(*group, row.UnitUID) : "");
    SetText("lbLockNum" + place, turnsHeld > 0 && turnsHeld < FixedForGood ? std::to_string(turnsHeld) : "");
    ShowLeader(place, row);
}

void TGUIRoster::ShowLeader(const std::string& place, const TTableRow& row) {
    const TSubUnit* leader =
        row.Numbers[Leader] > 0 ? GameSim->PlayerFaction->GetSubUnitByUID(row.Numbers[Leader]) : nullptr;
    if (!leader) {
        SetText("lbGeneralData" + place, "");
        SetHint("lbGeneralData" + place, "");
        return;
    }
    ShowName("lbGeneralName" + place, FitPerson(leader->GetName(), Find<TZekLabel>("lbGeneralName" + place)));
    SetText("lbGeneralData" + place, GetRatings(*leader));
    SetHint("lbGeneralData" + place, strCmdRatings);
    if (auto* rank = Find<TZekImage>("imgGeneralRank" + place)) {
        rank->SetImage(GetGeneralSymbol(leader->IsLandLeader(), leader->GetLeaderRank()));
        rank->PlainHint = true;
        rank->SetHint(Concat(strCmdRatings, ":\xA7", DescribeLeaders(*leader, row)));
    }
}

/// Name, rank and ratings; the stars shine when he is active.
std::string TGUIRoster::DescribeLeader(const TSubUnit& leader) {
    const bool isActive = leader.GetUnit() && leader.GetUnit()->GetActivationValue() == 1;
    const bool coloured = inoUseNewWindowsCW;
    std::string star = isActive ? "*" : "\xA4";
    if (coloured) star = isActive ? "@image=Rank_active.png@" : "@image=Rank_idle.png@";
    std::string stars;
    for (int rank = 0; rank < leader.GetLeaderRank(); ++rank) stars += star;

    const std::string text = coloured ? DefaultColorTag() : "", number = coloured ? NumberColorTag() : "";
    const std::string name =
        coloured ? ColorTag(leader.GetFaction()->GetColor2()) + leader.GetName() + text : leader.GetName();
    const auto mark = [&](int rating) { return Concat(number, rating, text); };
    const TRatingTexts ratings{mark(leader.StrategicRating()), mark(leader.OffensiveRating()),
                               mark(leader.DefensiveRating())};
    return Concat(name, " ", stars, "  (", GetRatings(ratings), ")");
}
