// Reading and finding the kinds of map decorations.
#include "rules/UDoodadDef.h"

#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TDoodadDefs.Create ",
    .Extension = "dod",
    .Loaded = " doodads definitions loaded, out of ",
    .Files = " files.",
    .Getter = "TDoodadDefs.Get",
    .FallsBackToFirst = false,
};

constexpr std::string_view InvalidImage = "InvalidBitmap.bmp";

std::unique_ptr<TDoodadDef> ReadDoodad(const TDefFile& file, int position) {
    auto def = std::make_unique<TDoodadDef>();
    def->UID = file.Int("UID", NoUID);
    def->Layer = file.Int("z", -1);
    def->Name = file.Text("Name", Concat("Doodad", position));
    def->ImageID = file.Text("ImageID", InvalidImage);
    def->AltImageID = file.Text("AltImageID", def->ImageID);
    if (def->UID == NoUID) LogMsg({file.Loader, "Invalid UID for DoodadDef ", def->Name}, Error);
    if (def->Layer == -1) LogMsg({file.Loader, "no layer specified for DoodadDef ", def->Name}, Error);
    if (def->ImageID == InvalidImage) LogMsg({file.Loader, "Invalid image for DoodadDef ", def->Name}, Error);
    return def;
}

} // namespace

TDoodadDefs DoodadDefs;

TDoodadDefs::TDoodadDefs() : TDefList(ListInfo) {}

void TDoodadDefs::Load() {
    LoadFromFile(DoodadsFolder);
}

// Not through LoadFiles: every file gives a definition, whatever its UID.
void TDoodadDefs::LoadFromFile(std::string_view folder) {
    Clear();
    const Lines paths = FindFiles(Concat(folder, "\\*.", Info.Extension), Recurse::Yes);
    for (const std::string& path : paths) Add(ReadDoodad(TDefFile(path, Info.Loader), Count()));
    LogMsg({Info.Loader, Count(), Info.Loaded, paths.size(), Info.Files});
    SortAndCheck();
    Loaded = true;
}

const TDoodadDef* TDoodadDefs::Fetch(int uid) const {
    if (uid < 0) {
        LogMsg({"TDoodadDefs.Fetch", "Undefined doodad"}, Critical);
        return nullptr;
    }
    const TDoodadDef* def = TryGet(FastFind(Items, uid));
    if (!def) LogMsg({"TDoodadDefs.Fetch", "DoodadDef UID", uid, "not found"}, Critical);
    return def;
}

TDoodad::TDoodad(int defUID, int x, int y) : DefUID(defUID), X(x), Y(y) {
    if (DoodadDefs.IsLoaded())
        Def = DoodadDefs.Fetch(defUID);
    else
        LogMsg({"TDoodad.Create ", "DoodadDefs is not initialized"}, Error);
}
