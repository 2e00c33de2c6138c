// The player's hands, through the events of the system, and his eyes.
#include "support/screen/Player.h"

#include "commands/UScreen.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/UFoundation.h"
#include "foundation/UGuard.h"
#include "game/UGameSim.h"
#include "gui/UZekLabel.h"
#include "gui/UZekMainForm.h"
#include "platform/CodePage.h"
#include "platform/FileSystem.h"
#include "support/screen/Finding.h"
#include "support/screen/Haste.h"
#include "support/screen/PlayedProgram.h"
#include "support/world/World.h"
#include "world/map/URegionDefs.h"

#include <SDL.h>

namespace {

constexpr std::pair<std::string_view, std::pair<int, SDL_Keycode>> ModifierKeys[] = {
    {"Ctrl", {KMOD_LCTRL, SDLK_LCTRL}}, {"Shift", {KMOD_LSHIFT, SDLK_LSHIFT}}, {"Alt", {KMOD_LALT, SDLK_LALT}}};

/// Where the names of the system differ from what is printed on the keys.
constexpr std::pair<std::string_view, const char*> KeyNames[] = {
    {"Enter", "Return"}, {"Esc", "Escape"}, {"Page Up", "PageUp"}, {"Page Down", "PageDown"}};

void PushKey(Uint32 type, SDL_Keycode key) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym = {SDL_GetScancodeFromKey(key), key, Uint16(SDL_GetModState()), 0};
    SDL_PushEvent(&event);
}

void StrikeKey(SDL_Keycode key) {
    PushKey(SDL_KEYDOWN, key);
    PushKey(SDL_KEYUP, key);
}

/// Presses those of the names, and lets go of all others.
void HoldModifiers(std::string_view names) {
    int held = SDL_GetModState();
    for (const auto& [name, modifier] : ModifierKeys) {
        const auto& [bit, key] = modifier;
        const bool wanted = ContainsText(names, name);
        if (wanted == bool(held & bit)) continue;
        held ^= bit;
        SDL_SetModState(SDL_Keymod(held));
        PushKey(wanted ? SDL_KEYDOWN : SDL_KEYUP, key);
    }
}

void Strike(std::string_view key) {
    const std::size_t plus = key.find_last_of('+', key.size() - 2);
    std::string name(plus == key.npos ? key : key.substr(plus + 1));
    for (const auto& [ours, systems] : KeyNames)
        if (SameText(name, ours)) name = systems;
    const SDL_Keycode code = SDL_GetKeyFromName(name.c_str());
    if (code == SDLK_UNKNOWN) throw TFault(Concat("There is no key ", key));

    if (plus != key.npos) HoldModifiers(key.substr(0, plus));
    StrikeKey(code);
    HoldModifiers("");
}

void PushMove(TPoint place) {
    SDL_Event event{};
    event.type = SDL_MOUSEMOTION;
    event.motion.x = place.X;
    event.motion.y = place.Y;
    SDL_PushEvent(&event);
}

void PushButton(Uint32 type, TPoint place, Player::Button button) {
    constexpr Uint8 Numbers[] = {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE};
    SDL_Event event{};
    event.type = type;
    event.button.button = Numbers[int(button)];
    event.button.x = place.X;
    event.button.y = place.Y;
    SDL_PushEvent(&event);
}

void PushClick(TPoint at, Player::Button button) {
    PushButton(SDL_MOUSEBUTTONDOWN, at, button);
    PushButton(SDL_MOUSEBUTTONUP, at, button);
}

const TGroup* FindGroup(const TFaction& faction, std::string_view name) {
    for (const TGroup* group : faction.Groups)
        if (SameText(group->GetName(), name)) return group;
    return nullptr;
}

} // namespace

Player::Player(TSize window, std::string_view settings, const std::function<void(TGameFiles&)>& change,
               std::string_view game)
    : Program(std::make_unique<TPlayedProgram>(window, settings, change, game)) {}

Player::~Player() {
    Program.reset();
    ResetFoundation();
}

