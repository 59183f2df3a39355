#include "assets/Assets.h"

#include "assets/AssetServices.h"
#include "assets/Bundles.h"
#include "assets/Manifest.h"
#include "assets/bundle/TextAsset.h"
#include "assets/testing/AssetTest.h"
#include "engine/content/AssetRef.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/materials/Material.h"
#include "engine/render/materials/Sprite.h"

namespace Quillory {

namespace {

struct Prices {
    int apple = 0;

    FIELDS(Prices, apple)
};

std::string Picture(uint32_t width, uint32_t height) {
    const Texture::Header header{width, height};
    return std::string(reinterpret_cast<const char*>(&header), sizeof header) + "pixels";
}

}  // namespace

class AssetsTest : public AssetTest {
protected:
    static constexpr int kNotLoaded = -1;

    /// Creates an atlas with the sprites "apple" and "pear". They have no paths of their own: the configuration of the
    /// atlases lists them as "Icon/Apple" and "Icon/Pear". It also lists an atlas without a texture.
    void StartWithAtlas() {
        TestContent()
            .Bundle("icons.vessand")
            .Add("Atlas/Icons", "texture", Picture(64, 32))
            .AddHidden("apple", "sprite", R"({"texture": "Atlas/Icons", "rect": [8, 0, 16, 16]})")
            .AddHidden("pear", "sprite", R"({"texture": "Atlas/Icons", "rect": [0, 0, 8, 8]})")
            .Text("Icon/Pear", "replaced by the atlas")
            .Bundle("atlas.vessand")
            .Add("Atlas/runtime_atlas_config_test", "data", R"({"runtimeAtlasSpriteInfos": [
                {"name": "Icons", "atlas_path": "Atlas/Icons", "spriteInfos": [
                  {"name": "apple", "path": "Icon/Apple"}, {"name": "pear", "path": "Icon/Pear"}]},
                {"name": "Lost", "atlas_path": "Atlas/Lost", "spriteInfos": [{"name": "x", "path": "Icon/X"}]}]})")
            .Write();
        StartAssets();
    }
    /// Returns the number of users of a cached asset, or `kNotLoaded`.
    static int UserCount(const std::string& path) {
        const auto record = Assets::Find(path);
        return record ? record->references : kNotLoaded;
    }
    /// Runs enough frames to unload assets without users. The first frame after a load never unloads anything.
    void RunUntilUnloaded() { RunFrames(3); }
};

TEST_F(AssetsTest, UnloadsAfterLastRelease) {
    TestContent().Bundle("a.vessand").Text("Data/A", "one").Text("Data/B", "two").Write();
    StartAssets();
    // Load the asset twice, but release it only once.
    EXPECT_EQ(Assets::Load<TextAsset>("Data/A")->Bytes(), "one");
    Assets::Load("Data/A");
    Assets::Release("Data/A");
    RunUntilUnloaded();
    EXPECT_EQ(UserCount("Data/A"), 1);

    // Release it again. In the same frame, load and release another one. By design, the next update does nothing after
    // such a load, so both are unloaded one frame later.
    Assets::Release("Data/A");
    Assets::Load("Data/B");
    Assets::Release("Data/B");
    RunFrames(1);
    EXPECT_EQ(UserCount("Data/A"), 0);
    RunFrames(1);
    EXPECT_EQ(UserCount("Data/A"), kNotLoaded);
    EXPECT_EQ(UserCount("Data/B"), kNotLoaded);
    EXPECT_EQ(Bundles::Load("a.vessand")->references, 1) << "should only count this call, no longer the assets";
}

