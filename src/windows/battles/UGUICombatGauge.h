// How the battle stands that is being fought while the turn is hosted.
#pragma once

#include "combat/UBattleTypes.h"
#include "commands/states/UWindow.h"

class TGUICombatGauge final : public TGUIWindow {
public:
    TGUICombatGauge() : TGUIWindow("GUICombatGauge") {}

protected:
    void Init() override;
    void Fill() override;

private:
    /// Three sentences, with what they have in common only once.
    void FillTexts(const TCombatGaugeInfos::TTexts& texts) const;
    void FillSide(std::string_view side, const TCombatGaugeInfos::TSide& infos, bool atSea) const;
};
