// Drawing plates with their pictures, names and counts.
#include "presentation/classic/UPlateList.h"

#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/UFigures.h"
#include "gui/UFrontEnd.h"
#include "presentation/USocialClasses.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/parts/UStructureTexts.h"
#include "rules/UMerchandise.h"

namespace {

enum Place { Title = 0, NamePlate = 1, Selector = 12, Sign = 13, FigurePlate = 18, CountBadge = 35, Price = 56 };
enum StaffPlace { StaffTitle = 45, FirstClass = 46, UsedPeople = 52, FreePeople = 53, StaffTotal = 54, ClassName = 55 };
enum String { SelectorPicture = 0, CountPlate = 6, BadgePicture };
constexpr int NameWidth = 2; ///< among the panel's numbers

constexpr int Unlimited = 999;

/// The picture lies within the rim of its plate.
constexpr int Rim = 2, PriceLines = 2;

} // namespace

TPlateList::TPlateList(TListThings& list, std::string_view panel, const char* operation)
    : List(list), Def(FrontEnds.GetFED(panel, false)), Layout(FrontEnds.GetFED("ECONWIN", false)) {
    if (!Def || !Layout) {
        Def = nullptr;
        LogOnce({operation, " Target front end definition not found, seeking", panel}, Critical);
        return;
    }
    Elt = FrontEnds.GetFEEByUID(Def->UID, true);
}

TPoint TPlateList::GetPlace(int index) const {
    TPoint place;
    Layout->GetVariousCoo(index, place.X, place.Y);
    return place;
}

std::string TPlateList::GetText(int index) const {
    return Layout->GetStrParam(index);
}

void TPlateList::SetTitle(const std::string& text) {
    const TPoint place = GetPlace(Title);
    Elt->AddFormattedText(text, Font::Heading, place.X, place.Y, GiltColor, {.Shadow = true});
}

void TPlateList::SetSign(std::string_view picture) {
    const TPoint place = GetPlace(Sign);
    Elt->AddSprite(place.X, place.Y, picture);
}

void TPlateList::ShowInsteadOfPlates(const std::string& text) {
    const TCoo& place = Elt->GetCooElt(0);
    Elt->AddText(text, Font::Small, place.X, place.Y, PanelTextColor);
}

// --- Rows

int TPlateList::StartRows(int count) {
    Def->Capacity = TPanelView{List, *Elt, *Def}.CountFreeRows();
    return StartList(*Def, count);
}

int TPlateList::EndOfRows() const {
    return std::min(Def->ScrollPos + Def->Capacity, Def->ItemCount);
}

int TPlateList::CountShown() const {
    return EndOfRows() - Def->ScrollPos;
}

bool TPlateList::IsHovered(int row) {
    return RenderInfos.HoveredUID == GetSlotUID(PanelSlot::ListRow, row);
}

TGameElt& TPlateList::AddPlate(int row, const TPlate& plate) {
    const TCoo& place = Elt->GetCooElt(row - Def->ScrollPos);
    const int uid = GetSlotUID(PanelSlot::ListRow, row);
    TGameElt& elt = AddGameElt(List, {.UID = uid,
                                      .FrontEndUID = Def->UID,
                                      .Subspace = Def->UID,
                                      .Level = Elt->Level + 1,
                                      .X = Elt->X + place.X,
                                      .Y = Elt->Y + place.Y,
                                      .Picture = "Unit_Back.png",
                                      .EltType = plate.EltType,
                                      .Pickable = true,
                                      .Color = plate.Back});
    elt.AddSprite(Rim, Rim, plate.Picture);
    const TPoint name = GetPlace(NamePlate);
    const int width = Media ? Media->GetImageWidth(plate.NamePlate) : 0;
    elt.AddSprite(name.X, name.Y, plate.NamePlate);
    elt.AddGMEText({.X = name.X,
                    .Y = name.Y + 1,
                    .Text = ShortenName(plate.Name, Font::Small, Layout->GetParam(NameWidth)),
                    .FontID = Font::Small,
                    .Color = PanelTextColor,
                    .CentreInWidth = true,
                    .Width = width});
    if (plate.IsSelected && uid != Screen.Drag.EltUID) {
        const TPoint selector = GetPlace(Selector);
        elt.AddSprite(selector.X, selector.Y, GetText(SelectorPicture));
    }
    return elt;
}

void TPlateList::AddCountBadge(TGameElt& plate, int count) const {
    const TPoint place = GetPlace(CountBadge);
    const std::string picture = GetText(BadgePicture);
    const int height = Media ? Media->GetImageHeight(picture) : 0;
    plate.AddSprite(place.X, place.Y, picture);
    plate.AddGMEText({.X = place.X,
                      .Y = place.Y + (height - LetterHeightById(Font::Head)) / 2,
                      .Text = count < Unlimited ? std::to_string(count) : "--",
                      .FontID = Font::Head,
                      .Color = PanelTextColor,
                      .CentreInWidth = true,
                      .Width = Media ? Media->GetImageWidth(picture) : 0});
}

