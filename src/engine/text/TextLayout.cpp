#include "engine/text/TextLayout.h"

#include "engine/base/Runtime.h"
#include "engine/text/LineBreaks.h"
#include "engine/text/SpriteSet.h"

namespace Quillory {

namespace {

/// Tolerance for rounding errors. Without it, text might not fit into a box that has exactly the preferred size.
constexpr float kSlack = 0.01f;

float LimitOf(float length) {
    return length > 0 ? length + kSlack : std::numeric_limits<float>::infinity();
}

/// Clamps the value; NaN becomes the minimum.
float Bounded(float value, float min, float max) {
    return value > min ? std::min(value, max) : min;
}

}  // namespace

TextLayout& TextLayout::Scratch() {
    return Runtime::State<TextLayout>();
}

void TextLayout::Build(std::string_view text, const TextSettings& settings) {
    mSettings = settings;
    if (!mSettings.font) mSettings.font = &Font::Default();
    mSettings.lineSpacing = Bounded(settings.lineSpacing, 0, 100);
    mMarkup.Parse(text, settings.tags);
    mCharacters.clear();
    for (const MarkedCharacter& character : mMarkup.characters) mCharacters.push_back({character});

    if (settings.autoSize) ChooseSize();
    else BreakLines(Bounded(settings.size, 1, Markup::kMaxSize), 1);
    mWasTruncated = false;
    if (settings.overflow != TextOverflow::Overflow) Truncate();
    PositionCharacters();
}

void TextLayout::ChooseSize() {
    const float narrowest = 1 - Bounded(mSettings.maxNarrowing, 0, 0.5f);
    float size = std::ceil(Bounded(mSettings.smallest, 1, Markup::kMaxSize));
    for (float high = std::floor(Bounded(mSettings.largest, 1, Markup::kMaxSize)); size < high;) {
        const float middle = std::ceil((size + high) / 2);
        if (Fits(middle, narrowest)) size = middle;
        else high = middle - 1;
    }
    constexpr float kSqueezeStep = 0.05f;
    for (float factor = 1; factor > narrowest; factor -= kSqueezeStep) {
        if (Fits(size, factor)) return;
    }
    BreakLines(size, narrowest);
}

bool TextLayout::Fits(float size, float widthFactor) {
    if (!BreakLines(size, widthFactor)) return false;
    const Vector2 needed = Size();
    return needed.x <= LimitOf(mSettings.box.width) && needed.y <= LimitOf(mSettings.box.height);
}

void TextLayout::Measure(PlacedCharacter& character) const {
    const MarkupStyle& style = mMarkup.styles[character.style];
    character.size = style.SizeAt(mSize);
    const bool isSprite = character.sprite >= 0 && mSettings.sprites;
    character.inlineSprite = isSprite ? mSettings.sprites->Find(mMarkup.sprites[character.sprite].name) : nullptr;
    if (character.inlineSprite) {
        character.advance = mSettings.sprites->AdvanceOf(*character.inlineSprite, character.size);
    } else {
        const char32_t code = character.sprite >= 0 ? U'□' : character.character;
        character.glyph = &mSettings.font->Choose(code, style.bold || IsBold(mSettings.style));
        character.advance = character.glyph->AdvanceAt(character.size);
    }
    character.advance *= mWidthFactor;
}

bool TextLayout::BreakLines(float size, float widthFactor) {
    mSize = size;
    mWidthFactor = widthFactor;
    mLines.clear();
    const float limit = LimitOf(mSettings.wrap ? mSettings.box.width : 0);
    bool wordsWhole = true;
    size_t first = 0, word = 0;
    float width = 0, wordWidth = 0;
    for (size_t i = 0; i < mCharacters.size(); ++i) {
        PlacedCharacter& next = mCharacters[i];
        Measure(next);
        if (next.character == U'\n') {
            AddLine(first, i + 1, false);
            first = word = i + 1;
            width = wordWidth = 0;
            continue;
        }
        // A zero-width character, such as an accent, stays with the letter before it.
        const bool takesRoom = next.advance > 0 && !IsBreakingSpace(next.character);
        if (takesRoom && i > first && MayBreakBetween(mCharacters[i - 1].character, next.character)) {
            word = i;
            wordWidth = 0;
        }
        while (takesRoom && i > first && width + next.advance > limit) {
            if (word == first) {
                wordsWhole = false;
                word = i;
                wordWidth = 0;
            }
            AddLine(first, word, true);
            first = word;
            width = wordWidth;
        }
        width += next.advance;
        wordWidth += next.advance;
    }
    AddLine(first, mCharacters.size(), false);
    return wordsWhole;
}

void TextLayout::AddLine(size_t first, size_t end, bool wrapped) {
    size_t counted = end;
    while (wrapped && counted > first && IsBreakingSpace(mCharacters[counted - 1].character)) --counted;
    float width = 0, size = first == end ? mSize : 0, spriteSize = 0;
    for (size_t i = first; i < end; ++i) {
        if (i < counted) width += mCharacters[i].advance;
        size = std::max(size, mCharacters[i].size);
        if (mCharacters[i].inlineSprite) spriteSize = std::max(spriteSize, mCharacters[i].size);
    }
    float ascent = size * mSettings.font->Ascent(), descent = size * mSettings.font->Descent();
    if (spriteSize > 0) {
        const auto [bottom, top] = mSettings.sprites->SpanAt(spriteSize);
        ascent = std::max(ascent, top);
        descent = std::max(descent, -bottom);
    }
    mLines.push_back({first, end, width, std::round(ascent), std::round(descent)});
}

float TextLayout::LineDistance(const TextLine& from, const TextLine& to) const {
    return (from.descent + to.ascent) * mSettings.lineSpacing;
}

Vector2 TextLayout::Size() const {
    Vector2 size{0, mLines.front().ascent + mLines.back().descent};
    for (size_t i = 0; i < mLines.size(); ++i) {
        size.x = std::max(size.x, mLines[i].width);
        if (i > 0) size.y += LineDistance(mLines[i - 1], mLines[i]);
    }
    return size;
}

void TextLayout::Truncate() {
    size_t kept = 1;
    for (float baseline = mLines[0].ascent; kept < mLines.size(); ++kept) {
        baseline += LineDistance(mLines[kept - 1], mLines[kept]);
        if (baseline + mLines[kept].descent > LimitOf(mSettings.box.height)) break;
    }
    const bool continues = mLines[kept - 1].end < mCharacters.size();
    mLines.resize(kept);
    mCharacters.resize(mLines.back().end);
    for (TextLine& line : mLines) TruncateLine(line, continues && &line == &mLines.back());
}

void TextLayout::TruncateLine(TextLine& line, bool continues) {
    const float limit = LimitOf(mSettings.box.width);
    if (line.width <= limit && !continues) return;
    mWasTruncated = true;
    const bool dots = mSettings.overflow == TextOverflow::Ellipsis;
    const auto ellipsisAt = [&](size_t i) {
        PlacedCharacter ellipsis{mCharacters[i]};
        ellipsis.character = U'…';
        ellipsis.sprite = -1;
        ellipsis.hidden = false;
        Measure(ellipsis);
        return ellipsis;
    };
    size_t end = line.first;
    float width = 0;
    for (; end < line.end && mCharacters[end].character != U'\n'; width += mCharacters[end++].advance) {
        if (width + mCharacters[end].advance + (dots ? ellipsisAt(end).advance : 0) > limit) break;
    }
    while (end > line.first && IsBreakingSpace(mCharacters[end - 1].character)) width -= mCharacters[--end].advance;
    // The ellipsis replaces the first character that doesn't fit, in the style of the character before it.
    if (dots) {
        if (end == mCharacters.size()) mCharacters.push_back({mMarkup.characters[line.end++]});
        if (end > line.first) mCharacters[end].style = mCharacters[end - 1].style;
        mCharacters[end] = ellipsisAt(end);
        width += mCharacters[end++].advance;
    }
    for (; end < line.end; ++end) {
        mCharacters[end].hidden = true;
        mCharacters[end].advance = 0;
    }
    line.width = width;
}

void TextLayout::PositionCharacters() {
    const Rect& box = mSettings.box;
    float baseline = box.YMax() - (box.height - Size().y) * (1 - mSettings.alignment.y) - mLines[0].ascent;
    for (size_t i = 0; i < mLines.size(); ++i) {
        TextLine& line = mLines[i];
        if (i > 0) baseline -= LineDistance(mLines[i - 1], line);
        const auto tag = line.first < line.end ? mMarkup.styles[mCharacters[line.first].style].align : std::nullopt;
        Vector2 pen = line.origin = {box.x + (box.width - line.width) * tag.value_or(mSettings.alignment.x), baseline};
        for (size_t k = line.first; k < line.end; ++k) {
            mCharacters[k].position = pen;
            pen.x += mCharacters[k].advance;
        }
    }
}

const TextLine& TextLayout::LineOfCaret(size_t caret) const {
    return *std::partition_point(mLines.begin(), mLines.end() - 1, [&](const auto& line) { return line.end <= caret; });
}

const TextLine& TextLayout::LineNearest(float y) const {
    return *std::partition_point(mLines.begin(), mLines.end() - 1,
                                 [&](const TextLine& line) { return line.origin.y - line.descent > y; });
}

Vector2 TextLayout::CaretPosition(size_t caret) const {
    if (caret < mCharacters.size()) return mCharacters[caret].position;
    return mLines.back().origin + Vector2{mLines.back().width, 0};
}

size_t TextLayout::CaretNearest(Vector2 point) const {
    const TextLine& line = LineNearest(point.y);
    // The position after a line's last character belongs to the next line.
    const size_t last = &line == &mLines.back() ? line.end : line.end - 1;
    size_t caret = line.first;
    while (caret < last && mCharacters[caret].position.x + mCharacters[caret].advance / 2 < point.x) ++caret;
    return caret;
}

std::optional<std::string_view> TextLayout::LinkAt(Vector2 point) const {
    const TextLine& line = LineNearest(point.y);
    for (size_t i = line.first; i < line.end; ++i) {
        const PlacedCharacter& character = mCharacters[i];
        const int link = mMarkup.styles[character.style].link;
        const Rect cell{character.position.x, line.origin.y - line.descent, character.advance,
                        line.ascent + line.descent};
        if (link >= 0 && cell.Contains(point)) return mMarkup.links[link];
    }
    return std::nullopt;
}

}  // namespace Quillory
