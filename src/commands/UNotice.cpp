// A notice stays as long as it takes to read.
#include "commands/UNotice.h"

#include "commands/UScreen.h"
#include "commands/game/UGameFolders.h"
#include "foundation/display/UReadingTime.h"
#include "foundation/files/UDataFaults.h"

void ShowNotice(std::string_view text) {
    SetStatusMessage(text, ReadingTime(text));
}

std::string JoinSentences(Lines sentences) {
    std::erase(sentences, "");
    return Join(sentences, " ");
}

void ShowFault(std::string_view unknown) {
    const std::string text = DataFault().empty() ? std::string(unknown) : WithoutSavesFolder(DataFault());
    if (text.empty()) return;
    SetStatusMessage(text);
    Screen.Status.WaitsForReader = true; // a turn takes its time, and few watch it all
}
