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
    PbProtocol::GuideInfoData row{.tblId = 5};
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
    const auto tap = [&](float aside) { ui.TapAt(UIDriver::MiddleOf(button.Object()) + Vector2{aside, 0}); };
    guide.Init(&button.GetTransform(), 4);
    RunFrames(1);
    tap(0);
    EXPECT_EQ(presses, 0) << "without a row in the guide table, there should be no hole";

    guide.Init(&button.GetTransform(), 5);
    EXPECT_EQ(material->GetFloat("_Width"), 1260);
    button.Rectangle().SetAnchoredPosition({-200, 50});
    RunFrames(40);
    EXPECT_NEAR(material->GetFloat("_Width"), 60, 0.1f);
    EXPECT_EQ(material->GetVector("_Center"), (Vector4{-200, 50, 0, 0}));
    tap(25);
    tap(35);
    EXPECT_EQ(presses, 1) << "the second tap should be ignored: it is outside of the reduced area";

    button.Object().DestroyImmediate();
    RunFrames(2);
    EXPECT_EQ(material->GetVector("_Center"), (Vector4{-200, 50, 0, 0}));
    EXPECT_TRUE(guide.eventPenetrate->IsRaycastLocationValid({760, 590}, nullptr));
}

}  // namespace Quillory
