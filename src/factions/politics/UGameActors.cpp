// The one-line texts in which a faction keeps its game actors and their pool.
#include "factions/UFaction.h"

#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"

namespace {

constexpr char Separator = '&';

/// The order of the fields. `visit` takes them all at once.
template <class Record, class Visitor>
void VisitActor(Record& actor, Visitor visit) {
    visit(actor.SubType, actor.SubKey, actor.Count, actor.Active, actor.Text1, actor.Text2, actor.Text3, actor.Value1,
          actor.Value2, actor.Value3, actor.Value4, actor.Value5, actor.Value6);
}

template <class Record, class Visitor>
void VisitPool(Record& pool, Visitor visit) {
    auto& cost = pool.Cost;
    visit(pool.MaxUse, pool.ResetFreq, pool.ImageID, pool.Title, pool.MsgString, pool.ToolString, pool.Param1,
          pool.Param2, pool.Param3, cost.Money, cost.Inflation, cost.Morale, cost.VP, cost.Conscripts, cost.WSU,
          pool.TextChoice[0], pool.ToolChoice[0], pool.SParam1, pool.SParam2, pool.SParam3, pool.SubType, cost.Capital,
          cost.Steel, cost.Coal, cost.Mfg, cost.Minerals, pool.MaxChoices, cost.Oil, cost.Diplomats, pool.TextChoice[1],
          cost.EP, pool.ToolChoice[1], pool.TextChoice[2], pool.ToolChoice[2], pool.TextChoice[3], pool.ToolChoice[3]);
}

std::string FieldText(int value) {
    return IntToStrZ(value);
}

/// The separators of this text and of the list around it would shift all later fields.
std::string WithoutSeparators(std::string field) {
    ReplaceChar(field, Separator, '_');
    ReplaceChar(field, '|', '_');
    return field;
}

std::string FieldText(const std::string& text) {
    return WithoutSeparators(std::string(NullIfEmpty(text)));
}

} // namespace

std::string TFaction::ComplexActorText(const TComplexActor& actor) {
    std::string text;
    VisitActor(actor, [&](const auto&... fields) { text = Join({FieldText(fields)...}, "&"); });
    return text;
}

TComplexActor TFaction::ParseComplexActor(std::string_view text) {
    Fields values(text, Separator);
    auto read = [&]<class Field>(Field& field) {
        if constexpr (std::same_as<Field, int>)
            field = values.NextInt();
        else
            field = EmptyIfNull(Trim(values.Next()));
    };
    TComplexActor actor;
    VisitActor(actor, [&](auto&... fields) { (read(fields), ...); });
    return actor;
}

std::string TFaction::ActorPoolText(const TActorPoolRec& pool) {
    TActorPoolRec written = pool;
    written.MaxChoices = std::max(1, pool.MaxChoices);
    auto write = [&]<class Field>(const Field& field) {
        // An empty sub-type stays empty.
        if constexpr (std::same_as<Field, std::string>)
            if (&field == &written.SubType) return WithoutSeparators(field);
        return FieldText(field);
    };
    std::string text;
    VisitPool(written, [&](const auto&... fields) { text = Join({write(fields)...}, "&"); });
    return text;
}

TActorPoolRec TFaction::ParseActorPool(std::string_view text) {
    // The field of an empty sub-type is empty.
    Fields values(text, Separator, Collapse::No);
    TActorPoolRec pool;
    auto read = [&]<class Field>(Field& field) {
        if constexpr (std::same_as<Field, int>)
            field = values.NextInt();
        else
            field = NullIfEmpty(Trim(values.Next()));
    };
    VisitPool(pool, [&](auto&... fields) { (read(fields), ...); });
    pool.MaxChoices = std::max(1, pool.MaxChoices);
    return pool;
}
