#include "factions/messages/UNews.h"

#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UText.h"

namespace {

constexpr const TNewsKind* Kinds[] = {
#define NEWS(name, ...) &News::name,
#include "factions/messages/News.inc"
#undef NEWS
};

/// Lines that were joined have a text of their own.
std::string GetKindsKey(const TGameEvent& message) {
    constexpr std::string_view ofOne = "str", ofMany = "strMany";
    const std::string_view key = WithoutNumber(message.Title);
    return key.starts_with(ofMany) ? Concat(ofOne, key.substr(ofMany.size())) : std::string(key);
}

} // namespace

std::string_view WithoutNumber(std::string_view key) {
    return key.substr(0, key.find_last_not_of("0123456789") + 1);
}

const TNewsKind* FindNewsKind(const TGameEvent& message) {
    const auto kind = std::ranges::find(Kinds, GetKindsKey(message), &TNewsKind::Key);
    return kind == std::end(Kinds) ? nullptr : *kind;
}

bool TellsOf(const TGameEvent& message, const TNewsKind& kind) {
    return GetKindsKey(message) == kind.Key;
}

bool WeighsLikeWar(const TGameEvent& message, const TNewsKind& kind) {
    return kind.WarFrom > 0 && (!kind.Losses || ReadFigure(message.*kind.Losses) >= kind.WarFrom);
}

TGameEvent* TGameEvents::AddMessage(const TNewsKind& kind, int regionUID, const TMessageArgs& args) {
    return AddMessage(kind.Key, regionUID, kind.Category, args);
}
