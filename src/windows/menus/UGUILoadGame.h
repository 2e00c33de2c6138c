// Taking up a saved game again, and looking after the saved games. Its twin lists those whose replay can be watched.
#pragma once

#include "windows/menus/UGameChooser.h"

class TSavedGameChooser : public TGameChooser {
protected:
    using TGameChooser::TGameChooser;
    void Init() override;
    Lines FindGames() const override;
    /// The one that was played last, on the side that was played.
    bool IsSuggested(const TChoice& choice) const override;
    const TFactionDef* FindSide(const TChoice& choice) const override;
    std::string GetCardHint(const TChoice& choice, int number) const override;
    std::string GetDuration(const TChoice& choice) const override;
    std::string GetAdvice() const override;
    /// With Ctrl its folder is shown too.
    void OnChosen(const TChoice& choice) const override;
    void LockMenus(bool locked) override;

    /// With a line below the name, which is cut to fit.
    std::string GetTitleWith(std::string_view remark, const TChoice& choice) const;
};

class TGUILoadGame final : public TSavedGameChooser {
public:
    TGUILoadGame() : TSavedGameChooser("GUILoadGame") {}

protected:
    void Init() override;
    void Fill() override;
    /// Also those that were made for the other value of sysNFS.
    Lines FindGames() const override;
    bool IsListed(const std::string& /*path*/, LineSpan /*lines*/) const override { return true; }
    std::string FindFault(const std::string& path, LineSpan lines) const override;
    std::string GetCardTitle(const TChoice& choice) const override;
    std::string GetCardHint(const TChoice& choice, int number) const override;
    std::string GetAdvice() const override;
    void ShowSide(const TChoice& choice, int side, TSideNations nations) const override;
    void Start() override;

private:
    void Delete();
    void Restore();
    void Rename();
};

class TGUILoadReplay final : public TSavedGameChooser {
public:
    TGUILoadReplay() : TSavedGameChooser("GUILoadReplay") {}

protected:
    bool IsListed(const std::string& path, LineSpan lines) const override;
    std::string GetCardTitle(const TChoice& choice) const override;
    std::string GetDuration(const TChoice& choice) const override;
    void Fill() override;
    /// The game in play stays as it is.
    bool MayStart() const override { return true; }
    void Start() override;

private:
    /// Of the chosen side; none when no turn was recorded.
    std::string FindReplay() const;
};
