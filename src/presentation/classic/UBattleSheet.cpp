// The parts of a battle report that are drawn alike in pictures and in words.
#include "presentation/classic/UBattleSheet.h"

#include "commands/forces/UForceTexts.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/classic/ULandPictures.h"
#include "rules/UFactionDef.h"

namespace {

constexpr int FlagPlace = 11, WeatherPlace = 13, LandPlace = 33, PortraitPlace = 40, LeadersPlace = 51,
              FallenPlace = 53;
enum Number { IconGap = 0, IconsPerLine = 13, LandScale = 15 }; ///< the last in percent
enum Picture { IconBack = 21, Fallen };

int BlurLoss(int loss, int engaged) {
    constexpr int parts = 40;
    return std::min(engaged, loss + loss / parts - LcgRandom(loss / (parts / 2)));
}

} // namespace

std::string DescribeArms(int horses, int guns) {
    const std::string ridden = horses > 0 ? Concat(WriteFigure(horses), " ", strHorses) : "";
    if (guns <= 0) return ridden;
    return Concat(ridden, ridden.empty() ? "" : ", ", WriteFigure(guns), " ", strGuns);
}

TBattleSheet::TBattleSheet(const TPanelView& panel, const TReadReport& report) : Panel(panel), Report(report) {
    for (const Sides side : {Own, Enemy}) Lost[side] = EstimateLosses(SideOf(side));
}

TBattleSheet::TToll TBattleSheet::EstimateLosses(const TSideSummary& side) const {
    LcgSeed = Report.Battle.Own.StartMen + Report.Battle.Enemy.StartMen; // the same figures in every frame
    TToll lost;
    lost.Men = BlurLoss(side.MenLost, side.StartMen);
    lost.Horses = BlurLoss(side.HorsesLost, side.StartHorses);
    lost.Guns = BlurLoss(side.GunsLost, side.StartGuns);
    return lost;
}

bool TBattleSheet::IsNaval() const {
    return RegionDefs.IsNavigableWater(Report.Battle.RegionUID, Report.Battle.WeatherID);
}

void TBattleSheet::AddPictures(int landName) const {
    const int region = Report.Battle.RegionUID, weather = Report.Battle.WeatherID;
    Panel.AddPicture(GetLandscapePicture(region, weather), LandPlace).Scale =
        std::max(Panel.Def.GetParam(LandScale, false), NaturalSize);
    Panel.AddPicture(GetWeatherPicture(weather), WeatherPlace);
    if (const TTerrainDef* terrain = RegionDefs.GetTerrainDef(region))
        AddLandName(Panel, Panel.Place(landName), terrain->Name, TextFont);
    for (const Sides side : {Own, Enemy}) {
        const TFactionDef& nation = side == Own ? *Report.Left : *Report.Right;
        const TModel* leader = GetCommander(side);
        Panel.AddPicture(side == Own ? nation.LeftFlagImg : nation.RightFlagImg, FlagPlace + int(side));
        const std::string portrait = leader ? leader->Portrait : Concat("Unit_", nation.FactionTag, "_unknown.png");
        Panel.AddPicture(portrait, PortraitPlace + int(side)).Mirror = side == Enemy; // they face each other
        if (leader && HasFallen(side, *leader))
            Panel.AddPicture(Panel.Def.GetStrParam(Fallen), FallenPlace + int(side));
    }
}

void TBattleSheet::AddSideText(std::string_view text, int place, Sides side, bool endsThere, std::string_view font,
                               TColor color, const std::string& hint) const {
    Panel.Thing.AddFEETextFormatted({.CooIndex = place + side,
                                     .Text = std::string(text),
                                     .FontID = std::string(font),
                                     .Color = color,
                                     .RightAlign = endsThere,
                                     .Tooltip = hint});
}

// --- Leaders

const TModel* TBattleSheet::GetCommander(Sides side) const {
    return Models.TryGet(SideOf(side).LeaderModelUID);
}

bool TBattleSheet::HasFallen(Sides side, const TModel& leader) const {
    return Contains(SideOf(side).LostLeaders, leader.UID);
}

std::string TBattleSheet::DescribeLeader(Sides side, const TModel& leader) const {
    const TLeaderRecord record = FindLeaderRecord(SideOf(side), leader);
    return Concat(NameWithRatings(leader.Name, {record.Strategic, record.Offensive, record.Defensive}),
                  HasFallen(side, leader) ? "\xA7" + GetLocalString("strCbtLeaderFallen") : "");
}

