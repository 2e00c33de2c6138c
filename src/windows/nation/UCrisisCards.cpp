// Testing a crisis before it is shown, and the looks of its cards.
#include "windows/nation/UCrisisCards.h"

#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UFigures.h"
#include "game/UGameSim.h"
#include "gui/UShareBar.h"
#include "world/map/URegionDefs.h"

bool CanShowCrisis(const char* operation, const TDiploObject* crisis, const TFaction& initiator) {
    const auto refuse = [&](std::string_view reason, std::string_view value = {}) {
        LogMsg({operation, reason, value}, Error);
        return false;
    };
    if (!crisis) return refuse("No in effect crisis found for Initiator", initiator.GetName());
    if (crisis->StakeKind == CrisisStake::Region && !RegionDefs.IsRegion(crisis->Stake))
        return refuse("This Crisis has no declared stake.", std::to_string(crisis->Stake));
    if (crisis->CrisisItem != 0) return refuse("The retrieved Crisis item is not the main one.");
    return crisis->GetFromFaction() && crisis->GetToFaction();
}

std::string TellStake(const TDiploObject& crisis, std::string_view key) {
    return GetLocalString(crisis.StakeKind == CrisisStake::Region ? std::string(key) : Concat(key, crisis.Stake));
}

std::string NameQuarrel(const TDiploObject& crisis) {
    return FormatLocal(GetLocalString("strGUICrR_Title"),
                       {crisis.StakeKind == CrisisStake::Region
                            ? RegionDefs.Get(crisis.Stake)->Name
                            : GetLocalString(Concat("strCrisisQuarrel", crisis.Stake))});
}

std::string ListMilitaryAllies(const TFaction& nation) {
    Lines allies;
    for (const TFaction* other : *GameSim->Factions)
        if (other != &nation && other->IsMilitaryAllyOf(nation)) allies.push_back(other->GetName());
    return Join(allies, ", ");
}

std::string TellCardInShort(const TDiplomacyDef& card) {
    Lines lines;
    const struct {
        const char* Key;
        int Change;
    } figures[] = {{"strCrisisDominance", card.CrisisDominance},
                   {"strCrisisJustCause", card.CrisisJustCause},
                   {"strCrisisIntensity", card.CrisisIntensity},
                   {"strCrisisControl", card.CrisisControl}};
    for (const auto& [key, change] : figures)
        if (change != 0) lines.push_back(Concat(GetLocalString(key), " ", WriteFigure(change, Figure::Change)));
    const struct {
        const char* Key;
        bool Applies;
        int Value = 0;
    } others[] = {{"strCrisisShortWar", card.CrisisDOWOnOOC},
                  {"strCrisisShortRisk", card.CrisisInstantOOC > 0, card.CrisisInstantOOC},
                  {"strCrisisShortShields", card.CrisisDominanceProt > 0 && card.CrisisJustCauseProt > 0},
                  {"strCrisisShortDominanceShield", card.CrisisDominanceProt > 0 && card.CrisisJustCauseProt <= 0},
                  {"strCrisisShortCauseShield", card.CrisisJustCauseProt > 0 && card.CrisisDominanceProt <= 0},
                  {"strCrisisShortTakes", card.CrisisPrestige < 0, -card.CrisisPrestige},
                  {"strCrisisShortApplause", card.CrisisPrestige > 0, card.CrisisPrestige}};
    for (const auto& [key, applies, value] : others)
        if (applies) lines.push_back(FormatLocal(GetLocalString(key), {value}));
    return Join(lines, "\xA7");
}

std::string ChooseSizeOfCard(const TZekGraphicButton& button, const std::string& picture) {
    for (std::string_view size : {"Large_", "Middle_"})
        if (const auto larger = Display().ImageSize(Concat(size, picture)); larger && larger->Width <= button.Width)
            return Concat(size, picture);
    return picture;
}

void ShowCrisisShares(TZekImage& bar, std::pair<const TFaction*, int> first, std::pair<const TFaction*, int> second) {
    const int all = first.second + second.second;
    bar.Show(all > 0);
    if (all <= 0) return;
    constexpr int height = 10;
    bar.Marks = PaintShares({bar.Width, height}, all,
                            {{first.second, first.first->GetColor1()}, {second.second, second.first->GetColor1()}});
}

void ShowCrisisCard(TZekGraphicButton& button, const TDiplomacyDef& card, const TFaction* laidBy) {
    constexpr std::string_view pictures[] = {"Procrastino", "Defensiva", "CausaJuste",
                                             "Superantia",  "Pugnax",    "Sceleratus"};
    const std::string_view ofType = pictures[IsIndexOf(card.CrisisType, pictures) ? card.CrisisType : 0];
    const std::string picture =
        ChooseSizeOfCard(button, card.ImageSmall.empty() ? Concat("CrisisCard_", ofType, "_OFF") : card.ImageSmall);
    const std::string underMouse = ReplaceFirst(picture, "_OFF", "_HL");
    button.SetAllImages(picture);
    button.SetOverImage(underMouse);
    button.SetDownImage(underMouse);
    const std::string nation = laidBy ? Concat(laidBy->GetName(), ": ") : "";
    button.SetHint(Concat(nation, card.Name, "\xA7", card.Text, "\xA7", card.GetCrisisEffectText()));
}
