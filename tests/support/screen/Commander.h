// A player who commands forces: what the tests of orders share.
#pragma once

#include "support/screen/Player.h"

class TGameEvent;
class TGroup;

class Commander : public Player {
public:
    /// Nobody asks him to plan his battles or to read their reports, unless the settings say so.
    explicit Commander(TSize window = {1366, 768}, std::string_view settings = {}, std::string_view game = "Narrows",
                       const std::function<void(TGameFiles&)>& change = {});

    /// Onto the map, with no news before it.
    void Start();
    /// Begins another game of The Narrows, as Caldrevin (1) or as the League (2).
    void StartNew(int side);
    /// The list of the main menu.
    void OpenSavedGames();
    /// Its row there, counted from 1.
    static int FindSavedGame(std::string_view name);
    /// Goes on with a saved game, as its first side or its second.
    void TakeUp(std::string_view game, int side = 1);
    /// Of the player. After a hosted turn it is another object, and a group of one unit may have another name.
    static TGroup& Force(std::string_view name);
    /// Selects it, also when it shelters in a town.
    TGroup& Select(std::string_view force);
    /// Selects it, and brings both it and the region on the screen.
    TGroup& Show(std::string_view force, std::string_view region);
    /// Shows both, and drags the force there.
    TGroup& Send(std::string_view force, std::string_view region);
    /// Of a special order, on the page of the force's panel that is open. Empty when it is not there.
    static std::string FindOrderButton(int order);
    /// Gives the selected force a special order, by its button.
    void GiveOrder(int order);
    /// Where he is asked, his staff plans the battles.
    void EndTurn();
    /// The same up to the first day. What has no answer yet is put to him first, and stays open.
    void BeginHosting();
    /// Closes the pages that open by themselves when a turn begins.
    void ReadNews();
    /// Closes the page of a lesson, in both interfaces.
    void CloseLesson();
    /// In the tutorial: marches on the town until the first battle is over, and gives its message.
    TGameEvent& FightAtRedferry();
    /// The same once the turn is being hosted.
    void WaitForNextTurn(int turn);
};
