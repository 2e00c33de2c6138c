// The list of the turn's messages, of one kind or of all.
#pragma once

#include "commands/messages/UMessageCategories.h"
#include "commands/states/UWindow.h"

class TGameEvent;

class TGUIMsgCat final : public TGUIWindow {
public:
    TGUIMsgCat();

    /// Opens the list, also when the player has closed it.
    void OpenCategory(int category);

protected:
    void Init() override;
    void Fill() override;

private:
    void SetFilter(int category);
    void FillCategories();
    void ListLines();
    void FillRow(int row, int line);
    void ClearRow(int row) const;
    std::string ColorNames(const TGameEvent& message, std::string text, TColor ink) const;
    void ClickMessage(int index);

    /// A long message takes several.
    struct TLine {
        int Entry; ///< of the messages shown
        bool IsFirst;
        std::string Text;
    };
    std::vector<TLine> MessageLines;
    int Filter = AllMessages;
    int ListedTurn = -1; ///< in which the player has chosen it
};
