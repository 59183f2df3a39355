/*
 * Tests the loaders, the bundle parser and the path lookup together, on real files in the
 * persistent, installed and resource folders. A typical test writes its files, starts a load, runs
 * frames until it completes, and then checks the result. Errors that a test provokes are fetched
 * with `TakeErrors` and compared. Settings such as the parser mode live in shared state, so a test
 * sets them before it starts the load.
 */
#include "assets/AssetBundleManifest.h"
#include "assets/BuiltBundle.h"
#include "assets/bundle/BundleWriter.h"
#include "assets/bundle/TextAsset.h"
#include "assets/loaders/AssetBundleLoader.h"
#include "assets/loaders/ResourceModule.h"
#include "assets/testing/AssetTest.h"
#include "engine/application/Application.h"

namespace Quillory {

class ResourceLoaderTest : public AssetTest {
protected:
    std::string Persistent(const std::string& name) const { return Folders::PersistentData() + "/" + name; }
    std::string Installed(const std::string& name) const { return Folders::StreamingAssets() + "/" + name; }

    // Builds a bundle with a single text asset, "T", which the tests read back to see what was
    // loaded.
    static std::string TextBundle(const std::string& text) {
        BundleWriter writer;
        writer.Add("T", "text", text);
        return writer.Write();
    }
    /// Installs the bundle "a.vessand", which depends on two others.
    void InstallBundles() const {
        const std::string folder = "Bundles/Windows/";
        const std::vector<BuiltBundle> built = {
            {.name = "a.vessand", .needs = {"b.vessand", "c.vessand"}}, {.name = "b.vessand"}, {.name = "c.vessand"}};
        // The manifest goes to "Bundles/Windows/Windows", the path that `PreLoadManifest` puts
        // together from the folder and the platform's name.
        Files::Write(Installed(folder + "Windows"), BuiltBundle::WriteManifest(built));
        // Each bundle contains its own name as text, so a test can tell which one it got.
        for (const BuiltBundle& bundle : built) Files::Write(Installed(folder + bundle.name), TextBundle(bundle.name));
    }
    // The parser reads the mode when a parse starts, so a change doesn't affect one that is
    // already running.
    static void SetParserMode(AssetBundleParserMode mode) { Runtime::State<AssetBundleParser::Settings>().Mode = mode; }
};

TEST_F(ResourceLoaderTest, KnowsFoldersOfEachPlatform) {
    const std::string data = Folders::ApplicationData();
    const struct {
        Platform platform;
        std::string bundles, product, document;
    } cases[] = {
        // Linux has no folder of its own.
        {Platform::Linux, "Bundles/Windows/", "file://" + data + "/StreamingAssets/", "file://"},
        {Platform::Windows, "Bundles/Windows/", "file:///" + data + "/StreamingAssets/", "file:///"},
        {Platform::Mac, "Bundles/MacOS/", "file://" + data + "/StreamingAssets/", "file://"},
        {Platform::IPhone, "Bundles/iOS/", "file://" + data + "/StreamingAssets/", "file://"},
        {Platform::Android, "Bundles/Android/", "jar:file://" + data + "!/assets/", "file://"},
    };
    for (const auto& expected : cases) {
        Application::Current().platform = expected.platform;
        // `GetPaths` computes the paths only if there are none yet, so a new platform takes effect
        // only through this explicit call.
        ResourceModule::initResourcePath();
        const auto& paths = ResourceModule::GetPaths();
        EXPECT_EQ(paths.bundlesPathRelative, expected.bundles);
        EXPECT_EQ(paths.productPathWithProtocol, expected.product);
        EXPECT_EQ(paths.documentResourcesPath, expected.document + Folders::PersistentData() + "/");
    }
}

TEST_F(ResourceLoaderTest, PrefersPersistentCopy) {
    // Names can contain spaces.
    const std::string name = "a b.txt";
    Files::Write(Installed(name), "installed");
    std::string path;
    EXPECT_EQ(ResourceModule::GetResourceFullPath(name, /*withFileProtocol=*/false, path), ResourceFullPathType::InApp);
    // This loader is never released, so it stays in use and matters again further down.
    EXPECT_EQ(*HotBytesLoader::Load(name, LoaderMode::Sync)->Bytes, "installed");
    Files::Write(Persistent(name), "downloaded");
    EXPECT_EQ(ResourceModule::GetResourceFullPath(name, /*withFileProtocol=*/false, path),
              ResourceFullPathType::InDocument);
    EXPECT_EQ(path, Persistent(name));

    // The loader of the installed copy is still in use, so this load returns it again. Dispose it, so that the next
    // load has to find the file again. Disposing a loader with other users is reported.
    HotBytesLoader::Load(name, LoaderMode::Sync)->ForceDispose();
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::StartsWith("[ForceDisose]")));
    // The asynchronous load goes through a `WWWLoader`, so this also checks that a URL with a
    // space works.
    const auto loader = HotBytesLoader::Load(name, LoaderMode::Async);
    EXPECT_TRUE(RunUntil([&] { return loader->isCompleted(); }));
    EXPECT_EQ(*loader->Bytes, "downloaded");
}

