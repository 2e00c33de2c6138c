# Makes the table of tools/measure-campaign from the facts that playcampaign has told: player, seed, fact, details.
function row(figure, found, wanted) { printf "%-46s %-42s %s\n", figure, found, wanted }
function value(name,    field) { for (field = 5; field < NF; ++field) if ($field == name) return $(field + 1) }
function percent(part, whole) { return whole ? int(100 * part / whole + .5) : 0 }
function pair(a, b) { return a < b ? a "-" b : b "-" a }
function most(counts, name,    turn, best) {
    best = 0
    for (turn = 1; turn <= 60; ++turn) if (counts[name, turn] > counts[name, best]) best = turn
    return best
}

$3 == "failed" { ++failures; next }
{ game = $1 " " $2 }

$3 == "war" && $1 == "all" && $5 != "IXR" && $6 != "IXR" {
    sides = pair($5, $6)
    atWar[game, sides] = 1
    if (!(game SUBSEP sides in begun)) {
        begun[game, sides] = 1
        if (!(sides in wars)) order[++kinds] = sides
        ++wars[sides]
        ++starts[sides, $4]
    }
    if ($5 == "STU") ownWar[game] = 1
    if ($5 == "CDV" && $6 == "STU") { ++attacks; helped[game] = 0; attacked[game] = 1; if (atWar[game, "CDV-ORM"]) join(game) }
    if (sides == "CDV-ORM" && atWar[game, "CDV-STU"] && attacked[game]) join(game)
}
function join(game) { if (!helped[game]) ++helps; helped[game] = 1 }
$3 == "peace" && $1 == "all" {
    atWar[game, pair($5, $6)] = 0
    if (pair($5, $6) == "CDV-STU") attacked[game] = 0
    if ($7 >= 20) { ++peaces; if ($8 > 0) ++gains }
}

$3 == "plea" && $1 == "all" { ++pleas; if ($8 > 0) ++landOffers }

$3 == "crisis" && $1 == "all" { ++crises; ++crisesBy[$7] }

$3 == "nation" && $1 == "all" {
    won[$4] += value("won")
    income[$4] += value("revenue")
    upkeep[$4] += value("upkeep")
    growth = percent(value("most-men"), value("men"))
    if (growth > largest[$4]) largest[$4] = growth
    sumOfGrowth[$4] += growth
}
$3 == "turns" && $1 != "peace" { if ($1 == "all") ++games; if (!fewest || $4 < fewest) fewest = $4 }

$3 == "invaded" && !(game in invaded) { invaded[game] = 1; ++invasions[$1] }
$3 == "nation" && $1 == $4 && !value("won") { ++defeats[$1] }
$3 == "turns" { ++played[$1] }

$1 == "peace" && $3 == "town" { ++towns[$2]; if (towns[$2] > mostTowns) mostTowns = towns[$2] }
$1 == "peace" && $3 == "loyalty" { ++loyalties[$2]; if (loyalties[$2] > mostLoyalties) mostLoyalties = loyalties[$2] }
$3 == "lost" { ++lost }
$1 == "all" && $3 == "uprising" { ++uprisings[$5] }
$1 == "all" && $3 == "blunder" { ++blunders[$5] }

END {
    if (!games) { print "No game could be played."; exit 1 }
    row("In " games " games", "", "wanted")
    row("Won by Caldrevin, by the League", won["CDV"] + 0 ", " won["STU"] + 0, "at least 30 % each")
    row("Turns played", fewest, "48")
    row("Caldrevin without orders is invaded, loses", percent(invasions["CDV"], played["CDV"]) " %, " percent(defeats["CDV"], played["CDV"]) " %", "80 %, 100 %")
    row("The League without orders is invaded, loses", percent(invasions["STU"], played["STU"]) " %, " percent(defeats["STU"], played["STU"]) " %", "80 %, 100 %")
    for (kind = 1; kind <= kinds; ++kind) {
        sides = order[kind]
        turn = most(starts, sides)
        row("War " sides, "in " percent(wars[sides], games) " %, most often from turn " turn " (" percent(starts[sides, turn], games) " %)", "no turn above 25 %")
    }
    for (game in ownWar) ++ownWars
    row("The League begins a war", percent(ownWars, games) " %", "")
    row("Ormivel joins Caldrevin's wars on the League", helps + 0 " of " attacks + 0, "half of them")
    row("Peaces at a score of 20 that move land", gains + 0 " of " peaces + 0, "at least a third")
    row("Pleas for peace that offer land", landOffers + 0 " of " pleas + 0, "most of them")
    row("Crises; won, lost by who began, ended in war", crises + 0 "; " crisesBy["won"] + 0 ", " crisesBy["lost"] + 0 ", " crisesBy["war"] + 0, "a sixth to a tenth end in war")
    row("Upkeep of income: CDV, STU, ORM, MRV", percent(upkeep["CDV"], income["CDV"]) ", " percent(upkeep["STU"], income["STU"]) ", " percent(upkeep["ORM"], income["ORM"]) ", " percent(upkeep["MRV"], income["MRV"]) " %", "25 to 50 %")
    row("Armies grow at most to: CDV, STU", largest["CDV"] + 0 ", " largest["STU"] + 0 " % (on average " int(sumOfGrowth["CDV"] / games) ", " int(sumOfGrowth["STU"] / games) " %)", "250 %")
    row("Towns that change in a year of peace", mostTowns + 0, "at most 2")
    row("Loyalties that move by more than 10", mostLoyalties + 0, "0")
    row("Structures lost in the first turn", lost + 0, "0")
    row("Uprisings in Ormivel, in Caldrevin", uprisings["ORM"] + 0 ", " uprisings["CDV"] + 0, "")
    row("Blunders: prizes abandoned, hopeless attacks", blunders["abandoned"] + 0 ", " blunders["hopeless"] + 0, "few")
    row("Chances missed, forces starving for a month", blunders["idle"] + 0 ", " blunders["starving"] + 0, "few")
    row("Forces starving as a stronger enemy shuts them in", blunders["shut-in"] + 0, "")
    row("Landings that were seen coming: on empty coasts", blunders["undefended"] + 0 " of " blunders["undefended"] + blunders["defended"], "few")
    if (failures) { print failures " games could not be played."; exit 1 }
}
