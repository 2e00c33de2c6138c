// Cost records in the files of definitions, and as resource lists, which map merchandise UIDs to amounts.
#pragma once

#include "foundation/UAssets.h"

#include <span>
#include <string_view>

class TDefFile;
class TDoubleList;

struct TAssetKey {
    std::string_view Name;
    AssetField Field;
};

/// Reads the keys "<prefix>Money", "<prefix>Steel" and so on. `ownKeys` are those that only this kind of file has;
/// they win over a common key for the same asset.
TCosts ReadAssets(const TDefFile& file, std::string_view prefix, std::span<const TAssetKey> ownKeys);

/// The UID of the merchandise that stands for a slot of the record; NoUID when none does.
int CostMerchandise(int slot);

/// Amounts below 1 are left out.
TDoubleList CostRecordToResourceList(const TCosts& costs);
/// Adds to what the list holds; a pair that falls below 1 leaves it.
void AddCostRecordToResourceList(const TCosts& costs, TDoubleList& list);
/// Merchandises that are no assets are ignored.
TCosts ResourceListToCostRecord(const TDoubleList& list);
