// showwindow: a picture of a window from its source, without starting the game. What the window object fills in during
// the game is shown by its name.
#include "makegame/Modules.h"
#include "makegame/pictures/OwnImages.h"
#include "makegame/pictures/kit/Lettering.h"
#include "makegame/pictures/kit/Painters.h"
#include "platform/CodePage.h"

#include <algorithm>
#include <cmath>
#include <iostream>
#include <sstream>

namespace {

using namespace makegame;

using TKeys = std::map<std::string, std::string>;

struct TWidget {
    std::string Name, Class;
    TKeys Keys;

    std::string Text(const std::string& key) const {
        const auto found = Keys.find(key);
        return found == Keys.end() ? "" : found->second;
    }
    int Number(const std::string& key) const { return std::atoi(Text(key).c_str()); }
    int Level() const { return Number("LevelOffset"); }
};

/// A panel of the classic interface as a window: its buttons as they are, and its numbered places as labels.
std::string AsWindow(const std::string& panel, const TPictureList& pictures) {
    std::string back, widgets;
    std::vector<std::string> images, places;
    std::istringstream lines(panel);
    for (std::string line; std::getline(lines, line);) {
        const std::size_t equals = line.find(" = ");
        if (equals == std::string::npos) continue;
        const std::string key = line.substr(0, equals), value = line.substr(equals + 3, line.find('\r') - equals - 3);
        const std::vector<std::string> fields = Split(value, '|');
        const auto placed = [&](const std::string& head, std::size_t x) {
            return head + "Left = " + fields[x] + "\nTop = " + fields[x + 1] + "\n";
        };
        if (key == "Bitmap") back = value;
        if (key == "Image") images.push_back(value);
        if (key.starts_with("Btn")) places.push_back(placed("object " + key + ": TZekButtonD\n", 1));
        if (key.starts_with("Various") || key.starts_with("Coo"))
            widgets += placed("object " + key.substr(key.starts_with("Coo") ? 0 : 7) + ": TZekLabelD\n", 0) +
                       "Width = 60\nHeight = 14\nFontID = 6\nFontColor = 111|165|196|255\n";
    }
    for (std::size_t i = 0; i < places.size() && i < images.size(); ++i)
        widgets += places[i] + "DefaultImage = " + images[i] + "\n";
    const TPictureOrder* picture = pictures.Find(back);
    return "object Panel: TMainForm\nClientWidth = " + std::to_string(picture ? picture->Width : 640) +
           "\nClientHeight = " + std::to_string(picture ? picture->Height : 480) + "\n" + widgets +
           "object Data: TZekDxFormDataD\nBackImage = " + back + "\n";
}

std::vector<TWidget> ReadWidgets(const std::string& file) {
    std::vector<TWidget> widgets;
    std::istringstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        line = Trimmed(line.substr(0, line.find('\r')));
        const std::size_t colon = line.find(": "), equals = line.find(" = ");
        if (line.starts_with("object ")) {
            widgets.push_back({line.substr(7, colon - 7), line.substr(colon + 2), {}});
        } else if (equals != std::string::npos) {
            std::string value = line.substr(equals + 3);
            std::erase(value, '\'');
            widgets.back().Keys[line.substr(0, equals)] = value;
        }
    }
    return widgets;
}

class TShow {
public:
    TShow(const TGameFolder& game, const std::string& window) : Game(game) {
        const auto file = game.Files().find("FrontEnd/" + window + ".dfm");
        const auto panel = game.Files().find("FrontEnd/" + window + ".fte");
        if (file != game.Files().end())
            Widgets = ReadWidgets(file->second);
        else if (panel != game.Files().end())
            Widgets = ReadWidgets(AsWindow(panel->second, game.Pictures));
        else
            throw std::runtime_error("There is no window " + window);
        ReadFonts();
    }

