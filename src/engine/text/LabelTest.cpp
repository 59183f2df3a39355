#include "engine/base/Utf8.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/Material.h"
#include "engine/render/materials/Sprite.h"
#include "engine/testing/Allocations.h"
#include "engine/testing/GameTest.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/InstalledFonts.h"
#include "engine/text/SceneText.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasUpdate.h"
#include "engine/ui/ContentSizeFitter.h"

namespace Quillory {

class LabelTest : public GameTest {
protected:
    template <class T>
    T& Make(std::string_view text) {
        T& label = SceneObject::Create("Label").AddComponent<T>();
        label.SetFontSize(20);
        label.SetText(text);
        return label;
    }
};

class LabelSizeTest : public LabelTest {
protected:
    /// At this font size, Chinese characters are 20 wide, and lines 24 high. The margins add 20 and 3.
    static constexpr float kCharacter = 20, kLine = 24, kMarginX = 20, kMarginY = 3;

    LabelSizeTest() {
        label.SetMargin({10, 1, 10, 2});
        label.Object().AddComponent<ContentSizeFitter>().SetFit(Axis::Vertical, FitMode::Preferred);
        RunFrames(1);
    }

    RichText& label = Make<RichText>("守住水晶击败首领");
};

TEST_F(LabelSizeTest, GrowsAndShrinksWithText) {
    EXPECT_EQ(label.Rectangle().Size(), (Vector2{100, 2 * kLine + kMarginY}))
        << "each line should have four characters";
    EXPECT_EQ(label.PreferredWidth(), 8 * kCharacter + kMarginX);
    label.SetTextFormat("{0:D2}:{1}", 7, 30);
    RunFrames(1);
    EXPECT_EQ(label.GetText(), "07:30");
    EXPECT_EQ(label.Rectangle().Size().y, kLine + kMarginY);
}

TEST_F(LabelSizeTest, MeasuringOtherTextsOrSettingSameTextNeedsNoNewMesh) {
    const uint64_t meshes = CanvasUpdate::RebuildCounts().meshes;
    EXPECT_EQ(label.PreferredSize("<b>守</b>\n住住"), (Vector2{2 * kCharacter + kMarginX, 2 * kLine + kMarginY}));
    EXPECT_EQ(label.LayoutOf("守住水晶击").Lines()[0].width, 4 * kCharacter);
    // Set the same text again. The last argument is a part of the label's own text.
    constexpr std::string_view kFirstHalf = "守住水晶";
    label.SetTextFormat("守住{0}{1}", "水晶", std::string_view(label.GetText()).substr(kFirstHalf.size()));
    RunFrames(1);
    EXPECT_EQ(CanvasUpdate::RebuildCounts().meshes, meshes);
}

TEST_F(LabelTest, ChangesTextWithoutAllocating) {
    Label* labels[] = {&Make<Text>(""), &Make<RichText>(""), &Make<SceneText>("")};
    const auto countDown = [&] {
        for (int seconds = 19; seconds >= 10; --seconds) {
            for (Label* label : labels) {
                label->SetOutline(2, Color::Black());
                label->SetTextFormat("<color=orange>{0}</color> seconds are left", seconds);
            }
            RunFrames(1);
        }
    };
    // The first countdown allocates memory, which the second one reuses.
    countDown();
    EXPECT_EQ(AllocationsOf(countDown), 0u);
}

class OutlineTest : public LabelTest {
protected:
    /// The label and its letters are translucent. "b" is only half as opaque as "a".
    OutlineTest() {
        label.SetColor({1, 1, 1, 0.5f});
        label.SetOutline(2, {0, 0, 1, 1});
    }
    /// The quads in the order in which they are drawn.
    enum Quad { OutlineOfA, OutlineOfB, LetterA };
    /// Returns a corner of the quad.
    const UIVertex& Drawn(Quad quad) const {
        const VertexStream& mesh = label.GetMesh();
        return mesh.vertices.at(mesh.indices.at(6 * quad));
    }

    Text& label = Make<Text>("a<color=#00ff0080>b</color>");
};

TEST_F(OutlineTest, IsAsTranslucentAsItsLetter) {
    RunFrames(1);
    EXPECT_EQ(Drawn(OutlineOfA).color, (Color{0, 0, 1, 0.5f}));
    EXPECT_NEAR(Drawn(OutlineOfB).color.a, 0.5f * 0.5f, 0.01f);
    EXPECT_EQ(Drawn(LetterA).color, (Color{1, 1, 1, 0.5f}));
}

TEST_F(OutlineTest, SurroundsLetterWithoutCoveringIt) {
    RunFrames(1);
    // `uv1` is the filled range of the distance field, whose values decrease towards the outside.
    EXPECT_LT(Drawn(OutlineOfA).uv1.x, Drawn(LetterA).uv1.x) << "the outline should be larger than the letter";
    EXPECT_EQ(Drawn(OutlineOfA).uv1.y, Drawn(LetterA).uv1.x)
        << "the outline should leave out the letter, which may be translucent";
}

TEST_F(OutlineTest, OutlineOfMaterialReplacesThatOfLabel) {
    const auto material = std::make_shared<Material>("UI/Text");
    material->SetFloat("_OutlineWidth", 1);
    material->SetColor("_OutlineColor", {1, 0, 0, 1});
    label.SetMaterial(material);
    RunFrames(1);
    EXPECT_EQ(Drawn(OutlineOfA).color, (Color{1, 0, 0, 0.5f}));
}

class LabelWithSpriteTest : public LabelTest {
protected:
    /// Shows a sprite, a character with a link, and a sprite that is missing. The label is 100 wide and 100 high, with
    /// the text at the top.
    LabelWithSpriteTest() {
        const auto set = std::make_shared<SpriteSet>();
        set->height = 1;
        set->sprites["7"] = std::make_shared<Sprite>(picture, SpriteInfo{.rect = {32, 0, 32, 16}});
        label.SetSprites(set);
        RunFrames(1);
    }

