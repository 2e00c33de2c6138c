// Reading the panels from their files, and putting them and their buttons in place.
#include "foundation/files/UFileParser.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "gui/UFrontEnd.h"
#include "gui/UScreenVariants.h"
#include "gui/UZekDxComponents.h"
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"

namespace {

constexpr int MaxStackPanelCapacity = 64;
constexpr std::string_view ShownFromTheStart[] = {"MAINMAP", "MAINMENUBACK", "VIRTUALSCR"};

std::optional<int> FindInt(const DataFile& file, std::string_view key) {
    const int value = StrToIntDef(file.Text(key));
    return value == NotANumber ? std::nullopt : std::optional(value);
}

/// Calls take(value) for Key0, Key1 and so on, or from another number, up to the first that is missing.
template <class Take>
void ReadNumbered(const DataFile& file, std::string_view key, int first, Take&& take) {
    for (int number = first;; ++number) {
        const auto value = file.Find(Concat(key, number), StripComments::Yes);
        if (!value) return;
        take(*value);
    }
}

TCoo ReadPlace(std::string_view text, int firstField) {
    return {GetIntField(text, firstField, '|', 0, Collapse::No),
            GetIntField(text, firstField + 1, '|', 0, Collapse::No)};
}

bool ReadFrame(const DataFile& file, TFrontEndDef& panel, std::string_view path) {
    const auto uid = FindInt(file, "UID");
    panel.Bitmap = file.Text("Bitmap");
    if (!uid || panel.Bitmap.empty()) {
        LogMsg({"TFrontEnd.Create", "Failed to retrieve key ", uid ? "Bitmap" : "UID", "in file", path}, Critical);
        return false;
    }
    for (const char* key : {"x", "y", "z"})
        if (file.Text(key).empty()) {
            LogMsg({"TFrontEnd.Create", "Failed to retrieve key", key, "in file", path}, Critical);
            return false;
        }
    const auto x = FindInt(file, "x"), y = FindInt(file, "y"), z = FindInt(file, "z");
    if (!x || !y || !z) {
        LogMsg({"TFrontEnd.Create", "x,y or z is not a numeric in file", path}, Critical);
        return false;
    }
    panel.UID = *uid;
    panel.X = *x;
    panel.Y = *y;
    panel.Z = *z;
    return true;
}

bool ReadElements(const DataFile& file, TFrontEndDef& panel, std::string_view path) {
    const auto capacity = FindInt(file, "Capacity");
    if (!capacity) {
        LogMsg({"TFrontEnd.Create", "Capacity is not a numeric in file", path}, Critical);
        return false;
    }
    panel.Capacity = panel.BaseCapacity = *capacity;
    ReadNumbered(file, "Coo", 1, [&](std::string_view value) {
        if (panel.ElementCoords.Count() < panel.Capacity) panel.ElementCoords.push_back(TCoo::CreateFromStr(value));
    });
    if (panel.ElementCoords.Count() >= panel.Capacity) return true;
    LogMsg({"TFrontEnd.Create", "Undefined Coordinate #", panel.ElementCoords.Count() + 1, "into file", path},
           Critical);
    return false;
}

void ReadContents(const DataFile& file, TFrontEndDef& panel) {
    panel.MulScrollAmount = file.Int("MulScrollAmount", 1, 0);
    panel.CanBeMoved = file.Flag("CanBeMoved");
    panel.DragDrop = file.Text("DragDrop");
    panel.Opacity = file.Int("Opacity", 255, 0);
    panel.GameState = file.Text("GameState", NoAction);
    panel.Anchor = file.Text("Anchor");
    ReadNumbered(file, "Btn", 1, [&](std::string_view value) {
        panel.ButtonCoords.push_back(ReadPlace(value, 2));
        panel.ButtonUIDs.push_back(NoUID);
    });
    ReadNumbered(file, "Slave", 0, [&](std::string_view value) {
        panel.SlaveImages.emplace_back(Trim(GetField(value, 1, '|', Collapse::No)));
        panel.SlaveCoords.push_back(ReadPlace(value, 2));
    });
    for (int number = 0;; ++number) {
        auto value = file.Find(Concat("Caption", number), StripComments::Yes);
        if (!value) value = file.Find(Concat("Various", number), StripComments::Yes);
        if (!value) break;
        panel.VariousCoords.push_back(ReadPlace(*value, 1));
    }
    ReadNumbered(file, "Param", 0, [&](std::string_view value) { panel.Params.push_back(StrToIntDef(value, 0)); });
    ReadNumbered(file, "StrParam", 0, [&](std::string_view value) { panel.StrParams.emplace_back(value); });
}

/// From the place in the file to that in the window.
void AnchorPanel(TFrontEndDef& panel, int screenWidth, int screenHeight) {
    const auto holds = [&](std::string_view word) { return ContainsStr(panel.Anchor, word); };
    const bool inMiddle = holds("VCenter");
    if (inMiddle) {
        const TSize size{panel.GetWidth(), panel.GetHeight()};
        panel.Zoom = GetWindowZoom({screenWidth, screenHeight}, size);
        panel.Y = ShiftOnScreen(panel.Y, size.Height, screenHeight, panel.Zoom);
    }
    screenWidth = MulDiv(screenWidth, NaturalSize, panel.Zoom);
    screenHeight = MulDiv(screenHeight, NaturalSize, panel.Zoom);
    if (holds("Right")) panel.X = screenWidth - panel.GetWidth() - panel.X;
    if (holds("Bottom")) panel.Y = screenHeight - panel.GetHeight() - panel.Y;
    if (holds("HCenter")) panel.X += screenWidth / 2 - panel.GetWidth() / 2;
    if (inMiddle) panel.Y += screenHeight / 2 - panel.GetHeight() / 2;
}

/// The layout for this window, under the name of the plain file.
std::unique_ptr<TFrontEndDef> LoadFrontEndFile(const std::string& plainFile, int screenWidth) {
    const std::string variant = VariantForScreen(plainFile, screenWidth);
    const std::string& path = FileExists(variant) ? variant : plainFile;
    const DataFile file(path);
    auto panel = std::make_unique<TFrontEndDef>();
    panel->Name = LayoutName(plainFile);
    if (!ReadFrame(file, *panel, path) || !ReadElements(file, *panel, path)) return nullptr;
    if (!FrontEnds.BindFrontEndVariable(panel->Name, panel->UID)) {
        LogMsg({"TFrontEnd.Create", "Failed to bind the front end to a variable, wrong name", "for file", path},
               Critical);
        return nullptr;
    }
    if (SameText(panel->Name, "STACKWIN") && panel->Capacity > MaxStackPanelCapacity) {
        LogMsg({"TFrontEnd.Create", "Stack panel can't have a capacity greater than", MaxStackPanelCapacity}, Critical);
        return nullptr;
    }
    ReadContents(file, *panel);
    return panel;
}

} // namespace

