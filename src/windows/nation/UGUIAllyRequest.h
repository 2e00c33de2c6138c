// What the player asks of a military ally: to give more or less weight to regions, which he paints on the map.
#pragma once

#include "commands/states/UWindow.h"

enum class RequestScope;

class TGUIAllyRequest final : public TGUIWindow {
public:
    TGUIAllyRequest() : TGUIWindow("GUIAllyRequest") {}

    void OnClose() override;
    void OnFrame() override;

    /// One step up or down from what is asked there, or from what the ally thinks of the region himself.
    bool ClickRegion(int region, bool raise) override;

protected:
    void Init() override;
    void Fill() override;

private:
    void BindTool(std::string_view button, std::string_view hint, std::function<void()> action);
    void BindBrush(std::string_view button, std::string_view hint, RequestScope scope);
    void ShowAllies();

    int AllyUID = NoUID;   ///< kept over turns; another one takes the place of an ally who is none any more
    int CopiedUID = NoUID; ///< whose requests another ally can be given
    RequestScope Scope{1};
};