/// Up to four goods, in two rows.
void TPlateList::AddPrice(TGameElt& plate, const TDoubleList& cost, int count) const {
    constexpr int width = 50, height = 15, sign = 21, most = 4;
    const TPoint first = GetPlace(Price);
    int shown = 0;
    for (const auto& [merchandise, amount] : cost) {
        const TMerchandise* good = Merchandises.TryGet(merchandise);
        if (!good || amount == 0 || shown == most) continue;
        const int x = first.X + shown % 2 * width, y = first.Y + shown / 2 * height;
        plate.AddSprite(x, y, GetSmallSign(*good));
        plate.AddText(WriteFigure(amount), Font::Small, x + sign, y,
                      GameSim->PlayerFaction->HasBalance(merchandise, amount) ? PanelTextColor : BadTextColor);
        ++shown;
    }
    AddCountBadge(plate, count);
}

void TPlateList::AddPrice(TGameElt& plate, const Lines& price, int count) const {
    constexpr int lineHeight = 14, middle = 7;
    const int lines = std::min(CountOf(price), PriceLines);
    for (int line = 0; line < lines; ++line)
        plate.AddGMEText({.X = 0,
                          .Y = GetPlace(Price).Y + middle + line * lineHeight - (lines - 1) * lineHeight / 2,
                          .Text = price[line],
                          .FontID = Font::Small,
                          .Color = PanelTextColor,
                          .CentreInWidth = true,
                          .Width = Media ? Media->GetImageWidth(plate.Picture) : 0});
    AddCountBadge(plate, count);
}

bool TPlateList::HasRoomFor(const TGameElt& plate, const Lines& price) const {
    constexpr int margin = 4;
    const int width = Media ? Media->GetImageWidth(plate.Picture) - 2 * margin : 0;
    return CountOf(price) <= PriceLines && std::ranges::all_of(price, [width](const std::string& line) {
               return TextWidthByFont(line, Font::Small) <= width;
           });
}

void TPlateList::Dim(TGameElt& plate) const {
    plate.AddSprite(Rim, Rim, "PlateDim.png");
}

void TPlateList::AddFigure(TGameElt& plate, const std::string& text) const {
    const TPoint place = GetPlace(FigurePlate);
    const std::string picture = GetText(CountPlate);
    plate.AddSprite(place.X, place.Y, picture);
    plate.AddGMEText({.X = place.X,
                      .Y = place.Y,
                      .Text = text,
                      .FontID = Font::Head,
                      .Color = PanelTextColor,
                      .CentreInWidth = true,
                      .Width = Media ? Media->GetImageWidth(picture) : 0});
}

// --- Staff

void TPlateList::ShowStaff(const std::array<TStaffLine, 6>& lines, int used, int needed) {
    constexpr std::string_view signs[] = {"Servile_sm.png",     "Peasant_sm.png",  "Worker_sm.png",
                                          "MiddleClass_sm.png", "Business_sm.png", "Aristocrat_sm.png"};
    const bool isPlanned = used == NobodyYet;
    const TPoint title = GetPlace(StaffTitle), usedAt = GetPlace(UsedPeople), freeAt = GetPlace(FreePeople),
                 total = GetPlace(StaffTotal), name = GetPlace(ClassName);
    Elt->AddFormattedText(GetLocalString(isPlanned ? "strSocClassNeedsTitle" : "strSocClassUsageTitle"), Font::Small,
                          title.X, title.Y, PanelTextColor, {});
    for (int line = 0; line < CountOf(lines); ++line) {
        const TPoint place = GetPlace(FirstClass + line);
        Elt->AddSprite(place.X, place.Y, signs[line]);
        if (name != TPoint{})
            Elt->AddText(GetLocalString(SocialClassNames[line]), Font::Small, place.X + name.X, place.Y + name.Y,
                         PanelTextColor);
        Elt->AddText(lines[line].Used, Font::Small, place.X + usedAt.X, place.Y + usedAt.Y,
                     lines[line].IsShort ? BadTextColor : PanelTextColor);
        Elt->AddText(lines[line].Free, Font::Small, place.X + freeAt.X, place.Y + freeAt.Y, PanelTextColor);
    }
    const std::string sum = isPlanned || needed == 0 ? WriteCell(needed) : Concat(used, "/", needed);
    Elt->AddFormattedText(Concat(GetLocalString("strSocClassUsageSummary"), " ", sum), Font::Small, total.X, total.Y,
                          isPlanned || used >= needed ? PanelTextColor : BadTextColor, {});
}
