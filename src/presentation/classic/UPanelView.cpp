// Finding the places of a panel.
#include "presentation/classic/UPanelView.h"

#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "presentation/UExport.h"

std::optional<TPanelView> TPanelView::Find(TListThings& list, std::string_view name) {
    TFrontEndDef* def = FrontEnds.GetFED(name, false);
    TFrontEndElt* thing = def ? FrontEnds.GetFEEByUID(def->UID, true) : nullptr;
    if (!thing) return {};
    return TPanelView{list, *thing, *def};
}

bool TPanelView::HasPlace(int text) const {
    return IsIndexOf(text, Def.VariousCoords);
}

TPoint TPanelView::Place(int text) const {
    if (!HasPlace(text)) return {};
    const TCoo& place = Def.VariousCoords.Get(text);
    return {place.X, place.Y};
}

std::optional<TPoint> TPanelView::Row(int slot) const {
    if (!IsIndexOf(slot, Def.ElementCoords)) return {};
    const TCoo& place = Def.ElementCoords.Get(slot);
    return TPoint{place.X, place.Y};
}

int TPanelView::CountFreeRows() const {
    const auto detail = Find(List, "DETAILWIN");
    if (!detail || detail->Thing.Y + detail->Thing.GetHeight() <= Thing.Y) return Def.BaseCapacity;
    const int width = Media ? Media->GetImageWidth("Unit_Back.png") : 0;
    int rows = 0;
    while (rows < Def.BaseCapacity && Row(rows) && OnScreen(*Row(rows)).X + width <= detail->Thing.X) ++rows;
    return std::max(rows, 1);
}

TSlaveThing& TPanelView::AddPicture(std::string_view picture, TPoint at, int uid) const {
    return Thing.AddImage(picture, at.X, at.Y, {.HasEvent = uid != NoUID, .UID = uid});
}

void TPanelView::AddBoxes(const std::vector<TPaintedBox>& boxes, TPoint at) const {
    for (const TPaintedBox& box : boxes)
        Thing.AddRectangle(at.X + box.X, at.Y + box.Y, box.Width, box.Height, colTransparent, box.Color);
}

void TPanelView::AddClickedText(std::string_view text, std::string_view fontID, TPoint at, TColor color,
                                int uid) const {
    AddClickedPlace(at, TextWidthByFont(text, fontID), uid);
    AddText(text, fontID, at, color);
}

void TPanelView::AddClickedPlace(TPoint at, int width, int uid) const {
    constexpr int pieceWidth = 8;
    for (int x = 0; x < width; x += pieceWidth) AddPicture("StringSupport8x15.bmp", at + TPoint{x, 0}, uid);
}

void TPanelView::AddCentredText(std::string_view text, std::string_view fontID, int place, TColor color,
                                int width) const {
    Thing.AddFEETextFormatted({.CooIndex = place,
                               .Text = std::string(text),
                               .FontID = std::string(fontID),
                               .Color = color,
                               .Centre = true,
                               .Right = width == 0 ? Unset : width});
}

TTextBlock TPanelView::AddBlock(const Lines& lines, std::string_view fontID, TPoint at, TColor color, int width) const {
    const TPoint place = OnScreen(at);
    return AddTextBlock(
        List, lines,
        {.X = place.X, .Y = place.Y, .Level = Thing.Level + 1, .FontID = fontID, .Color = color, .Room = width});
}

int TPanelView::GetLineWidth(int number, std::string_view fontID) const {
    return LettersWidthByFont(Def.GetParam(number, false), fontID);
}

void TPanelView::AddHint(int uid, const Lines& lines) const {
    // Two panels may show things of one number, such as a model and a region.
    const bool isHovered = RenderInfos.HoveredUID == uid && FrontEnds.HoveredFrontEnd == Def.UID;
    if (uid != NoUID && isHovered) ShowDelayedToolTip(List, lines, false);
}

TPoint ToMiddleOf(std::string_view picture, std::string_view text, std::string_view fontID) {
    const int width = Media ? Media->GetImageWidth(picture) : 0;
    return {(width - TextWidthByFont(text, fontID)) / 2, 0};
}

int StartList(TFrontEndDef& panel, int count) {
    panel.ItemCount = count;
    panel.SetScrollPos(std::clamp(panel.ScrollPos, 0, std::max(count - panel.Capacity, 0)));
    return panel.ScrollPos;
}

TGameElt& AddPanelRow(TListThings& list, const TFrontEndElt& panel, const TCoo& place, int uid,
                      std::string_view picture, std::string_view eltType) {
    return AddGameElt(list, {.UID = uid,
                             .FrontEndUID = panel.UID,
                             .Subspace = panel.UID,
                             .Level = panel.Level + 2,
                             .X = panel.X + place.X,
                             .Y = panel.Y + place.Y,
                             .Picture = picture,
                             .EltType = eltType,
                             .Pickable = true});
}
