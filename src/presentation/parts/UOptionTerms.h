// What an option of a ministry costs and brings, as the player is told before he signs it.
#pragma once

#include "foundation/UAssets.h"

#include <string>

class TFaction;
struct TActorPoolRec;

/// The options on the page about industry.
inline constexpr int IndustryOption = 5034;

struct TOptionTerms {
    std::string Price, Gain;
};

/// `ministry` is the kind of the option, one of `Actor`.
TOptionTerms DescribeOptionTerms(const TFaction& player, int ministry, const TActorPoolRec& option);

/// The same of an answer, from 1; empty for one that the scenario gives no price.
std::string DescribeAnswerTerms(const TFaction& player, int ministry, const std::string& question, int answer);

/// What is lacking to sign it. Empty for one that is signed, and for one whose answers have their own prices.
std::string DescribeLackFor(const TFaction& player, int ministry, const TActorPoolRec& option);

/// Drafts and loans stay in force for a time: then they can be neither taken back nor asked for again.
bool IsOptionInForce(const TFaction& player, int ministry);

/// Whether signing it would do nothing, as an exchange while nobody has prisoners. What is signed can be taken back.
bool IsOptionIdle(const TFaction& player, int ministry, const TActorPoolRec& option);