Player::Target Player::Group(std::string_view name) {
    const TGroup* group = GameSim->PlayerFaction ? FindGroup(*GameSim->PlayerFaction, name) : nullptr;
    for (const TFaction* faction : *GameSim->Factions)
        if (!group) group = FindGroup(*faction, name);
    if (!group) throw TFault(Concat("No group is called ", name));
    return {std::string(name), group->UID};
}

Player::Target Player::Region(std::string_view name) {
    return {std::string(name), NoUID, Rgn(name)};
}

// --- The mouse

void Player::Point(const Target& at) {
    PushMove(Find(at));
    Program->Settle();
}

void Player::Click(const Target& at, Button button) {
    const TPoint place = Find(at);
    PushMove(place);
    PushClick(place, button);
    Program->Settle();
}

void Player::DoubleClick(const Target& at) {
    const TPoint place = Find(at);
    PushMove(place);
    PushClick(place, Button::Left);
    PushClick(place, Button::Left);
    Program->Settle();
}

TPoint Player::Carry(const Target& from, const Target& to) {
    constexpr int firstStep = 24; // enough to count as a drag
    const TPoint start = Find(from);
    PushMove(start);
    PushButton(SDL_MOUSEBUTTONDOWN, start, Button::Left);
    Program->Settle();
    PushMove({start.X + firstStep, start.Y});
    Program->Settle();
    // Where it can be dropped may show only now, and panels make way for what is carried.
    const TPoint end = Find(to);
    PushMove({(start.X + end.X) / 2, (start.Y + end.Y) / 2});
    Program->Settle();
    PushMove(end);
    Program->Settle();
    return end;
}

void Player::Drag(const Target& from, const Target& to) {
    PushButton(SDL_MOUSEBUTTONUP, Carry(from, to), Button::Left);
    Program->Settle();
}

void Player::Wheel(int steps) {
    for (int step = 0; step < std::abs(steps); ++step) {
        SDL_Event event{};
        event.type = SDL_MOUSEWHEEL;
        event.wheel.y = steps > 0 ? 1 : -1;
        event.wheel.mouseX = RenderInfos.MouseX;
        event.wheel.mouseY = RenderInfos.MouseY;
        SDL_PushEvent(&event);
        Program->Settle();
    }
}

// --- The keyboard

void Player::Hold(std::string_view modifiers) {
    HoldModifiers(modifiers);
    Program->Settle();
}

void Player::Press(std::string_view key) {
    Strike(key);
    Program->Settle();
}

void StrikeAndClick(std::string_view key) {
    Strike(key);
    PushClick({RenderInfos.MouseX, RenderInfos.MouseY}, Player::Button::Left);
}

void Player::Type(std::string_view text) {
    for (const char character : text) {
        const bool capital = character >= 'A' && character <= 'Z';
        HoldModifiers(capital ? "Shift" : "");
        const SDL_Keycode key = capital ? character - 'A' + 'a' : static_cast<unsigned char>(character);
        PushKey(SDL_KEYDOWN, key);
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        std::ranges::copy(platform::WesternToUtf8({&character, 1}), event.text.text);
        SDL_PushEvent(&event);
        PushKey(SDL_KEYUP, key);
    }
    HoldModifiers("");
    Program->Settle();
}

void Player::Close() {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = SDL_WINDOWEVENT_CLOSE;
    SDL_PushEvent(&event);
    Program->Settle();
}

void Player::LookAt(const Target& at) {
    TPoint place;
    if (at.RegionUID != NoUID) {
        place = {RegionDefs.Get(at.RegionUID)->XC, RegionDefs.Get(at.RegionUID)->YC};
    } else {
        const TThing* thing = Program->GetRenderer().GetThings().FindByUID(at.ThingUID, TListThings::Seek::Pickable);
        const TGroup* group = nullptr;
        for (const TFaction* faction : *GameSim->Factions)
            if (!group) group = faction->GetGroupByUID(at.ThingUID);
        if (!thing && !group) throw TFault(Concat(at.Name, ": not on the map"));
        place = group ? TPoint{group->StartX, group->StartY} : TPoint{thing->X, thing->Y};
    }
    Program->CentreMap(place.X, place.Y);
    Wait(3);
}

