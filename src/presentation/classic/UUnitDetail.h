// The classic panel DETAILWIN: what a unit, or one that can be raised, is made of.
#pragma once

class TListThings;
class TUnit;
class TUnitDef;

void ExportUnitDetail(TListThings& list, const TUnit& unit);
void ExportUnitDefDetail(TListThings& list, const TUnitDef& def);
