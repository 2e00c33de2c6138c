// The pictures that the game folder needs: from the table in data/pictures/, from the forms of the windows, and from
// families that run over nations, models, structures and the like. makegame lists them; painting them is a step of its
// own.
#pragma once

#include "makegame/Source.h"
#include "makegame/pictures/kit/Nations.h"

#include <map>

namespace makegame {

/// One picture:  Counter_CDV.png ; flag ; 18x14 ; CDV
struct TPictureOrder {
    std::string Name;          ///< of its file, with extension; unique whatever its letter case
    std::string Function;      ///< who paints it
    int Width = 0, Height = 0; ///< of the whole picture; 0: the function decides
    /// Words for the painter. A "+" begins a part that is painted on top: "+", function, x, y, "120x30", its words.
    std::vector<std::string> Arguments;
    std::vector<std::string> Keys; ///< "Key = Value" lines of its ini file: Frame, Facing, OffSetX ...
    TPlace Place;                  ///< of its row
    /// Of the set that the row has been written out for; without a file when it is of no set.
    TPlace SetPlace = {};

    /// Whether both paint the same.
    bool IsSameAs(const TPictureOrder& other) const {
        return Function == other.Function && Width == other.Width && Height == other.Height &&
               Arguments == other.Arguments && Keys == other.Keys;
    }
};

/// The function of the pictures that come from the map's sheet, which has a painter of its own.
inline constexpr std::string_view MapPainter = "map";

class TPictureList {
public:
    /// The same picture may be asked for many times; a second one of that name that differs is a slip.
    void Add(TPictureOrder order);
    /// Nothing when there is none.
    const TPictureOrder* Find(std::string_view name) const;
    /// Whether something is painted for the name. It may hold places that the game fills: then one picture that fits is
    /// enough. A switch has one for each of its two states.
    bool Fits(const std::string& name) const;
    /// By name in upper case, without extension: the game does not look at that either.
    const std::map<std::string, TPictureOrder>& Orders() const { return Pictures; }

    /// Whose flags and colours the pictures show.
    std::vector<paint::TNation> Nations;

    /// The pictures that each entry of a set has: "Ruler_{rulers}_Small.png".
    struct TFamily {
        std::string Before, After; ///< what stands round the entry's name
        std::string Set, Example;  ///< the set's name, and one of its entries
        TPlace Place;
    };
    std::vector<TFamily> Families;
    /// How a picture that is missing comes into being: which set lacks an entry. Empty when no family has such names.
    std::string AdviceFor(std::string_view missing) const;

    /// One line for each nation and picture, for the program that paints them. Places are written from the sources'
    /// folder on, so that the same sources give the same text everywhere.
    std::string Text(const Path& sources) const;
    static TPictureList Read(const Path& file, const Path& sources);

private:
    const TPictureOrder* FindSister(std::string_view before, std::string_view name) const;
    std::map<std::string, TPictureOrder> Pictures;
};

/// What ends in ".png" or ".bmp" in the text, each from the last of the given characters on.
std::vector<std::string> NamedPictures(const std::string& text, std::string_view before = "*|=;,'\"/\\\n");

} // namespace makegame
