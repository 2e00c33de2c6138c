// Handing out UIDs.
#include "foundation/lists/UUIDs.h"

#include "foundation/ULog.h"

int GameUIDCounter = FirstGameUID;
int SystemUIDCounter = FirstSystemUID;
bool GameUIDFrozen = false;

namespace {

constexpr int HighestUID = std::numeric_limits<int>::max();
constexpr int GameUIDWarning = HighestUID - 1001;
constexpr int SystemUIDWarning = 998999, LastLowSystemUID = 999999;
/// System UIDs go on here, far from where games count, so that a click on a picture never hits a game object.
constexpr int FirstHighSystemUID = 1500000001;

} // namespace

int MakeGameUID(int uid, CheckUID check) {
    if (uid == NoUID || GameUIDFrozen) return uid;
    if (check == CheckUID::Yes && uid >= 0 && uid < GameUIDCounter) {
        LogMsg(
            {"UGlobProc", "Make Game UID, the UID is lower than the current usable UID:", uid, "cuUID", GameUIDCounter},
            Critical);
        uid = NewUID;
    }
    if (uid == NewUID) {
        uid = GameUIDCounter;
        if (uid == GameUIDWarning) LogMsg({"UGlobProc", "Make Game UID will stall within minutes!"}, Warning);
    }
    if (uid >= GameUIDCounter) GameUIDCounter = uid < HighestUID ? uid + 1 : uid;
    return uid;
}

void ResetGameUID() {
    GameUIDCounter = FirstGameUID;
}

int MakeSystemUID(int uid) {
    if (uid != NewUID) return uid;
    uid = SystemUIDCounter;
    if (uid == SystemUIDWarning) LogMsg({"UGlobProc", "Make System UID is coming within higher limit!"}, Warning);
    SystemUIDCounter = uid == LastLowSystemUID || uid == HighestUID ? FirstHighSystemUID : uid + 1;
    return uid;
}
