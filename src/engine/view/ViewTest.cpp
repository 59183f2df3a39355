#include "engine/testing/GameTest.h"
#include "engine/view/Animation.h"
#include "engine/view/Font.h"

namespace Quillory {

class ViewTest : public GameTest {};

TEST_F(ViewTest, AnimationMovesItsObjectsAndEnds) {
    SceneObject& object = SceneObject::Create("door");
    const SceneObject& leaf = SceneObject::Create("leaf", &object.GetTransform());
    Animation& animation = object.AddComponent<Animation>();
    animation.clips = {{"open", 1.0f, false, {{"leaf", "position", {{0, {0, 0, 0}}, {1, {2, 0, 0}}}}}}};
    RunFrames(5, 0.1f);
    EXPECT_NEAR(leaf.GetTransform().LocalPosition().x, 1.0f, 1e-4f);
    RunFrames(10, 0.1f);
    EXPECT_FALSE(animation.IsPlaying());
    EXPECT_EQ(leaf.GetTransform().LocalPosition().x, 2.0f);
    animation.Rewind();
    animation.Sample();
    EXPECT_EQ(leaf.GetTransform().LocalPosition().x, 0.0f);
    EXPECT_FALSE(animation.Play("close"));
}

TEST_F(ViewTest, FontKnowsWhatItCanDraw) {
    const Font font{"test", {{"a-z", 50}, {"-", 30}, {"\u4e00-\u9fa5", 100}}};
    EXPECT_EQ(font.GetGlyph('m', 20)->advance, 10);
    EXPECT_EQ(font.GetGlyph(U'\u4e2d', 20)->advance, 20);
    EXPECT_EQ(font.GetGlyph('-', 20)->advance, 6);
    EXPECT_FALSE(font.GetGlyph('M', 20));
}

}  // namespace Quillory