TEST_F(ResourceLoaderTest, RejectsEmptyPath) {
    EXPECT_FALSE(HotBytesLoader::Load("", LoaderMode::Sync)->Bytes);
    // The lookup can log a second error after this one, so the test only asks that the list
    // contains it.
    EXPECT_THAT(TakeErrors(), testing::Contains("尝试获取一个空的资源路径！"));
}

TEST_F(ResourceLoaderTest, CallsBackEachUserOfSharedLoader) {
    Files::Write(Persistent("a.txt"), "text");
    int successes = 0;
    const LoaderDelgate callback([&](bool isOk, const std::shared_ptr<void>&) { successes += isOk ? 1 : 0; });
    const std::string url = "file://" + Persistent("a.txt");
    const auto loader = WWWLoader::Load(url, callback);
    // The same URL gives the same loader while it is loading, but both callbacks are kept: 1 + 1 =
    // 2 successes after one load.
    EXPECT_EQ(WWWLoader::Load(url, callback), loader);
    EXPECT_TRUE(RunUntil([&] { return loader->isCompleted(); }));
    EXPECT_EQ(successes, 2);
    WWWLoader::Load(url, callback);
    EXPECT_EQ(successes, 3) << "should call a callback immediately if the load is already done";
}

TEST_F(ResourceLoaderTest, KeepsResultUntilGarbageCollection) {
    Files::Write(Persistent("a.txt"), "text");
    const std::string url = "file://" + Persistent("a.txt");
    const auto loader = WWWLoader::Load(url);
    EXPECT_TRUE(RunUntil([&] { return loader->isCompleted(); }));
    loader->Release();
    // The loader has no users now, but its result stays until garbage collection, so it can still
    // be taken up again.
    EXPECT_TRUE(loader->isReadyDisposed());

    // Use the loader again before the next garbage collection, which comes within ten seconds.
    EXPECT_EQ(WWWLoader::Load(url), loader);
    RunFrames(10, 1);
    EXPECT_EQ(loader->bytes(), "text") << "should keep the result of a loader that is in use again";
    // Disposes the loader at once instead of leaving it to garbage collection. The test's own
    // pointer keeps the object alive, so its bytes can still be checked, and they are gone.
    loader->Release(/*now=*/true);
    EXPECT_EQ(AbstractResourceLoader::GetCount<WWWLoader>(), 0);
    EXPECT_EQ(loader->bytes(), "");
}

TEST_F(ResourceLoaderTest, StartsNewestLoadsFirstEvenIfCallbackFails) {
    // Record the order in which the loads finish. The first call of the callback fails.
    std::vector<std::string> order;
    const auto callback = WWWLoader::FinishCallback([&](const std::string& url) {
        // Recorded before the exception is thrown, so the failed call counts too and the list can
        // reach all 20 loads.
        order.push_back(url);
        if (order.size() == 1) throw Error("no reason to stop");
    });
    WWWLoader::AddWWWFinishCallback(callback);
    constexpr size_t kLoads = 20;  // More than can run at the same time.
    std::vector<std::shared_ptr<WWWLoader>> loaders;
    for (size_t i = 0; i < kLoads; ++i) {
        Files::Write(Persistent(std::to_string(i)), "text");
        loaders.push_back(WWWLoader::Load("file://" + Persistent(std::to_string(i))));
    }
    EXPECT_TRUE(RunUntil([&] { return order.size() == kLoads; }));
    // Waiting loads start from the newest, so file "0" has to wait longest. The slash keeps "10"
    // from matching as well.
    EXPECT_THAT(order.back(), testing::EndsWith("/0")) << "the oldest load should be the last";
    // The callback refers to the local `order`, so it must not stay registered after the test.
    WWWLoader::RemoveWWWFinishCallback(callback);
    EXPECT_EQ(TakeErrors().size(), 1u) << "the callback's exception should not stop the other loads";
}

TEST_F(ResourceLoaderTest, MissingFileEndsLoadWithError) {
    const auto missing = WWWLoader::Load("file://" + Persistent("missing"));
    EXPECT_TRUE(RunUntil([&] { return missing->isCompleted(); }));
    EXPECT_TRUE(missing->isError());
    // The order matters here: the state of the file is logged first, then the failure of the load.
    EXPECT_THAT(TakeErrors(), testing::ElementsAre("File " + Persistent("missing") + " Exist State: False",
                                                   testing::StartsWith("[WWWLoader: Error] ")));
}

