// One event, taken out of its file and run for a hazard, a decision, a structure, a research or a treaty.
#include "factions/UFaction.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"
#include "script/UKeywords.h"

namespace {

constexpr int StartEventParams = 7;

std::string FindEventFile(std::string_view name) {
    if (LeavesFolder(name)) return {};
    for (std::string_view base : {StripLastExtension(name), name})
        if (const std::string path = JoinPath(EventsFolder, Concat(base, '.', ScriptExt)); FileExists(path))
            return path;
    return {};
}

/// The lines from the event's start to its end; none when the file lacks either.
Lines LoadEventFromFile(TScriptEngine& engine, std::string_view name, std::string_view path) {
    const Lines lines = ReadLines(path).value_or(Lines());
    for (auto start = lines.begin(); start != lines.end(); ++start) {
        if (!SameText(TFileParser::KeyOfLine(*start), "StartEvent")) continue;
        const TCall call(engine, "StartEvent", TFileParser::ValueOfLine(*start));
        if (call.Count() != StartEventParams) {
            LogMsg({"TScriptEngine.LoadEventFromFile: Start event command with erroneous number of params, found:",
                    "File:", path, "Line:", start - lines.begin()},
                   Warning, PadFirst::No, ForceFlush::No, MainLog);
            continue;
        }
        if (!SameText(call.Text(0), name)) continue;
        const auto end = std::find_if(start, lines.end(), [](const auto& line) { return SameText(line, "EndEvent"); });
        if (end != lines.end()) return {start, end + 1};
        LogMsg({"TScriptEngine.LoadEventFromFile: \"StartEvent\" was found but no \"EndEvent\"", "File:", path,
                "Event:", name},
               Warning, PadFirst::No, ForceFlush::No, MainLog);
        break;
    }
    return {};
}

/// A change of the force pool that names the faction's tag is made for the other nations of its group too.
Lines ForAllNationsOf(const TFaction& faction, const Lines& event) {
    const std::string ownTag = Concat('_', faction.GetTag(), '_');
    Lines expanded;
    for (const std::string& line : event) {
        expanded.push_back(line);
        if (!ContainsStr(line, ownTag) ||
            !(ContainsText(line, "ChangeUnitPool") || ContainsText(line, "ChangeUnitType")))
            continue;
        const auto afterLine = expanded.size();
        for (std::string_view tag : Fields(faction.GetGroupTag()))
            if (tag != faction.GetTag())
                expanded.insert(expanded.begin() + afterLine, ReplaceFirst(line, ownTag, Concat('_', tag, '_')));
    }
    return expanded;
}

} // namespace

bool TScriptEngine::TriggerEvent(const TSubScript& script) {
    if (script.FileName.empty() || script.EventName.empty()) return false;
    return Guarded({"TScriptEngine.TriggerEvent", Critical}, false, [&] {
        const std::string path = FindEventFile(script.FileName);
        if (path.empty()) {
            LogMsg({"TScriptEngine.TriggerEvent", "Cannot find event file:", script.FileName});
            return false;
        }
        TScriptEngine engine;
        Lines event = LoadEventFromFile(engine, Trim(script.EventName), path);
        if (event.empty()) {
            LogMsg({"TScriptEngine.TriggerEvent", "This event not found while triggering a specific script", path,
                    script.EventName});
            return false;
        }
        for (const auto& replacement : script.Replacements)
            for (std::string& line : event)
                if (!replacement.Tag.empty()) line = ReplaceEach(line, replacement.Tag, replacement.Value);

        engine.SetScript(script.Faction ? ForAllNationsOf(*script.Faction, event) : event);
        engine.SubScript = true;
        engine.CurFaction = script.Faction;
        engine.CurRegion = script.Region;
        engine.CurGroup = script.Group;
        engine.Parse(script.ReportPath.empty() ? "" : script.ReportPath + ".txt");
        return engine.ActionsRun;
    });
}
