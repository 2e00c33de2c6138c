// Reading the buttons of the panels, and finding them.
#include "gui/UButtonDef.h"

#include "drawing/UMediaLibrarian.h"
#include "drawing/UThing.h"
#include "foundation/files/UFileParser.h"
#include "foundation/lists/UUIDs.h"
#include "gui/UScreenVariants.h"

TListButtons Buttons;

namespace {

constexpr std::string_view InvalidPicture = "InvalidBitmap.bmp";

std::unique_ptr<TButtonDef> ReadButton(const DataFile& record, std::string_view panel) {
    auto button = std::make_unique<TButtonDef>();
    button->UID = MakeSystemUID();
    button->FrontEndName = panel;
    button->Image = record.Text("Image", InvalidPicture);
    button->OverImage = record.Text("OverImage", button->Image);
    button->DownImage = record.Text("DownImage", button->Image);
    button->DisaImage = record.Text("DisaImage", NoPicture);
    button->OverMask = record.Text("OverMask", NoPicture);
    button->Hint = record.Text("Hint");
    button->UpAction = record.Text("UpAction", NoAction);
    button->Caption = record.Text("Caption");
    button->FontID = record.Text("FontID");
    button->ClickSound = record.Int("ClickSound", -1);
    const std::string place = record.Text("CapCoo", "0|0|0");
    button->CapX = GetIntField(place, 1);
    button->CapY = GetIntField(place, 2);
    button->CapColor = StrToRGBA(record.Text("CapColor", "0|0|0|255"));
    if (!record.Has("Image"))
        LogMsg({"TListButtons.Create", "Invalid Image for button:", button->OverImage, button->Hint, button->Caption,
                button->UpAction},
               Error);
    return button;
}

void LogUnknown(const char* operation, int uid, LogLevel level = Critical) {
    if (uid < 0)
        LogMsg({operation, "Undefined button (unknown UID:", uid, ")"}, level);
    else
        LogMsg({operation, "Button UID", uid, "not found"}, level);
}

} // namespace

const std::string& TButtonDef::GetImage(TButtonState state) const {
    static const std::string hidden(NoPicture);
    switch (state) {
    case TButtonState::Pressed: return DownImage;
    case TButtonState::Hovered: return OverImage;
    case TButtonState::Disabled: return DisaImage;
    case TButtonState::Hidden: return hidden;
    case TButtonState::Normal: break;
    }
    return Image;
}

int TButtonDef::GetImageWidth() const {
    return Media ? Media->GetImageWidth(Image) : 0;
}

int TButtonDef::GetImageHeight() const {
    return Media ? Media->GetImageHeight(Image) : 0;
}

void TListButtons::Load(std::string_view folder, int screenWidth) {
    Items.clear();
    const Lines files = FindFiles(JoinPath(folder, "*.fte"), Recurse::Yes);
    int filesRead = 0;
    for (const std::string& path : files) {
        const std::string variant = VariantForScreen(path, screenWidth);
        const bool replaced =
            path != variant && std::ranges::any_of(files, [&](const auto& other) { return SameText(other, variant); });
        if (replaced) continue;
        ++filesRead;
        for (const DataFile& record : DataFile(path).Records("{ButtonDef}", "{/ButtonDef}"))
            Items.push_back(ReadButton(record, LayoutName(path)));
    }
    LogMsg({"TListButtons.Create ", Count(), " buttons definitions loaded, from", filesRead, " frontend files."});
}

TButtonDef* TListButtons::Seek(int uid) const {
    // System UIDs rise in the order in which they are handed out.
    const auto found = std::ranges::lower_bound(Items, uid, {}, &TButtonDef::UID);
    return found != Items.end() && (*found)->UID == uid ? found->get() : nullptr;
}

TButtonDef* TListButtons::Fetch(int uid) const {
    TButtonDef* button = Seek(uid);
    if (!button) LogUnknown("TListButtons.Fetch", uid);
    return button;
}

bool TListButtons::IsButton(int uid) const {
    if (uid < 0) LogMsg({"TListButtons.IsButton", "Undefined button UID"}, Critical);
    return Seek(uid);
}

int TListButtons::GetUIDFromAction(int frontEndUID, std::string_view text, By kind) const {
    for (const auto& button : Items)
        if (button->FrontEndUID == frontEndUID && (kind == By::Hint ? button->Hint : button->UpAction) == text)
            return button->UID;
    LogMsg({"TListButtons.GetUIDFromAction", "action", text, "has no button attached"}, Critical);
    return NoUID;
}

std::string TListButtons::GetHint(int uid) const {
    const TButtonDef* button = Seek(uid);
    if (!button) LogUnknown("TListButtons.GetHint", uid);
    return button ? button->Hint : "";
}

std::string TListButtons::GetUpAction(int uid, bool quiet) const {
    const TButtonDef* button = Seek(uid);
    if (!button && !quiet) LogUnknown("TListButtons.GetUpAction", uid, Error);
    return button ? button->UpAction : "";
}

int TListButtons::GetParent(int uid) const {
    const TButtonDef* button = Seek(uid);
    if (!button) LogUnknown("TListButtons.GetParent", uid);
    return button ? button->FrontEndUID : NoUID;
}
