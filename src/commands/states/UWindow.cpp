// Finding, filling and binding the widgets of a window.
#include "commands/states/UWindow.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "gui/UFrontEnd.h"

TGUIWindow::TGUIWindow(std::string_view rootName) : RootName(rootName) {
    if (RootName.empty()) return;
    Root = Widgets.Get<TZekMainForm>(RootName, Missing::Ignore);
    if (!Root) throw TFault(RootName + " is missing.");
}

template <class Body>
void TGUIWindow::RunLogged(std::string_view routine, Body&& body) const {
    const std::string operation = "T" + RootName + "." + std::string(routine);
    Guarded(operation.c_str(), body);
}

void TGUIWindow::InitOnce() {
    if (Initialised) return;
    Init();
    Initialised = true;
}

/// It also stays clear of the bars above the map.
void TGUIWindow::StandBesideMinimap(int shadow) const {
    constexpr int frame = 12, gap = 8;
    const auto inWindow = [zoom = Root->GetZoom()](int pixels) { return MulDiv(pixels, NaturalSize, zoom); };
    const int room = (inWindow(RenderInfos.ScreenWidth) - Root->Width) / 2;
    const int above = (inWindow(RenderInfos.ScreenHeight) - Root->Height) / 2 + Root->Top;
    const int besideMap = inWindow(FrontEnds.Minimap.X + FrontEnds.Minimap.Width + frame + gap) - shadow;
    Root->OffsetX = std::clamp(besideMap - room, 0, std::max(room, 0));
    Root->OffsetY = std::max(inWindow(EndOfBars) - shadow - above, 0);
}

void TGUIWindow::Update() {
    RunLogged("Update", [&] {
        const ScopedValue zoom(TextZoom, Root ? Root->GetZoom() : NaturalSize);
        InitOnce();
        Fill();
    });
}

std::string TGUIWindow::RowName(std::string_view name, int row) {
    return std::string(name) + (row < 10 ? "0" : "") + std::to_string(row);
}

std::string TGUIWindow::CellName(std::string_view name, int row, int column) {
    return RowName(name, row) + "_" + std::to_string(column);
}

// --- Widgets

void TGUIWindow::SetText(std::string_view label, std::string_view text) const {
    if (auto* widget = Find<TZekLabel>(label)) widget->SetCaption(text);
}

void TGUIWindow::SetImage(std::string_view image, std::string_view picture) const {
    if (auto* widget = Find<TZekImage>(image)) widget->SetImage(picture);
}

void TGUIWindow::SetHint(std::string_view widget, std::string_view hint) const {
    if (auto* found = Find(widget)) found->SetHint(hint);
}

void TGUIWindow::SetVisible(std::string_view widget, bool visible) const {
    if (auto* found = Find(widget)) found->Show(visible);
}

void TGUIWindow::OnClick(std::string_view widget, std::function<void()> action, WhileHosting hosting) {
    if (auto* found = Find(widget)) OnClick(*found, std::move(action), hosting);
}

void TGUIWindow::OnClick(TZekDxComponent& widget, std::function<void()> action, WhileHosting hosting) {
    widget.OnClick = MakeEvent(std::move(action), hosting);
}

void TGUIWindow::OnChoice(std::string_view widget, std::function<void()> action, WhileHosting hosting) {
    if (auto* found = Find(widget)) OnChoice(*found, std::move(action), hosting);
}

void TGUIWindow::OnChoice(TZekDxComponent& widget, std::function<void()> action, WhileHosting hosting) {
    const auto choose = [this, action = std::move(action)] {
        PlayTick();
        action();
        Update();
    };
    OnClick(widget, choose, hosting);
}

void TGUIWindow::Bind(std::initializer_list<TCommand> commands, std::string_view sound) {
    for (const TCommand& command : commands) {
        SetHint(command.Button, command.Hint);
        OnClick(command.Button, [run = command.Run, sound = std::string(sound)] {
            run();
            if (!sound.empty()) Display().PlaySound(sound);
        });
    }
}

TWidgetEvent TGUIWindow::MakeEvent(std::function<void()> action, WhileHosting hosting) {
    return [this, action = std::move(action), hosting](TZekDxComponent& sender) {
        if (IsHosting() && hosting == WhileHosting::Ignore) return;
        RunLogged(sender.Name.substr(sender.Name.find('.') + 1), action);
    };
}

void TGUIWindow::Clear(TZekDxComponent& widget) {
    widget.OnClick = nullptr;
    widget.GripOfUID = NoUID;
    widget.SetHint("");
    if (auto* button = dynamic_cast<TZekGraphicButton*>(&widget)) button->Reset();
    if (auto* image = dynamic_cast<TZekImage*>(&widget)) image->Clear();
    if (auto* label = dynamic_cast<TZekLabel*>(&widget)) label->SetCaption("");
}

// --- Lists

void TGUIWindow::SetListSize(int visibleRows, int entryCount) const {
    Root->VisibleRows = visibleRows;
    Root->RowCount = entryCount;
    Root->SetScrollPos(std::clamp(Root->ScrollPos, 0, std::max(entryCount - visibleRows, 0)));
}

void TGUIWindow::Scroll(int rows) {
    Root->SetScrollPos(Root->ScrollPos + rows);
    SetListSize(Root->VisibleRows, Root->RowCount);
    Update();
}

void TGUIWindow::BindScrolling(int rowsPerStep) {
    Root->OnScrollUp = [this, rowsPerStep](TZekDxComponent&) { Scroll(-rowsPerStep); };
    Root->OnScrollDown = [this, rowsPerStep](TZekDxComponent&) { Scroll(rowsPerStep); };
    Root->OnUpdate = [this](TZekDxComponent&) { Update(); };
}

// --- The layout by the width of the window

int TGUIWindow::GetStorageForWidth(int index) const {
    return Root->GetStorageInt(index, GetScreenSizeClass());
}

int GetScreenSizeClass() {
    constexpr int Widths[] = {1280, 1440, 1600, 1920};
    return 1 +
           static_cast<int>(std::ranges::count_if(Widths, [](int width) { return RenderInfos.ScreenWidth >= width; }));
}
