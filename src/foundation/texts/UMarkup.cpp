// Building the tags of shown texts, and recognising drawing commands.
#include "foundation/texts/UMarkup.h"

#include "foundation/display/UFrontEndVars.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

namespace {

constexpr std::string_view MapViewMarker = "&CmdMapView&";

std::string Surround(std::string_view text, std::string_view part, std::string_view before, std::string_view after) {
    return ReplaceFirst(text, part, Concat(before, part, after));
}

std::string FontTag(std::string_view fontID) {
    return Concat("@FontID=", fontID, "@");
}

} // namespace

std::string ColorTag(TColor color) {
    return ColorTagText(RGBAToStr(color));
}

std::string ColorTagText(std::string_view colorText) {
    return Concat("@color=", colorText, "@");
}

std::string DefaultColorTag() {
    return ColorTag(colToolTip);
}

std::string NumberColorTag() {
    return ColorTag(colToolTipNb);
}

std::string ColorWrap(std::string_view text, TColor before, TColor after) {
    return Concat(ColorTag(before), text, ColorTag(after));
}

std::string ColorizeSubstring(std::string_view text, std::string_view part, TColor before, TColor after) {
    return Surround(text, part, ColorTag(before), ColorTag(after));
}

std::string ShadowSubstring(std::string_view text, std::string_view part) {
    return Surround(text, part, "@shadow=on@", "@shadow=off@");
}

std::string EmbossSubstring(std::string_view text, std::string_view part) {
    return Surround(text, part, "@Emboss=on@", "@Emboss=off@");
}

std::string FontSubstring(std::string_view text, std::string_view part, std::string_view fontBefore,
                          std::string_view fontAfter) {
    return Surround(text, part, FontTag(fontBefore), FontTag(fontAfter));
}

bool IsCommandText(std::string_view text) {
    return text.starts_with('&');
}

bool IsTextCommand(std::string_view text) {
    return ContainsStr(text, "&Text&");
}

bool IsMapViewCommand(std::string_view text) {
    return ContainsStr(text, MapViewMarker);
}

bool IsTextureCommand(std::string_view text) {
    return ContainsStr(text, "&Texture&");
}

bool IsRectangleCommand(std::string_view text) {
    return ContainsStr(text, "&Rectangle&");
}

bool IsSlavesBatchCommand(std::string_view text) {
    return ContainsStr(text, "&SlavesBatch&");
}

bool IsCooListCommand(std::string_view text) {
    return ContainsStr(text, "&CooList&");
}

bool IsSegmentListCommand(std::string_view text) {
    return ContainsStr(text, "&SegmentList&");
}

std::string MakeMapViewCommand(int a, int b, int c, int d) {
    return Concat(MapViewMarker, "|", a, "|", b, "|", c, "|", d);
}

std::array<int, 4> ParseMapViewCommand(std::string_view text) {
    return {GetIntField(text, 2), GetIntField(text, 3), GetIntField(text, 4), GetIntField(text, 5)};
}
