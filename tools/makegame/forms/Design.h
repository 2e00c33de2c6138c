// What the windows share: colours, fonts, styles and blocks of widgets.
#pragma once

#include "makegame/GameFolder.h"
#include "makegame/forms/Nodes.h"

namespace makegame {

using TOptions = std::map<std::string, std::string>;

struct TFont {
    std::string Name, Face;
    int Points = 0;
    bool Bold = false, Italic = false;
    bool Tight = false; ///< keeps its size when the player wants larger letters
};

class TDesign {
public:
    /// Takes the definitions of a file, and gives back the windows among them.
    std::vector<TNode> Take(std::vector<TNode> definitions);

    /// "red|green|blue|alpha".
    std::string Color(const std::string& name, const TPlace& place) const;
    int FontID(const std::string& name, const TPlace& place) const;
    const std::vector<TFont>& Fonts() const { return AllFonts; }

    bool HasStyle(const std::string& name) const { return Styles.contains(name); }
    /// With what it takes from its base.
    TOptions Style(const std::string& name, const TPlace& place) const;

    /// "block Name parameter=default ...".
    const TNode& Block(const std::string& name, const TPlace& place) const;

private:
    void TakeColor(const TNode& node);
    void TakeFont(const TNode& node);
    void TakeStyle(const TNode& node);

    struct TStyle {
        std::string Base;
        TOptions Options;
    };
    std::map<std::string, std::string> Colors;
    std::vector<TFont> AllFonts;
    std::map<std::string, TStyle> Styles;
    std::map<std::string, TNode> Blocks;
    TUniqueNames Names{"definition"};
};

} // namespace makegame
