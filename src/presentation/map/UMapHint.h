// The hint of a region or a force: a card with a flag, a name and a few facts. Whoever leaves the mouse there for
// longer reads below them all that is known.
#pragma once

#include "foundation/lists/ULists.h"

#include <functional>
#include <string>

class TListThings;

class TMapHint {
public:
    /// The note says where it is, or what it is like there.
    void SetHead(std::string_view flag, std::string_view name, std::string_view note);
    /// The sign is that of a picture "Fact_star.png". Of many facts the first ones count.
    void Add(std::string_view sign, std::string_view text);
    /// One of the forces there: these all count.
    void AddForce(std::string_view sign, std::string_view text);
    /// What is bad for the player: red, and below all others.
    void Warn(std::string_view sign, std::string_view text);

    /// The details tell nothing that stands above them; they are asked for when somebody waits for them.
    void Show(TListThings& list, const std::function<Lines()>& getDetails = nullptr) const;

private:
    std::string Head;
    Lines Facts, Forces, Warnings;
};

class TRegionCmn;
/// What a region's town is worth, how strong it is and what lies in its stores: URegionToolTip.cpp
void AddTownFacts(TMapHint& hint, const TRegionCmn& region);
/// What letting go of a force over a town would do, or why it is refused.
struct TDropForecast {
    std::string Offer, Refusal;
};
/// While the mouse holds something there.
void ShowDropHint(TListThings& list, const TRegionCmn& region, const TDropForecast& forecast = {});

/// A number or a name that stands out in a fact.
std::string Emphasize(std::string_view text);
std::string Emphasize(int number);
