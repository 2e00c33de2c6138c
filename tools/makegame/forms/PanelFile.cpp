// One panel of the classic interface: its picture, buttons and places, in the game's own format.
#include "makegame/forms/PanelFile.h"

#include "makegame/forms/Layout.h"
#include "makegame/forms/WidgetFile.h"

#include <algorithm>

namespace makegame {

namespace {

/// The panels that the game knows. Their places in this list give their UIDs.
constexpr std::string_view PanelNames[] = {
    "MAINMAP",     "DETAILWIN",   "STACKWIN",    "MAINMENUBACK", "MAINMENU",    "MINIMAP",          "MAINBAR",
    "ECONWIN",     "FACTIONPICK", "VIRTUALSCR",  "FILEPICK",     "MAPMENU",     "MESSAGES",         "MAPFRAME",
    "ECODETAIL",   "MSGDETAIL",   "MODELDETAIL", "BATTLEREPORT", "EVENTWINDOW", "OPTIONS",          "LEDGER",
    "YESNODIALOG", "STRINGEDIT",  "SCOREWIN",    "TUTORWIN",     "HOSTSCALE",   "CREDITS",          "PROGRESS",
    "REPLAY",      "COMMERCWIN",  "COLONIALWIN", "DIPLOWIN",     "SOCIALWIN",   "MULTICHOICEEVENT", "GUIMULTIPSTATUS"};
constexpr int FirstPanelUID = 50001;

/// The game takes a line for 10 pixels high when it centres a caption. Ours are higher.
constexpr const char* CaptionShift = "0|-5|0";

/// What stands at numbered places; the gaps are filled.
using TNumbered = std::map<int, std::string>;

class TPanelWriter {
public:
    TPanelWriter(const TNode& panel, const TDesign& design, TGameFolder& game)
        : Design(design), Game(game), Looks(game.Pictures), Panel(BuildWindow(panel, design)) {}

    TWindowFile Write(const std::string& pictureEnd) {
        // What follows "@" is the width of the screen from which on this file takes the place of the plain one.
        const auto name = std::ranges::find(PanelNames, Split(Panel.Name, '@').front());
        if (name == std::end(PanelNames)) throw TSlip(Panel.Place, "the game knows no panel " + Panel.Name);
        LayOut(Panel);
        Collect(Panel);

        const std::string picture = Looks.OrderBack(Panel.Name + pictureEnd, Panel);
        Key("UID", std::to_string(FirstPanelUID + (name - std::begin(PanelNames))));
        Key("Bitmap", picture);
        const auto [x, y] = PairOf(Panel.Text("at", "0,0"));
        Key("x", x);
        Key("y", y);
        Key("z", std::to_string(Panel.Number("layer", 90)));
        Key("Capacity", std::to_string(Panel.Number("capacity", Places.empty() ? 0 : Places.rbegin()->first + 1)));
        WriteAnchor();
        for (const char* option : {"DragDrop", "GameState", "Opacity"})
            if (const std::string value = Panel.Text(KeyOf(option)); !value.empty()) Key(option, value);
        if (Panel.Has("movable")) Key("CanBeMoved", "1");
        WriteNumbered("Coo", 1, Places, "0|0|0");
        for (std::size_t i = 0; i < Commands.size(); ++i)
            Key("Btn" + std::to_string(i + 1), Commands[i]->Name + "|" + PlaceText(*Commands[i]));
        for (std::size_t i = 0; i < Pictures.size(); ++i) Key("Slave" + std::to_string(i), Pictures[i]);
        WriteNumbered("Various", 0, Texts, "0|0");
        WriteNumbered("Param", 0, Numbers, "0");
        WriteNumbered("StrParam", 0, Strings, "NULL");
        for (const TElement* command : Commands) WriteCommand(*command);
        return {Panel.Name, std::move(File)};
    }

private:
    static std::string KeyOf(std::string_view option) {
        return option == "DragDrop" ? "dragdrop" : option == "GameState" ? "state" : "opacity";
    }

    static std::string PlaceText(const TElement& element) {
        return std::to_string(element.Box.X) + "|" + std::to_string(element.Box.Y);
    }

