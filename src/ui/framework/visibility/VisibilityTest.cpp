#include "ui/framework/visibility/Visibility.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/effects/MaterialExtension.h"
#include "ui/framework/effects/UIGraphicExtension.h"
#include "ui/framework/testing/WindowTest.h"

namespace Quillory {

using VisibilityTest = WindowTest;

TEST_F(VisibilityTest, HidingMovesObjectOnceAndListsItForScripts) {
    Open(R"({"name": "A", "rect": {"at": [3, 4]}})");
    SceneObject& item = ObjectAt("W/A");
    Eval("map, item = Util.disableObj, root.transform:Find('A').gameObject");
    SetActiveByLocal(item, true);
    SetActiveByLocal(item, false);
    SetActiveByLocal(item, false);
    EXPECT_EQ(Eval("return map[item]"), "false");
    EXPECT_EQ(Eval("return map[root]"), "nil") << "should only list hidden objects";
    EXPECT_EQ(Eval("return item.transform.localPosition.x"), "-4997")
        << "should be moved from 3 by -5000, but only once";
    item.GetTransform().Translate({1, 0, 0});
    SetActiveByLocal(item, true);
    EXPECT_EQ(item.GetTransform().LocalPosition(), Vector3(4, 4, 0));
    EXPECT_EQ(Eval("local was = map[item] map[item] = false return was"), "nil");
    EXPECT_FALSE(GetActiveByLocal(item));
}

TEST_F(VisibilityTest, HiddenWindowStopsItsEffects) {
    std::string music;
    Runtime::State<UIServices>().windowMusic = [&](SceneObject&, bool shown) { music += shown ? '+' : '-'; };
    Open(R"({"name": "Auto", "ParticleSystem": {}, "Animation": {}},
            {"name": "Cued", "ParticleSystem": {"main": {"playOnAwake": false}}})");
    At<ParticleSystem>("W/Cued").Play();
    windows->HideWindow("W", false);
    EXPECT_FALSE(At<ParticleSystem>("W/Auto").IsEmitting() || At<ParticleSystem>("W/Cued").IsEmitting());
    EXPECT_EQ(Eval("return Get('Auto', 'Animation').enabled, root.activeSelf"), "false true");
    windows->ShowWindow("W", false);
    EXPECT_TRUE(At<ParticleSystem>("W/Auto").IsEmitting() && !At<ParticleSystem>("W/Cued").IsEmitting());
    EXPECT_EQ(music, "+-+");
    Runtime::State<UIServices>() = {};
}

TEST_F(VisibilityTest, GraphicsWithSameLookShareMaterial) {
    Open(R"({"name": "A", "Image": {}}, {"name": "B", "Image": {}})");
    Image &a = At<Image>("W/A"), &b = At<Image>("W/B");
    UIGraphicExtension::SetGray(&a, true);
    EXPECT_EQ(a.GetMaterial().Name(), "Common-UI-Default_Gray");
    UIGraphicExtension::SetSoftClip(&a, true, {1, 2, 3, 4});
    UIGraphicExtension::ReplaceMat(&b, 1, 1, {1, 2, 3, 4});
    EXPECT_EQ(&a.GetMaterial(), &b.GetMaterial());
    EXPECT_EQ(MaterialExtension::GetSoftClipSize(&a.GetMaterial()), Vector4(1, 2, 3, 4));

    const auto atlas = std::make_shared<Material>(std::string("UI/Default"));
    const auto picture = std::make_shared<Texture>(1, 1);
    picture->SetName("icons");
    atlas->SetName("atlas_icons");
    atlas->SetTexture("_MainTex", picture);
    UIGraphicExtension::SetSoftClip(&b, false, {});
    UIGraphicExtension::ChangeAtlasMaterial(&b, atlas);
    EXPECT_EQ(b.GetMaterial().Name(), "icons_Gray");
    UIGraphicExtension::SetGray(&b, false);
    EXPECT_EQ(b.GetMaterial().Name(), "icons");

    const Ref<Material> used = &a.GetMaterial();
    UIGraphicExtension::ClearMaterialCache(false);
    EXPECT_NE(UIGraphicExtension::GetMat("Unknown", true, true, {1, 2, 3, 4}).get(), &*used);
    UIGraphicExtension::ClearMaterialCache(true);
    EXPECT_FALSE(used || a.OwnMaterial());
}

}  // namespace Quillory
