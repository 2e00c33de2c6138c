// A foundation in its first state, with a folder of its own and a display that remembers.
#pragma once

#include "foundation/UBaseSettings.h"
#include "foundation/UFoundation.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "support/Support.h"

/// Every character is as wide as the font is large.
struct RecordingDisplay : TDisplay {
    DialogButton ShowDialog(const TDialog& dialog) override {
        Dialogs.push_back(dialog);
        return Answer;
    }
    TSize MeasureText(const TZKFont& font, std::string_view text) const override {
        return {font.Size * CountOf(text), font.Size};
    }
    bool HasFontFace(std::string_view face) const override { return face == "Known"; }
    void AddFontFile(std::string_view path) override { FontFiles.emplace_back(path); }
    void Halt() override { Halted = true; }

    std::vector<TDialog> Dialogs;
    DialogButton Answer = DialogButton::No;
    Lines FontFiles;
    bool Halted = false;
};

class FoundationTest : public testing::Test {
protected:
    FoundationTest() {
        Reset();
        SetDisplay(&Screen);
    }
    ~FoundationTest() override { Reset(); }

    TempFolder Temp;
    RecordingDisplay Screen;

private:
    static void Reset() {
        ResetFoundation();
        ResetBaseSettings();
    }
};
