// The text of saved games: blocks between "{Tag}" and "{/Tag}", one value a line, children indented inside.
//
// A class writes the order of its lines down once, as a function that visits them, and gives it both a
// TBlockWriter and a TBlockReader:
//
//     void VisitLines(auto& lines, auto& light) { lines.Ints(light.UID, light.Oil); lines.Texts(light.Name); }
#pragma once

#include "foundation/ULog.h"
#include "foundation/UTypes.h"

/// Collects lines, each ended by CR LF.
class TBlockWriter {
public:
    /// Writes "{Tag}". The lines of a block inside another stand two blanks further in.
    void Begin(std::string_view tag);
    void End(std::string_view tag);

    /// The text as it stands, but for line breaks, which become blanks.
    void Line(std::string_view text);
    void Line(int number);

    /// Numbers, flags and enumerations, one a line.
    template <class... Numbers>
    void Ints(const Numbers&... numbers) {
        (Line(static_cast<int>(numbers)), ...);
    }

    /// Texts, one a line: "NULL" for an empty one, and round brackets for braces, which readers take for a tag.
    template <class... Strings>
    void Texts(const Strings&... texts) {
        (Text(texts), ...);
    }

    const std::string& Bytes() const { return Written; }
    std::string TakeBytes() { return std::move(Written); }

private:
    void Text(std::string_view text);
    void Indent();

    std::string Written;
    int Depth = 0;
};

/// Reads the values at the head of a block, from the line after its start tag on. A shorter block of an older
/// layout is read as far as it goes; the other fields keep their values.
class TBlockReader {
public:
    explicit TBlockReader(LineSpan block) : Block(block) {}

    /// Numbers, flags (set unless 0) and enumerations. The first line that is no integer ends the numbers.
    template <class... Numbers>
    void Ints(Numbers&... numbers) {
        (Int(numbers), ...);
    }

    /// Texts, trimmed, "NULL" as empty. The first line that holds a "{" reads as empty and ends the texts.
    template <class... Strings>
    void Texts(Strings&... texts) {
        (Text(texts), ...);
    }

    /// The lines not read yet.
    LineSpan Rest() const { return Block.subspan(Next < Block.size() ? Next : Block.size()); }

private:
    template <class Number>
    void Int(Number& number) {
        if (int value = 0; NextInt(value)) number = static_cast<Number>(value);
    }
    bool NextInt(int& value);
    void Text(std::string& text);

    LineSpan Block;
    std::size_t Next = 1;
    bool IntsEnded = false;
    bool TextsEnded = false;
};

/// Whatever a file says, what the rules sum up or multiply of these numbers stays within an int.
void BoundNumbers(std::initializer_list<int*> numbers);

/// A text cut into lines at CR LF, LF or CR. It keeps the bytes that the lines point into.
class TTextLines {
public:
    TTextLines() = default;
    explicit TTextLines(std::string bytes);
    TTextLines(TTextLines&&) = default;
    TTextLines& operator=(TTextLines&&) = default;

    operator LineSpan() const { return Cut; }
    std::size_t size() const { return Cut.size(); }
    std::string_view operator[](std::size_t index) const { return Cut.at(index); }

private:
    std::vector<std::string> Bytes; // one entry, on the heap: a move must not move the characters
    std::vector<std::string_view> Cut;
};

/// Without the empty lines at both ends.
LineSpan WithoutBlankEnds(LineSpan lines);

/// Every run of lines from "{Tag}" to the next "{/Tag}", tags included. Indentation and letter case do not count.
std::vector<LineSpan> FindBlocks(LineSpan lines, std::string_view tag);

/// The number of a line, from 1, at which a game's text has been damaged: a block that does not end, stands where the
/// format has none of its kind, or has fewer values than the others. 0 when all is well, so that whoever looks for the
/// blocks of a kind finds those that belong there. A block that was cut out as a whole leaves no trace.
int FindDamage(LineSpan lines);

/// Whether the lines begin with "{Tag}" and end with "{/Tag}". If not, warns with what was found, after the
/// values of `speaker`: the operation, and what names the object.
bool CheckBlockTags(LineSpan block, std::string_view tag, LogValues speaker, LogLevel tooFewLevel = Warning);

/// The line as an integer; `otherwise` when it is none, or missing.
int IntOfLine(LineSpan lines, int index, int otherwise = NotANumber);
