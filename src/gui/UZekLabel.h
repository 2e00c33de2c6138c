// A text: wrapped, aligned, and with colours, fonts and pictures inside it if wanted.
#pragma once

#include "foundation/display/UFontHandler.h"
#include "gui/UZekDxComponents.h"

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
    TColor FontColor = 0;
    bool MultiLines = false; ///< otherwise only the first line shows
    bool Shadow = false, Emboss = false;
    bool AdvText = false; ///< "@color=1|2|3|4@", "@fontid=6@", "@image=Coin.png@", "@shadow=on@", "@emboss=on@"
    bool NoHighlight = false;
    int LineSpacing = 0;
    int MaximumWidth = 0; ///< how far it may widen itself
    int DesignWidth = 0;
    int RaisedFontID = -1;
    enum class Pulse { None, Red, Green, Blue, Alpha } PulseComponent = Pulse::None;

    /// Lays the text out; "\xA7" starts a new line.
    void SetCaption(std::string_view text);
    const std::string& GetCaption() const { return Text; }
    /// After a change of font or width.
    void LayOut();
    /// Of the lines drawn.
    int GetTextHeight() const;
    const Lines& GetShownLines() const { return ShownLines; }

    bool ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;
    friend class TZekDxComposite;

private:
    Lines Wrap(std::string_view text);
    void TakeDatasetText();
    void LabelAddAdvTextBlock(TThing& thing, TColor color);
    void AddTextBlock(TThing& thing, TColor color);

    std::string Text, DatasetText;
    Lines ShownLines;
    TZKFont OwnFont; ///< from the font.* keys, when there is no font id
    bool HasOwnFont = false;
    int LineHeight = 0, LetterWidth = 0;
};