    std::pair<std::string, std::string> PairOf(const std::string& text) const {
        const std::vector<std::string> parts = Split(text, ',');
        if (parts.size() != 2) throw TSlip(Panel.Place, "expected \"at=x,y\"");
        return {parts[0], parts[1]};
    }

    void Collect(const TElement& element) {
        if (element.Kind == "command") Commands.push_back(&element);
        if (element.Kind == "picture") Pictures.push_back(element.Name + "|" + PlaceText(element));
        if (element.Kind == "place")
            Take(Places, element, PlaceText(element) + "|" + std::to_string(element.Number("level")));
        if (element.Kind == "text") Take(Texts, element, element.Text("value", PlaceText(element)));
        if (element.Kind == "number") Take(Numbers, element, std::to_string(element.Number("value")));
        if (element.Kind == "string") {
            Game.CheckAliases({element.Text("value"), element.Place});
            Take(Strings, element, element.Text("value"));
        }
        for (const TElement& child : element.Children) Collect(child);
    }

    static void Take(TNumbered& numbered, const TElement& element, std::string value) {
        const int index = ToNumber(element.Name, element.Place);
        if (!numbered.emplace(index, std::move(value)).second)
            throw TSlip(element.Place, element.Kind + " " + element.Name + " is given twice");
    }

    void Key(const std::string& key, const std::string& value) { File += key + " = " + value + "\r\n"; }

    /// The game stops reading at the first number that is missing.
    void WriteNumbered(const std::string& key, int first, const TNumbered& numbered, const std::string& empty) {
        const int count = numbered.empty() ? 0 : numbered.rbegin()->first + 1;
        for (int i = 0; i < count; ++i) {
            const auto entry = numbered.find(i);
            Key(key + std::to_string(i + first), entry == numbered.end() ? empty : entry->second);
        }
    }

    void WriteAnchor() {
        const std::string anchor = Panel.Text("anchor", "TopLeft");
        std::string words;
        if (anchor.ends_with("Right")) words += "Right";
        if (anchor.starts_with("Down")) words += "Bottom";
        if (anchor.ends_with("Center")) words += "HCenter";
        if (anchor.starts_with("Center")) words += "VCenter";
        if (!words.empty()) Key("Anchor", words);
    }

    void WriteCommand(const TElement& command) {
        File += "{ButtonDef}\r\n";
        if (command.Has("picture")) {
            Key("Image", command.Text("picture"));
        } else {
            constexpr const char* keys[] = {"Image", "OverImage", "DownImage", "DisaImage"};
            const auto pictures = Looks.OrderStates(command);
            for (std::size_t i = 0; i < pictures.size(); ++i) Key(keys[i], pictures[i]);
        }
        if (!command.Has("does")) throw TSlip(command.Place, command.Name + " needs does=Command");
        if (!IsKnownToTheScreen(command.Text("does")))
            throw TSlip(command.Place, "there is no command " + command.Text("does"));
        Key("UpAction", command.Text("does"));
        if (command.Has("sound")) {
            Game.CheckAliases({command.Text("sound"), command.Place});
            Key("ClickSound", command.Text("sound"));
        }
        for (const auto& [key, option] : {std::pair{"Hint", "hint"}, {"Caption", "text"}}) {
            const std::string text = command.Text(option);
            if (text.empty()) continue;
            if (!text.starts_with('$') || !Game.HasText(text.substr(1)))
                throw TSlip(command.Place, "there is no text " + text);
            Key(key, text);
        }
        if (command.Has("text")) Key("CapCoo", CaptionShift);
        Key("FontID", std::to_string(Design.FontID(command.Text("font"), command.Place)));
        Key("CapColor", Design.Color(command.Text("color"), command.Place));
        File += "{/ButtonDef}\r\n";
    }

    const TDesign& Design;
    TGameFolder& Game;
    TLooks Looks;
    TElement Panel;
    std::vector<const TElement*> Commands;
    std::vector<std::string> Pictures;
    TNumbered Places, Texts, Numbers, Strings;
    std::string File;
};

} // namespace

TWindowFile WritePanelFile(const TNode& panel, const TDesign& design, TGameFolder& game,
                           const std::string& pictureEnd) {
    return TPanelWriter(panel, design, game).Write(pictureEnd);
}

} // namespace makegame