// --- Waiting

void Player::Wait(int frames) {
    for (int frame = 0; frame < frames; ++frame) Program->NextFrame();
}

void Player::WaitUntil(std::string_view what, const std::function<bool()>& isTrue, int frames) {
    for (int frame = 0; frame < frames; ++frame) {
        if (isTrue()) return;
        if (Program->HasEnded()) throw TFault(Concat("The program ended while the test waited for ", what));
        Program->NextFrame();
    }
    throw TFault(Concat("Waited in vain for ", what, "; see ", Screenshot("failure")));
}

void Player::RepeatUntil(std::string_view what, const std::function<bool()>& isTrue,
                         const std::function<void()>& step) {
    constexpr int mostTimes = 100;
    for (int times = 0; times < mostTimes; ++times) {
        if (isTrue()) return;
        step();
    }
    throw TFault(Concat("Tried in vain to reach ", what, "; see ", Screenshot("failure")));
}

void Player::WaitFor(const Target& target, int frames) {
    WaitUntil(target.Name, [&] { return IsDrawn(target); }, frames);
}

bool Player::HasQuit(int frames) {
    for (int frame = 0; frame < frames && !Program->HasEnded(); ++frame) Program->NextFrame();
    return Program->HasEnded() && Program->HasSucceeded();
}

// --- Looking

bool Player::IsDrawn(const Target& target) const {
    return !Program->HasEnded() && IsOnScreen(Program->GetRenderer(), target);
}

const TListThings& Player::GetThings() const {
    return Program->GetRenderer().GetThings();
}

TPoint Player::Find(const Target& target) const {
    if (Program->HasEnded()) throw TFault("The program has ended");
    try {
        return FindOnScreen(Program->GetRenderer(), target);
    } catch (const TFault& reason) {
        throw TFault(Concat(target.Name, ": ", reason.what(), "; see ", Screenshot("failure")));
    }
}

const TSlaveThing* Player::FindText(std::string_view words) const {
    for (const auto& thing : GetThings())
        for (const TSlaveThing& slave : thing->Slaves)
            if (const auto* text = std::get_if<TDrawText>(&slave.Drawing); text && ContainsStr(text->Text, words))
                return &slave;
    return nullptr;
}

const TSlaveThing* Player::FindPicture(std::string_view name) const {
    for (const auto& thing : GetThings())
        for (const TSlaveThing& slave : thing->Slaves)
            if (ContainsStr(slave.Picture, name)) return &slave;
    return nullptr;
}

Lines Player::Texts(const std::string& windowOrPanel) const {
    Lines texts;
    const int window = GetWindowUID(windowOrPanel);
    // Labels draw things of their own.
    if (const TZekMainForm* form = Widgets.GetFormByUID(window); form && form->IsInCurrentState())
        for (TZekDxComponent* widget : form->GetWidgets())
            if (auto* label = dynamic_cast<TZekLabel*>(widget); label && label->Visible)
                std::ranges::copy_if(label->GetShownLines(), std::back_inserter(texts),
                                     [](const std::string& line) { return !Trim(line).empty(); });
    for (const auto& thing : Program->GetRenderer().GetThings()) {
        if (thing->UID != window && thing->Subspace != window) continue;
        for (const TSlaveThing& slave : thing->Slaves)
            if (const auto* text = std::get_if<TDrawText>(&slave.Drawing)) texts.push_back(text->Text);
    }
    return texts;
}

std::string Player::Screenshot(std::string_view name) const {
    const std::filesystem::path path = BuildDir() / "screenshots" / Concat(name, ".png");
    std::filesystem::create_directories(path.parent_path());
    if (!Program->GetCanvas().ReadPixels().WritePng(platform::GamePath(path.string())))
        throw TFault(Concat("Cannot write ", path.string()));
    return path.string();
}

Lines Player::TakeSounds() {
    return std::exchange(Program->Sounds, {});
}

void Player::ExpectBox(std::string text, DialogButton answer) {
    Program->Boxes.push_back({std::move(text), answer});
}

bool Player::HasSeenBoxes() const {
    return Program->Boxes.empty();
}
