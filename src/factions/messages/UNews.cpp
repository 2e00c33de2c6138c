// Which kind of news a message is, and the making of messages of a kind.
#include "factions/messages/UNews.h"

#include "foundation/maths/UDice.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UText.h"

#include <map>

namespace {

const std::map<std::string_view, const TNewsKind*> Kinds = {
#define NEWS(name, key, ...) {key, &News::name},
#include "factions/messages/News.inc"
#undef NEWS
};

const TNewsKind* FindKind(std::string_view key) {
    const auto kind = Kinds.find(key);
    return kind == Kinds.end() ? nullptr : kind->second;
}

std::string GetTitle(const TNewsKind& kind) {
    const int number = kind.Number == NoUID && kind.Wordings > 0 ? Dice(kind.Wordings) : kind.Number;
    return number == NoUID ? std::string(kind.Key) : Concat(kind.Key, number);
}

} // namespace

std::string_view WithoutNumber(std::string_view key) {
    return key.substr(0, key.find_last_not_of("0123456789") + 1);
}

const TNewsKind* FindNewsKind(const TGameEvent& message) {
    // Lines that were joined have a text of their own.
    constexpr std::string_view ofOne = "str", ofMany = "strMany";
    const std::string_view title = message.Title;
    const std::string key = title.starts_with(ofMany) ? Concat(ofOne, title.substr(ofMany.size())) : message.Title;
    const TNewsKind* kind = FindKind(key);
    return kind ? kind : FindKind(WithoutNumber(key));
}

bool TellsOf(const TGameEvent& message, const TNewsKind& kind) {
    return FindNewsKind(message) == &kind;
}

bool WeighsLikeWar(const TGameEvent& message, const TNewsKind& kind) {
    return kind.WarFrom > 0 && (!kind.Losses || ReadFigure(message.*kind.Losses) >= kind.WarFrom);
}

TGameEvent* TGameEvents::AddMessage(const TNewsKind& kind, int regionUID, const TMessageArgs& args) {
    return AddMessage(GetTitle(kind), regionUID, kind.Category, args);
}

void TGameEvents::AddMessageToAll(const TNewsKind& kind, int regionUID, const TMessageArgs& args) {
    AddMessageToAll(GetTitle(kind), regionUID, kind.Category, args);
}

void TGameEvents::AddMessageToAllBut(const TNewsKind& kind, int regionUID, const TMessageArgs& args,
                                     const TFaction* skipped, const TFaction* alsoSkipped, AtTop top) {
    AddMessageToAllBut(GetTitle(kind), regionUID, kind.Category, args, skipped, alsoSkipped, top);
}
