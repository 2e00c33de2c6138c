// checkgame GAME NOTES FILE: prints what a host file holds that no honest game does. What the folder NOTES remembers of
// the turns before tells which armies never get anywhere, which works are never finished, which towns are never at
// rest.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cstdlib>
#include <map>
#include <set>
#include <sstream>

namespace {

constexpr int MostTurnsStanding = 9, MostTurnsRaised = 18, MostCaptures = 10;

template <class... Words>
void Find(const Words&... words) {
    platform::PrintLine(Join({Concat(words)...}, " "));
}

// --- The turn as it stands

void CheckElement(const TGroup& group, const TSubUnit& element) {
    const struct {
        const char* Name;
        int Value, Limit;
    } stocks[] = {{"hits", element.Hits, element.MaxHits()},
                  {"cohesion", element.Cohesion, element.MaxCohesion()},
                  {"supply", element.SupplyGen, element.SupplyStore()},
                  {"ammunition", element.SupplyAmmo, element.AmmoStore()},
                  {"fuel", element.SupplyPower, element.PowerStore()}};
    for (const auto& [name, value, limit] : stocks)
        if (value < 0 || value > limit)
            Find(name, "of", element.GetName(), "in", group.GetName(), "is", value, "of", limit);
}

void CheckShares(const TRegionCmn& region) {
    const auto sum = [](const TDoubleList& shares) {
        int total = 0;
        for (const auto& [uid, share] : shares) total += share;
        return total;
    };
    for (const auto& [name, shares] : {std::pair{"peoples", &region.Ethnics}, {"creeds", &region.Religions}})
        if (!shares->IsEmpty() && sum(*shares) != 100) Find("the", name, "of", region.Name, "add up to", sum(*shares));

    int control = 0, loyalty = 0;
    for (const TFaction* faction : *GameSim->Factions) {
        const TRegion* view = faction->Regions->Find(region.UID);
        control += view ? view->Control : 0;
        loyalty += view ? view->Loyalty : 0;
    }
    if (control > 100) Find("control of", region.Name, "adds up to", control);
    if (loyalty != 0 && loyalty != 100 && GameSim->LoyaltyRule) Find("loyalties in", region.Name, "add up to", loyalty);
}

void CheckFriendships() {
    for (const TFaction* first : *GameSim->Factions)
        for (const TFaction* second : *GameSim->Factions)
            if (first->UID < second->UID && first->IsAllyOf(second) && first->IsAtWarWith(second))
                Find(first->GetTag(), "and", second->GetTag(), "are allies at war");
}

/// Whoever stands in the books twice fights and eats twice.
void CheckDoubles() {
    std::set<int> groups, units, elements, structures;
    const auto note = [](std::set<int>& seen, int uid, const char* kind, const std::string& name) {
        if (!seen.insert(uid).second) Find("there are two", kind, "with the UID", uid, "one is", name);
    };
    for (const TFaction* faction : *GameSim->Factions) {
        for (const TStructure* structure : faction->ListStructures())
            note(structures, structure->UID, "structures", structure->Name);
        for (const TGroup* group : faction->Groups) {
            note(groups, group->UID, "groups", group->GetName());
            for (const TUnit* unit : group->Units) note(units, unit->UID, "units", unit->GetName());
            for (const TSubUnit* element : group->Elements())
                note(elements, element->UID, "elements", element->GetName());
        }
    }
}

// --- The turns before

/// What each thing was like, and how often that has been so.
class TNotes {
public:
    explicit TNotes(const std::string& path) : Path(path) {
        for (const std::string& line : ReadLines(path).value_or(Lines())) {
            std::istringstream fields(line);
            std::string thing, state;
            int count = 0;
            if (fields >> thing >> state >> count) Before[thing] = {state, count};
        }
    }
    ~TNotes() {
        Lines lines;
        for (const auto& [thing, note] : Now) lines.push_back(Concat(thing, ' ', note.first, ' ', note.second));
        if (!WriteLines(Path, lines)) platform::PrintError("The notes cannot be written.");
    }

    /// The turns in a row.
    int CountSame(const std::string& thing, const std::string& state) {
        const auto before = Before.find(thing);
        const int count = before != Before.end() && before->second.first == state ? before->second.second + 1 : 1;
        Now[thing] = {state, count};
        return count;
    }
    /// The changes so far.
    int CountChanges(const std::string& thing, const std::string& state) {
        const auto before = Before.find(thing);
        const int count = before == Before.end() ? 0 : before->second.second + (before->second.first == state ? 0 : 1);
        Now[thing] = {state, count};
        return count;
    }

private:
    std::string Path;
    std::map<std::string, std::pair<std::string, int>> Before, Now;
};

void CheckProgress(TNotes& notes) {
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups)
            if (group->IsMoving() &&
                notes.CountSame(Concat("group", group->UID), Concat(group->StartSubSpace)) == MostTurnsStanding + 1)
                Find(group->GetName(), "of", faction->GetTag(), "has orders to march from", group->GetStartRegionName(),
                     "to", group->GetEndRegionName(), "and does not");
    for (const TFaction* faction : *GameSim->Factions) {
        for (const TStructure* structure : faction->ListStructures())
            if (!structure->IsBuilt() && notes.CountSame(Concat("site", structure->UID),
                                                         Concat(structure->BuildDaysLeft)) == MostTurnsStanding + 1)
                Find(structure->Name, "of", faction->GetTag(), "is never finished");
        for (const TGroup* group : faction->Groups)
            for (const TUnit* unit : group->Units)
                if (unit->HasMarkedElement() &&
                    notes.CountSame(Concat("recruit", unit->UID), "raised") == MostTurnsRaised + 1)
                    Find(unit->GetName(), "of", faction->GetTag(), "is never trained");
    }
    for (const TRegionCmn* region : *GameSim->Regions) {
        const TFaction* owner = GameSim->Regions->GetCityOwner(region->UID);
        if (owner && notes.CountChanges(Concat("town", region->UID), owner->GetTag()) == MostCaptures + 1)
            Find(region->Name, "has been taken", MostCaptures + 1, "times");
    }
}

bool Check(const std::string& folder, const std::string& notes, std::string_view file) {
    if (!SetGameFolder(folder, notes)) return false;
    const OnExit closeLogs(CloseLogs);
    if (!StartProgram() || !LoadDefinitions()) return false;
    TGameSim game;
    game.GameFileKind = GameFile::Host;
    if (!game.UnSerialize(ReadGameFile(platform::GamePath(file)))) return false;

    for (const TFaction* faction : *game.Factions)
        for (const TGroup* group : faction->Groups)
            for (const TSubUnit* element : group->Elements()) CheckElement(*group, *element);
    for (const TRegionCmn* region : *game.Regions) CheckShares(*region);
    CheckFriendships();
    CheckDoubles();
    TNotes before(JoinPath(notes, "before"));
    CheckProgress(before);
    return true;
}

} // namespace

int main(int argc, char** argv) {
    const Lines arguments = platform::CommandLine(argc, argv);
    const bool done = Guarded({"checkgame", Critical}, false, [&] {
        if (arguments.size() != 3) throw TFault("Usage: checkgame GAME NOTES FILE");
        return Check(platform::GamePath(arguments.at(0)), platform::GamePath(arguments.at(1)), arguments.at(2));
    });
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
