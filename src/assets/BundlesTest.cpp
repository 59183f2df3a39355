#include <filesystem>

#include "assets/Bundles.h"

#include "assets/AssetServices.h"
#include "assets/Utility.h"
#include "assets/bundle/TextAsset.h"
#include "assets/testing/AssetTest.h"
#include "platform/store/FakeAssetPackStore.h"

namespace Quillory {

class BundlesTest : public AssetTest {
protected:
    /// Returns the text of an asset in a bundle, or "none".
    static std::string TextIn(const std::string& bundle, const std::string& asset) {
        const auto held = Bundles::Load(bundle);
        const auto* text = held ? held->LoadAsset<TextAsset>(asset) : nullptr;
        return text ? std::string(text->Bytes()) : "none";
    }
    /// Runs two frames after a release: the one in which the two seconds until the bundle is unloaded start, however
    /// long it is, and one of the given length.
    void RunAfterRelease(float seconds) {
        RunFrames(1, 1);
        RunFrames(1, seconds);
    }
    /// Returns the file of a bundle that contains this text as the asset "T".
    static std::string BundleOf(const std::string& text) {
        BundleWriter writer;
        writer.Add("T", "text", text);
        return writer.Write();
    }
};

TEST_F(BundlesTest, UnloadsTwoSecondsAfterLastRelease) {
    TestContent().Bundle("a.vessand").Text("T", "a").Write();
    StartAssets();
    const std::weak_ptr<Bundle> a = Bundles::Load("a.vessand");
    EXPECT_EQ(Bundles::Load("a.vessand"), a.lock());
    EXPECT_EQ(a.lock()->references, 2);

    Bundles::Release("a.vessand");
    Bundles::Release("a.vessand");
    RunAfterRelease(1.9f);
    Bundles::Load("a.vessand");
    Bundles::Release("a.vessand");
    RunAfterRelease(1.9f);
    EXPECT_TRUE(a.lock()->assetBundle()) << "should restart the two seconds after a new use";
    RunFrames(1, 0.2f);
    EXPECT_TRUE(a.expired() || !a.lock()->assetBundle()) << "should be unloaded";
}

TEST_F(BundlesTest, UnloadsDependencyTwoSecondsAfterItsLastUser) {
    TestContent().Bundle("a.vessand", {"b.vessand"}).Text("T", "a").Bundle("b.vessand").Text("U", "b").Write();
    StartAssets();
    const auto b = Bundles::Load("a.vessand")->dependencies.at(0);
    EXPECT_EQ(b->name, "b.vessand");
    Bundles::Release("a.vessand");
    RunAfterRelease(2.1f);
    EXPECT_EQ(b->references, 0) << "the other bundle should be unloaded";
    EXPECT_TRUE(b->assetBundle());
    RunFrames(2, 2);
    EXPECT_FALSE(b->assetBundle());
}

TEST_F(BundlesTest, ReportsBundleThatIsReleasedTooOften) {
    TestContent().Bundle("a.vessand").Write();
    StartAssets();
    const auto a = Bundles::Load("a.vessand");
    Bundles::Release(a);
    Bundles::Release(a);
    EXPECT_THAT(TakeErrors(), testing::ElementsAre("[Assets]refCount < 0"));
}

TEST_F(BundlesTest, OpensAsynchronouslyWithDependencies) {
    TestContent().Bundle("a.vessand", {"b.vessand"}).Text("T", "a").Bundle("b.vessand").Write();
    StartAssets();
    std::vector<AssetBundle*> heard;
    const Bundle::Listener listener([&](AssetBundle* bundle) { heard.push_back(bundle); });
    const auto a = Bundles::LoadAsync("a.vessand", listener);
    EXPECT_FALSE(a->isDone());
    Bundles::Release(a);  // The listener is notified even if nothing uses the bundle any more.
    RunFrames(1);
    EXPECT_THAT(heard, testing::ElementsAre(a->assetBundle()));

    Bundles::LoadAsync("a.vessand", listener);
    EXPECT_EQ(heard.size(), 1u) << "should not be called before LoadAsync returns";
    RunFrames(1);
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(BundlesTest, KeepsFailedBundleWithError) {
    TestContent().Bundle("a.vessand").Text("T", "a").Write();
    StartAssets();
    const auto now = Bundles::Load("missing.vessand");
    EXPECT_EQ(now->error, Bundles::dataPath() + "missing.vessand LoadFromFile failed.");
    EXPECT_FALSE(now->LoadAsset<TextAsset>("T"));

    int failures = 0;
    const Bundle::Listener listener([&](AssetBundle* bundle) { failures += bundle ? 0 : 1; });
    const auto later = Bundles::LoadAsync("lost.vessand", listener);
    RunFrames(2);
    EXPECT_EQ(failures, 1) << "should notify the listener with null";
    EXPECT_EQ(later->error, Bundles::dataPath() + "lost.vessand LoadFromFileAsync falied.");
    EXPECT_EQ(TakeErrors().size(), 2u) << "should log both failures";
}

TEST_F(BundlesTest, NameCannotLeaveFolder) {
    TestContent().Bundle("a.vessand").Text("T", "a").Write();
    StartAssets();
    std::filesystem::copy(Bundles::GetDataPath("a.vessand"), Bundles::GetDataPath("../outside.vessand"));
    EXPECT_FALSE(Bundles::Load("../outside.vessand")->LoadAsset<TextAsset>("T"));
    EXPECT_EQ(TakeErrors().size(), 1u) << "should look for a file inside the folder, where there is none";
}

TEST_F(BundlesTest, PrefersDownloadedCopyThenPackThenInstalledFile) {
    TestContent().Bundle("maps/a.vessand").Text("T", "installed").Write();
    StartAssets();
    EXPECT_EQ(TextIn("maps/a.vessand", "T"), "installed");

    // In a pack, the names of the files don't contain the prefix.
    Files::Write(Utility::realStreamingAssetPackPath() + "a.vessand", BundleOf("pack"));
    AssetPackMap packs;
    packs.Set("maps/", nullptr);
    Bundles::AssetPackDic(packs);
    Bundles::UnLoad("maps/a.vessand");
    EXPECT_EQ(TextIn("maps/a.vessand", "T"), "pack");

    Files::Write(Utility::realPersistentDataPath() + "maps/a.vessand", BundleOf("downloaded"));
    Bundles::UnLoad("maps/a.vessand");
    EXPECT_EQ(TextIn("maps/a.vessand", "T"), "downloaded");
}

TEST_F(BundlesTest, PrefixSelectsPack) {
    TestContent().Bundle("maps/a.vessand").Text("T", "installed").Bundle("b.vessand").Text("T", "plain").Write();
    StartAssets();
    FakeAssetPackStore store;
    store.Of("late").folder = Folders::PersistentData();
    Files::Write(Folders::PersistentData() + "/c.vessand", BundleOf("store"));
    Files::Write(Utility::realStreamingAssetPackPath() + "a.vessand", BundleOf("pack"));

    // Bundles whose names begin with "maps/" are in an installed pack, those with "late/" in a pack from the store.
    AssetPackMap packs;
    packs.Set("maps/", nullptr);
    packs.Set("maps/late", nullptr);  // Has no effect, because "maps/" already matches these bundles.
    packs.Set("late/", store.Retrieve({"late"}).front());
    Bundles::AssetPackDic(packs);
    EXPECT_EQ(TextIn("b.vessand", "T"), "plain");
    EXPECT_EQ(TextIn("late/c.vessand", "T"), "store");
    EXPECT_EQ(TextIn("maps/a.vessand", "T"), "pack");
}

TEST_F(BundlesTest, RegistersInstalledPacksOfRules) {
    TestContent().Write();
    // Each line has the form "PREFIX:PACK" or "PREFIX:PACK:TYPE". Without a type, the pack is installed with the game.
    Files::Write(Folders::StreamingAssets() + "/AssetsPackRules.txt",
                 "maps/:base\n\nlone\nui/:base:InstallTime\nlate/:base:OnDemand\nodd/:base:InstallTime\r\n");
    StartAssets();
    SceneObject::FindObjectOfType<AssetsManager>()->StartCoroutine(Bundles::LoadAssetPackInfo());
    EXPECT_EQ(Bundles::GetAssetPackPath("maps/a.vessand"), "maps/");
    EXPECT_EQ(Bundles::GetAssetPackPath("ui/a.vessand"), "ui/");
    // Only packs that are installed with the game are registered. The line for "odd/" ends with "\r", so its type is
    // unknown.
    for (const char* other : {"lone", "late/a.vessand", "odd/a.vessand", "a.vessand"}) {
        EXPECT_EQ(Bundles::GetAssetPackPath(other), "") << other;
    }
}

TEST_F(BundlesTest, UsesVariantOfCurrentQuality) {
    TestContent()
        .Bundle("t.vessand.hightexture")
        .Text("T", "fine")
        .Bundle("t.vessand.lowtexture")
        .Text("T", "coarse")
        .Bundle("q.vessand.high")
        .Text("T", "rich")
        .Bundle("q.vessand.low")
        .Text("T", "poor")
        .Bundle("user.vessand", {"t.vessand.lowtexture"})
        .Write();
    Bundles::InitVersionUpdate();
    EXPECT_EQ(Bundles::RemapVariantName("t.vessand"), "t.vessand") << "should not use variants before Init";
    EXPECT_EQ(Bundles::activeVariant(), "lowtexture");
    // From now on, the high textures are used. The quality level, which selects other variants, is still low.
    StartAssets();
    EXPECT_EQ(TextIn("t.vessand", "T"), "fine");
    EXPECT_EQ(Bundles::Load("user.vessand")->dependencies.at(0)->name, "t.vessand.hightexture");
    EXPECT_EQ(TextIn("q.vessand", "T"), "poor");
    Bundles::IsTextureHigh(false);
    EXPECT_EQ(TextIn("t.vessand", "T"), "coarse");
}

TEST_F(BundlesTest, ReadsManifestAgainAfterUpdate) {
    TestContent().Bundle("a.vessand").Write();
    Bundles::InitVersionUpdate();
    const auto a = Bundles::Load("a.vessand");
    EXPECT_THAT(a->dependencies, testing::IsEmpty());

    // In the new manifest, "a" needs "b".
    TestContent().Bundle("a.vessand", {"b.vessand"}).Bundle("b.vessand").Write();
    Bundles::InitVersionUpdate();
    Bundles::UnLoad("a.vessand");
    EXPECT_EQ(Bundles::Load("a.vessand")->dependencies.size(), 1u);

    // Each update checks again whether downloads may be used. From now on, they may not.
    Files::Write(Utility::realPersistentDataPath() + "a.vessand", BundleOf("foreign"));
    Runtime::State<AssetServices>().mustIgnoreDownloads = Delegate<bool()>([] { return true; });
    Bundles::InitVersionUpdate();
    Bundles::UnLoad("a.vessand");
    EXPECT_EQ(TextIn("a.vessand", "T"), "none") << "should load the installed bundle, which contains no text";
    Bundles::Release(a);  // The old bundle, which is no longer loaded, can still be released.
}

TEST_F(BundlesTest, ChecksFilesAgainstChecksums) {
    TestContent().Bundle("a.vessand").Text("T", "whole").Bundle("b.vessand").Text("T", "whole").Write();
    StartAssets();
    Bundles::_initBundleCRC();
    EXPECT_EQ(TextIn("a.vessand", "T"), "whole");
    Files::Write(Bundles::GetDataPath("b.vessand"), BundleOf("changed"));
    EXPECT_EQ(TextIn("b.vessand", "T"), "none");
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::EndsWith("wrong checksum")));
}

TEST_F(BundlesTest, FailsToStartWithoutManifest) {
    bool finished = false;
    auto& manager = SceneObject::Create("Assets").AddComponent<AssetsManager>();
    manager.Init();
    manager.StartCoroutine(AssetsManager::OnParseBundleAsync(Delegate<void()>([&] { finished = true; })));
    RunFrames(3);
    EXPECT_FALSE(finished);
    EXPECT_FALSE(Bundles::Load("a.vessand"));
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::StartsWith("Cannot load bundle"),
                                                   testing::StartsWith("Assets can't be loaded")));
}

}  // namespace Quillory