TEST_F(ResourceLoaderTest, LoadsBundleWithDependencies) {
    InstallBundles();
    // The second round relies on the first one leaving no loaders behind. Otherwise it would get
    // the finished loader back and never parse in the other mode.
    for (const auto mode : {AssetBundleParserMode::Sync, AssetBundleParserMode::Async}) {
        SetParserMode(mode);
        const auto loader = AssetBundleLoader::Load("A.vessand", {}, LoaderMode::Sync);
        EXPECT_EQ(AssetBundleLoader::Load("a.vessand"), loader) << "names should not be case-sensitive";
        // Gives back the use that the second `Load` above has added. The first one still holds the
        // loader.
        loader->Release();
        // One loader for "a.vessand" and one each for "b.vessand" and "c.vessand". They exist
        // already, because dependencies are requested as soon as the load starts.
        EXPECT_EQ(AbstractResourceLoader::GetCount<AssetBundleLoader>(), 3) << "should also load both dependencies";
        // `LoaderMode::Sync` only covers reading the bytes. With an asynchronous parser, the
        // bundle still takes some frames.
        EXPECT_TRUE(RunUntil([&] { return loader->isCompleted(); }));
        EXPECT_EQ(loader->bundle()->LoadAsset<TextAsset>("T")->Bytes(), "a.vessand");
        loader->Release(/*now=*/true);
        EXPECT_EQ(AbstractResourceLoader::GetCount<AssetBundleLoader>(), 0);
    }
}

TEST_F(ResourceLoaderTest, DestroysObjectsMadeFromBundle) {
    InstallBundles();
    for (const auto mode : {AssetBundleParserMode::Sync, AssetBundleParserMode::Async}) {
        SetParserMode(mode);
        const auto loader = AssetBundleLoader::Load("a.vessand", {}, LoaderMode::Sync);
        EXPECT_TRUE(RunUntil([&] { return loader->isCompleted(); }));
        SceneObject& made = SceneObject::Create("Made");
        // From here on the loader is responsible for the object, and disposing the loader has to
        // destroy it.
        loader->PushLoadedAsset(made);
        loader->Release(/*now=*/true);
        EXPECT_FALSE(made.Alive());
    }
}

TEST_F(ResourceLoaderTest, AsynchronousLoadsGetIncreasingPriorities) {
    InstallBundles();
    // A reference, so that each check below sees the current value.
    const int32_t& nextPriority = Runtime::State<AssetBundleParser::Settings>().autoPriority;
    SetParserMode(AssetBundleParserMode::Sync);
    // Disposed at once, so that the second load of the same bundle parses it again instead of
    // returning this loader.
    AssetBundleLoader::Load("a.vessand", {}, LoaderMode::Sync)->Release(/*now=*/true);
    EXPECT_EQ(nextPriority, 1) << "synchronous loads should have no priority";
    SetParserMode(AssetBundleParserMode::Async);
    const auto loader = AssetBundleLoader::Load("a.vessand", {}, LoaderMode::Sync);
    EXPECT_TRUE(RunUntil([&] { return loader->isCompleted(); }));
    // The counter starts at 1 and each of the three parses takes one value, 1, 2 and 3, which
    // leaves 4 for the next.
    EXPECT_EQ(nextPriority, 1 + 3) << "should load the bundle and its two dependencies";
}

TEST_F(ResourceLoaderTest, ReportsMissingBundle) {
    InstallBundles();
    const auto missing = AssetBundleLoader::Load("missing.vessand", {}, LoaderMode::Sync);
    // No frames have to run first: the failed `Sync` read ends the load before `Load` returns.
    EXPECT_TRUE(missing->isError());
    EXPECT_THAT(TakeErrors(), testing::Contains("[AssetBundleLoader]Error Load Bytes AssetBundle: missing.vessand"));
}

TEST_F(ResourceLoaderTest, ParserDestroysAssetsInUseOnlyOnRequest) {
    for (const bool unloadAllAssets : {false, true}) {
        // The default parser mode is `Sync`, so the bundle is available immediately.
        const auto parser = AssetBundleParser::Start("a.vessand", TextBundle("text"));
        const auto held = parser->bundle->LoadAsset("T");
        parser->Dispose(unloadAllAssets);
        // `held` still refers to the asset after the bundle is gone. The asset itself must be lost
        // exactly when `unloadAllAssets` is true.
        EXPECT_EQ(held->As<TextAsset>() == nullptr, unloadAllAssets);
    }
}

TEST_F(ResourceLoaderTest, LoadsProgramResources) {
    // Resources are requested without their file extension, so this file is loaded as "Notes".
    Files::Write(Folders::ApplicationData() + "/Resources/Notes.txt", "text");
    AssetObject* heard = nullptr;
    const auto loader =
        ResourceModule::LoadBundle("Notes", AssetFileBridgeDelegate([&](bool, AssetObject* asset) { heard = asset; }));
    // The callback has already run, since the resource is loaded within the call.
    EXPECT_EQ(heard->As<TextAsset>()->Bytes(), "text");
    EXPECT_EQ(loader->asset()->Name(), "Notes (TextAsset)~Notes.byte");
    EXPECT_FALSE(ResourceModule::LoadBundle("Missing", {})->asset());
    EXPECT_THAT(TakeErrors(), testing::ElementsAre("Asset is NULL (from Resources Folder): Missing"));
}

}  // namespace Quillory
