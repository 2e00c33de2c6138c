// One air battle as one faction saw it, and the text in which its message carries it.
#pragma once

#include "foundation/UTypes.h"

#include <array>

class TSubUnit;

/// A plane in a report.
struct TCRSUInfo {
    int ModelUID = 0;
    std::string Name;
    int ExperienceLevel = 0;
    int Hits = 0;
    int Cohesion = 0;
    int LeaderRank = 0;
    int FactionDefUID = 0;

    static std::string FromSubUnit(const TSubUnit& element);
    void Parse(std::string_view text);
};

/// A leader in a report. The format has room for leaders, but no battle writes any.
struct TCRLdrInfo {
    int ID = 0;
    std::array<std::string, 2> Texts;
    std::array<int, 7> Values{};

    void Parse(std::string_view text);
};

namespace ReportInt {
enum : int { RegionUID, Turn, Weather, RoundsFought = 32 };
}

/// Of each pair of lists the own side's comes first, the other side's in the slot after it.
namespace ReportText {
enum : int { Leaders = 0, StartPlanes = 2, InsertPlanes = 4, EndPlanes = 6, Combats = 15 };
}

enum class OwnSide : bool { No, Yes };

class TComplexReport {
public:
    static constexpr int SlotCount = 96;

    struct TSide {
        std::vector<TCRLdrInfo> Leaders;
        std::vector<TCRSUInfo> StartPlanes;
        std::vector<TCRSUInfo> InsertPlanes; ///< after the last round
        std::vector<TCRSUInfo> EndPlanes;    ///< those that did not turn back
    };
    struct TCombat {
        int Key = 0;
        std::string Text;
    };

    std::array<int, SlotCount> Integers{};
    std::array<std::string, SlotCount> Texts;

    // What Parse finds in the texts. Side 1 is everybody who is not at war with the report's faction.
    TSide Side1, Side2;
    std::vector<TCombat> Combats;

    void AddStartPlane(const TSubUnit& element, OwnSide own);
    void AddInsertPlane(const TSubUnit& element, OwnSide own);
    void AddEndPlane(const TSubUnit& element, OwnSide own);
    void AddCombat(std::string_view record);

    std::string Serialize() const;
    /// Never fails: what is missing reads as 0 or as an empty text.
    void Parse(std::string_view text);

private:
    void AddPlane(int ownSlot, const TSubUnit& element, OwnSide own);
};
