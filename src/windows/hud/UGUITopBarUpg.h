// The keys of the ledger's pages, and three figures that matter in the present map mode.
#pragma once

#include "commands/states/UWindow.h"

class TGUITopBarUpg final : public TGUIWindow {
public:
    TGUITopBarUpg();

protected:
    void Fill() override;
};
