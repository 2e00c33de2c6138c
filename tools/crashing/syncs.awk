# Reads the calls of one hosting, as Faults.cpp lists them, and names what a power cut could undo in the game's folder.
function folderOf(path) { sub(/\/[^\/]*$/, "", path); return path }
function demand(when, place) { for (place in unsynced) print "not on the disk " when ": " place; delete unsynced }

$3 !~ /\/Saves\// { next }
$1 == "write" { unsynced[$3] }
$1 == "sync" { delete unsynced[$3] }
$1 == "rename" {
    if ($4 ~ /\.complete$/) { demand("when the turn counts"); counted = 1 }
    if ($3 ~ /\.complete$/) demand("when the host file is replaced")
    if ($3 in unsynced) { delete unsynced[$3]; unsynced[$4] }
    unsynced[folderOf($4)]
    if ($4 ~ /\.ord$/ && $4 !~ /Backup|~CDV/) delete unsynced[$4] # the computer gives its orders anew
}
END {
    demand("at the end")
    if (!counted) print "no turn was stored"
}
