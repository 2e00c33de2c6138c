// data/windows/: the files of all windows, and the fonts that they use. docs/windows.md describes the language.
#include "makegame/Modules.h"
#include "makegame/forms/PanelFile.h"

#include <algorithm>

namespace makegame {

namespace {

/// Headings are large enough as they are. More than a point would not fit the windows.
int EnlargedPoints(const TFont& font) {
    constexpr int largest = 14;
    return font.Points <= largest && !font.Tight ? font.Points + 1 : font.Points;
}

std::string WriteFonts(const std::vector<TFont>& fonts, int (*size)(const TFont& font)) {
    std::string text;
    for (const TFont& font : fonts)
        text += "{Font}\r\n" + font.Face + "\r\n\r\n" + std::to_string(size(font)) + "\r\n" + (font.Bold ? "1" : "0") +
                "\r\n" + (font.Italic ? "1" : "0") + "\r\n{/Font}\r\n";
    return text;
}

void AddFonts(const std::vector<TFont>& fonts, TGameFolder& game) {
    if (fonts.empty()) return;
    game.AddFile("GameData/Fonts.ini", WriteFonts(fonts, [](const TFont& font) { return font.Points; }), {});
    game.AddFile("GameData/Fonts120.ini", WriteFonts(fonts, EnlargedPoints), {});
}

std::vector<TNode> ReadWindows(const Path& folder, TDesign& design) {
    std::vector<TNode> windows;
    for (const Path& file : ListSources(folder))
        for (TNode& window : design.Take(ReadDefinitions(file))) windows.push_back(std::move(window));
    return windows;
}

bool Contains(const std::vector<std::string>& words, const std::string& word) {
    return std::ranges::find(words, word) != words.end();
}

bool IsPanel(const TNode& window) {
    return Contains(window.Words, "panel");
}

const std::string& NameOf(const TNode& window) {
    return window.Words.at(1);
}

/// Whether the panel names the window among those that it makes unnecessary: "replaces=GUIModelDetail|ModelDetail".
bool Replaces(const TNode& panel, const std::string& window) {
    constexpr std::string_view option = "replaces=";
    return std::ranges::any_of(panel.Words, [&](const std::string& word) {
        return word.starts_with(option) && Contains(Split(word.substr(option.size()), '|'), window);
    });
}

} // namespace

/// Both games share one folder of pictures, so each also orders those of the panels that it does not show.
void AddWindows(const Path& folder, TGameFolder& game) {
    TDesign design;
    const std::vector<TNode> windows = ReadWindows(folder, design);
    const std::vector<TNode> classics = ReadWindows(folder.parent_path() / ClassicSources / folder.filename(), design);
    const bool isClassic = game.PlayedWith == Interface::Classic;
    const auto isReplaced = [&](const TNode& window) {
        return isClassic && std::ranges::any_of(classics, [&](const TNode& panel) {
                   return NameOf(panel) == Split(NameOf(window), '@').front() || Replaces(panel, NameOf(window));
               });
    };

    AddFonts(design.Fonts(), game);
    TTakenNumbers taken;
    const auto addWindow = [&](const TNode& window) {
        const bool isPanel = IsPanel(window);
        TWindowFile file =
            isPanel ? WritePanelFile(window, design, game, "_Back.png") : WriteWidgetFile(window, design, game, taken);
        if (!isReplaced(window))
            game.AddFile("FrontEnd/" + file.Name + (isPanel ? ".fte" : ".dfm"), std::move(file.Text), window.Place);
    };
    const auto addClassicPanel = [&](const TNode& panel) {
        if (!IsPanel(panel)) throw TSlip(panel.Place, "only panels can differ in the classic game");
        TWindowFile file = WritePanelFile(panel, design, game, "_Classic.png");
        if (isClassic) game.AddFile("FrontEnd/" + file.Name + ".fte", std::move(file.Text), panel.Place);
    };
    for (const TNode& window : windows) Tolerating([&] { addWindow(window); });
    for (const TNode& panel : classics) Tolerating([&] { addClassicPanel(panel); });
}

} // namespace makegame
