#include "engine/text/TextLayout.h"

#include "engine/base/Runtime.h"
#include "engine/text/LineBreaks.h"
#include "engine/text/SpriteSet.h"

namespace Quillory {

namespace {

constexpr float kNoLimit = std::numeric_limits<float>::infinity();

/// Returns the maximum length of text in a box with the given width or height. A length of 0 or less means no limit.
float LimitOf(float boxLength) {
    // Without this tolerance for rounding errors, text might not fit into a box that has exactly the preferred size.
    constexpr float kTolerance = 0.01f;
    return boxLength > 0 ? boxLength + kTolerance : kNoLimit;
}

/// Clamps the value; NaN becomes the minimum.
float Bounded(float value, float min, float max) {
    return value > min ? std::min(value, max) : min;
}

}  // namespace

TextLayout& TextLayout::Scratch() {
    return Runtime::State<TextLayout>();
}

// Reads the tags, chooses the font size, breaks the text into lines, cuts off what doesn't fit, and places the rest.
void TextLayout::Build(std::string_view text, const TextSettings& settings) {
    mSettings = settings;
    if (!mSettings.font) mSettings.font = &Font::Default();
    mSettings.lineSpacing = Bounded(settings.lineSpacing, 0, 100);
    mMarkup.Parse(text, settings.tags);
    mCharacters.clear();
    for (const MarkedCharacter& character : mMarkup.characters) mCharacters.push_back({character});

    if (settings.autoSize) ChooseSize();
    else BreakLines(Bounded(settings.size, 1, Markup::kMaxSize), /*widthFactor=*/1);
    mWasTruncated = false;
    if (settings.overflow != TextOverflow::Overflow) Truncate();
    PositionCharacters();
}

void TextLayout::ChooseSize() {
    const float narrowest = 1 - Bounded(mSettings.maxNarrowing, 0, 0.5f);

    // Find the largest size at which the text fits if it is as narrow as possible. This is a binary search: the result
    // is at least `size`, and at most `high`.
    float size = std::ceil(Bounded(mSettings.smallest, 1, Markup::kMaxSize));
    float high = std::floor(Bounded(mSettings.largest, 1, Markup::kMaxSize));
    while (size < high) {
        const float middle = std::ceil((size + high) / 2);
        if (TrySize(middle, narrowest)) size = middle;
        else high = middle - 1;
    }

    // At this size, only narrow the text as much as necessary.
    constexpr float kNarrowingStep = 0.05f;
    for (float factor = 1; factor > narrowest; factor -= kNarrowingStep) {
        // `TrySize` has already broken the lines.
        if (TrySize(size, factor)) return;
    }
    BreakLines(size, narrowest);
}

bool TextLayout::TrySize(float size, float widthFactor) {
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
        // A box stands for a sprite that the set doesn't contain.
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
    const float limit = mSettings.wrap ? LimitOf(mSettings.box.width) : kNoLimit;
    bool allWordsIntact = true;
    // The current line, and the last word in it: their starts, and their widths before the character `i`.
    size_t lineStart = 0, wordStart = 0;
    float lineWidth = 0, wordWidth = 0;
    for (size_t i = 0; i < mCharacters.size(); ++i) {
        PlacedCharacter& next = mCharacters[i];
        Measure(next);
        if (next.character == U'\n') {
            AddLine(lineStart, i + 1, LineEnd::Break);
            lineStart = wordStart = i + 1;
            lineWidth = wordWidth = 0;
            continue;
        }

        // Spaces may extend beyond the end of the line. A zero-width character, such as an accent, stays with the
        // letter before it.
        const bool mustFit = next.advance > 0 && !IsBreakingSpace(next.character);
        if (mustFit && i > lineStart && MayBreakBetween(mCharacters[i - 1].character, next.character)) {
            wordStart = i;
            wordWidth = 0;
        }

        // If the character doesn't fit, move its word to the next line.
        const auto overflows = [&] { return mustFit && i > lineStart && lineWidth + next.advance > limit; };
        if (overflows() && wordStart > lineStart) {
            AddLine(lineStart, wordStart, LineEnd::Wrap);
            lineStart = wordStart;
            lineWidth = wordWidth;
        }
        // If the word is too long for a line of its own, split it before the character.
        if (overflows()) {
            allWordsIntact = false;
            AddLine(lineStart, i, LineEnd::Wrap);
            lineStart = wordStart = i;
            lineWidth = wordWidth = 0;
        }
        lineWidth += next.advance;
        wordWidth += next.advance;
    }
    AddLine(lineStart, mCharacters.size(), LineEnd::Break);
    return allWordsIntact;
}

// Adds the line that consists of the characters from `first` to `end`, and calculates its width and height.
void TextLayout::AddLine(size_t first, size_t end, LineEnd lineEnd) {
    // Spaces at which the line was wrapped don't count towards its width.
    size_t endOfWidth = end;
    if (lineEnd == LineEnd::Wrap) {
        while (endOfWidth > first && IsBreakingSpace(mCharacters[endOfWidth - 1].character)) --endOfWidth;
    }

    // An empty line is as high as one with text in the label's font size.
    float width = 0, size = first == end ? mSize : 0, spriteSize = 0;
    for (size_t i = first; i < end; ++i) {
        if (i < endOfWidth) width += mCharacters[i].advance;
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
    // Keep the lines that fit into the height of the box, but at least the first one. `baseline` is the distance from
    // the top of the text.
    size_t keptCount = 1;
    float baseline = mLines[0].ascent;
    for (; keptCount < mLines.size(); ++keptCount) {
        baseline += LineDistance(mLines[keptCount - 1], mLines[keptCount]);
        if (baseline + mLines[keptCount].descent > LimitOf(mSettings.box.height)) break;
    }
    const bool continues = mLines[keptCount - 1].end < mCharacters.size();
    mLines.resize(keptCount);
    mCharacters.resize(mLines.back().end);

    for (TextLine& line : mLines) TruncateLine(line, continues && &line == &mLines.back());
}

void TextLayout::TruncateLine(TextLine& line, bool continues) {
    if (line.width <= LimitOf(mSettings.box.width) && !continues) return;
    mWasTruncated = true;

    auto [shownEnd, width] = PartThatFits(line);
    if (mSettings.overflow == TextOverflow::Ellipsis) {
        // The ellipsis replaces the first character that doesn't fit. If the whole line fits, it is added at the end.
        PutEllipsisAt(shownEnd, line);
        width += mCharacters[shownEnd].advance;
        ++shownEnd;
    }

    for (size_t i = shownEnd; i < line.end; ++i) {
        mCharacters[i].hidden = true;
        mCharacters[i].advance = 0;
    }
    line.width = width;
}

// Only called for lines that are truncated, so if the settings require an ellipsis, there always is one.
TextLayout::LinePart TextLayout::PartThatFits(const TextLine& line) const {
    const float limit = LimitOf(mSettings.box.width);
    const bool needsEllipsis = mSettings.overflow == TextOverflow::Ellipsis;
    LinePart part{.end = line.first, .width = 0};
    while (part.end < line.end && mCharacters[part.end].character != U'\n') {
        const PlacedCharacter& next = mCharacters[part.end];
        const float ellipsisWidth = needsEllipsis ? EllipsisInsteadOf(next).advance : 0;
        if (part.width + next.advance + ellipsisWidth > limit) break;
        part.width += next.advance;
        ++part.end;
    }

    // Leave out spaces at the end.
    while (part.end > line.first && IsBreakingSpace(mCharacters[part.end - 1].character)) {
        --part.end;
        part.width -= mCharacters[part.end].advance;
    }
    return part;
}

void TextLayout::PutEllipsisAt(size_t index, TextLine& line) {
    if (index == mCharacters.size()) {
        // The whole line fits, but the text below it was removed. The ellipsis replaces the first character of that
        // text.
        mCharacters.push_back({mMarkup.characters[index]});
        ++line.end;
    }
    if (index > line.first) mCharacters[index].style = mCharacters[index - 1].style;
    mCharacters[index] = EllipsisInsteadOf(mCharacters[index]);
}

PlacedCharacter TextLayout::EllipsisInsteadOf(const PlacedCharacter& character) const {
    PlacedCharacter ellipsis = character;
    ellipsis.character = U'…';
    ellipsis.sprite = -1;
    ellipsis.hidden = false;
    Measure(ellipsis);
    return ellipsis;
}

// Aligns the text in its box, and places the characters of each line one after another.
void TextLayout::PositionCharacters() {
    const Rect& box = mSettings.box;
    const float spareHeight = box.height - Size().y;
    const float top = box.YMax() - spareHeight * (1 - mSettings.alignment.y);
    float baseline = top - mLines[0].ascent;
    for (size_t i = 0; i < mLines.size(); ++i) {
        TextLine& line = mLines[i];
        if (i > 0) baseline -= LineDistance(mLines[i - 1], line);

        // An alignment tag applies to the whole line if it is open at the first character.
        float alignment = mSettings.alignment.x;
        if (line.first < line.end) {
            const MarkupStyle& firstStyle = mMarkup.styles[mCharacters[line.first].style];
            alignment = firstStyle.align.value_or(alignment);
        }
        line.origin = {box.x + (box.width - line.width) * alignment, baseline};

        Vector2 pen = line.origin;
        for (size_t k = line.first; k < line.end; ++k) {
            mCharacters[k].position = pen;
            pen.x += mCharacters[k].advance;
        }
    }
}

// `LineOfCaret` and `LineNearest` leave the last line out of the search, so that it is the result if no earlier line
// matches.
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
