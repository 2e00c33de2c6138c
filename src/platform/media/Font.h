// Measuring and drawing texts. A text is as wide as its characters together, so runs of it can be drawn one after
// the other.
#pragma once

#include "platform/CodePage.h"
#include "platform/media/Canvas.h"

#include <array>

namespace platform {

class Font {
public:
    struct Description {
        std::string Face;
        std::string Path; ///< a font file; empty for one of the system's fonts
        int Points = 10;
        int Percent = 100; ///< of that size
        bool Bold = false, Italic = false, Underline = false, StrikeOut = false;
        CodePage Page = CodePage::Western; ///< of the texts
        auto operator<=>(const Description&) const = default;
    };
    /// A face that the system lacks is replaced by the nearest one.
    explicit Font(const Description& description);
    Font(const Font&) = delete;
    ~Font();

    static bool HasFace(std::string_view face);
    /// Its face is known from then on, in this program only.
    static bool AddFile(std::string_view path);

    int Width(std::string_view text);
    int Height() const;
    void Draw(Canvas& canvas, int x, int y, std::string_view text, Color color);

private:
    struct Loaded;
    std::unique_ptr<Loaded> Own;
};

} // namespace platform