TEST_F(AssetsTest, ReturnsNullForMissingAssetsAndOtherClasses) {
    TestContent().Bundle("a.vessand").Text("Data/A", "one").Add("Data/Prices", "data", R"({"apple": 3})").Write();
    StartAssets();
    EXPECT_FALSE(Assets::Load("data/a")) << "paths should be case-sensitive";
    EXPECT_FALSE(Assets::IsFileExist("data/a"));
    EXPECT_FALSE(Assets::Load<Texture>("Data/A")) << "should not return a text as a texture";
    const AssetObject* plain = Assets::Load("Data/Prices");
    EXPECT_EQ(Assets::Load<Prices>("Data/Prices")->apple, 3) << "should also work after a load without a class";
    EXPECT_EQ(plain->Name(), "Prices") << "the object from the first load should stay valid";

    int failures = 0;
    Assets::LoadAsync(Asset::Listener([&](AssetObject* asset) { failures += asset ? 0 : 1; }), "Data/Missing");
    EXPECT_EQ(failures, 1) << "should notify the listener immediately if the path doesn't exist";
}

TEST_F(AssetsTest, LoadsAsynchronously) {
    // The bundle depends on another one, which has to be loaded first.
    TestContent().Bundle("a.vessand", {"b.vessand"}).Text("Data/A", "one").Bundle("b.vessand").Write();
    StartAssets();
    std::vector<std::string> loadedTexts;
    const Asset::Listener listener([&](AssetObject* asset) {
        loadedTexts.emplace_back(asset ? asset->As<TextAsset>()->Bytes() : "none");
        // Listeners may load other assets. This one is a part of every `TestContent`.
        Assets::Load("Atlas/runtime_atlas_config_test");
    });
    Assets::LoadAsync<TextAsset>(listener, "Data/A");
    EXPECT_FALSE(Assets::Load<TextAsset>("Data/A")) << "should return null while loading, but count the user";
    EXPECT_EQ(UserCount("Data/A"), 2);
    RunFrames(5);
    EXPECT_THAT(loadedTexts, testing::ElementsAre("one"));

    // If the asset is already loaded, the listener still has to wait for the next update.
    Assets::LoadAsync<TextAsset>(listener, "Data/A");
    EXPECT_EQ(loadedTexts.size(), 1u);
    RunFrames(2);
    EXPECT_EQ(loadedTexts.size(), 2u);

    // Release the asset for all three calls above.
    for (int i = 0; i < 3; ++i) Assets::Release("Data/A");
    RunFrames(2);
    EXPECT_EQ(UserCount("Data/A"), kNotLoaded);
}

TEST_F(AssetsTest, LoadsSameAssetWithAndWithoutClass) {
    TestContent().Bundle("a.vessand").Add("Data/Prices", "data", R"({"apple": 3})").Write();
    StartAssets();
    // First request the asset without a class, then as `Prices`: in the same frame, while the first load is running,
    // and after it.
    for (const int framesBetween : {0, 1, 2}) {
        constexpr int kNoPrice = -1;
        int loadsWithoutClass = 0, priceOfApple = kNoPrice;
        const Asset::Listener withoutClass([&](AssetObject* asset) { loadsWithoutClass += asset ? 1 : 0; });
        const Asset::Listener withClass([&](AssetObject* asset) {
            const auto* prices = Assets::Cast<Prices>(asset);
            priceOfApple = prices ? prices->apple : kNoPrice;
        });
        Assets::LoadAsync(withoutClass, "Data/Prices");
        RunFrames(framesBetween);
        Assets::LoadAsync<Prices>(withClass, "Data/Prices");
        RunFrames(5);
        EXPECT_EQ(loadsWithoutClass, 1);
        EXPECT_EQ(priceOfApple, 3) << framesBetween;

        // Unload the asset before the next round.
        for (int i = 0; i < 2; ++i) Assets::Release("Data/Prices");
        RunFrames(2);
    }
}

TEST_F(AssetsTest, FindsSpriteOfAtlas) {
    StartWithAtlas();
    const Sprite* apple = Assets::Load<Sprite>("Icon/Apple");
    EXPECT_EQ(apple->Rect(), (Vector4{8, 0, 16, 16}));
    EXPECT_EQ(apple->GetTexture()->Width(), 64);
    EXPECT_EQ(Assets::Load<Texture>("Icon/Apple"), apple->GetTexture());
}

