#include "ui/framework/guidance/RectGuidance.h"

#include "core/CoreServices.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/ui/testing/UITest.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

/// A screen with a button that the player has to press, below a mask with a hole.
class RectGuidanceTest : public UITest {
protected:
    static constexpr int kGuide = 5;

    void SetUp() override {
        // The hole extends 60 units to both sides of the button. The area in which it can be pressed is 40 narrower
        // than the button.
        PbProtocol::GuideInfoData row{.tblId = kGuide};
        row.circle_size = PbProtocol::vector3{.x = 60, .y = 40};
        row.reduce_circle_size = PbProtocol::vector3{.x = 40};
        const std::string table = Encode(PbProtocol::GuideInfo{.infos = {row}});
        Runtime::State<CoreServices>().assetBytes = [table](const std::string& path) {
            return std::optional<std::string>(path == "Profile/GuideInfo" ? table : "");
        };
        auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
        managers.RegisterManager<ProfileManager>("global");
        ASSERT_TRUE(managers.Init());

        AssetPaths::Put("Hole", material);
        canvas.Object().SetName("UIRoot");
        Make(R"({"name": "Button", "rect": {"at": [300, -100]}, "Image": {}, "Button": {}})");
        GetButton().onClick.AddListener({this, [&] { ++presses; }});
        Make(R"({"name": "Mask", "rect": {"size": [1920, 1080]}, "Image": {"material": "Hole"},
            "GuidanceEventPenetrate": {"touchArea": "Area"}, "RectGuidance": {"eventPenetrate": ".", "maskImage": "."},
            "children": [{"name": "Area", "rect": {}}]})");
    }
    Button& GetButton() const { return At<Button>("Button"); }
    RectGuidance& Guide() const { return At<RectGuidance>("Mask"); }
    /// Starts the guide, and waits until the hole has its final size.
    void ShowHole() {
        Guide().Init(&GetButton().GetTransform(), kGuide);
        RunFrames(40);
    }
    /// Taps at this distance from the middle of the button, which is 100 units wide.
    void TapBeside(float distance) { ui.TapAt(UIDriver::MiddleOf(GetButton().Object()) + Vector2{distance, 0}); }

    const std::shared_ptr<Material> material = std::make_shared<Material>();
    int presses = 0;
};

TEST_F(RectGuidanceTest, HoleShrinksOntoButtonAndFollowsIt) {
    Guide().Init(&GetButton().GetTransform(), kGuide);
    EXPECT_EQ(material->GetFloat("_Width"), 300 + 1920 / 2)
        << "should reach from the button to the farthest edge of the screen";
    GetButton().Rectangle().SetAnchoredPosition({-200, 50});
    RunFrames(40);
    EXPECT_NEAR(material->GetFloat("_Width"), 60, 0.1f);
    EXPECT_EQ(material->GetVector("_Center"), (Vector4{-200, 50, 0, 0}));
}

TEST_F(RectGuidanceTest, OnlyMiddleOfButtonCanBePressed) {
    ShowHole();
    TapBeside(25);
    EXPECT_EQ(presses, 1);
    TapBeside(35);
    EXPECT_EQ(presses, 1) << "should be outside of the reduced area";
}

TEST_F(RectGuidanceTest, UnknownGuideHasNoHole) {
    constexpr int kUnknownGuide = 4;
    Guide().Init(&GetButton().GetTransform(), kUnknownGuide);
    RunFrames(1);
    TapBeside(0);
    EXPECT_EQ(presses, 0);
}

TEST_F(RectGuidanceTest, HoleStaysWhenItsButtonIsDestroyed) {
    ShowHole();
    GetButton().Object().DestroyImmediate();
    RunFrames(2);
    EXPECT_EQ(material->GetVector("_Center"), (Vector4{300, -100, 0, 0}));
    EXPECT_TRUE(Guide().eventPenetrate->IsRaycastLocationValid({1920 / 2 + 300, 1080 / 2 - 100}, nullptr));
}

}  // namespace Quillory
