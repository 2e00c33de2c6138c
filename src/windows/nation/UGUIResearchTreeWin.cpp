// Filling the window of one research.
#include "windows/nation/UGUIResearchTreeWin.h"

#include "commands/UClickSounds.h"
#include "factions/UFaction.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "foundation/UDates.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"

namespace {

constexpr int MostNeighbours = 6;

bool IsMastered(int defUID) {
    return GameSim->PlayerFaction->Research->IsMastered(defUID);
}

std::string PictureOf(const TResearchDef& def) {
    return Concat(def.IconImage, IsMastered(def.UID) ? "_ON" : "_OFF", "_48.png");
}

} // namespace

void TGUIResearchTreeWin::SetTech(int defUID) {
    if (!ResearchDefs.TryGet(defUID)) return;
    Shown = defUID;
    if (OpenStates.IsInState(stResearchTreeWin)) Update();
}

void TGUIResearchTreeWin::Fill() {
    const TResearchDef* def = ResearchDefs.TryGet(Shown);
    if (!def) return;
    const TResearchItem* item = GameSim->PlayerFaction->Research->FindByDef(Shown);
    SetImage("imgTechSelected", def->ImageLarge);
    SetText("lbTechName", GetLocalString(def->Name));
    SetText("lbTechText", GetLocalString(def->Text));
    SetText("lbTechMinDate", def->MinDate.empty() || def->MinDate.starts_with("0000")
                                 ? ""
                                 : FormatLocal(GetLocalString("strResearchTechTreeMinDate"),
                                               {TurnDateLabel(DateToTurn(def->MinDate), WithComma::Yes)}));
    SetText("lbHasFacMods", GetLocalString(def->FacModAdd.IsEmpty() ? "strResearchTechTree_NoFacMods"
                                                                    : "strResearchTechTree_HasFacMods"));
    SetText("lbHasEevents",
            GetLocalString(def->Triggers.empty() ? "strResearchTechTree_NoEvents" : "strResearchTechTree_HasEvents"));
    SetText("lbDiscoveryLevel", GetLocalString(!item                ? "strResearchTechTreeRIUnknown"
                                               : item->IsMastered() ? "strResearchTechTreeRIMastered"
                                                                    : "strResearchTechTreeRIKnown"));
    std::string excluded;
    for (const int uid : def->RIMustNotMaster)
        if (const TResearchDef* other = ResearchDefs.TryGet(uid))
            excluded += Concat("- ", GetLocalString(other->Name), "\xA7");
    SetText("lbTechMustNot",
            excluded.empty() ? "" : Concat(GetLocalString("strResearchTechTreeMustNot"), "\xA7", excluded));
    FillNeighbours("TechInput", def->GetPrerequisites());
    FillNeighbours("TechOutput", def->GetUnlocked());
}

void TGUIResearchTreeWin::FillNeighbours(std::string_view family, const TIntList& defUIDs) {
    SetVisible(Concat("lbNo", family), defUIDs.IsEmpty());
    for (int place = 0; place < MostNeighbours; ++place) {
        auto* button = Find<TZekGraphicButton>(Concat("img", family, place + 1));
        if (!button) continue;
        Clear(*button);
        const TResearchDef* def = place < defUIDs.Count() ? ResearchDefs.TryGet(defUIDs[place]) : nullptr;
        SetText(Concat("lb", family, place + 1), def ? GetLocalString(def->Name) : "");
        if (!def) continue;
        button->SetAllImages(PictureOf(*def));
        button->Show();
        button->SetHint(GetLocalString(def->Name));
        OnClick(*button, [this, uid = def->UID] {
            PlayTick();
            SetTech(uid);
        });
    }
}
