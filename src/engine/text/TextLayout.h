#pragma once

#include <span>

#include "engine/math/Rect.h"
#include "engine/text/Font.h"
#include "engine/text/Markup.h"

namespace Quillory {

class Sprite;
struct SpriteSet;

/// What becomes of text that has no room. The first line is never cut away for its height.
enum class TextOverflow { Overflow, Ellipsis, Cut };

/// All that a layout depends on besides the text.
struct TextSettings {
    /// None is the default font.
    const Font* font = nullptr;
    const SpriteSet* sprites = nullptr;
    float size = 14;
    FontStyle style = FontStyle::Normal;
    Color color{1, 1, 1, 1};
    TagSet tags = TagSet::Basic;
    /// A width or a height that is not above 0 sets no limit.
    Rect box;
    /// Where the text lies in the box: (0, 0) bottom left, (1, 1) top right.
    Vector2 alignment{0, 1};
    bool wrap = true;
    TextOverflow overflow = TextOverflow::Overflow;
    /// From one line to the next, in line heights.
    float lineSpacing = 1;
    /// Takes the largest whole size of this range at which the text fits.
    bool autoSize = false;
    float smallest = 10, largest = 72;
    /// By what part the automatic size may make characters narrower before it makes them smaller.
    float squeeze = 0;
};

struct PlacedCharacter : MarkedCharacter {
    /// The pen on the baseline.
    Vector2 position;
    float advance = 0, size = 0;
    /// One of the two; they live as long as the font and the sprite set.
    const FontGlyph* glyph = nullptr;
    const Sprite* picture = nullptr;
    /// Cut away: it keeps its place in the list and takes no room.
    bool hidden = false;
};

struct TextLine {
    /// Its characters, with the spaces or the line feed that end it.
    size_t first = 0, end = 0;
    /// The sum of the advances, without the spaces at which it was wrapped.
    float width = 0;
    float ascent = 0, descent = 0;
    /// The start of the baseline.
    Vector2 origin;
};

/// A text broken into lines, with a place for each character; y is up. Building again reuses its room.
class TextLayout {
public:
    /// One for measuring, good until somebody else measures.
    static TextLayout& Scratch();

    /// The text has to outlive what is asked about links.
    void Build(std::string_view text, const TextSettings& settings);

    /// At least one, also for an empty text. Lines that were cut away are gone, with their characters.
    std::span<const TextLine> Lines() const { return mLines; }
    std::span<const PlacedCharacter> Characters() const { return mCharacters; }
    const Markup& Tags() const { return mMarkup; }
    const TextSettings& Settings() const { return mSettings; }
    /// The widest line, and the height of all.
    Vector2 Size() const;
    /// After automatic sizing.
    float FontSize() const { return mSize; }
    float WidthFactor() const { return mWidthFactor; }
    bool WasCut() const { return mWasCut; }

    /// A caret stands before the character of its number, or at the end.
    const TextLine& LineOfCaret(size_t caret) const;
    Vector2 CaretPosition(size_t caret) const;
    size_t CaretNearest(Vector2 point) const;
    /// The target of the link under a point.
    std::optional<std::string_view> LinkAt(Vector2 point) const;

private:
    void ChooseSize();
    bool Fits(float size, float widthFactor);
    void Measure(PlacedCharacter& character) const;
    /// False when a word had to be parted.
    bool BreakLines(float size, float widthFactor);
    void AddLine(size_t first, size_t end, bool wrapped);
    float Descend(const TextLine& from, const TextLine& to) const;
    void Cut();
    void CutLine(TextLine& line, bool goesOn);
    void Place();
    const TextLine& LineNearest(float y) const;

    TextSettings mSettings;
    Markup mMarkup;
    std::vector<PlacedCharacter> mCharacters;
    std::vector<TextLine> mLines;
    float mSize = 0, mWidthFactor = 1;
    bool mWasCut = false;
};

}  // namespace Quillory
