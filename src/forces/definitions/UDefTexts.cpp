// The text forms that the files and cache files of models and unit definitions share.
#include "forces/definitions/UDefTexts.h"

#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"

TMixedDoubleList ParseCustomNames(std::string_view text, CustomNamesOf owner, int uid) {
    TMixedDoubleList names;
    if (CountFields(text, BlockDelimiter) <= 1) {
        for (std::string_view name : Fields(text))
            names.Add(NoUID, Trim(name.ends_with(BlockDelimiter) ? name.substr(0, name.size() - 1) : name));
        return names;
    }

    const bool ofUnit = owner == CustomNamesOf::UnitDef;
    const char* speaker = ofUnit ? "While loading unit definition " : "While loading model definition: ";
    for (std::string_view group : Fields(text, BlockDelimiter)) {
        if (CountFields(group) < 2) {
            LogMsg({speaker, uid, "Error when reading CustomNames string, check format"}, Error);
            continue;
        }
        Fields fields(group, '|', Collapse::No);
        const int area = fields.NextInt(NoUID);
        while (!fields.AtEnd()) {
            const std::string_view name = Trim(fields.Next());
            if (name.empty() && ofUnit) LogMsg({speaker, uid, "Double | spotted in custom names"}, Error);
            if (!name.empty() || ofUnit) names.Add(area, name);
        }
    }
    return names;
}

void FitToLanguage(std::string& text) {
    if (LanguageLacksAccents()) text = StripAccents(text);
}

void ResolveTextAlias(std::string& text) {
    if (text.find(AliasIndicator) == std::string::npos) return;
    if (const std::string* value = TFileParser::FindAlias(text)) text = *value;
}

void SaveCacheFile(const char* operation, std::string_view path, const Lines& lines) {
    if (!WriteLines(path, lines)) LogMsg({operation, "Unable to write", path}, Warning);
}

void TCacheWriter::Field(int number) {
    AppendInt(Line, number);
    Line += '&';
}

void TCacheWriter::Field(TColor color) {
    const TColorParts parts = SplitRGBA(color);
    (*this)(parts.Red, parts.Green, parts.Blue, parts.Alpha);
}

void TCacheWriter::Field(const std::string& text) {
    for (char character : NullIfEmpty(text)) Line += character == '&' ? '_' : character;
    Line += '&';
}

void TCacheReader::Field(int& number) {
    const std::optional<int> value = ParseInt(Trim(Source.Next()));
    Damaged |= !value;
    number = value.value_or(0);
}

void TCacheReader::Field(bool& flag) {
    int number = 0;
    Field(number);
    flag = number == 1;
}

void TCacheReader::Field(TColor& color) {
    TColorParts parts;
    (*this)(parts.Red, parts.Green, parts.Blue, parts.Alpha);
    color = MakeRGBA(parts.Red, parts.Green, parts.Blue, parts.Alpha);
}

void TCacheReader::Field(std::string& text) {
    Damaged |= Source.AtEnd();
    text = Source.Next();
}