    const std::shared_ptr<Texture> picture = std::make_shared<Texture>(64, 32);
    RichText& label = Make<RichText>("<sprite name=\"7\" color=#FF0000FF><link=here>守</link><sprite name=\"lost\">");
};

TEST_F(LabelWithSpriteTest, ShowsSprite) {
    EXPECT_EQ(label.MainTexture(), picture.get());
    ASSERT_EQ(label.GetMesh().vertices.size(), 3 * 4u)
        << "four for each character, even for the sprite that is missing";
    // The sprite is twice as wide as high, so at font size 20 it is 40 wide.
    const UIVertex& topRight = label.GetMesh().vertices[2];
    EXPECT_EQ(topRight.position.x, -50 + 40);
    EXPECT_EQ(topRight.uv0, (Vector2{1, 1}));
    EXPECT_EQ(topRight.color, (Color{1, 0, 0, 1}));
}

TEST_F(LabelWithSpriteTest, FindsLink) {
    // The character with the link reaches from x = -10 to x = 10.
    EXPECT_EQ(label.LinkAt({0, 40}, nullptr), "here");
    EXPECT_FALSE(label.LinkAt({-20, 40}, nullptr)) << "is on the sprite";
    EXPECT_FALSE(label.LinkAt({0, 0}, nullptr)) << "is below the text";
}

TEST_F(LabelTest, ShowsInSceneWithoutCanvas) {
    SceneText& label = Make<SceneText>("守住水晶");
    label.SetAlignment(Alignment::Center);
    label.GetTransform().SetPosition({5, 2, 1});
    RunFrames(1);
    const Bounds bounds = label.GetRenderer().WorldBounds();
    EXPECT_LT(Distance(bounds.center, {5, 2, 1}), 0.02f) << "should be centred on the object";
    // Each of the four characters is 0.2 metres wide. The mesh is a little larger, because of the margins around
    // glyphs.
    EXPECT_NEAR(bounds.Size().x, 4 * 0.2f + 0.05f, 0.04f);
    label.SetEnabled(false);
    EXPECT_FALSE(label.GetRenderer().Enabled());
}

TEST_F(LabelTest, ShowsGlyphsAgainAfterAtlasWasFull) {
    constexpr char32_t kFirstChinese = 0x4E00, kCount = 4000;
    std::string flood;
    for (char32_t i = 0; i < kCount; ++i) AppendCharacter(flood, kFirstChinese + i);
    RichText &old = Make<RichText>("鼠"), &chat = Make<RichText>(flood);
    RunFrames(1);
    EXPECT_LT(chat.GetMesh().vertices.size(), 4 * kCount) << "the atlas shouldn't have room for all of them";

    // The atlas is cleared. Both labels receive new positions in it, near its upper edge.
    chat.SetText("龙");
    RunFrames(2);
    ASSERT_EQ(chat.GetMesh().vertices.size(), 4u);
    EXPECT_NE(old.GetMesh().vertices.at(0).uv0, chat.GetMesh().vertices[0].uv0);
    EXPECT_LT(chat.GetMesh().vertices[0].uv0.y, 200);
}

TEST_F(LabelTest, ToleratesMalformedAndMissingFonts) {
    // A font file that was cut off may be rejected with an `Error`. If it is accepted, it must be usable.
    const std::string whole = *Files::Read(InstalledFonts::PathInSystem(InstalledFonts::kBold));
    for (const size_t length : {0, 11, 300, 9000, 60'000, 200'000}) {
        try {
            const Font cut({ReadAsset<FontFace>(whole.substr(0, length))});
            TextLayout::Scratch().Build("Cut ệ", {.font = &cut});
            TextGenerator().Populate(TextLayout::Scratch());
            GlyphAtlas::Get().Paint();
            EXPECT_GT(length, 300u) << "should reject a file without all of its tables";
        } catch (const Error&) {
        }
    }

    EXPECT_THROW(ReadAsset<Font>(R"({"files": ["../../etc/x.ttf", "Nowhere.ttf"]})"), Error);
    Text& label = Make<Text>("守");
    label.SetFont(AssetRef<Font>("Font/Lost"));
    EXPECT_EQ(label.PreferredWidth(), 20) << "should use the default font";
    EXPECT_EQ(TakeErrors().size(), 3u) << "one for each file, and one for the font of the label";
}

}  // namespace Quillory
