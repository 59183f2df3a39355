#include "engine/text/TextLayout.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include "engine/base/Utf8.h"
#include "engine/testing/GameTest.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/InstalledFonts.h"
#include "engine/text/TextGenerator.h"
#include "engine/text/TextMesh.h"

namespace Quillory {

class TextLayoutTest : public GameTest {
protected:
    /// Measures the text using only FreeType. Each character comes from the first of the two fonts that has it.
    static float Width(std::string_view text, int size, const char* latin = InstalledFonts::kRegular) {
        FT_Library library;
        FT_Face faces[2];
        FT_Init_FreeType(&library);
        FT_New_Face(library, InstalledFonts::PathInSystem(latin).c_str(), 0, &faces[0]);
        FT_New_Face(library, InstalledFonts::PathInSystem(InstalledFonts::kFallback).c_str(), 0, &faces[1]);
        long width = 0;
        while (!text.empty()) {
            const char32_t character = TakeCharacter(text);
            const FT_Face face = faces[FT_Get_Char_Index(faces[0], character) == 0];
            FT_Set_Pixel_Sizes(face, 0, size);
            FT_Load_Char(face, character, FT_LOAD_NO_HINTING);
            width += (face->glyph->linearHoriAdvance + 0x8000) >> 16;
        }
        FT_Done_FreeType(library);
        return float(width);
    }

    /// Returns the visible characters, with "|" between the lines.
    std::string Lines(std::string_view text, const TextSettings& settings) {
        layout.Build(text, settings);
        std::string shown;
        for (const TextLine& line : layout.Lines()) {
            for (const PlacedCharacter& c : layout.Characters().subspan(line.first, line.end - line.first)) {
                if (!c.hidden && c.character != U'\n') AppendCharacter(shown, c.character);
            }
            shown += '|';
        }
        shown.pop_back();
        return shown;
    }

    TextLayout layout;
};

TEST_F(TextLayoutTest, MeasuresLikeFreeType) {
    // `Width` measures with FreeType alone. The texts are in English, Vietnamese, Chinese and Korean.
    for (const char* text : {"Waves of AVATARS 18/40", "Tiêu diệt quái vật", "守住水晶，擊敗首領", "수정 방어"}) {
        for (const int size : {11, 28, 97}) {
            layout.Build(text, {.size = float(size)});
            EXPECT_EQ(layout.Size().x, Width(text, size)) << text << size;
            EXPECT_EQ(Font::Default().Width(text, size, FontStyle::Bold), Width(text, size, InstalledFonts::kBold));
        }
    }

    // No font has this character, so a box is shown.
    EXPECT_FALSE(Font::Default().GetGlyph(U'😀', 20));
    layout.Build("😀", {.size = 20});
    EXPECT_EQ(layout.Size().x, Width("□", 20));
}

TEST_F(TextLayoutTest, WrapsAtSpacesAndBetweenChineseCharacters) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        // Each case: the text to wrap, a string that is exactly as wide as the box, and the expected lines.
        {"one two three", "one two", "one two |three"},
        {"one two three", "one tw", "one |two |three"},
        {"a   b\n\nc\n", "b", "a   |b||c|"},
        {"a mmmmm", "mm", "a |mm|mm|m"},
        {"hit-box -12", "hit-box -1", "hit-box |-12"},
        {"守住水晶击败首领", "守住水", "守住水|晶击败|首领"},
        {"守住水，晶（击）", "守住水", "守住|水，晶|（击）"},
        {"수정 방어하기", "수정 방어", "수정 |방어하기"},
        {"守住", "i", "守|住"},
    };
    for (const auto& [text, fitting, lines] : cases) {
        EXPECT_EQ(Lines(text, {.size = 20, .box = {0, 0, Width(fitting, 20), 0}}), lines);
    }
}

TEST_F(TextLayoutTest, AlignsLinesInBox) {
    // At size 100, Roboto extends 93 above the baseline and 24 below.
    layout.Build("ab c\n<align=left><size=50>d",
                 {.size = 100, .tags = TagSet::Rich, .box = {10, 20, 130, 500}, .alignment = {1, 0}, .lineSpacing = 2});
    ASSERT_EQ(layout.Lines().size(), 3u);
    // The last line, at size 50, extends 46 above its baseline and 12 below. The line spacing doubles the distances
    // between the baselines, which otherwise would be 46 + 24 and 93 + 24.
    EXPECT_EQ(layout.Lines()[0].origin, (Vector2{140 - Width("ab", 100), 20 + 12 + 2 * (46 + 24) + 2 * (93 + 24)}));
    EXPECT_EQ(layout.Lines()[2].origin, (Vector2{10, 20 + 12}));
}

TEST_F(TextLayoutTest, CutsTextThatDoesNotFit) {
    // The box is wide enough for "one two…", and high enough for two lines.
    TextSettings settings{.size = 20, .box = {0, 0, Width("one two…", 20), 50}, .overflow = TextOverflow::Truncate};
    EXPECT_EQ(Lines("one two one two three", settings), "one two |one two");
    settings.overflow = TextOverflow::Ellipsis;
    EXPECT_EQ(Lines("one two one two three", settings), "one two |one two…");
    EXPECT_EQ(Lines("a\nb\nc", settings), "a|b…");
    EXPECT_EQ(Lines("a\n守住水晶击败首领", settings), "a|守住水…");
    EXPECT_EQ(Lines("one two", settings), "one two");
    EXPECT_FALSE(layout.WasTruncated());

    // The first line is always shown, even if the box is too low for it.
    settings.wrap = false;
    settings.box.height = 3;
    EXPECT_EQ(Lines("one two three", settings), "one two…");
}

