// What is lacking for an order that we cannot pay beside those already given this turn.
#pragma once

#include <string>
#include <string_view>

struct TCosts;

/// "12 crowns, 1 steel". Empty where the price can be paid, as of the last UpdateBalance; so is the next.
std::string ListLacking(const TCosts& price);
/// "Lacking: 12 capital. Set aside for this month's orders: 100 capital."
std::string DescribeShortfall(const TCosts& price);

/// "We lack 12 crowns for this ...", for an answer that the other orders leave too little for. It is taken all the
/// same: the money may still come. `answer` counts from 1.
std::string DescribeLackForAnswer(int ministry, const std::string& question, int answer);

/// Tells with that why the order is not taken.
void RefuseToPay(std::string_view text, const TCosts& price);
