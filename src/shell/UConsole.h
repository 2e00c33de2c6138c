// The console for testers and makers of scenarios. Most commands only note a wish that the host, the map or the
// keys take up later.
#pragma once

#include "drawing/UThing.h"

class TConsole {
public:
    /// A typed character; Enter runs the line.
    void Type(char character);
    /// False when the line is no command.
    bool ExecuteCommand(std::string_view line);
    /// As a turn is hosted: what was asked for its start.
    void ApplyRequests();
    /// They were for another game.
    void ForgetRequests();
    void Export(TListThings& list) const;

    const std::string& GetCaption() const { return Caption; }

private:
    friend struct TConsoleCommands;

    struct TDiploAdd {
        int FromUID = NoUID, ToUID = NoUID, DefUID = NoUID;
    };

    Lines Memo = {"Welcome to the Z.E.K Console. Type '?' for Help."};
    std::string Caption = "Console", Line;
    int NextPlayer = NoUID, RegionToReveal = NoUID;
    std::vector<TDiploAdd> DiploAdds;
};

/// Which places of the map the number pad or the mouse moves by its leave; empty when none.
std::string DescribeConsoleEdits();