void TFrontEnd::Load(std::string_view folder, int screenWidth, int screenHeight) {
    Clear();
    WidgetHooks.BindFrontEndVariable = [](std::string_view name, int uid) {
        return FrontEnds.BindFrontEndVariable(name, uid);
    };
    Widgets.Load(folder, screenWidth);

    const Lines files = FindFiles(JoinPath(folder, "*.fte"), Recurse::Yes);
    int filesRead = 0;
    for (const std::string& path : files) {
        if (IsScreenVariant(path)) continue;
        ++filesRead;
        auto panel = LoadFrontEndFile(path, screenWidth);
        if (!panel) continue;
        AnchorPanel(*panel, screenWidth, screenHeight);
        Take(std::move(panel));
    }
    for (const auto& panel : Items) panel->ParentUID = FrontEndUID("MAINMAP");
    if (!inoUseNewWindowsCW && !GetFED("STACKWIN"))
        LogMsg({"TFrontEnd.Create", "Unable to find StackPanel definition"}, Critical);
    ReadAnimalRegions();
    LogMsg({"TFrontEnd.Create ", filesRead, " frontend definitions loaded, from", CountOf(files), " frontend files."});
}

void TFrontEnd::Take(std::unique_ptr<TFrontEndDef> panel) {
    std::erase_if(Items, [&](const auto& other) { return other->UID == panel->UID; });
    panel->Visible = Contains(ShownFromTheStart, std::string_view(UpperCase(panel->Name)));
    BindButtons(*panel);
    if (!panel->StrParams.empty()) {
        if (sysMenuBackTexSize > 0 && SameText(panel->Name, "MAINMENUBACK")) MenuBackTexture = panel->StrParams[0];
        if (SameText(panel->Name, "MAINMAP")) MapTexture = panel->StrParams[0];
    }
    Items.push_back(std::move(panel));
}

/// The k-th button of a file stands at its k-th place.
void TFrontEnd::BindButtons(TFrontEndDef& panel) {
    int place = 0;
    for (int i = 0; i < Buttons.Count() && place < CountOf(panel.ButtonUIDs); ++i) {
        TButtonDef& button = Buttons.Get(i);
        if (GetUIDByName(button.FrontEndName) != panel.UID) continue;
        button.FrontEndUID = panel.UID;
        panel.ButtonUIDs[place] = button.UID;
        const TCoo& corner = panel.ButtonCoords[place++];
        if (button.Image == "Minimap.bmp" && Minimap.ButtonUID == NoUID)
            Minimap = {button.UID, panel.X + corner.X, panel.Y + corner.Y, button.GetImageWidth(),
                       button.GetImageHeight()};
    }
}

/// The map shows an animal in the regions of each list.
void TFrontEnd::ReadAnimalRegions() {
    constexpr int FirstList = 3; // among the texts of the map's file
    const TFrontEndDef* map = GetFED("MAINMAP");
    if (!map || (rulColonialMode != RuleMode::Advanced && !inoMAP_Animals)) return;
    for (int k = 0; k < CountOf(AnimalRegionLists) && FirstList + k < CountOf(map->StrParams); ++k)
        for (const std::string_view region : Fields(map->StrParams[FirstList + k]))
            if (const int uid = StrToIntDef(region); uid != NotANumber) AnimalRegionLists[k].push_back(uid);
}
