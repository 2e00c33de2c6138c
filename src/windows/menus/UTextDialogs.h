// The small dialogs that ask for one line of text. What is typed stands in GameStates.InputText.
#pragma once

#include "commands/states/UWindow.h"

class TTextDialog : public TGUIWindow {
public:
    void OnClose() override;
    /// The caret blinks behind the text.
    void OnFrame() override;
    /// As a click on its button; nothing while no text is typed.
    void Accept() override;

protected:
    TTextDialog(std::string_view rootName, int state, std::string_view complaint);
    void Init() override;
    void Fill() override;
    virtual void Confirm(const std::string& text) = 0;
    /// Of what is renamed, below the field.
    void TellFormerName(const std::string& name) const;

private:
    void Close() const;

    const int State;
    const std::string Complaint; ///< about the empty text
    std::optional<std::string> Shown;
};

/// A copy of the game in play.
class TGUINameNewGame final : public TTextDialog {
public:
    TGUINameNewGame();

private:
    void Confirm(const std::string& text) override;
};

class TGUIRenameGame final : public TTextDialog {
public:
    TGUIRenameGame();
    void OnClose() override;

private:
    void Init() override;
    void Fill() override;
    void Confirm(const std::string& text) override;

    std::string GameFile, FormerName; ///< the name as the lists show it
};

class TGUIRenameGroup final : public TTextDialog {
public:
    TGUIRenameGroup();

private:
    void Fill() override;
    void Confirm(const std::string& text) override;
};

/// The map moves to the region while its name is typed.
class TGUIRegionFinder final : public TTextDialog {
public:
    TGUIRegionFinder();
    /// Unless the place was accepted, the map goes back to where it was: also after Esc.
    void OnClose() override;

private:
    void Init() override;
    void Fill() override;
    void Confirm(const std::string& /*text*/) override { IsAccepted = true; }

    int CentreX = 0, CentreY = 0;
    bool IsAccepted = false;
};

/// Shows the text of the status line; nothing opens it.
class TGUIChangeUserPath final : public TGUIWindow {
public:
    TGUIChangeUserPath() : TGUIWindow("GUIChangeUserPath") {}

protected:
    void Fill() override;
};
