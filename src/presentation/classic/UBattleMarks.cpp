// Which marks have anything to tell in a battle, and how they are named.
#include "presentation/classic/UBattleMarks.h"

#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UBattleTexts.h"

bool CanTell(const TPlate& plate, bool isNaval) {
    return (plate.Where == Ground::Any || (plate.Where == Ground::Sea) == isNaval) && (!plate.Rule || *plate.Rule);
}

bool CanTell(const TMark& mark, const TBattleSummary& battle) {
    return mark.Value != &TSideSummary::ElementsDefending || HasGroundToDefend(battle.RegionUID, battle.WeatherID);
}

int ValueOf(const TPlate& plate, const TSideSummary& ours, const TSideSummary& theirs) {
    const int value = ours.*plate.Value;
    return plate.OnlyForTheBetter && value <= theirs.*plate.Value ? 0 : value;
}

const TPostureMark* FindPosture(const TSideSummary& ours, const TSideSummary& theirs) {
    const int posture = ours.GetPosture(theirs) + 1;
    return IsIndexOf(posture, Postures) ? &Postures[posture] : nullptr;
}

std::string GetSign(std::string_view mark) {
    return Concat("BR-indic_", mark, ".png");
}

std::string GetMarkText(std::string_view hint, bool isOwn) {
    return GetLocalString(Concat(hint, isOwn ? "Own" : "Opp"));
}
