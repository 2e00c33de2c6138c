// Frames, the mouse and what was drawn, for the tests of the widgets.
#include "gui/Fixture.h"

#include "foundation/texts/ULocalize.h"

GuiTest* GuiTest::Current = nullptr;

GuiTest::GuiTest() {
    Current = this;
    RenderInfos = {};
    RenderInfos.ScreenWidth = 1024;
    RenderInfos.ScreenHeight = 768;
    Fonts.Add({.Size = 10});
    Fonts.Add({.Size = 20});
    OpenStates.Set(stOptions, true);
    WidgetHooks = {
        .ShowDelayedToolTip = [](TListThings&, const Lines& lines,
                                 bool) { Current->Hints.insert(Current->Hints.end(), lines.begin(), lines.end()); },
        .CloseState = [](int state) { OpenStates.Set(state, false); },
        .BindFrontEndVariable = nullptr,
        .ClipboardText = [] { return Current->Clipboard; }};
}

GuiTest::~GuiTest() {
    Widgets.Clear();
    Dataset.fill("");
    OpenStates = {};
    RenderInfos = {};
    WidgetHooks = {};
    Media = nullptr;
    Current = nullptr;
}

void GuiTest::Paint(std::string_view name, int width, int height) {
    const std::string file = Temp.Write("Pictures/" + std::string(name) + ".png", "");
    ASSERT_TRUE(platform::Picture(width, height, platform::White).WritePng(file));
}

void GuiTest::Load(std::string_view widgets, std::string_view formData) {
    Temp.Write("Forms/Main.dfm", Concat("object Form1: TMainForm\n"
                                        "  Caption = 'Main'\n  Left = 100\n  Top = 50\n"
                                        "  ClientWidth = 400\n  ClientHeight = 300\n",
                                        widgets,
                                        "\nobject Data: TZekDxFormDataD\n"
                                        "  GameState = stOptions\n  UID = 50900\n",
                                        formData, "\nend\n"));
    LoadFolder("Forms");
}

void GuiTest::LoadFolder(std::string_view folder, int screenWidth) {
    Library = std::make_unique<TMediaLibrarian>(nullptr, Temp.GamePath("Pictures"));
    Media = Library.get();
    Widgets.Load(Temp.GamePath(folder), screenWidth);
}

// --- Frames and the mouse

void GuiTest::Frame() {
    Hints.clear();
    auto things = std::make_unique<TListThings>();
    Widgets.Export(*things);
    things->Sort();
    Things = std::move(things);
    ++RenderInfos.FrameCounter;
    RenderInfos.HoveredUID = UIDAt(RenderInfos.MouseX, RenderInfos.MouseY, RenderInfos.HoveredThingUID);
}

int GuiTest::UIDAt(int x, int y, int& thingUID) const {
    const auto isIn = [](int left, int top, int width, int height) {
        return left >= 0 && left < width && top >= 0 && top < height;
    };
    thingUID = NoUID;
    for (int i = Things->Count() - 1; i >= 0; --i) {
        const TThing& thing = Things->Get(i);
        if (!thing.Pickable) continue;
        thingUID = thing.UID;
        for (const TSlaveThing& slave : thing.Slaves)
            if (slave.HasEvent && isIn(x - thing.X - slave.X, y - thing.Y - slave.Y, PictureWidth(slave.Picture),
                                       PictureHeight(slave.Picture)))
                return slave.UID;
        if (isIn(x - thing.X, y - thing.Y, thing.GetWidth(), thing.GetHeight())) return thing.UID;
    }
    return thingUID = NoUID;
}

void GuiTest::MoveTo(int x, int y) {
    RenderInfos.MouseX = FormX + x;
    RenderInfos.MouseY = FormY + y;
    Frame();
    Frame();
}

void GuiTest::Press(bool left) {
    (left ? RenderInfos.LeftDown : RenderInfos.RightDown) = true;
    RenderInfos.PressedUID = RenderInfos.HoveredUID;
    Frame();
}

void GuiTest::Release() {
    RenderInfos.LeftDown = RenderInfos.RightDown = false;
    RenderInfos.PressedUID = NoUID;
    Frame();
}

void GuiTest::Click(int x, int y) {
    MoveTo(x, y);
    Press();
    Release();
}

// --- What was drawn

std::optional<GuiTest::Shown> GuiTest::Find(std::string_view textOrPicture) const {
    for (const auto& thing : *Things) {
        const Shown place{thing->X - FormX, thing->Y - FormY, thing->Level, nullptr};
        if (thing->Picture == textOrPicture) return place;
        for (const TSlaveThing& slave : thing->Slaves) {
            const auto* text = std::get_if<TDrawText>(&slave.Drawing);
            if (text ? text->Text == textOrPicture : slave.Picture == textOrPicture)
                return Shown{place.X + slave.X, place.Y + slave.Y, place.Level, &slave};
        }
    }
    return std::nullopt;
}

TPoint GuiTest::PlaceOf(std::string_view textOrPicture) const {
    const auto found = Find(textOrPicture);
    if (!found) ADD_FAILURE() << textOrPicture << " is not shown";
    return found ? TPoint{found->X, found->Y} : TPoint{};
}

TColor GuiTest::ColorOf(std::string_view text) const {
    const auto found = Find(text);
    const auto* drawn = found && found->Slave ? std::get_if<TDrawText>(&found->Slave->Drawing) : nullptr;
    return drawn ? drawn->Color : 0;
}

Lines GuiTest::Texts() const {
    std::map<int, std::map<int, std::string>> byPlace;
    for (const auto& thing : *Things)
        for (const TSlaveThing& slave : thing->Slaves)
            if (const auto* text = std::get_if<TDrawText>(&slave.Drawing))
                byPlace[thing->Y + slave.Y][thing->X + slave.X] = text->Text;
    Lines texts;
    for (const auto& [y, line] : byPlace) {
        std::string& joined = texts.emplace_back();
        for (const auto& [x, text] : line) joined += text;
    }
    return texts;
}