TEST_F(AssetsTest, PrefersSpriteOfAtlasToAssetWithSamePath) {
    StartWithAtlas();
    AssetObject* pear = nullptr;
    Assets::LoadAsync<Sprite>(Asset::Listener([&](AssetObject* asset) { pear = asset; }), "Icon/Pear");
    RunFrames(5);
    EXPECT_EQ(Assets::Cast<Sprite>(pear)->Rect(), (Vector4{0, 0, 8, 8}));
}

TEST_F(AssetsTest, IgnoresAtlasWithoutTexture) {
    StartWithAtlas();
    EXPECT_FALSE(Assets::IsFileExist("Icon/X"));
}

TEST_F(AssetsTest, ReturnsNullForMalformedBytes) {
    const struct {
        std::string kind;
        const char* bytes;
    } broken[] = {
        {"texture", "cut"},
        {"texture", "\xff\xff\xff\xff\xff\xff\xff\xff"},
        {"audio", "\xff\xff\xff\xff"},
        {"sprite", "{"},
        {"sprite", R"({"texture": "Atlas/Missing"})"},
        {"template", "{"},
        {"scene", "{}"},
        {"data", "["},
        {"data", "[]"},
    };
    TestContent content;
    content.Bundle("a.vessand");
    for (size_t i = 0; i < std::size(broken); ++i) {
        content.Add("Broken/" + std::to_string(i), broken[i].kind, broken[i].bytes);
    }
    content.Write();
    StartAssets();
    for (size_t i = 0; i < std::size(broken); ++i) {
        const std::string path = "Broken/" + std::to_string(i);
        // Data is only parsed if the caller says of which class it is.
        const bool needsClass = broken[i].kind == "data";
        if (needsClass) EXPECT_FALSE(Assets::Load<Prices>(path)) << i;
        else EXPECT_FALSE(Assets::Load(path)) << i;
        EXPECT_FALSE(TakeErrors().empty()) << i;
    }
}

TEST_F(AssetsTest, ListsLooseFilesWithoutExtensions) {
    // Files of tools, such as "A.txt.meta", and fonts are no assets. "(Template)" isn't part of an asset's path.
    const std::string root = Folders::PersistentData() + "/Res/";
    for (const char* file :
         {"Data/A(Template).txt", "Data/A.txt.meta", "Font/Sans.ttf", "Atlas/Icons.png", "Atlas/Icons.tpsheet"}) {
        Files::Write(root + file, "");
    }
    Manifest manifest;
    manifest.InsertResFileItem(root);
    EXPECT_EQ(manifest.GetFileItem("Data/A")->assetsPath, root + "Data/A(Template).txt");
    EXPECT_EQ(manifest.GetFileItem("Atlas/Icons")->assetsPath, root + "Atlas/Icons.png");
    EXPECT_FALSE(manifest.GetFileItem("Font/Sans"));
}

TEST_F(AssetsTest, UnloadsSpritesOfStage) {
    TestContent()
        .Bundle("icons.vessand")
        .Add("Atlas/Icons", "texture", Picture(4, 4))
        .Add("Icon/A", "sprite", R"({"texture": "Atlas/Icons"})")
        .Add("Icon/B", "sprite", R"({"texture": "Atlas/Icons"})")
        .Add("Icon/C", "sprite", R"({"texture": "Atlas/Icons"})")
        .Write();
    StartAssets();
    // Load "A" in the lobby, and the others in the battle.
    std::string stage = "MainStage";
    Runtime::State<AssetServices>().stageName = Delegate<std::string()>([&] { return stage; });
    Assets::Load<Sprite>("Icon/A");
    stage = "BattleStage";
    Assets::Load<Sprite>("Icon/B");
    Assets::Load<Sprite>("Icon/C");
    Assets::Load<Texture>("Atlas/Icons");
    RunFrames(1);

    // Unload the sprites that were loaded in the battle. Request "C" again before the next update.
    Assets::Unload(AssetSign::Ingame);
    Assets::Release("Icon/C");
    const Ref<Sprite> requestedAgain = Assets::Load<Sprite>("Icon/C");
    RunFrames(3);
    EXPECT_EQ(UserCount("Icon/A"), 1);
    EXPECT_EQ(UserCount("Icon/B"), kNotLoaded);
    EXPECT_TRUE(requestedAgain) << "should stay loaded";
    EXPECT_EQ(UserCount("Icon/C"), 1);
    EXPECT_EQ(UserCount("Atlas/Icons"), 1) << "should only unload sprites";
}

