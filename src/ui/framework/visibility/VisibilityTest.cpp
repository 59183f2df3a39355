#include "ui/framework/visibility/Visibility.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/effects/MaterialExtension.h"
#include "ui/framework/effects/UIGraphicExtension.h"
#include "ui/framework/testing/WindowTest.h"

namespace Quillory {

using VisibilityTest = WindowTest;

namespace {

const Vector4 kSoftEdges{1, 2, 3, 4};

}  // namespace

TEST_F(VisibilityTest, HidingMovesObjectOnceAndListsItForScripts) {
    Open(R"({"name": "A", "rect": {"at": [3, 4]}})");
    SceneObject& item = ObjectAt("W/A");
    // Scripts see all hidden objects as keys of this table. The values are always false.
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
    EXPECT_EQ(item.GetTransform().LocalPosition(), Vector3(3 + 1, 4, 0));

    // Scripts can also add an object to the table.
    EXPECT_EQ(Eval("return map[item]"), "nil");
    Eval("map[item] = false");
    EXPECT_FALSE(GetActiveByLocal(item));
}

TEST_F(VisibilityTest, HiddenWindowStopsItsEffects) {
    /// For each call of `windowMusic`, whether the window was shown or hidden.
    std::vector<bool> musicChanges;
    Runtime::State<UIServices>().windowMusic = [&](SceneObject&, bool shown) { musicChanges.push_back(shown); };
    Open(R"({"name": "Auto", "ParticleSystem": {}, "Animation": {}},
            {"name": "Cued", "ParticleSystem": {"main": {"playOnAwake": false}}})");
    At<ParticleSystem>("W/Cued").Play();
    windows->HideWindow("W", kNotAnimated);
    EXPECT_FALSE(At<ParticleSystem>("W/Auto").IsEmitting() || At<ParticleSystem>("W/Cued").IsEmitting());
    EXPECT_EQ(Eval("return Get('Auto', 'Animation').enabled, root.activeSelf"), "false true");
    windows->ShowWindow("W", kNotAnimated);
    EXPECT_TRUE(At<ParticleSystem>("W/Auto").IsEmitting());
    EXPECT_FALSE(At<ParticleSystem>("W/Cued").IsEmitting()) << "should not start automatically";
    EXPECT_THAT(musicChanges, ::testing::ElementsAre(true, false, true));
    Runtime::State<UIServices>() = {};
}

TEST_F(VisibilityTest, GraphicsWithSameLookShareMaterial) {
    Open(R"({"name": "A", "Image": {}}, {"name": "B", "Image": {}})");
    Image &a = At<Image>("W/A"), &b = At<Image>("W/B");
    // Make both images grey with soft edges: one step after the other, and both at once.
    UIGraphicExtension::SetGray(&a, true);
    EXPECT_EQ(a.GetMaterial().Name(), "Common-UI-Default_Gray");
    UIGraphicExtension::SetSoftClip(&a, true, kSoftEdges);
    UIGraphicExtension::ReplaceMat(&b, /*gray=*/1, /*softClip=*/1, kSoftEdges);
    EXPECT_EQ(&a.GetMaterial(), &b.GetMaterial());
    EXPECT_EQ(MaterialExtension::GetSoftClipSize(&a.GetMaterial()), kSoftEdges);
}

TEST_F(VisibilityTest, GreyImageStaysGreyWhenItsAtlasChanges) {
    Open(R"({"name": "A", "Image": {}})");
    Image& image = At<Image>("W/A");
    // Make the image grey with soft edges, then remove the soft edges. It should still be grey.
    UIGraphicExtension::ReplaceMat(&image, /*gray=*/1, /*softClip=*/1, kSoftEdges);
    UIGraphicExtension::SetSoftClip(&image, false, {});

    // The material of a sprite atlas is named after its texture.
    const auto atlas = std::make_shared<Material>(std::string("UI/Default"));
    const auto picture = std::make_shared<Texture>(1, 1);
    picture->SetName("icons");
    atlas->SetName("atlas_icons");
    atlas->SetTexture("_MainTex", picture);
    UIGraphicExtension::ChangeAtlasMaterial(&image, atlas);
    EXPECT_EQ(image.GetMaterial().Name(), "icons_Gray");
    UIGraphicExtension::SetGray(&image, false);
    EXPECT_EQ(image.GetMaterial().Name(), "icons");
}

TEST_F(VisibilityTest, ClearedMaterialsAreNotSharedAnyMore) {
    Open(R"({"name": "A", "Image": {}})");
    Image& image = At<Image>("W/A");
    UIGraphicExtension::ReplaceMat(&image, /*gray=*/1, /*softClip=*/1, kSoftEdges);
    const Ref<Material> used = &image.GetMaterial();

    // The image keeps its material, but new graphics with the same look receive another one. Unknown names stand for
    // the default material, on which that of the image is based, too.
    UIGraphicExtension::ClearMaterialCache(false);
    EXPECT_NE(UIGraphicExtension::GetMat("Unknown", /*isGray=*/true, /*isSoftClip=*/true, kSoftEdges).get(), &*used);

    // This call also removes materials that are in use.
    UIGraphicExtension::ClearMaterialCache(true);
    EXPECT_FALSE(used || image.OwnMaterial());
}

}  // namespace Quillory