TEST_F(TextLayoutTest, AutoSizeChoosesLargestSizeThatFits) {
    TextSettings settings{.box = {0, 0, Width("Victory", 41), 300}, .autoSize = true};
    EXPECT_EQ(Lines("Victory", settings), "Victory") << "should reduce the size instead of splitting the word";
    EXPECT_EQ(layout.FontSize(), 41);
    settings.maxNarrowing = 0.3f;
    layout.Build("Victory", settings);
    EXPECT_GT(layout.FontSize(), 55);
    EXPECT_LE(layout.Size().x, settings.box.width + 0.01f);
}

TEST_F(TextLayoutTest, GeneratesFourVerticesPerUnit) {
    TextGenerator generator;
    generator.Populate("a <b>😀c</b>", {.size = 20});
    // The text has 12 UTF-16 units, including the tags. The letter "a" is unit 0, the emoji has the units 5 and 6, and
    // "c" is unit 7.
    ASSERT_EQ(generator.Vertices().size(), 4 * 12 + 4u);
    for (size_t unit = 0; unit <= 12; ++unit) {
        const bool shows = generator.Vertices()[4 * unit].position != generator.Vertices()[4 * unit + 2].position;
        EXPECT_EQ(shows, unit == 0 || unit == 5 || unit == 7) << unit;
    }
    EXPECT_EQ(generator.Characters()[7].cursorPosition.x, Width("a □", 20));
    generator.Populate("ab\ncd", {.size = 20, .box = {0, 0, 100, 30}, .overflow = TextOverflow::Truncate});
    EXPECT_EQ(generator.Vertices().size(), 4 * 3 + 4u) << "only the first line and its line break fit";
}

TEST_F(TextLayoutTest, QuadShowsItsGlyph) {
    VertexStream mesh;
    layout.Build("L", {.size = 100, .alignment = {0, 0}});
    TextMesh::Add(layout, mesh);
    const auto pixelOfAtlas = [](Vector2 texel) {
        return GlyphAtlas::Get().Pixels()[size_t(texel.y) * GlyphAtlas::kWidth + size_t(texel.x)];
    };
    // Returns the value in the atlas that the quad shows at a point, which is relative to the start of the baseline.
    // The baseline is 24 units above the lower edge of the line. On the outline of the letter, the value is 128.
    const auto distanceValueAt = [&](float x, float y) {
        const UIVertex &low = mesh.vertices[0], &high = mesh.vertices[2];
        const float across = (x - low.position.x) / (high.position.x - low.position.x);
        const float up = (y + 24 - low.position.y) / (high.position.y - low.position.y);
        return pixelOfAtlas({Lerp(low.uv0.x, high.uv0.x, across), Lerp(low.uv0.y, high.uv0.y, up)});
    };
    EXPECT_TRUE(GlyphAtlas::Get().Pixels().empty()) << "nothing should be painted before the first draw";
    GlyphAtlas::Get().Paint();
    EXPECT_GT(distanceValueAt(13, 60), 140) << "the stem of the L should be inside";
    EXPECT_GT(distanceValueAt(45, 5), 140) << "the foot of the L should be inside";
    EXPECT_LT(distanceValueAt(45, 60), 20) << "the area to the right of the stem should be outside";
    EXPECT_EQ(pixelOfAtlas(GlyphAtlas::kSolid), 255);
}

class HostileTextTest : public TextLayoutTest {
protected:
    /// Returns a random number from 0 to `count` - 1, the same ones in each run.
    size_t Pick(size_t count) {
        seed = seed * 1664525 + 1013904223;
        return (seed >> 8) % count;
    }
    float PickNumber() {
        constexpr float kNumbers[] = {0, -5, 0.001f, 7, 40, 300, 1e30f, NAN, INFINITY};
        return kNumbers[Pick(std::size(kNumbers))];
    }
    std::string RandomText() {
        constexpr const char* kPieces[] = {
            "<",  ">",  "</",   "b>", "<b>", "</b>",     "<size=900>",   "<size=0>", "<u>",    "<link=a>",
            "\n", " ",  "word", "守", "，",  "\xF0\x9F", "\xED\xA0\x80", "\xFF",     "\u0301", "<sprite name=a>",
            "\t", "😀", "-"};
        std::string text;
        for (size_t i = Pick(24); i > 0; --i) text += kPieces[Pick(std::size(kPieces))];
        return text;
    }
    TextSettings RandomSettings() {
        return {.size = PickNumber(),
                .tags = TagSet(Pick(4)),
                .box = {0, 0, PickNumber(), PickNumber()},
                .wrap = Pick(2) == 0,
                .overflow = TextOverflow(Pick(3)),
                .lineSpacing = PickNumber(),
                .autoSize = Pick(4) == 0,
                .smallest = PickNumber(),
                .largest = PickNumber(),
                .maxNarrowing = PickNumber()};
    }
    /// Expects the lines to contain all characters, without gaps.
    void ExpectCompleteLines() const {
        size_t lastEnd = 0;
        for (const TextLine& line : layout.Lines()) {
            ASSERT_EQ(line.first, lastEnd);
            lastEnd = line.end;
        }
        ASSERT_EQ(lastEnd, layout.Characters().size());
    }

    uint32_t seed = 1;
};

TEST_F(HostileTextTest, SurvivesHostileTextsAndSettings) {
    TextGenerator generator;
    for (int round = 0; round < 1500 && !HasFatalFailure(); ++round) {
        const std::string text = RandomText();
        SCOPED_TRACE(text);
        layout.Build(text, RandomSettings());
        generator.Populate(layout);
        ExpectCompleteLines();
        ASSERT_LE(layout.CaretNearest({PickNumber(), PickNumber()}), layout.Characters().size());
        ASSERT_TRUE(std::isfinite(layout.Size().Length()));
    }
}

}  // namespace Quillory
