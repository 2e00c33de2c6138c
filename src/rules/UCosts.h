// Cost records as resource lists, which map merchandise UIDs to amounts.
#pragma once

#include "foundation/UAssets.h"

class TDoubleList;

/// The UID of the merchandise that stands for a slot of the record; NoUID when none does.
int CostMerchandise(int slot);

/// Amounts below 1 are left out.
TDoubleList CostRecordToResourceList(const TCosts& costs);
/// Adds to what the list holds; a pair that falls below 1 leaves it.
void AddCostRecordToResourceList(const TCosts& costs, TDoubleList& list);
/// Merchandises that are no assets are ignored.
TCosts ResourceListToCostRecord(const TDoubleList& list);