    paint::TPicture Draw() {
        const TWidget &form = Widgets.front(), &data = Widgets.back();
        paint::TPicture picture(form.Number("ClientWidth"), form.Number("ClientHeight"));
        paint::TPen pen(picture);
        pen.Cover(paint::Rgb(0x84A5A4)); // the sea of the map
        Put(pen, data.Text("BG1920").empty() ? data.Text("BackImage") : data.Text("BG1920"), 0, 0);
        std::vector<const TWidget*> order;
        for (std::size_t i = 1; i + 1 < Widgets.size(); ++i) order.push_back(&Widgets[i]);
        std::ranges::stable_sort(order, {}, &TWidget::Level);
        for (const TWidget* widget : order) DrawWidget(pen, *widget);
        return picture;
    }

private:
    struct TFont {
        double Size = 15;
        paint::Face Face = paint::Face::Text;
    };

    void ReadFonts() {
        std::istringstream lines(Game.Files().at("GameData/Fonts.ini"));
        std::vector<std::string> record;
        for (std::string line; std::getline(lines, line);) {
            record.push_back(line.substr(0, line.find('\r')));
            if (record.size() < 7) continue;
            constexpr double pixelsPerPoint = 96. / 72;
            Fonts.push_back({std::atoi(record[3].c_str()) * pixelsPerPoint, record[4] == "1"   ? paint::Face::Bold
                                                                            : record[5] == "1" ? paint::Face::Italic
                                                                                               : paint::Face::Text});
            record.clear();
        }
    }

    /// Nothing for a picture that the game shows as nothing, and for the map, which takes too long to paint.
    const paint::TPicture* Picture(const std::string& name) {
        const TPictureOrder* order = Game.Pictures.Find(name);
        if (!order || order->Function == MapPainter) return nullptr;
        auto known = Painted.find(order);
        if (known == Painted.end())
            known = Painted.emplace(order, paint::Paint(order->Function, order->Width, order->Height, order->Arguments))
                        .first;
        return &known->second;
    }

    void Put(paint::TPen& pen, const std::string& name, int x, int y) {
        if (const paint::TPicture* picture = Picture(name)) pen.Put(*picture, x, y);
    }

    std::string Localised(const std::string& text) const {
        if (!text.starts_with('$')) return platform::WesternToUtf8(text);
        const std::string& strings = Game.Files().at("Settings/LocalStrings.csv");
        const std::string row = "\n" + text.substr(1) + ";";
        const std::size_t at = ("\n" + strings).find(row);
        if (at == std::string::npos) return text;
        const std::size_t start = at + row.size() - 1;
        return platform::WesternToUtf8(strings.substr(start, strings.find('\r', start) - start));
    }

    void DrawWidget(paint::TPen& pen, const TWidget& widget) {
        const int width = Widgets.front().Number("ClientWidth");
        int x = widget.Number("Left"), y = widget.Number("Top");
        std::string image;
        for (const char* key : {"DefaultImage", "Image", "TrackBarImage", "ScrollBarBGImage", "CBDefaultImg"})
            if (image.empty()) image = widget.Text(key);
        if (widget.Text("Checked") == "True") image = widget.Text("DownImage");
        const paint::TPicture* picture = Picture(image);
        const double wide = picture ? picture->Width() : widget.Number("Width");
        const double high = picture ? picture->Height() : widget.Number("Height");
        if (widget.Text("ZekAnchors") == "aaTopRight") x = width - static_cast<int>(wide) - x;
        const bool isLabel = widget.Class == "TZekLabelD";
        if (picture)
            pen.Put(*picture, x, y);
        else if (!isLabel) {
            pen.Rectangle(x + .5, y + .5, wide - 1, high - 1);
            pen.Stroke(paint::Cool, 1, .8, {3, 3});
        }
        if (widget.Class == "TZekScrollBarD") DrawScrollBar(pen, widget, x, y);
        if (widget.Class == "TZekTrackBarD") Put(pen, widget.Text("CursorDefaultImage"), x, y);

        std::string text = Localised(widget.Text(widget.Class == "TZekEditBoxD" ? "Text" : "Caption"));
        const bool isShown = picture || widget.Class == "TZekLabelD"; // a button without a picture has no text either
        if (!isShown || (text.empty() && isLabel)) text = widget.Name;
        paint::TArea area{double(x), double(y), wide, high};
        double align = isLabel ? 0 : .5;
        if (widget.Class == "TZekCheckBoxD" || widget.Class == "TZekEditBoxD") {
            const double indent = widget.Class == "TZekEditBoxD" ? 2 : wide + 2;
            area = {x + indent, double(y), widget.Number("Width") - indent, high};
            align = 0;
        }
        if (widget.Text("Alignment") == "taCenter") align = .5;
        if (widget.Text("Alignment") == "taRightJustify") align = 1;
        WriteText(pen, widget, text, area, align);
    }

