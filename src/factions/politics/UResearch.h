// The technologies and inventions that a faction knows, and how far it has got with each.
#pragma once

#include "factions/UFactionTypes.h"
#include "foundation/ULog.h"
#include "foundation/lists/UOwnedList.h"

class TFaction;
class TResearchDef;

class TResearchItem {
public:
    explicit TResearchItem(TFaction& owner) : Owner(owner) {}

    static constexpr int Mastery = 100;

    int UID = NoUID; ///< of the definition
    int Kind = -1;
    std::string Name = "RI";
    int Progress = 0;                      ///< percent
    int TurnKnown = -1, TurnMastered = -1; ///< set by the research phase only
    bool BoostRequested = false;           ///< the player pays for speed this turn

    bool IsMastered() const { return Progress == Mastery; }
    void SetProgress(int percent);
    void AddProgress(int delta);
    /// Ordinary progress, which keeps within the definition's MinPerc and MaxPerc.
    void SetProgressBounded(int percent);
    const TResearchDef* GetDefinition() const;
    /// What mastering it does: its modifier groups, and its event.
    void ApplyEffects(RunScript script);
    /// The effects of the groups that it adds, for the research window.
    std::string GetFacModTexts() const;

    /// Separators in the name are replaced, in the item too.
    std::string Serialize();
    bool UnSerialize(std::string_view text);

private:
    TFaction& Owner;
};

/// At most one item for each definition.
class TResearchList : public TOwnedList<TResearchItem> {
public:
    explicit TResearchList(TFaction& owner) : Owner(owner) {}

    TResearchItem* AddNew();
    /// A new item with the UID, name and kind of the definition.
    TResearchItem* AddNew(const TResearchDef& def);
    /// An index outside the list is logged and gives the first item.
    TResearchItem* Get(int index) const;
    TResearchItem* FindByDef(int defUID) const;
    bool IsKnown(int defUID) const { return FindByDef(defUID); }
    bool IsMastered(int defUID) const;

    std::string Serialize();
    /// One unreadable item leaves the list empty.
    bool UnSerialize(std::string_view text);

private:
    TFaction& Owner;
};

/// What it takes to work on a research. Some of it may still come; the rest bars the nation for good.
enum class ResearchNeeds { All, Lasting };
/// The first need that is not met, for the log; empty when the nation may.
std::string FindResearchBar(const TFaction& nation, const TResearchDef& def, ResearchNeeds needs);

struct TResearch {
    /// A line of the host log, with Verbosity_Tech only.
    static void Log(LogValues values, LogLevel level = Reporting, ForceFlush flush = ForceFlush::No);
};
