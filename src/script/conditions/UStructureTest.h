// The options STRUCKIND, STRUCDEF, STRUCSUB, STRUCFAM and STRUCATR, by which a line says which structures it means.
#pragma once

#include "script/UKeywords.h"

class TStructure;

/// Of several criteria on a line, the last in the order above counts. Without any, all structures match.
class TStructureTest {
public:
    explicit TStructureTest(const TCall& call);
    bool operator()(const TStructure& structure) const { return !Matches || Matches(structure, Option); }

private:
    bool (*Matches)(const TStructure& structure, const TOption& option) = nullptr;
    TOption Option;
};
