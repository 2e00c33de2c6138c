// Finding the panels, and what is asked of them.
#include "gui/UFrontEnd.h"

#include "drawing/UMediaLibrarian.h"
#include "foundation/texts/UText.h"
#include "gui/UZekMainForm.h"

TFrontEnd FrontEnds;

namespace {

struct TPanelName {
    std::string_view Name;
    int UID = NoUID;
};

TPanelName Names[] = {
    {"MAINMAP"},        {"DETAILWIN"},        {"STACKWIN"},        {"MAINMENUBACK"},     {"MAINMENU"},
    {"MINIMAP"},        {"MAINBAR"},          {"ECONWIN"},         {"FACTIONPICK"},      {"VIRTUALSCR"},
    {"FILEPICK"},       {"MAPMENU"},          {"MESSAGES"},        {"MAPFRAME"},         {"ECODETAIL"},
    {"MSGDETAIL"},      {"MODELDETAIL"},      {"BATTLEREPORT"},    {"EVENTWINDOW"},      {"OPTIONS"},
    {"LEDGER"},         {"YESNODIALOG"},      {"STRINGEDIT"},      {"SCOREWIN"},         {"TUTORWIN"},
    {"HOSTSCALE"},      {"CREDITS"},          {"PROGRESS"},        {"REPLAY"},           {"COMMERCWIN"},
    {"COLONIALWIN"},    {"DIPLOWIN"},         {"SOCIALWIN"},       {"GUIASSETSBALANCE"}, {"GUILANDTRADEBOX"},
    {"GUIRESEARCHWIN"}, {"MULTICHOICEEVENT"}, {"GUIMULTIPSTATUS"},
};

TPanelName* FindName(std::string_view name) {
    auto* found = std::ranges::find_if(Names, [&](const TPanelName& row) { return SameText(row.Name, name); });
    return found == std::end(Names) ? nullptr : found;
}

} // namespace

int FrontEndUID(std::string_view name) {
    const TPanelName* row = FindName(name);
    return row ? row->UID : NoUID;
}

bool TFrontEnd::BindFrontEndVariable(std::string_view name, int uid) {
    TPanelName* row = FindName(name);
    if (row) row->UID = uid;
    return row;
}

int TFrontEnd::GetUIDByName(std::string_view name) {
    // These are always windows of widgets, and have no buttons of a panel.
    for (const std::string_view window : {"GUIASSETSBALANCE", "GUILANDTRADEBOX", "GUIRESEARCHWIN"})
        if (SameText(name, window)) return NoUID;
    return FrontEndUID(name);
}

void TFrontEnd::Clear() {
    *this = {};
    for (TPanelName& row : Names) row.UID = NoUID;
}

TFrontEndDef* TFrontEnd::GetFEDByUID(int uid, bool log) const {
    for (const auto& panel : Items)
        if (panel->UID == uid) return panel.get();
    if (log) LogMsg({"TFrontEnd.GetFEDByUID", "FrontEndDef UID", uid, "not found"}, Critical);
    return nullptr;
}

TFrontEndDef* TFrontEnd::GetFED(std::string_view name, bool log) const {
    return GetFEDByUID(FrontEndUID(name), log);
}

TFrontEndElt* TFrontEnd::GetFEEByUID(int uid, bool quiet) const {
    if (Things)
        for (const auto& thing : *Things)
            if (thing->UID == uid)
                if (auto* panel = dynamic_cast<TFrontEndElt*>(thing.get())) return panel;
    if (!quiet) LogMsg({"TFrontEnd.GetFEEByUID", "FrontEndElt UID", uid, "not found"}, Critical);
    return nullptr;
}

void TFrontEnd::ResetScrollPositions() {
    for (const auto& panel : Items) panel->SetScrollPos(0);
}

bool TFrontEnd::CanScrollUp(int uid) const {
    if (const TZekMainForm* window = Widgets.GetFormByUID(uid)) return window->ScrollPos > 0;
    const TFrontEndDef* panel = GetFEDByUID(uid, false);
    return panel && panel->ScrollPos > 0;
}

bool TFrontEnd::CanScrollDown(int uid) const {
    if (const TZekMainForm* window = Widgets.GetFormByUID(uid))
        return window->ScrollPos < window->RowCount - window->VisibleRows;
    const TFrontEndDef* panel = GetFEDByUID(uid, false);
    return panel && panel->ScrollPos < panel->ItemCount - panel->Capacity;
}

// --- One panel

const TCoo* TFrontEndDef::GetCooElt(int index) const {
    if (IsIndexOf(index, ElementCoords)) return &ElementCoords[index];
    LogMsg({"TFrontEndDef.GetCooElt", "Erroneous index value when retrieving elt coordinates on FrontEnd", UID, Name,
            "Index : ", index},
           Error);
    return nullptr;
}

const TCoo* TFrontEndDef::GetCooBtn(int index) const {
    if (IsIndexOf(index, ButtonCoords)) return &ButtonCoords[index];
    LogMsg({"TFrontEndDef.GetCooBtn", "Erroneous index value when retrieving btn coordinates on FrontEnd", UID, Name,
            "Index : ", index},
           Error);
    return nullptr;
}

int TFrontEndDef::GetParam(int index, bool log) const {
    if (IsIndexOf(index, Params)) return Params[index];
    if (log)
        LogMsg({"TFrontEndDef.GetParam", "Erroneous index value when retrieving param on Front End", UID, Name,
                "Index : ", index},
               Error);
    return 0;
}

std::string TFrontEndDef::GetStrParam(int index) const {
    if (IsIndexOf(index, StrParams)) return StrParams[index];
    LogMsg({"TFrontEndDef.GetStrParam", "Erroneous index value when retrieving param on FrontEnd", UID, Name,
            "Index : ", index},
           Error);
    return {};
}

void TFrontEndDef::GetVariousCoo(int index, int& x, int& y) const {
    x = y = Unset;
    if (IsIndexOf(index, VariousCoords)) {
        x = VariousCoords[index].X;
        y = VariousCoords[index].Y;
    } else if (index != -1) {
        LogMsg({"TFrontEndDef.GetVariousCoo", "Index out of bound, while trying to retrieve coordinate #", index,
                "on Front End", UID, Name},
               Error);
    }
}

int TFrontEndDef::GetWidth() const {
    if (Media) return Media->GetImageWidth(Bitmap);
    LogMsg({"TFrontEndDef.GetWidth", "Can't retrieve bitmap infos"}, Critical);
    return 0;
}

int TFrontEndDef::GetHeight() const {
    if (Media) return Media->GetImageHeight(Bitmap);
    LogMsg({"TFrontEndDef.GetHeight", "Can't retrieve bitmap infos"}, Critical);
    return 0;
}

void TFrontEndDef::SetReturnTarget(int uid, std::string_view action) {
    ReturnUID = uid;
    ReturnAction = action;
}
