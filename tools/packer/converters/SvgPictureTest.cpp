/*
 * Tests the rendering of SVG text that is built in memory. Svg wraps a fragment in a root element,
 * the constructor of SvgPicture parses and renders it, and RgbaAt reads single pixels back. The
 * tests cover one plain drawing, a sheet of many symbols, and broken input, which must throw an
 * Error that names the cause. They share no state, so they can run in any order.
 */
#include "SvgPicture.h"

#include <gtest/gtest.h>

#include "engine/base/Error.h"

namespace Quillory {

namespace {

std::string Svg(const std::string& attributes, const std::string& body) {
    return "<svg xmlns='http://www.w3.org/2000/svg' " + attributes + ">" + body + "</svg>";
}

// Puts red in the highest byte, so opaque red is 0xFF0000FF. `at` only catches an index outside
// the whole buffer: an x equal to the width reads from the next row.
uint32_t RgbaAt(const SvgPicture& picture, float x, float y) {
    const uint8_t* pixel = &picture.pixels.at(4 * (size_t(y) * picture.width + size_t(x)));
    return uint32_t(pixel[0]) << 24 | pixel[1] << 16 | pixel[2] << 8 | pixel[3];
}

}  // namespace

TEST(SvgPictureTest, PixelsAreNotPremultipliedAndHaveNoDarkEdge) {
    const SvgPicture picture(
        Svg("viewBox='0 0 8 6' data-border='2'", "<rect width='4' height='3' fill='#f00' opacity='.5'/>"));
    ASSERT_EQ(std::pair(picture.width, picture.height), std::pair(8, 6));
    EXPECT_EQ(RgbaAt(picture, 1, 1), 0xFF000080);
    // The rectangle covers columns 0 to 3 and rows 0 to 2, so this pixel touches it only
    // diagonally.
    EXPECT_EQ(RgbaAt(picture, 4, 3), 0xFF000000) << "should be transparent, in its neighbour's colour";
    EXPECT_EQ(picture.border, (Vector4{2, 2, 2, 2}));
}

TEST(SvgPictureTest, SpritesOfSheetDoNotBleedIntoEachOther) {
    // Each sprite has another number, which is its name, its width and its amount of blue. The heights vary, too.
    constexpr int kSprites = 60;
    std::string symbols;
    for (int number = 1; number <= kSprites; ++number) {
        // As 7 and 40 share no factor, 40 numbers in a row give each height from 1 to 40 once: 1
        // gives 8, and 40 gives 1.
        const int height = number * 7 % 40 + 1;
        symbols +=
            Format("<symbol id='{0}' viewBox='5 5 {0} {1}'><rect width='99' height='99' fill='#0000{0:X2}'/></symbol>",
                   number, height);
    }
    const SvgPicture sheet(Svg("", symbols));
    ASSERT_EQ(sheet.sprites.size(), size_t(kSprites));
    for (const SheetSprite& sprite : sheet.sprites) {
        const int number = std::stoi(sprite.name);
        const auto [left, top, width, height] = sprite.rect;
        EXPECT_EQ(width, number);

        // The pixels just outside each corner must have the colour of the sprite, too.
        const uint32_t opaque = 0xFF, blue = uint32_t(number) << 8;
        // The outer positions need a margin of at least one pixel around each sprite, even at the
        // edge of the sheet.
        for (const float x : {left - 1, left, left + width - 1, left + width}) {
            for (const float y : {top - 1, top, top + height - 1, top + height}) {
                EXPECT_EQ(RgbaAt(sheet, x, y), blue | opaque);
            }
        }
    }
}

TEST(SvgPictureTest, RejectsInvalidDrawingsWithReason) {
    const std::string size = "width='8' height='8'";
    std::string deep;
    for (int i = 0; i < 2000; ++i) deep = "<g>" + deep + "</g>";
    // A drawing with symbols needs no size: each symbol has its own, and the packer arranges them.
    const std::pair<std::string, const char*> broken[] = {
        {"<svg>\n<g></svg>", "line 2"},
        {"<html/>", "not an SVG"},
        {Svg("", ""), "needs a width"},
        {Svg("width='1e9' height='8'", ""), "needs a width"},
        {Svg(size, "<image href='/etc/passwd'/>"), "/etc/passwd"},
        {Svg(size, "<rect fill='url(#lost)'/>"), "#lost"},
        {Svg(size, deep), "XML"},
        {Svg("", "<symbol viewBox='0 0 8 8'/>"), "has no id"},
        {Svg("", "<symbol id='a' viewBox='0 0 8 x'/>"), "only numbers"},
        {Svg("", "<symbol id='a' viewBox='0 0 8 8'/><symbol id='a' viewBox='0 0 8 8'/>"), "the id a"},
        {Svg("", "<symbol id='a' viewBox='0 0 8 8' data-border='5'/>"), "border does not fit"},
        {Svg("", "<symbol id='a' viewBox='0 0 3000 3000'/><symbol id='b' viewBox='0 0 3000 3000'/>"), "do not fit"},
    };
    // The reason only has to occur somewhere in the message. For example, a border of 5 on both
    // sides needs 10 pixels, but the symbol has 8.
    for (const auto& [text, reason] : broken) {
        try {
            SvgPicture{text};
            ADD_FAILURE() << reason;
        } catch (const Error& error) {
            EXPECT_TRUE(std::strstr(error.what(), reason)) << reason << ": " << error.what();
        }
    }
}

}  // namespace Quillory
