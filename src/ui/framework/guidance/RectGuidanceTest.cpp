#include "ui/framework/guidance/RectGuidance.h"

#include "core/CoreServices.h"
#include "core/managers/SimpleMgrContainer.h"
#include "engine/ui/testing/UITest.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

class RectGuidanceTest : public UITest {};

TEST_F(RectGuidanceTest, HoleShrinksOntoButtonAndOnlyLetsItBePressed) {
    // The hole extends 60 units to both sides of the button. The area in which it can be pressed is 40 narrower than
    // the button.
    constexpr int kGuide = 5, kUnknownGuide = 4;
    PbProtocol::GuideInfoData row{.tblId = kGuide};
    row.circle_size = PbProtocol::vector3{.x = 60, .y = 40};
    row.reduce_circle_size = PbProtocol::vector3{.x = 40};
    const std::string table = Encode(PbProtocol::GuideInfo{.infos = {row}});
    Runtime::State<CoreServices>().assetBytes = [&](const std::string& path) {
        return std::optional<std::string>(path == "Profile/GuideInfo" ? table : "");
    };
    auto& managers = SceneObject::Create("Managers").AddComponent<SimpleMgrContainer>();
    managers.RegisterManager<ProfileManager>("global");
    ASSERT_TRUE(managers.Init());
    const auto material = std::make_shared<Material>();
    AssetPaths::Put("Hole", material);

    canvas.Object().SetName("UIRoot");
    int presses = 0;
    auto& button =
        *Make(R"({"name": "Button", "rect": {"at": [300, -100]}, "Image": {}, "Button": {}})").GetComponent<Button>();
    button.onClick.AddListener({this, [&] { ++presses; }});
    auto& guide = *Make(R"({"name": "Mask", "rect": {"size": [1920, 1080]}, "Image": {"material": "Hole"},
        "GuidanceEventPenetrate": {"touchArea": "Area"}, "RectGuidance": {"eventPenetrate": ".", "maskImage": "."},
        "children": [{"name": "Area", "rect": {}}]})")
                       .GetComponent<RectGuidance>();
    // Taps at this distance from the middle of the button, which is 100 units wide.
    const auto tap = [&](float distance) { ui.TapAt(UIDriver::MiddleOf(button.Object()) + Vector2{distance, 0}); };
    guide.Init(&button.GetTransform(), kUnknownGuide);
    RunFrames(1);
    tap(0);
    EXPECT_EQ(presses, 0) << "without a row in the guide table, there should be no hole";

    // At first, the hole reaches from the button to the farthest edge of the screen. It follows the button.
    guide.Init(&button.GetTransform(), kGuide);
    EXPECT_EQ(material->GetFloat("_Width"), 300 + 1920 / 2);
    button.Rectangle().SetAnchoredPosition({-200, 50});
    RunFrames(40);
    EXPECT_NEAR(material->GetFloat("_Width"), 60, 0.1f);
    EXPECT_EQ(material->GetVector("_Center"), (Vector4{-200, 50, 0, 0}));
    tap(25);
    tap(35);
    EXPECT_EQ(presses, 1) << "the second tap should be ignored: it is outside of the reduced area";

    // Without its target, the hole stays where it is.
    button.Object().DestroyImmediate();
    RunFrames(2);
    EXPECT_EQ(material->GetVector("_Center"), (Vector4{-200, 50, 0, 0}));
    EXPECT_TRUE(guide.eventPenetrate->IsRaycastLocationValid({760, 590}, nullptr));
}

}  // namespace Quillory
