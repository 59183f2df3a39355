#include "engine/testing/GameTest.h"
#include "engine/view/Font.h"

namespace Quillory {

class ViewTest : public GameTest {};

TEST_F(ViewTest, FontKnowsWhatItCanDraw) {
    const Font font{"test", {{"a-z", 50}, {"-", 30}, {"\u4e00-\u9fa5", 100}}};
    EXPECT_EQ(font.GetGlyph('m', 20)->advance, 10);
    EXPECT_EQ(font.GetGlyph(U'\u4e2d', 20)->advance, 20);
    EXPECT_EQ(font.GetGlyph('-', 20)->advance, 6);
    EXPECT_FALSE(font.GetGlyph('M', 20));
}

}  // namespace Quillory
