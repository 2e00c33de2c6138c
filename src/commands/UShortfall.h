// What is lacking for an order that we cannot pay beside those already given this turn.
#pragma once

struct TCosts;

/// "Lacking: 12 capital. Set aside for this month's orders: 100 capital." Empty where the price can be paid, as of the
/// last UpdateBalance.
std::string DescribeShortfall(const TCosts& price);

/// Tells with that why the order is not taken.
void RefuseToPay(std::string_view text, const TCosts& price);
