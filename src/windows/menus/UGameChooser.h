// What the lists of scenarios, saved games and replays share: the cards of the games, a filter by kind, and the chosen
// game with its sides.
#pragma once

#include "commands/states/UWindow.h"
#include "game/UGameFile.h"

class TFactionDef;

/// Which games are listed. The filter buttons have these as their number.
enum class GameKinds { All = -1, Tutorials = -2, Scenarios = -3, Campaigns = -4 };

class TGameChooser : public TGUIWindow {
public:
    /// Lists the games anew, and chooses the one that most players want.
    void OnOpen() override;
    /// The next time all kinds are listed.
    void OnClose() override;
    /// Begins the chosen game, unless the player has to choose his side first.
    void StartIfReady();
    /// Enter, the button, or a double click on a card.
    void Accept() override;
    bool CloseMenu() override;

protected:
    explicit TGameChooser(std::string_view rootName) : TGUIWindow(rootName) {}

    struct TChoice {
        std::string Path;
        TScenInfos Infos;
        std::string Fault; ///< why it can't be played, as a sentence
    };
    using TSideNations = std::span<const TFactionDef* const>;

    void Init() override;
    void Fill() override;

    // --- In which the lists differ
    virtual Lines FindGames() const = 0;
    /// Once all are listed. They stand in the order of their files.
    virtual void SortGames(std::vector<TChoice>& /*games*/) const {}
    /// Whether it is the one that is chosen when the window opens; else that is the first.
    virtual bool IsSuggested(const TChoice& /*choice*/) const { return false; }
    virtual const TFactionDef* FindSide(const TChoice& choice) const;
    /// False leaves the file out of the list.
    virtual bool IsListed(const std::string& path, LineSpan lines) const = 0;
    /// Why a file is listed that can't be played.
    virtual std::string FindFault(const std::string& /*path*/, LineSpan /*lines*/) const { return {}; }
    virtual std::string GetCardTitle(const TChoice& choice) const = 0;
    virtual std::string GetCardHint(const TChoice& choice, int number) const = 0;
    /// Beside its name, as a remark.
    virtual std::string GetDuration(const TChoice& choice) const = 0;
    virtual void ShowSide(const TChoice& /*choice*/, int /*side*/, TSideNations /*nations*/) const {}
    /// Stands in place of a description while no game is chosen.
    virtual std::string GetAdvice() const { return {}; }
    virtual void OnChosen(const TChoice& /*choice*/) const {}
    virtual void LockMenus(bool locked);
    /// A line of a menu, which is not there while it is locked.
    void Unlock(std::string_view button, bool unlocked);
    /// The player may have to decide about orders that are not saved yet.
    virtual bool MayStart() const;
    virtual void Start() = 0;

    /// For Start: what keeps the chosen game from being played, as far as it is known.
    static void TellWhyNotOpened(std::string_view name);

    const TChoice* GetChosen() const { return IsIndexOf(Chosen, Choices) ? &Choices[Chosen] : nullptr; }
    void ListGames();

    std::vector<TChoice> Choices;
    int Chosen = -1;
    const TFactionDef* Side = nullptr;
    GameKinds Kinds = GameKinds::All;

private:
    bool IsOfKind(LineSpan lines) const;
    void Choose(int entry);
    void ShowCard(int row, int entry);
    void ShowDetails();
    void ShowSides(const TChoice& choice);
    void PlaceFirstSide(bool isAlone);
    void ShowSideButton(const std::string& name, const TChoice& choice, int side, const TFactionDef& faction,
                        bool isPortrait);
    void ShowKinds(bool shown);
    void ChooseKinds(GameKinds kinds);

    /// Of a double click on a card.
    bool IsSecondClick(int entry);

    bool IsMenuOpen = false;
    int FirstSideMoved = 0;
    int ClickedEntry = -1;
    std::int64_t ClickTime = 0;
};
