// data/pictures/: the list of all pictures, for the program that paints them.
#include "makegame/Modules.h"
#include "makegame/pictures/PictureTable.h"
#include "makegame/pictures/kit/Portraits.h"

#include <charconv>

namespace makegame {

namespace {

/// "172|44|48|255"
paint::TColour ToColour(std::string_view text) {
    double parts[3] = {};
    for (double& part : parts) {
        int number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        part = number / 255.;
        text.remove_prefix(std::min<std::size_t>(end - text.data() + 1, text.size()));
    }
    return {parts[0], parts[1], parts[2]};
}

std::string ValueOf(const std::string& definition, const std::string& key) {
    const std::size_t at = definition.find("\n" + key + " = ");
    if (at == std::string::npos) return {};
    const std::size_t start = at + key.size() + 4;
    return definition.substr(start, definition.find('\r', start) - start);
}

/// A nation that the table says nothing of gets a flag all the same, always the same one.
paint::TNation NationOf(const std::string& definition) {
    constexpr std::string_view emblems[] = {"owl",   "wolf",    "bear", "bull",        "ram",
                                            "tower", "trident", "rose", "fleur-de-lis"};
    constexpr std::string_view fields[] = {"fess", "halves", "plain", "bars", "saltire", "pale", "teeth"};
    constexpr std::string_view hats[] = {"crown", "tall", "helmet", "kepi", "turban", "bun"};
    paint::TNation nation{ValueOf(definition, "FactionTag")};
    const std::uint32_t seed = paint::SeedOf(nation.Tag);
    nation.First = ToColour(ValueOf(definition, "Color"));
    nation.Second = ToColour(ValueOf(definition, "Secondary Color"));
    nation.FromAfar = ToColour(ValueOf(definition, "MinimapColor"));
    nation.Emblem = emblems[seed % std::size(emblems)];
    nation.Field = fields[seed / 16 % std::size(fields)];
    nation.Hat = hats[seed / 256 % std::size(hats)];
    return nation;
}

/// The tag names files and pictures, so it is short, and nobody else's.
void CheckTag(const std::string& tag, const std::vector<TLine>& nation, TUniqueNames& tags) {
    const auto line =
        std::ranges::find_if(nation, [](const TLine& each) { return each.Text.starts_with("FactionTag"); });
    const TPlace& place = (line == nation.end() ? nation.front() : *line).Place;
    tags.Add(tag, place);
    if (tag.size() != 3 || !IsName(tag))
        TNotedSlips::Add({place, "the tag of a nation, and so the name of its block, has three letters"});
}

} // namespace

void AddPictures(const Path& folder, TGameFolder& game) {
    TPictureList& list = game.Pictures;
    TVariants tags;
    TUniqueNames uniqueTags("FactionTag");
    for (const auto& [name, bytes] : game.Files()) {
        if (!name.starts_with("GameData/Factions/")) continue;
        Tolerating([&, &name = name, &bytes = bytes] {
            paint::TNation nation = NationOf(bytes);
            CheckTag(nation.Tag, game.LinesOf(name), uniqueTags);
            tags.push_back({nation.Tag, nation.Tag});
            list.Nations.push_back(std::move(nation));
        });
    }
    AddPictureTable(folder, {{"tag", tags}}, list);
    game.AddFile(PictureListName, list.Text(folder.parent_path()), {folder.string()});
}

} // namespace makegame
