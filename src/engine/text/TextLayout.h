#pragma once

#include <span>

#include "engine/math/Rect.h"
#include "engine/text/Font.h"
#include "engine/text/Markup.h"

namespace Quillory {

class Sprite;
struct SpriteSet;

/// What to do with text that doesn't fit. The first line is always kept, even if it is too tall.
enum class TextOverflow { Overflow, Ellipsis, Truncate };

/// All settings that affect a layout.
struct TextSettings {
    /// The font to use; null for the default font.
    const Font* font = nullptr;
    const SpriteSet* sprites = nullptr;
    float size = 14;
    FontStyle style = FontStyle::Normal;
    Color color{1, 1, 1, 1};
    TagSet tags = TagSet::Basic;
    /// The area for the text. A width or height of 0 or less means no limit.
    Rect box;
    /// Position of the text in the box: (0, 0) is bottom left, (1, 1) is top right.
    Vector2 alignment{0, 1};
    bool wrap = true;
    TextOverflow overflow = TextOverflow::Overflow;
    /// Distance between lines, as a multiple of the line height.
    float lineSpacing = 1;
    /// Whether to use the largest whole font size from `smallest` to `largest` at which the text fits.
    bool autoSize = false;
    float smallest = 10, largest = 72;
    /// How much automatic sizing may narrow the characters before it reduces the font size, as a fraction of their
    /// width.
    float maxNarrowing = 0;
};

struct PlacedCharacter : MarkedCharacter {
    /// Position of the pen, on the baseline.
    Vector2 position;
    float advance = 0, size = 0;
    /// Either `glyph` or `inlineSprite` is set. They are owned by the font and the sprite set.
    const FontGlyph* glyph = nullptr;
    const Sprite* inlineSprite = nullptr;
    /// Whether the character was truncated. It stays in the list, but takes up no space.
    bool hidden = false;
};

struct TextLine {
    /// Range of the line's characters, including any spaces or line feed at its end.
    size_t first = 0, end = 0;
    /// Sum of the advances, without the spaces at which the line was wrapped.
    float width = 0;
    float ascent = 0, descent = 0;
    /// Start of the baseline.
    Vector2 origin;
};

/// Breaks text into lines, and calculates the position of each character; y points up. Each call to `Build` replaces
/// the previous result, but reuses its memory.
class TextLayout {
public:
    /// Returns a shared layout for measuring text. Its contents are only valid until other code uses it.
    static TextLayout& Scratch();

    /// `text` must stay valid as long as `LinkAt` is used.
    void Build(std::string_view text, const TextSettings& settings);

    /// Returns the lines of the text; at least one, even if the text is empty. Lines that were cut off, and their
    /// characters, aren't included.
    std::span<const TextLine> Lines() const { return mLines; }
    std::span<const PlacedCharacter> Characters() const { return mCharacters; }
    const Markup& Tags() const { return mMarkup; }
    const TextSettings& Settings() const { return mSettings; }
    /// Returns the width of the widest line, and the total height.
    Vector2 Size() const;
    /// Font size after automatic sizing.
    float FontSize() const { return mSize; }
    float WidthFactor() const { return mWidthFactor; }
    bool WasTruncated() const { return mWasTruncated; }

    /// A caret is the index of the character that follows it. At the end of the text, it is the number of characters.
    const TextLine& LineOfCaret(size_t caret) const;
    Vector2 CaretPosition(size_t caret) const;
    size_t CaretNearest(Vector2 point) const;
    /// Returns the target of the link at a point; nothing if there is no link.
    std::optional<std::string_view> LinkAt(Vector2 point) const;

private:
    enum class LineEnd {
        /// The line ends at a line feed or at the end of the text.
        Break,
        /// The text was wrapped. Spaces at the end of the line don't count towards its width.
        Wrap,
    };

    /// Calls `BreakLines` with the font size and width factor that automatic sizing selects.
    void ChooseSize();
    /// Calls `BreakLines`, and returns whether the result fits into the box without splitting a word.
    bool TrySize(float size, float widthFactor);
    /// Sets the character's glyph or sprite, its size, and its advance.
    void Measure(PlacedCharacter& character) const;
    /// Divides the text into `mLines`, replacing the previous ones. Returns false if a word had to be split.
    bool BreakLines(float size, float widthFactor);
    void AddLine(size_t first, size_t end, LineEnd lineEnd);
    /// Returns the distance between the baselines of two consecutive lines.
    float LineDistance(const TextLine& from, const TextLine& to) const;
    /// Removes lines below the box, and hides characters to the right of it.
    void Truncate();
    /// Hides the characters that don't fit into the width of the box, and adds an ellipsis if the settings require one.
    /// `continues` is whether there was more text below the line, which has been removed.
    void TruncateLine(TextLine& line, bool continues);

    /// The characters of a line before `end`, and their total width.
    struct LinePart {
        size_t end;
        float width;
    };
    /// Returns the part of a line that fits into the width of the box, together with an ellipsis if the settings
    /// require one.
    LinePart PartThatFits(const TextLine& line) const;
    /// Replaces the character at `index` with an ellipsis, in the style of the character before it.
    void PutEllipsisAt(size_t index, TextLine& line);
    /// Returns an ellipsis in the position and style of a character.
    PlacedCharacter EllipsisInsteadOf(const PlacedCharacter& character) const;
    void PositionCharacters();
    const TextLine& LineNearest(float y) const;

    TextSettings mSettings;
    Markup mMarkup;
    /// The characters of `mMarkup`, with the same indices. `Truncate` removes those below the box.
    std::vector<PlacedCharacter> mCharacters;
    std::vector<TextLine> mLines;
    float mSize = 0, mWidthFactor = 1;
    bool mWasTruncated = false;
};

}  // namespace Quillory
