// A clean foundation, default settings and a folder to write definition files into.
#pragma once

#include "foundation/UFoundation.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "rules/UDefFile.h"
#include "settings/USettings.h"
#include "support/Support.h"

class RulesTest : public testing::Test {
protected:
    RulesTest() { Reset(); }
    ~RulesTest() override { Reset(); }

    static void Reset() {
        ResetFoundation();
        ResetSettings();
        ClearLocalStrings();
    }

    /// The definition that a file with these lines gives.
    template <class Def>
    Def Read(std::string_view lines, int uid = 1) {
        Def def;
        def.UID = uid;
        def.Read(TDefFile(Folder.Write("one.txt", lines), "Test.Load"));
        return def;
    }

    TempFolder Folder;
};