TEST_F(AssetsTest, EndsWithAllCountsAtZero) {
    // Each bundle needs another one: 19 needs 9, 9 needs 4 and so on. Bundle 0 needs itself.
    constexpr int kBundles = 20;
    TestContent content;
    for (int i = 0; i < kBundles; ++i) {
        const std::string number = std::to_string(i);
        content.Bundle(number + ".vessand", {std::to_string(i / 2) + ".vessand"}).Text("Data/" + number, number);
    }
    content.Bundle("prefab.vessand").Add("Prefab/Tree", "template", R"({"name": "Tree"})").Write();
    StartAssets();
    const Asset::Listener listener([](AssetObject*) {});
    // Load all assets, two thirds of them asynchronously. Release them after 0 to 4 frames, when some may still be
    // loading.
    for (int round = 0; round < 5; ++round) {
        for (int i = 0; i < kBundles; ++i) {
            const std::string path = "Data/" + std::to_string(i);
            const bool async = (i + round) % 3 != 0;
            if (async) Assets::LoadAsync(listener, path);
            else Assets::Load(path);
        }
        EXPECT_EQ(Assets::Load<ObjectTemplate>("Prefab/Tree")->Instantiate().Name(), "Tree(Clone)");
        RunFrames(round);
        for (int i = 0; i < kBundles; ++i) Assets::Release("Data/" + std::to_string(i));
        Assets::Release("Prefab/Tree");
    }
    // A bundle stays loaded for two more seconds after the last bundle that depends on it has been unloaded. Run 20
    // frames of one second each.
    RunFrames(20, 1);
    for (int i = 0; i < kBundles; ++i) {
        EXPECT_EQ(UserCount("Data/" + std::to_string(i)), kNotLoaded);
        EXPECT_FALSE(Bundles::Find(std::to_string(i) + ".vessand"));
    }
}

TEST_F(AssetsTest, HandleCountsAsUserOnlyIfItHoldsAsset) {
    TestContent().Bundle("a.vessand").Text("Data/A", "one").Write();
    StartAssets();
    EXPECT_FALSE(AssetPaths::Load<TextAsset>("Data/None"));
    EXPECT_FALSE(AssetPaths::Load<ObjectTemplate>("Data/A"));
    EXPECT_EQ(UserCount("Data/A"), 0) << "an asset of the wrong class should have no user";
    RunUntilUnloaded();

    auto first = AssetPaths::Load<TextAsset>("Data/A");
    auto copy = first;
    first = {};
    RunUntilUnloaded();
    EXPECT_EQ(UserCount("Data/A"), 1) << "the copy should still use the asset";

    // Forget all users, then load the asset again.
    Assets::Find("Data/A")->Clear();
    first = AssetPaths::Load<TextAsset>("Data/A");
    EXPECT_EQ(copy->Bytes(), "one");
    copy = {};
    EXPECT_EQ(UserCount("Data/A"), 1) << "users from before the clear should not release the asset";
    first = {};
    RunUntilUnloaded();
    EXPECT_EQ(UserCount("Data/A"), kNotLoaded);
}

