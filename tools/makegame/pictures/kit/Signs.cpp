// Icons: signs of the Symbola font, known by name, and the few that we draw ourselves.
#include "makegame/pictures/kit/Signs.h"

#include "makegame/pictures/kit/Lettering.h"
#include "makegame/pictures/kit/OwnSigns.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <stdexcept>

namespace paint {

namespace {

struct TGlyph {
    std::string_view Name;
    char32_t Code;
    bool IsSolid = false; ///< a line drawing that is to be filled
};

/// Sorted by topic; names are those that the table of pictures uses.
constexpr TGlyph Glyphs[] = {
    // War
    {"flag", U'⚑'},
    {"white-flag", U'⚐'},
    {"star", U'★'},
    {"hollow-star", U'☆'},
    {"swords", U'⚔'},
    {"bomb", U'💣'},
    {"tower", U'♜'},
    {"knight", U'♞'},
    {"pawn", U'♟'},
    {"queen", U'♛'},
    {"king", U'♚'},
    {"bishop", U'♝'},
    {"medal", U'🎖'},
    {"drum", U'🥁'},
    {"tent", U'⛺'},
    {"fire", U'🔥'},
    {"explosion", U'💥'},
    {"dagger", U'🗡'},
    {"target", U'🎯'},
    {"shield", U'⛨'},
    {"skull", U'☠'},
    {"bow", U'🏹'},
    {"crossed-flags", U'🎌'},
    // Moving
    {"walker", U'🚶'},
    {"runner", U'🏃'},
    {"footprints", U'👣'},
    {"train", U'🚂'},
    {"anchor", U'⚓'},
    {"ship", U'🚢'},
    {"sailing-boat", U'⛵'},
    {"rowing-boat", U'🚣'},
    {"horse", U'🐎'},
    {"horse-head", U'🐴'},
    {"right", U'▶'},
    {"left", U'◀'},
    {"up", U'▲'},
    {"down", U'▼'},
    {"fast-right", U'⏩'},
    {"fast-left", U'⏪'},
    {"pause", U'⏸'},
    {"stop", U'⏹'},
    {"to-start", U'⏮'},
    {"to-end", U'⏭'},
    {"arrow-right", U'➡'},
    {"arrow-left", U'⬅'},
    {"arrow-up", U'⬆'},
    {"arrow-down", U'⬇'},
    {"return", U'↩'},
    {"cycle", U'🔄'},
    {"swap", U'⇄'},
    {"split", U'⑂'},
    {"link", U'🔗'},
    // Work and goods
    {"hammers", U'⚒'},
    {"pick", U'⛏'},
    {"hammer", U'🔨'},
    {"wrench", U'🔧'},
    {"gear", U'⚙'},
    {"factory", U'🏭'},
    {"house", U'🏠'},
    {"houses", U'🏘'},
    {"columns", U'🏛'},
    {"castle", U'🏰'},
    {"temple", U'⛩'},
    {"church", U'⛪'},
    {"school", U'🏫'},
    {"sprout", U'🌱'},
    {"maize", U'🌽'},
    {"bread", U'🍞'},
    {"meat", U'🍖'},
    {"fish", U'🐟'},
    {"grapes", U'🍇'},
    {"wine", U'🍷'},
    {"tea", U'🍵'},
    {"coffee", U'☕'},
    {"cow", U'🐄'},
    {"sheep", U'🐑'},
    {"ox", U'🐂'},
    {"pig", U'🐖'},
    {"gem", U'💎'},
    {"wood", U'🌲'},
    {"tree", U'🌳'},
    {"palm", U'🌴'},
    {"dress", U'👗'},
    {"boot", U'👢'},
    {"ring", U'💍'},
    {"chart", U'📈'},
    {"falling-chart", U'📉'},
    {"bars", U'📊'},
    {"candle", U'🕯'},
    {"key", U'🔑'},
    {"lock", U'🔒'},
    {"open-lock", U'🔓'},
    {"scissors", U'✂'},
    {"bulb", U'💡'},
    {"flask", U'⚗'},
    {"microscope", U'🔬'},
    // State and people
    {"scales", U'⚖'},
    {"book", U'📖'},
    {"books", U'📚'},
    {"scroll", U'📜'},
    {"pen", U'✒'},
    {"letter", U'✉'},
    {"newspaper", U'📰'},
    {"trumpet", U'🎺'},
    {"bell", U'🔔'},
    {"loudspeaker", U'📢'},
    {"crown", U'👑'},
    {"handshake", U'🤝'},
    {"dove", U'🕊'},
    {"fist", U'✊'},
    {"hand", U'✋'},
    {"heart", U'❤'},
    {"smile", U'☺'},
    {"frown", U'☹'},
    {"angry", U'😠'},
    {"person", U'👤'},
    {"people", U'👥'},
    {"family", U'👪'},
    {"baby", U'👶'},
    {"guard", U'💂'},
    {"top-hat", U'🎩'},
    {"mortar-board", U'🎓'},
    {"ballot", U'🗳'},
    {"speech", U'🗨'},
    {"mask", U'🎭'},
    {"briefcase", U'💼'},
    // Signs
    {"check", U'✔'},
    {"cross", U'✖'},
    {"plus", U'✚'},
    {"minus", U'➖'},
    {"question", U'❓'},
    {"exclamation", U'❗'},
    {"menu", U'☰'},
    {"hourglass", U'⌛'},
    {"clock", U'🕓'},
    {"calendar", U'📅'},
    {"eye", U'👁'},
    {"telescope", U'🔭'},
    {"magnifier", U'🔍'},
    {"medicine", U'⚕'},
    {"warning", U'⚠'},
    {"forbidden", U'⛔'},
    {"globe", U'🌐'},
    {"pin", U'📌'},
    {"trophy", U'🏆'},
    {"die", U'⚄'},
    {"fleur-de-lis", U'⚜'},
    {"circle", U'●'},
    {"ring-circle", U'○'},
    {"square", U'■'},
    {"diamond", U'◆'},
    {"laurel", U'❦'},
    {"note", U'♫'},
    {"folder", U'📁'},
    {"door", U'🚪'},
    {"power", U'⏻'},
    {"paperclip", U'📎'},
    {"snail", U'🐌'},
    // Weather and nature
    {"sun", U'☀'},
    {"cloud", U'☁'},
    {"rain", U'🌧'},
    {"snow", U'🌨'},
    {"snowflake", U'❄'},
    {"snowman", U'☃'},
    {"lightning", U'⚡'},
    {"storm", U'🌩'},
    {"tornado", U'🌪'},
    {"drop", U'💧'},
    {"wave", U'🌊'},
    {"moon", U'☾'},
    {"mountain", U'⛰'},
    {"volcano", U'🌋'},
    {"desert", U'🏜'},
    {"island", U'🏝'},
    {"thermometer", U'🌡'},
    {"umbrella", U'☂'},
    {"leaf", U'🍂'},
    // Heraldry
    {"lion", U'🦁'},
    {"stag", U'🦌'},
    {"eagle", U'🦅', true},
    {"dragon", U'🐉'},
    {"unicorn", U'🦄'},
    {"elephant", U'🐘'},
    {"owl", U'🦉'},
    {"wolf", U'🐺'},
    {"bear", U'🐻'},
    {"bull", U'🐃'},
    {"ram", U'🐏'},
    {"tiger", U'🐅'},
    {"fox", U'🦊'},
    {"whale", U'🐋'},
    {"camel", U'🐫'},
    {"monkey", U'🐒'},
    {"snake", U'🐍'},
    {"turtle", U'🐢'},
    {"bee", U'🐝'},
    {"rooster", U'🐓'},
    {"trident", U'🔱'},
    {"rose", U'🌹'},
    {"clover", U'☘'},
    {"sunflower", U'🌻'},
    {"cactus", U'🌵'},
    {"crescent", U'☪'},
    {"sun-face", U'🌞'},
    {"maltese-cross", U'✠'},
    {"heavy-star", U'✹'},
    {"torch", U'🔥'},
};

const TOwnSign* FindOwn(std::string_view name) {
    for (const TOwnSign& sign : OwnSigns())
        if (sign.Name == name) return &sign;
    return nullptr;
}

const TGlyph* FindGlyph(std::string_view name) {
    for (const TGlyph& glyph : Glyphs)
        if (glyph.Name == name) return &glyph;
    return nullptr;
}

char32_t CodeOf(std::string_view name) {
    if (const TGlyph* const glyph = FindGlyph(name)) return glyph->Code;
    std::uint32_t code = 0;
    if (name.starts_with("U+")) std::from_chars(name.data() + 2, name.data() + name.size(), code, 16);
    if (code == 0 || !HasSign(code))
        throw std::invalid_argument("no sign is called \"" + std::string(name) +
                                    "\"; docs/making-a-game.md lists them");
    return code;
}

/// Behind the first of two signs.
std::size_t PlusIn(std::string_view sign) {
    return sign.find('+', sign.starts_with("U+") ? 2 : 0);
}

void DrawShape(TPen& pen, std::string_view sign, double x, double y, double size) {
    if (const TOwnSign* const own = FindOwn(sign)) {
        const auto middle = pen.At(x, y, size / 100);
        return own->Draw(pen);
    }
    AddSign(pen, CodeOf(sign), x, y, size);
    if (const TGlyph* const glyph = FindGlyph(sign); glyph && glyph->IsSolid) FillContoursAndKeep(pen, Ink);
    pen.FillAndKeep(Ink);
    pen.Stroke(Ink, .45);
}

} // namespace

void CheckSign(std::string_view name) {
    const std::size_t plus = PlusIn(name);
    if (const std::string_view first = name.substr(0, plus); !FindOwn(first)) CodeOf(first);
    if (plus != name.npos) CheckSign(name.substr(plus + 1));
}

void DrawIcon(TPen& pen, std::string_view sign, double x, double y, double size, const std::optional<TPaint>& paint) {
    const std::size_t plus = PlusIn(sign);
    const auto stay = pen.At();
    pen.Rectangle(x - size, y - size, size * 2, size * 2);
    pen.Clip();
    pen.BeginGroup();
    if (plus == sign.npos) {
        DrawShape(pen, sign, x, y, size);
    } else {
        // A small second sign in the lower right, with some room round it.
        DrawShape(pen, sign.substr(0, plus), x - size * .08, y - size * .08, size * .9);
        const double markX = x + size * .29, markY = y + size * .29;
        {
            const auto room = pen.At();
            pen.Erase();
            pen.Oval(markX, markY, size * .33);
            pen.Fill(Ink);
        }
        DrawShape(pen, sign.substr(plus + 1), markX, markY, size * .5);
    }
    const TPaint shape = pen.EndGroup();
    if (!paint) {
        const auto shadow = pen.At(1, 1);
        pen.Mask(Black, .7, shape);
    }
    const TPaint gilt = Ramp({0, y - size / 2}, {0, y + size / 2}, {{0, Rgb(0xFAEDC4)}, {1, Rgb(0xC7A563)}});
    pen.Mask(paint.value_or(gilt), 1, shape);
}

void DrawStars(TPen& pen, int count, double x, double y, double size) {
    for (int k = 0; k < count; ++k) {
        AddSign(pen, U'★', x + (k - (count - 1) / 2.) * size, y, size);
        pen.StrokeAndKeep(Ink, size * .18);
        pen.Fill(Rgb(0xF2CB5C));
    }
}

} // namespace paint
