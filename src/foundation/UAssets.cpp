// Arithmetic on cost records.
#include "foundation/UAssets.h"

#include "foundation/maths/UNumbers.h"

#include <algorithm>

int& TCosts::operator[](int slot) {
    return this->*AssetFields.at(slot);
}

int TCosts::operator[](int slot) const {
    return this->*AssetFields.at(slot);
}

void ClearAssets(TCosts& costs) {
    costs = {};
}

bool AssetsAreEmpty(const TCosts& costs) {
    return costs == TCosts{};
}

void AddAssets(TCosts& target, const TCosts& source) {
    for (const AssetField field : AssetFields) target.*field = ClampToInt(std::int64_t{target.*field} + source.*field);
}

void ScaleAssets(TCosts& costs, WithDays withDays, double factor) {
    for (const AssetField field : AssetFields)
        if (field != &TCosts::Days || withDays == WithDays::Yes) costs.*field = Round(costs.*field * factor);
}

TCosts MaxAssets(const TCosts& a, const TCosts& b, WithDays withDays) {
    TCosts larger;
    for (const AssetField field : AssetFields) larger.*field = std::max(a.*field, b.*field);
    if (withDays == WithDays::No) larger.Days = 0;
    return larger;
}

TPriceAndYield SplitAssets(const TCosts& costs) {
    TPriceAndYield terms;
    for (const AssetField field : AssetFields) {
        terms.Price.*field = std::max(costs.*field, 0);
        terms.Yield.*field = -std::min(costs.*field, 0);
    }
    return terms;
}
