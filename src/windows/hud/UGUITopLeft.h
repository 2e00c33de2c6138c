// The nation at a glance: its flag, the ways to its recruits, decisions and forces, and its assets with their history.
#pragma once

#include "commands/states/UWindow.h"

class TFaction;

class TGUITopLeft final : public TGUIWindow {
public:
    TGUITopLeft() : TGUIWindow("GUITopLeft") {}

    void OnFrame() override;

protected:
    void Init() override;
    void Fill() override;

private:
    void BindFlag(const TFaction* player);
    void HideWhatDoesNotFit() const;
    void SetOutValues() const;
    void FillValue(std::string_view name, int value, std::string_view title, const std::string& text) const;
    void FillTransport(const TFaction& player) const;
    void FillOtherGoods(TFaction& player) const;

    bool IsBarBelowMilitary = false;
};
