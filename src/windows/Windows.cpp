// All windows, in the order in which they are made. To add one, include its header and add its row.
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"
#include "windows/UWindowRegistry.h"

namespace {

const std::vector<TWindowRow> Rows = {
    // {stThing, [] { return inoUseNewWindowsCW; }, MakeWindow<TGUIThing>},
};

} // namespace

std::span<const TWindowRow> GetWindowRows() {
    return Rows;
}
