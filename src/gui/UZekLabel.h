// A text: wrapped, aligned, and with colours, fonts and pictures inside it if wanted.
#pragma once

#include "foundation/display/UFontHandler.h"
#include "gui/UZekDxComponents.h"

#include <optional>

enum class TAlignment { Left, Right, Center };
enum class TLayout { Top, Center, Bottom };
TAlignment StrToAlignment(std::string_view name);
TLayout StrToLayout(std::string_view name);

class TZekLabel : public TZekDxComponent {
public:
    TZekLabel() = default;

    TAlignment Alignment = TAlignment::Left;
    TLayout Layout = TLayout::Top;
    std::string FontID;
    TColor FontColor = 0;    ///< 0 is invisible
    bool MultiLines = false; ///< otherwise only the first line shows
    bool Wrapping = true;    ///< at the width; "\xA7" always starts a new line
    bool Shadow = false, Emboss = false;
    /// "@color=1|2|3|4@", "@fontid=6@", "@image=Coin.png@", "@shadow=on@", "@emboss=on@", "@align=right@"
    bool AdvText = false;
    bool OnPaper = false;       ///< the colours inside the text become inks
    bool NoHighlight = false;   ///< otherwise, in plain texts, "@" marks the next number for the highlight colour
    bool CloseLines = false;    ///< no room between them: set it before the text
    bool HasParagraphs = false; ///< a little room between them, if the label has it: set it before the text
    int LineSpacing = 0;        ///< counts in the text's height only
    int MaximumWidth = 0;       ///< how far it may widen itself for a long line
    int MostHeight = 0;         ///< a longer text goes on in further columns, each as wide as the label
    int DesignWidth = 0;        ///< how far it may narrow itself for a short text; labels of a file keep their width
    int RaisedFontID = -1;      ///< texts in that font stand 2 pixels higher
    enum class Pulse { None, Red, Green, Blue, Alpha } PulseComponent = Pulse::None; ///< Alpha: of a line below it

    void SetCaption(std::string_view text);
    const std::string& GetCaption() const { return Text; }
    /// Of the text as it is now.
    int GetTextWidth();
    int GetTextHeight();
    const Lines& GetShownLines();

    void ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    /// All that the places of the letters depend on.
    struct TLook {
        std::string FontID;
        int Width = 0, MaximumWidth = 0, MostHeight = 0, DesignWidth = 0, RaisedFontID = -1;
        TAlignment Alignment = TAlignment::Left;
        bool MultiLines = false, Wrapping = true, AdvText = false, NoHighlight = false;
        bool operator==(const TLook&) const = default;
    };
    /// A piece of text in one colour and font, or a picture.
    struct TRun {
        enum class Inks { Text, Number, Own } Ink = Inks::Text;
        std::string Text, FontID, Picture;
        int X = 0, Y = 0;
        TColor Color = 0;
        bool Shadow = false, Emboss = false;
    };
    class TWriter;

    TLook GetLook() const;
    void LayOutIfChanged();
    int GetLineWidth(std::string_view line) const;
    Lines Wrap();
    int GetIndent(std::string_view line) const;
    int GetParagraphGap() const;
    int CountLinesOfColumn() const;
    /// Gives what does not fit; nothing when the line cannot be broken.
    std::string BreakLine(std::string& line, int room) const;
    void AddTextBlock();
    void LabelAddAdvTextBlock();
    void TakeDatasetText();
    TColor GetInk() const;
    void AddPulsingLine(TThing& block) const;
    void DrawCopy(TListThings& list, int level, TColor color) const;

    std::string Text;
    std::optional<std::string> DatasetText; ///< taken last
    Lines ShownLines;
    struct TStart {
        bool IsWrapped = false; ///< it goes on with the line before
        int Indent = 0;
    };
    std::vector<TStart> Starts; ///< of each line
    std::vector<TRun> Runs;
    TLook LaidOut;
    bool Changed = true;
    TZKFont OwnFont;    ///< from the font.* keys, for labels without a font id
    int TextHeight = 0; ///< without the line spacing
    int LinesOfColumn = 0;
};