void TBattleSheet::AddLeaders(Sides side) {
    constexpr int most = 8, step = 34;
    std::vector<const TModel*> leaders;
    for (const int uid : SideOf(side).StartLeaders)
        if (const TModel* leader = Models.TryGet(uid); leader && leader != GetCommander(side))
            leaders.push_back(leader);
    std::ranges::stable_sort(leaders, std::greater(), [](const TModel* leader) {
        constexpr int rankWeight = 1000;
        return leader->LeaderRank * rankWeight - leader->Seniority;
    });
    TPoint at = Panel.Place(LeadersPlace + int(side));
    if (CountOf(leaders) > most) leaders.resize(most);
    for (const TModel* leader : leaders) {
        AddLeader(side, *leader, at);
        at.X += DirectionOf(side) * step;
    }
}

void TBattleSheet::AddLeader(Sides side, const TModel& leader, TPoint at) {
    const int rank = FindLeaderRecord(SideOf(side), leader).Rank;
    const TPoint corner =
        AddIcon(at, leader, rank == leader.LeaderRank ? leader.ImageID : GetGeneralSymbol(leader.LandLeader, rank),
                DescribeLeader(side, leader));
    if (HasFallen(side, leader)) Panel.AddPicture(Panel.Def.GetStrParam(Fallen), corner);
}

// --- Elements

void TBattleSheet::AddSign(TPoint place, const TModel& model, const std::string& picture, int uid) const {
    Panel.AddPicture(Panel.Def.GetStrParam(IconBack), place, uid).Color = model.Color;
    Panel.AddPicture(picture, place, uid);
}

/// Gives its corner.
TPoint TBattleSheet::AddIcon(TPoint middle, const TModel& model, const std::string& picture, const std::string& hint) {
    const int uid = TakeMark(), width = Media ? Media->GetImageWidth(picture) : 0;
    const TPoint place{middle.X - width / 2, middle.Y};
    AddSign(place, model, picture, uid);
    Panel.AddHint(uid, {hint});
    return place;
}

std::string TBattleSheet::GetRowTitle(const TUnitRow& row, Sides side) const {
    return Concat(GetLocalString(Concat(row.Title, side + 1, IsNaval() ? "Nav" : "Land")), " ",
                  CountElementsIn(row, side));
}

int TBattleSheet::GetIconsPerLine() const {
    constexpr int usual = 9;
    const int own = Panel.Def.GetParam(IconsPerLine, false);
    return own > 0 ? own : usual;
}

/// The words of the own side end at their place.
void TBattleSheet::AddRow(const TUnitRow& row, Sides side, TPoint title, TPoint firstIcon) {
    constexpr int lines = 2, iconWidth = 26;
    constexpr TPoint countFromIcon{-8, 17};
    const std::string words = GetRowTitle(row, side);
    if (side == Own) title.X -= TextWidthByFont(words, TextFont);
    Panel.AddText(words, TextFont, title, InkTitleColor);
    const TModelCounts& counts = SideOf(side).*row.Counts;
    const int perLine = GetIconsPerLine(), most = std::min(perLine * lines, cbtReportModelsNb);
    int place = 0;
    for (const TModel* model : ListKinds(counts)) {
        if (place == most) break;
        const TPoint at =
            firstIcon + TPoint{DirectionOf(side) * (place % perLine) * (iconWidth + Panel.Def.GetParam(IconGap, false)),
                               place / perLine * (IconHeight + Panel.Def.GetParam(IconLineGap, false))};
        AddIcon(at, *model, model->ImageID, DescribeModel(*model));
        Panel.AddText(Concat("x", CountKind(counts, *model)), CountFont, at + countFromIcon, InkColor);
        ++place;
    }
}

std::string TBattleSheet::DescribeModel(const TModel& model) {
    return Concat(model.Name, ", ", ModelFamilyLabel(model.Family), " (", strOffFire, " ", model.OffFire, ", ",
                  strDefFire, " ", model.DefFire, ", ", strQuality, " ", model.TQ, ")");
}

std::vector<const TModel*> TBattleSheet::ListKinds(const TModelCounts& counts) {
    std::vector<TModelCounts::TEntry> entries = counts.Entries;
    std::ranges::sort(entries, {}, &TModelCounts::TEntry::ModelUID);
    std::vector<const TModel*> kinds;
    for (const TModelCounts::TEntry& entry : entries)
        if (const TModel* model = Models.TryGet(entry.ModelUID);
            model && std::ranges::find(kinds, model->Name, &TModel::Name) == kinds.end())
            kinds.push_back(model);
    return kinds;
}

int TBattleSheet::CountKind(const TModelCounts& counts, const TModel& kind) {
    int count = 0;
    for (const TModelCounts::TEntry& entry : counts.Entries)
        if (const TModel* model = Models.TryGet(entry.ModelUID); model && model->Name == kind.Name)
            count += entry.Count;
    return count;
}
