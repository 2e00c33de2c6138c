// One research among its neighbours: what it needs, all that follows from it, and what it rules out.
#pragma once

#include "commands/states/UWindow.h"

class TResearchDef;

class TGUIResearchTreeWin final : public TGUIWindow {
public:
    TGUIResearchTreeWin() : TGUIWindow("GUIResearchTreeWin") {}

    /// Shows it at once if the window is open. Another UID than a research's changes nothing.
    void SetTech(int defUID);

protected:
    void Fill() override;

private:
    /// A place in the tree. Whatever follows from a successor stands below it, further right.
    struct TNode {
        const TResearchDef* Def;
        int Depth, Parent; ///< the parent's place in the list
    };
    static void AddSuccessors(std::vector<TNode>& nodes, int parent);

    void ShowEffects(const TResearchDef& def) const;
    /// Its height.
    int FillTree(const TResearchDef& def);
    void FoldEmptyPaper(int treeHeight, bool hasExcluded) const;
    void ShowNode(const std::string& name, const TResearchDef* def, int left, int top);

    int Shown = 20;
};

/// A bar that is as exact as the figure.
std::string GetProgressPicture(int percent);
/// "Hurry: 40 crowns a turn"
std::string DescribeCostOfHurry(const TResearchDef& def, bool isStudied);
/// A line for each change; those that are alike share one: "Offensive fire, defensive fire: 10%".
std::string DescribeEffects(const TResearchDef& def);
/// "Not before January 1002", or nothing.
std::string DescribeMinDate(const TResearchDef& def);