TEST_F(AssetsTest, NotifiesInOrderOfRequests) {
    const std::string order = "DAFBEC";
    TestContent content;
    for (const char name : order) content.Bundle(name + std::string(".vessand")).Text({name}, "text");
    content.Write();
    StartAssets();
    std::string assets, bundles;
    for (const char name : order) {
        Assets::LoadAsync([&, name](AssetObject*) { assets += name; }, std::string{name});
        Bundles::LoadAsync(name + std::string(".vessand"), [&, name](AssetBundle*) { bundles += name; });
    }
    RunFrames(10);
    EXPECT_EQ(assets, order);
    EXPECT_EQ(bundles, order);
}

TEST_F(AssetsTest, LoadsNothingMoreFromTruncatedFile) {
    // The small file is truncated within its last page, the large one by whole pages.
    TestContent content;
    content.Bundle("small.vessand").Text("small1", "one").Text("small2", "two");
    content.Bundle("large.vessand").Text("large1", "one").Text("large2", std::string(50'000, 'x')).Write();
    StartAssets();
    for (const std::string name : {"small", "large"}) {
        EXPECT_TRUE(Assets::Load(name + "1"));
        const std::string path = Utility::realStreamingAssetsPath() + name + ".vessand";
        constexpr off_t kNewSize = 100;
        ASSERT_EQ(::truncate(path.c_str(), kNewSize), 0);
        EXPECT_FALSE(Assets::Load(name + "2")) << "the second asset should be lost";
        EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("cut short while in use")));
    }
}

TEST_F(AssetsTest, ReferenceCountsAsUserAndReadsImageAsTextureAndSprite) {
    TestContent()
        .Bundle("a.vessand")
        .Add("Picture/Sky", "texture", Picture(4, 2))
        .AddHidden("Picture/Sky", "sprite", R"({"texture": "Picture/Sky"})")
        .Add("Material/Sky", "material", "{}")
        .Write();
    StartAssets();
    {
        const AssetRef<Texture> texture("Picture/Sky");
        const AssetRef<Sprite> sprite("Picture/Sky");
        EXPECT_EQ(UserCount("Picture/Sky"), kNotLoaded) << "should only load the asset when it is used";
        EXPECT_EQ(texture->Width(), 4);
        EXPECT_EQ(sprite->GetTexture(), texture.Get());
        EXPECT_FALSE(AssetPaths::Load<Material>("Picture/Sky"));
        RunFrames(3);
        EXPECT_EQ(UserCount("Picture/Sky"), 2) << "both references should count as users";
    }
    RunFrames(3);
    EXPECT_EQ(UserCount("Picture/Sky"), kNotLoaded);
    EXPECT_TRUE(Assets::Load("Material/Sky")->As<Material>()) << "should load without a class";
}

TEST_F(AssetsTest, LooksUpShadersAgainByName) {
    TestContent()
        .Bundle("a.vessand")
        .Add("Wood", "material", R"({"shader": "Lit"})")
        .Add("Lit", "shader", "Lit\nold")
        .Write();
    StartAssets();
    const auto putShader = [](const char* text) {
        AssetPaths::Put("Shader/Lit", std::make_shared<Shader>("Lit", text));
    };
    const auto refresh = [](const char* path) {
        static_cast<BundleAsset&>(*Assets::Find(path)).RefreshMaterialInEditor();
    };

    // A single material. It looks up its shader by name among the assets in `AssetPaths`, which doesn't contain any
    // yet.
    const Material& wood = *Assets::Load<Material>("Wood");
    EXPECT_EQ(wood.GetShader(), nullptr);
    putShader("first");
    refresh("Wood");
    EXPECT_EQ(wood.GetShader()->Text(), "first");

    // All materials of a bundle.
    putShader("second");
    Bundle::RefreshBundleMaterialInEditor(Bundles::Find("a.vessand")->assetBundle());
    EXPECT_EQ(wood.GetShader()->Text(), "second");

    // A shader, which is replaced by the new one. The bundle still contains the old one.
    Assets::Load("Lit");
    refresh("Lit");
    EXPECT_EQ(Assets::Load<Shader>("Lit")->Text(), "second");
}

}  // namespace Quillory
