// The selected force, the unit that the player has picked, or the models of a unit that he may raise, in detail.
#pragma once

#include "commands/states/UWindow.h"

class TGroup;
class TSubUnit;
class TUnit;
class TUnitDef;

class TGUIInspector final : public TGUIWindow {
public:
    TGUIInspector();

protected:
    void Init() override;
    void Fill() override;

private:
    void ClearRows() const;
    /// Nothing when there is room for no more rows. Their widgets are btnBack, btnElt and lbEltName.
    struct TRow {
        TZekGraphicButton *Back, *Picture;
        TZekLabel* Text;
    };
    std::optional<TRow> GetRow(int row) const;
    /// Red: its sign or its words tell it as well, for those who can't tell it from green.
    static void Warn(const TRow& row);
    /// In the middle of a column that is that wide; the text follows it.
    static void SetPicture(const TRow& row, std::string_view picture, int width);
    /// `signWidth` is kept free beside the first.
    void SetTitles(std::string_view first, std::string_view second, std::string_view third, int signWidth = 0) const;
    /// On low screens it is folded, so that it begins below the bars.
    void SetBack(int elements) const;

    void ShowUnitElements(const TUnit& unit) const;
    /// What a leader who stands alone is good at.
    void ShowAbilities(const TSubUnit& leader, int place) const;
    void ShowUnitDefModels(const TUnitDef& def);
    /// Gives the row behind the last.
    int ShowPrice(const TUnitDef& def, const TDoubleList& price, int place) const;
    /// Where recruits can gather, when the panel of recruits has no room for the names.
    void ShowRallyPlaces(int place) const;

    // --- The figures of the force: windows/hud/UGUIInspector_Force.cpp
    void ShowStackStatus(const TGroup& group) const;
    void SetFigure(int row, std::string_view picture, std::string_view text, std::string_view hint) const;
    /// With a gauge at the right edge.
    void SetGauge(int row, std::string_view picture, std::string_view gauge, std::string_view text,
                  std::string_view hint) const;
    void ShowCommand(const TGroup& group) const;
    void ShowStores(const TGroup& group) const;
    void ShowMobility(int row, const TGroup& group) const;
    void ShowBehaviour(int row, const TGroup& group) const;

    TColor NameColor = colWhite;
    std::string TitleFontID; ///< of the form; long names take a smaller one
};
