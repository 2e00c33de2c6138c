// Whether the treasury will have the crowns when each payment of the turn falls due.
#pragma once

struct TBalance;
struct TBalanceScope;
class TDoubleList;
class TFaction;

/// For studies, better buildings, measures and works of the forces: after the pay and all income.
TDoubleList GetPricePaidLast(const TFaction& player);

/// The crowns that this turn's expenses will lack.
struct TMissingMoney {
    int Pay = 0; ///< of the forces, who get it before the taxes come in
    /// Of what is paid after all else: hurried studies, measures, better buildings and works of the forces.
    int Last = 0;
};
TMissingMoney GetMissingMoney(TFaction& player);

/// The overall balance, in which pay that can't be paid stays in the treasury.
TBalance ForecastBalance(TFaction& player, const TBalanceScope& scope);