    void DrawScrollBar(paint::TPen& pen, const TWidget& widget, int x, int y) {
        const bool isAcross = widget.Text("Kind") == "sbHorizontal";
        constexpr int arrow = 16;
        const int end = widget.Number(isAcross ? "Width" : "Height") - arrow;
        Put(pen, widget.Text("UpArrowDefaultImage"), x, y);
        Put(pen, widget.Text("DownArrowDefaultImage"), isAcross ? x + end : x, isAcross ? y : y + end);
        Put(pen, widget.Text("CursorDefaultImage"), isAcross ? x + arrow : x, isAcross ? y : y + arrow);
    }

    void WriteText(paint::TPen& pen, const TWidget& widget, const std::string& text, const paint::TArea& area,
                   double align) {
        const TFont font = Fonts.at(std::min<std::size_t>(widget.Number("FontID"), Fonts.size() - 1));
        const std::vector<std::string> color = Split(widget.Text("FontColor"), '|');
        if (color.size() < 3) return;
        paint::TWriting how{
            .Size = font.Size, .Face = font.Face, .Align = align, .Shadow = widget.Text("Shadow") == "True"};
        how.Paint = paint::TColour{std::atoi(color[0].c_str()) / 255., std::atoi(color[1].c_str()) / 255.,
                                   std::atoi(color[2].c_str()) / 255.};
        std::vector<std::string> lines = Wrapped(pen, text, font, area.Width);
        if (widget.Text("MultiLines") != "True") lines.resize(1);

        paint::UseFace(pen, font.Face, font.Size);
        cairo_font_extents_t extents;
        cairo_font_extents(pen, &extents);
        const double step = extents.height + 3;
        const bool isCentred = widget.Class != "TZekLabelD" || widget.Text("Layout") == "tlCenter";
        double y = area.Y + extents.ascent;
        if (isCentred) y += area.Height / 2 - lines.size() * extents.height / 2;
        for (const std::string& line : lines) {
            paint::Write(pen, line, area.X + area.Width * align, std::round(y), how);
            y += step;
        }
    }

    static std::vector<std::string> Wrapped(paint::TPen& pen, const std::string& text, const TFont& font,
                                            double width) {
        constexpr std::string_view newLine = "\xC2\xA7";
        if (const std::size_t end = text.find(newLine); end != std::string::npos) {
            std::vector<std::string> lines = Wrapped(pen, text.substr(0, end), font, width);
            std::ranges::copy(Wrapped(pen, text.substr(end + newLine.size()), font, width), std::back_inserter(lines));
            return lines;
        }
        std::vector<std::string> lines{""};
        std::istringstream words(text);
        for (std::string word; words >> word;) {
            const std::string longer = lines.back().empty() ? word : lines.back() + " " + word;
            if (lines.back().empty() || paint::WidthOf(pen, longer, font.Size, font.Face) <= width)
                lines.back() = longer;
            else
                lines.push_back(word);
        }
        return lines;
    }

    const TGameFolder& Game;
    std::vector<TWidget> Widgets; ///< the window first, its data last
    std::vector<TFont> Fonts;
    std::map<const TPictureOrder*, paint::TPicture> Painted;
};

} // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::cerr << "Usage: showwindow DATA_FOLDER WINDOW PICTURE.png\n";
        return 2;
    }
    try {
        const makegame::TGameFolder game = makegame::MakeGame(arguments[1]);
        makegame::TakeImagesFrom(makegame::Path(arguments[1]) / "pictures");
        paint::SetNations(game.Pictures.Nations);
        const paint::TPicture picture = TShow(game, arguments[2]).Draw();
        return cairo_surface_write_to_png(picture.Surface(), arguments[3]) == CAIRO_STATUS_SUCCESS ? 0 : 1;
    } catch (const std::exception& failure) {
        std::cerr << failure.what() << "\n";
        return 1;
    }
}
