// Game actors: the options that a faction can buy, and those it has bought. A fresh record is a cleared one.
#pragma once

#include "foundation/UAssets.h"
#include "foundation/UTypes.h"

/// A bought actor that is no unit.
struct TComplexActor {
    /// Together with the actor's UID these two name the entry.
    std::string SubType, SubKey;
    int Count = 0;
    /// Above 0 for the actor of its group that is in force.
    int Active = 0;
    std::string Text1, Text2, Text3;
    int Value1 = 0, Value2 = 0, Value3 = 0, Value4 = 0, Value5 = 0, Value6 = 0;

    bool operator==(const TComplexActor&) const = default;
};

/// An option on offer.
struct TActorPoolRec {
    TCosts Cost;
    int MaxUse = 0, MaxChoices = 1, ResetFreq = 0;
    std::string ImageID, Title, MsgString, ToolString;
    std::string SubType{NullText};
    int Param1 = 0, Param2 = 0, Param3 = 0;
    std::string SParam1, SParam2, SParam3;
    std::array<std::string, 4> TextChoice, ToolChoice;

    bool operator==(const TActorPoolRec&) const = default;
};

inline void ClearComplexActor(TComplexActor& actor) {
    actor = {};
}

inline void ClearActorPool(TActorPoolRec& record) {
    record = {};
}
