// An event or a policy that asks the player to choose: up to four answers, of which one at most is given.
#pragma once

#include "commands/states/UWindow.h"

class TGUIMultiChoiceWin final : public TGUIWindow {
public:
    TGUIMultiChoiceWin() : TGUIWindow("GUIMultiChoiceWin") {}

    /// The options of that game actor with that name. Opened by a message, the window shows those of the message.
    void Open(int actorUID, std::string_view pool);

    void OnOpen() override;
    void OnClose() override;

protected:
    void Init() override;
    void Fill() override;

private:
    void FillChoice(int choice, const struct TActorPoolRec* options, int chosen);
    void Choose(int choice);
    void ShowStory(std::string_view text);
    void LayOut(bool large);
    void PlaceThird(bool isLast) const;
    void FoldFirstRow() const;
    void ShowPicture();

    int ActorUID = NoUID;
    std::string Pool, StoryFontID;
    bool IsLarge = false; ///< how its widgets stand now
};
