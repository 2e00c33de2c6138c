// What lists of UID objects report.
#include "foundation/lists/UUIDObject.h"

#include "foundation/UBaseSettings.h"
#include "foundation/texts/UText.h"

void ReportRedundantUID(int uid, std::string_view context) {
    LogMsg({"TUIDObjectList.IsRedundant on UID", uid, context}, FullDebug ? Error : Reporting);
}

void ReportIndexOutOfRange(std::string_view operation, std::string_view listName, int index, int count) {
    const std::string text = Concat(listName, listName.empty() ? "" : " ", "Index out of range (Index/MaxIndex):");
    LogMsg({operation, text, index, count - 1}, Critical);
}
