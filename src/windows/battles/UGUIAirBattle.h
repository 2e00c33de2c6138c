// The planes of both sides in an air battle: when it began, after its last round, and those that flew on.
#pragma once

#include "combat/air/UComplexReport.h"
#include "commands/states/UWindow.h"

class TGUIAirBattle : public TGUIWindow {
public:
    TGUIAirBattle() : TGUIAirBattle("GUIAirBattle") {}

protected:
    explicit TGUIAirBattle(std::string_view root) : TGUIWindow(root) {}
    void Init() override;
    void Fill() override;

private:
    /// Few planes are shown large, two with their names, and one with its state beside it.
    struct TArrangement {
        int Most, InRow, Percent, Gap;
    };
    static const TArrangement Arrangements[];
    static const TArrangement& Arrange(int mostPlanes);

    void FillNation(std::string_view side, const TComplexReport::TSide& report) const;
    void FillPlanes(std::string_view column, const std::vector<TCRSUInfo>& planes, std::string_view hint,
                    const TArrangement& places) const;
    /// Without one the place is empty.
    void FillPlane(std::string_view column, int place, const TCRSUInfo* plane, std::string_view hint,
                   const TArrangement& places, TPoint corner) const;
};

/// The same for a raid on the ground.
class TGUIAirBombing final : public TGUIAirBattle {
public:
    TGUIAirBombing() : TGUIAirBattle("GUIAirBombing") {}
};
