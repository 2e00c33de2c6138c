// Which lines can be joined, and how a line names several forces.
#include "factions/messages/UJoinedNews.h"

#include "factions/messages/UNews.h"
#include "foundation/files/UBlockText.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "rules/UMapAleaDef.h"

#include <map>

namespace {

constexpr int MostNamed = 3;
constexpr char BetweenForces = '\xA6';

using TTextOfMessage = std::string TGameEvent::*;

/// Where a line names the force, and its losses, which are added up.
struct TForceNews {
    TTextOfMessage Force, Losses = nullptr;
    int TGameEvent::* Hits = nullptr; ///< losses that are no text
};

constexpr TForceNews NewsOfHazard{&TGameEvent::Arg1}, NewsOfType{&TGameEvent::Name1},
    NewsOfWeather{&TGameEvent::Name1, nullptr, &TGameEvent::Value1};

constexpr int TypesOfForces[] = {
    MessageType::GroupArrived,      MessageType::JoiningFight,    MessageType::StartingFight,
    MessageType::GroupsMerged,      MessageType::OffCleared,      MessageType::GroupUnFixed,
    MessageType::GroupBlockByFront, MessageType::LinkInterdicted, MessageType::DefenceRunning,
    MessageType::PartialSupply,     MessageType::OutOfSupply,     MessageType::DeadNoSupply,
    MessageType::UnitTrained,       MessageType::UnitBuilt,       MessageType::Surrender,
};

std::optional<TForceNews> FindNewsOfForce(const TGameEvent& message) {
    if (Contains(TypesOfForces, message.SubType)) return NewsOfType;
    if (message.SubType == MessageType::WeatherDamages) return NewsOfWeather;
    if (message.Title.empty()) return {};
    const auto tellsOf = [&](const TMapAleaDef& hazard) { return hazard.Effect_UnitDesc == message.Title; };
    if (AnyWhere(MapAleaDefs, tellsOf)) return NewsOfHazard;
    const TNewsKind* kind = FindNewsKind(message);
    return kind && kind->Force ? std::optional(TForceNews{kind->Force, kind->Losses}) : std::nullopt;
}

Lines ListForces(std::string_view text) {
    const std::vector<std::string_view> forces = SplitFields(text, BetweenForces);
    return {forces.begin(), forces.end()};
}

/// Equal for lines that differ only in the force and its losses.
std::string WhatIsSaid(TGameEvent message, const TForceNews& news) {
    for (const TTextOfMessage differing : {news.Force, news.Losses, &TGameEvent::Detail})
        if (differing) (message.*differing).clear();
    if (news.Hits) message.*news.Hits = 0;
    message.Title = WithoutNumber(message.Title);
    TBlockWriter all;
    message.Serialize(all);
    return all.TakeBytes();
}

void AddForce(TGameEvent& line, const TGameEvent& other, const TForceNews& news) {
    if (news.Losses) line.*news.Losses = WriteFigure(ReadFigure(line.*news.Losses) + ReadFigure(other.*news.Losses));
    if (news.Hits) line.*news.Hits += other.*news.Hits;
    std::string& forces = line.*news.Force;
    const std::string& force = other.*news.Force;
    if (Contains(ListForces(forces), force)) return;
    forces += Concat(BetweenForces, force);

    constexpr std::string_view prefix = "str";
    if (!line.Title.starts_with(prefix)) return;
    // Those without a text for many are worded to fit both.
    const std::string ofMany = Concat("strMany", WithoutNumber(line.Title).substr(prefix.size()));
    if (GetLocalString(ofMany) != ofMany) line.Title = line.Detail = ofMany;
}

/// Of many the first are named, and the others counted.
std::string NameForces(Lines forces) {
    if (const int count = CountOf(forces); count > MostNamed) {
        forces.resize(MostNamed - 1);
        forces.push_back(FormatLocal(GetLocalString("strOtherForces"), {count - CountOf(forces)}));
    }
    return NameAll(std::move(forces));
}

} // namespace

void JoinNewsOfForces(TGameEvents& news) {
    std::map<std::string, TGameEvent*> lines;
    for (TGameEvent* message : news.Snapshot()) {
        const std::optional<TForceNews> kind = FindNewsOfForce(*message);
        if (!kind) continue;
        const auto [known, isFirst] = lines.emplace(WhatIsSaid(*message, *kind), message);
        if (isFirst) continue;
        TGameEvent*& line = known->second;
        AddForce(*line, *message, *kind);
        if (message->Day == 0) { // it may be days later, and what came in between stays before it
            std::swap(*line, *message);
            std::swap(line, message);
        }
        news.Extract(message);
    }
}

std::string NameAll(Lines names) {
    if (names.empty()) return "";
    const std::string last = std::move(names.back());
    names.pop_back();
    return names.empty() ? last : FormatLocal(GetLocalString("strBoth"), {Join(names, ", "), last});
}

std::string ReadForces(std::string_view text) {
    return Contains(text, BetweenForces) ? NameForces(ListForces(text)) : std::string(text);
}

std::string ListCountedForces(const TGameEvent& message) {
    for (const std::string* text : {&message.Name1, &message.Arg1, &message.Arg2})
        if (const Lines forces = ListForces(*text); CountOf(forces) > MostNamed) return Join(forces, ", ");
    return "";
}
