// Windows without content: their states open and close, and show nothing of their own.
#pragma once

#include "commands/states/UWindow.h"

class TGUIOMBWarfare final : public TGUIWindow {
public:
    TGUIOMBWarfare() : TGUIWindow("") {}
};

class TGUINavBombard final : public TGUIWindow {
public:
    TGUINavBombard() : TGUIWindow("") {}
};

class TGUIWMCommerce final : public TGUIWindow {
public:
    TGUIWMCommerce() : TGUIWindow("") {}
};
