// The list of the pictures, and the file in which it goes to the program that paints them.
#include "makegame/pictures/PictureList.h"

#include <algorithm>
#include <charconv>

namespace makegame {

namespace {

constexpr std::string_view Separator = " ; ", NationMark = "@nation";

std::string KeyOf(std::string_view name) {
    const std::size_t slash = name.rfind('/');
    if (slash != std::string_view::npos) name.remove_prefix(slash + 1);
    return UpperCased(name.substr(0, name.rfind('.')));
}

std::string Joined(const std::vector<std::string>& parts, std::string_view between) {
    std::string text;
    for (const std::string& part : parts) text += (text.empty() ? "" : std::string(between)) + part;
    return text;
}

std::vector<std::string> Parts(std::string_view text, char separator) {
    std::vector<std::string> parts = Split(text, separator);
    std::erase(parts, "");
    return parts;
}

int ToNumber(std::string_view text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::string Text(const paint::TColour& colour) {
    std::string text;
    for (const double part : {colour.Red, colour.Green, colour.Blue})
        text += (text.empty() ? "" : " ") + std::to_string(static_cast<int>(part * 255 + .5));
    return text;
}

paint::TColour ToColour(std::string_view text) {
    const std::vector<std::string> parts = Parts(text, ' ');
    if (parts.size() != 3) return {};
    return {ToNumber(parts[0]) / 255., ToNumber(parts[1]) / 255., ToNumber(parts[2]) / 255.};
}

/// Each placeholder stands for any text.
bool FitsPattern(std::string_view pattern, std::string_view name) {
    constexpr char placeholder = '\xA4';
    const std::size_t at = pattern.find(placeholder);
    if (at == std::string_view::npos) return name == pattern;
    if (!name.starts_with(pattern.substr(0, at))) return false;
    for (std::size_t end = at; end <= name.size(); ++end)
        if (FitsPattern(pattern.substr(at + 1), name.substr(end))) return true;
    return false;
}

} // namespace

void TPictureList::Add(TPictureOrder order) {
    const auto [entry, isNew] = Pictures.try_emplace(KeyOf(order.Name), order);
    if (!isNew && !entry->second.IsSameAs(order))
        throw TSlip(order.Place, "the picture " + order.Name + " is already another at " + entry->second.Place.Text());
}

const TPictureOrder* TPictureList::Find(std::string_view name) const {
    const auto found = Pictures.find(KeyOf(name));
    return found == Pictures.end() ? nullptr : &found->second;
}

bool TPictureList::Fits(const std::string& name) const {
    const std::string key = KeyOf(name);
    if (Pictures.contains(key) || (Pictures.contains(key + "_ON") && Pictures.contains(key + "_OFF"))) return true;
    return std::ranges::any_of(Pictures, [&](const auto& picture) { return FitsPattern(key, picture.first); });
}

/// One of no set that begins with "Research_" and ends with "_Large.png", as the missing one does.
const TPictureOrder* TPictureList::FindSister(std::string_view before, std::string_view name) const {
    const std::string_view ending = name.substr(name.rfind('_'));
    const auto isSister = [&](const auto& picture) {
        const TPictureOrder& order = picture.second;
        return order.SetPlace.File.empty() && order.Name.starts_with(before) && order.Name.ends_with(ending);
    };
    const auto found = std::ranges::find_if(Pictures, isSister);
    return found == Pictures.end() ? nullptr : &found->second;
}

std::string TPictureList::AdviceFor(std::string_view missing) const {
    std::string advice;
    std::size_t most = 0;
    for (const TFamily& family : Families) {
        const std::size_t start = family.Before.size(), end = missing.find(family.After, start);
        const std::size_t length = start + family.After.size();
        if (length < most || !missing.starts_with(family.Before) || end == missing.npos) continue;
        const std::string name(missing.substr(start, end - start));
        if (!IsName(name)) continue;
        const bool isAnother = length == most;
        most = length;
        if (const TPictureOrder* sister = name.find('_') != name.npos ? FindSister(family.Before, missing) : nullptr) {
            advice = std::string(missing) + " is not painted: give it a row of its own, as " + sister->Name +
                     " has at " + sister->Place.Text();
            continue;
        }
        advice = isAnother ? advice + ", or to" : name + " has no picture: add it to";
        advice += " \"@set " + family.Set + "\" at " + family.Place.Text() + ", as \"" + family.Example + "\" is there";
    }
    return advice;
}

std::string TPictureList::Text(const Path& sources) const {
    std::string text;
    for (const paint::TNation& nation : Nations)
        text +=
            Joined({std::string(NationMark), nation.Tag, makegame::Text(nation.First), makegame::Text(nation.Second),
                    nation.Emblem, nation.Field, nation.Hat, makegame::Text(nation.FromAfar)},
                   Separator) +
            "\n";
    const auto fileOf = [&](const TPlace& place) { return Path(place.File).lexically_relative(sources).string(); };
    for (const auto& [key, order] : Pictures)
        text += Joined({order.Name, order.Function, std::to_string(order.Width), std::to_string(order.Height),
                        Joined(order.Arguments, " "), Joined(order.Keys, ","), fileOf(order.Place),
                        std::to_string(order.Place.Line), fileOf(order.SetPlace), std::to_string(order.SetPlace.Line)},
                       Separator) +
                "\n";
    return text;
}

TPictureList TPictureList::Read(const Path& file, const Path& sources) {
    TPictureList list;
    for (const TLine& line : ReadLines(file)) {
        const std::vector<std::string> fields = Split(line.Text, ';');
        if (fields[0] == NationMark && fields.size() == 8) {
            list.Nations.push_back({fields[1], ToColour(fields[2]), ToColour(fields[3]), fields[4], fields[5],
                                    fields[6], ToColour(fields[7])});
            continue;
        }
        if (fields.size() != 10) throw TSlip(line.Place, "not a line of a list of pictures");
        list.Add({fields[0],
                  fields[1],
                  ToNumber(fields[2]),
                  ToNumber(fields[3]),
                  Parts(fields[4], ' '),
                  Parts(fields[5], ','),
                  {(sources / fields[6]).string(), ToNumber(fields[7])},
                  {fields[8].empty() ? "" : (sources / fields[8]).string(), ToNumber(fields[9])}});
    }
    return list;
}

std::vector<std::string> NamedPictures(const std::string& text, std::string_view before) {
    std::vector<std::string> names;
    for (const std::string extension : {".png", ".bmp", ".jpg", ".jpeg", ".gif"})
        for (std::size_t at = text.find(extension); at != std::string::npos; at = text.find(extension, at + 1)) {
            std::size_t start = text.find_last_of(before, at) + 1;
            // Attributes of structures part their names with blanks.
            if (const std::size_t last = text.rfind(extension + " ", at - 1); last != std::string::npos && last > start)
                start = last + extension.size();
            if (start < at) names.push_back(Trimmed(text.substr(start, at + extension.size() - start)));
        }
    return names;
}

} // namespace makegame
