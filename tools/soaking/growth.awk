# Reads the rows of measure.awk for all turns of a campaign, and names what grows although it shouldn't.
BEGIN {
    # Forces and what was built, and a nation's history.
    mayGrow = "^(Group|Unit|SubUnit|Structure|Faction:103)$"
    # These hold an entry for each research, modifier, model, merchandise or region that has come up so far.
    fillsUp = "^(Faction:(95|96|97|100|109|119)|Gamesim:23|Region|StrucList|EventState)$"
    mostRises = 8
    mostGrowth = 4000
}
$1 ~ mayGrow { next }
!($1 in first) { first[$1] = last[$1] = $2 }
$2 > last[$1] { ++rises[$1] }
$2 < last[$1] { shrank[$1] = 1 }
{ last[$1] = $2 }
END {
    for (place in last) {
        onlyGrows = rises[place] > mostRises && !(place in shrank) && place !~ fillsUp
        if (onlyGrows || last[place] - first[place] > mostGrowth)
            print "the saved game grows:", place, "from", first[place], "to", last[place], "in", rises[place], "steps"
    }
}
