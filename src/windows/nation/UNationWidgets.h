// What the windows of the nation share.
#pragma once

#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "foundation/UGuard.h"
#include "foundation/texts/ULocalize.h"
#include "gui/UZekButton.h"
#include "gui/UZekMainForm.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"

/// One of several tabs of which one is shown; that one is of paper, and has dark letters.
inline void ShowTab(TZekGraphicButton& tab, bool isShown) {
    tab.Checked = isShown;
    tab.SetCaptionColor(isShown ? InkColor : PanelTextColor);
}

/// How many pixels of the map are one of a small picture of it.
inline double GetMapScale(const TZekImage& picture) {
    return double(sysGameSimWidth) / std::max(picture.Width, 1);
}

/// Pictures that lie on a row which is a button itself: that one takes the mouse.
inline void LetMouseThrough(const TZekMainForm& form, std::initializer_list<std::string_view> families) {
    for (TZekDxComponent* widget : form.GetWidgets())
        if (auto* image = dynamic_cast<TZekImage*>(widget))
            for (const std::string_view family : families)
                if (image->Name.find(family) != std::string::npos) image->ImageUID = NoUID;
}

/// Without them the host sells and buys nothing.
inline bool HasMarkets() {
    return rulEconomyMode >= RuleMode::Advanced && rulCommerceMode >= RuleMode::Advanced;
}

/// What the bars round the map count, and the stocks of the state do not.
inline std::string TellDepots(const TFaction& nation) {
    return FormatLocal(GetLocalString("strDepotsHold"), {nation.GetTotalSupplyStock(), nation.GetTotalAmmoStock()});
}

/// Where a list stands: "Offers 13 to 24 of 30", or "Offers: 9" where all are in sight. Nothing for an empty one.
inline std::string DescribeShownRows(std::string_view what, int first, int visible, int count) {
    if (count == 0) return "";
    if (count <= visible) return FormatLocal(GetLocalString("strAllRows"), {what, count});
    return FormatLocal(GetLocalString("strShownRows"),
                       {what, std::min(first + 1, count), std::min(first + visible, count), count});
}

/// Stands before the name of an entry, unless all are in sight: "3 of 8: ".
inline std::string NumberEntry(int entry, int visible, int count) {
    return count <= visible ? "" : FormatLocal(GetLocalString("strNumberOfEntry"), {entry + 1, count}) + " ";
}

/// "Merch_Coal_grey.png": what is out of reach.
inline std::string GreyPicture(std::string_view picture) {
    const std::size_t end = picture.rfind('.');
    return end == std::string_view::npos ? Concat(picture, "_grey")
                                         : Concat(picture.substr(0, end), "_grey", picture.substr(end));
}

/// What the people will buy. Gives the percentage of each good's stock that they are let have; the rules note that in
/// the saved game, which a look must not do.
inline TDoubleList ForecastMarkets(TFaction& nation) {
    TDoubleList& saved = nation.Population.PopMarketPercs;
    const ScopedValue kept(saved, saved);
    nation.CalcPopBuyAllMarkets(StockBase::Current);
    return saved;
}
