// Testing a crisis before it is shown, and the looks of its cards.
#include "windows/nation/UCrisisCards.h"

#include "factions/UFaction.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"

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

void ShowCrisisCard(TZekGraphicButton& button, const TDiplomacyDef& card, const TFaction* laidBy) {
    constexpr std::string_view pictures[] = {"Procrastino", "Defensiva", "CausaJuste",
                                             "Superantia",  "Pugnax",    "Sceleratus"};
    const std::string_view ofType = pictures[IsIndexOf(card.CrisisType, pictures) ? card.CrisisType : 0];
    const std::string picture = card.ImageSmall.empty() ? Concat("CrisisCard_", ofType, "_OFF") : card.ImageSmall;
    const std::string underMouse = ReplaceFirst(picture, "_OFF", "_HL");
    button.SetAllImages(picture);
    button.SetOverImage(underMouse);
    button.SetDownImage(underMouse);
    const std::string nation = laidBy ? Concat(laidBy->GetName(), ": ") : "";
    button.SetHint(Concat(nation, card.Name, "\xA7", card.Text, "\xA7", card.GetCrisisEffectText()));
}
