// Ordering the pictures of the widgets and of the windows' backgrounds.
#include "makegame/forms/Looks.h"

namespace makegame {

namespace {

std::string SizeText(int width, int height) {
    return std::to_string(width) + "x" + std::to_string(height);
}

std::vector<std::string> PaintWords(const TElement& element) {
    std::vector<std::string> words = Split(element.Text("paint"), ' ');
    std::erase(words, "");
    return words;
}

/// A painter's word for the sign or the figure that the element shows.
std::string SignOf(const TElement& element) {
    return element.Has("figure") ? "figure=" + element.Text("figure") : element.Text("icon");
}

/// One part after the other: "+ leaf 24 212 1192x482 word ...".
void CollectLayers(const TElement& element, std::vector<std::string>& words) {
    if (element.IsBox() && element.Has("paint")) {
        const std::vector<std::string> paint = PaintWords(element);
        const TRect& box = element.Box;
        words.insert(words.end(), {"+", paint.front(), std::to_string(box.X), std::to_string(box.Y),
                                   SizeText(box.Width, box.Height)});
        const std::string sign = SignOf(element);
        if (sign.empty() && paint == std::vector<std::string>{"icon"})
            throw TSlip(element.Place, "this art has neither icon= nor another paint=");
        if (!sign.empty()) words.push_back(sign);
        words.insert(words.end(), paint.begin() + 1, paint.end());
    }
    for (const TElement& child : element.Children) CollectLayers(child, words);
}

} // namespace

std::string TLooks::Order(const TElement& element, const std::string& suffix, const std::vector<std::string>& words) {
    const std::vector<std::string> paint = PaintWords(element);
    if (paint.empty()) throw TSlip(element.Place, "the style " + element.Text("style") + " paints nothing");
    const std::string sign = SignOf(element);
    TPictureOrder order{.Name = element.Text("style") + "_" +
                                (sign.empty() ? "" : sign.substr(sign.find('=') + 1) + "_") +
                                SizeText(element.Box.Width, element.Box.Height) + suffix + ".png",
                        .Function = paint.front(),
                        .Width = element.Box.Width,
                        .Height = element.Box.Height,
                        .Arguments = words,
                        .Place = element.Place};
    if (!sign.empty()) order.Arguments.push_back(sign);
    order.Arguments.insert(order.Arguments.end(), paint.begin() + 1, paint.end());
    std::erase(order.Arguments, "");
    Pictures.Add(order);
    return order.Name;
}

std::array<std::string, 4> TLooks::OrderStates(const TElement& element) {
    constexpr const char* suffixes[] = {"", "_Over", "_Down", "_Off"};
    std::array<std::string, 4> pictures;
    const std::vector<std::string> looks = Split(element.Text("looks", "off|over|down|disabled"), '|');
    if (looks.size() != pictures.size()) throw TSlip(element.Place, "expected four looks, off|over|down|disabled");
    for (std::size_t i = 0; i < looks.size(); ++i) pictures[i] = Order(element, suffixes[i], Split(looks[i], ' '));
    return pictures;
}

std::string TLooks::OrderPart(const TElement& element, const std::string& part, int width, int height,
                              const std::vector<std::string>& words) {
    std::string name = element.Text("style") + "_" + part;
    for (const std::string& word : words) name += "_" + word;
    name += "_" + SizeText(width, height) + ".png";
    Pictures.Add(
        {.Name = name, .Function = part, .Width = width, .Height = height, .Arguments = words, .Place = element.Place});
    return name;
}

std::string TLooks::OrderBack(const std::string& name, const TElement& window) {
    std::vector<std::string> layers;
    CollectLayers(window, layers);
    if (layers.empty()) return std::string(NoPicture);
    Pictures.Add({.Name = name,
                  .Function = "clear",
                  .Width = window.Box.Width,
                  .Height = window.Box.Height,
                  .Arguments = layers,
                  .Place = window.Place});
    return name;
}

} // namespace makegame
