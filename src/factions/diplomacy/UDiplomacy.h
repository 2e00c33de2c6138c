// The diplomacy module (crises, clean-up, withdrawal after a peace) and the treaty matrix.
#pragma once

#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/ULog.h"

class TIntListSymMatrix;

/// Of groups that find no region to go home to.
enum class WithoutHome { Wait, ChangePlaces, AreLost };

class TDiplomacy {
public:
    /// A line of the host log, with Verbosity_Diplo only.
    static void Log(LogValues values, LogLevel level = Reporting, ForceFlush flush = ForceFlush::No);

    /// Removes duplicates from the game's list, and wars whose parties have a peace in effect.
    void CleanUpObjects();
    /// Hands the guest's control and structures in the owner's regions over, and sends its groups home.
    void WithdrawFromRegions(TFaction& guest, TFaction& owner, WithoutHome fate);
    void WithdrawFromEachOther(TFaction& first, TFaction& second);
    /// Brings home who helped an ally abroad.
    void RecallExpeditions(TFaction& faction);

    /// Whether what is in effect between the two has all that the option needs, and nothing that excludes it:
    /// factions/diplomacy/UFaction_Proposals.cpp
    static bool MeetsPrerequisites(const TFaction& first, const TFaction& second, const TDiplomacyDef& option);

    // --- Crises: factions/diplomacy/UDiplomacy_Crises.cpp, factions/diplomacy/UDiplomacy_CrisisEnd.cpp

    /// Without an initiator the parties are drawn. `stakeRegionUID` may be NoUID. True when a crisis began.
    bool GenerateNewCrisis(TFaction* initiator, TFaction* target, int stakeRegionUID);
    /// Plays out those that both sides have had a turn to plan for.
    void ProcessCrises();
    TDiploObject* GetCrisisInEffect(const TFaction& faction) const;
    /// The faction's crisis that is reported in that turn.
    TDiploObject* GetFinishedCrisis(const TFaction& faction, int turn) const;
};

/// A list of numbers for each pair of factions. No rule uses them, but saved games have a line for it.
class TTreatyMatrix {
public:
    TTreatyMatrix();
    ~TTreatyMatrix();

    void AddFaction(int factionUID);
    void Clear();
    std::string Serialize() const;
    bool UnSerialize(std::string_view text);

private:
    std::unique_ptr<TIntListSymMatrix> Matrix;
};
