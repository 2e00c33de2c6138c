// data/windows/: the files of all windows, and the fonts that they use. docs/windows.md describes the language.
#include "makegame/Modules.h"
#include "makegame/forms/PanelFile.h"

#include <algorithm>

namespace makegame {

namespace {

void AddFonts(const TDesign& design, TGameFolder& game) {
    if (design.Fonts().empty()) return;
    std::string text;
    for (const TFont& font : design.Fonts())
        text += "{Font}\r\n" + font.Face + "\r\n\r\n" + std::to_string(font.Points) + "\r\n" + (font.Bold ? "1" : "0") +
                "\r\n" + (font.Italic ? "1" : "0") + "\r\n{/Font}\r\n";
    game.AddFile("GameData/Fonts.ini", std::move(text), {});
}

} // namespace

void AddWindows(const Path& folder, TGameFolder& game) {
    TDesign design;
    std::vector<TNode> windows;
    for (const Path& file : ListSources(folder))
        for (TNode& window : design.Take(ReadDefinitions(file))) windows.push_back(std::move(window));

    AddFonts(design, game);
    TTakenNumbers taken;
    for (const TNode& window : windows) {
        const bool isPanel = std::ranges::find(window.Words, "panel") != window.Words.end();
        TWindowFile file =
            isPanel ? WritePanelFile(window, design, game) : WriteWidgetFile(window, design, game, taken);
        game.AddFile("FrontEnd/" + file.Name + (isPanel ? ".fte" : ".dfm"), std::move(file.Text), window.Place);
    }
}

} // namespace makegame
