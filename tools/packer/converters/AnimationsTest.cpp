/*
 * Packs a small content folder and checks the result in the running engine. One clip moves the
 * bone Hips, and a crowd animation, a controller and a timeline all use it. The first test follows
 * a change of that clip through packing and playback; the second feeds the packer one broken file
 * at a time. The fixture writes the sources, and the assets are started only after packing.
 */
#include "../Converter.h"
#include "../Packer.h"
#include "assets/testing/AssetTest.h"
#include "engine/animation/Animator.h"
#include "engine/animation/MeshAnimation.h"
#include "engine/timeline/PlayableDirector.h"

namespace Quillory {

namespace {

/// A simple converter that is used instead of the one for models. Converts any file to a mesh with one triangle. The
/// mesh's path starts with that of the file.
void ConvertTriangle(const Source& source, std::string, BundleDraft& bundle) {
    // The second vertex, (0, 0, 1), is the one that the baking test follows.
    MeshData data{.vertices = {{0, 0, 0}, {0, 0, 1}, {0, 1, 0}}, .indices = {0, 1, 2}};
    // One entry for each of the three vertices, and below it one bind pose for the prefab's only
    // bone.
    data.boneWeights.resize(3);
    data.bindPoses.resize(1);
    // "Model/Body.triangle" thus yields "Model/Body/Mesh", the path that the prefab's renderer
    // names.
    bundle.Add({.relativePath = source.relativePath + "/Mesh", .extension = ".mesh"}, Mesh::kAssetKind, data.Write());
}

REGISTER_CONVERTER(Triangle, ".triangle", TargetBundle::Own, ConvertTriangle)

}  // namespace

class AnimationsTest : public AssetTest {
protected:
    void SetUp() override {
        Put("Version.xml", "<VersionData/>");
        Put("Shader/None.shader", "@kernel Main\nvoid main() {}");
        Put("Model/Body.triangle", "");
        Put("Model/Imp.prefab", R"({"name": "Imp", "children": [{"name": "Hips"}],
            "components": [{"class": "SkinnedMeshRenderer", "mesh": "Model/Body/Mesh", "bones": ["Hips"]}]})");
        PutRun(4);
        Put("Crowd/Imp.meshanim", R"({"model": "Model/Imp", "framesASecond": 2, "clips": {"Run1": "Anim/Run"}})");
        Put("Hero/Moves.controller", R"({"layers": {"Base": {"states": {"run": "Anim/Run"}}}})");
        Put("Show/Intro.timeline",
            R"({"tracks": [{"kind": "animation", "clips": [{"start": 2, "animation": "Anim/Run"}]}]})");
    }

    void Put(const std::string& path, const std::string& bytes) { Files::Write(mContent + path, bytes); }
    // Writes a clip with two keys: Hips is at the origin at 0 s and at x = far at 1 s. Calling it
    // again overwrites the clip.
    void PutRun(int far) {
        Put("Anim/Run.anim",
            R"({"tracks": {"Hips": {"position": [[0, [0, 0, 0]], [1, [)" + std::to_string(far) + ", 0, 0]]]}}}");
    }
    /// Packs the content, and returns the number of bundles that have changed.
    int PackAll() { return Pack({{mContent}, Folders::PersistentData() + "/installed"}).changed; }

    const std::string mContent = Folders::PersistentData() + "/content/";
};

TEST_F(AnimationsTest, PackedAnimationsPlayAndChangedClipIsBakedAgain) {
    PackAll();
    // Nothing has changed since the first run, so no bundle may be written again.
    EXPECT_EQ(PackAll(), 0);
    // The clip now moves the hips by 60 m in one second.
    PutRun(60);
    // The controller and the timeline also use the clip, but they store only its path, so their
    // bundles stay the same.
    EXPECT_EQ(PackAll(), 2) << "should repack the clip, and the crowd animation that is baked from it";
    EXPECT_EQ(PackAll(), 0);
    StartAssets();
    const auto baked = AssetPaths::Load<MeshAnimation>("Crowd/Imp");
    ASSERT_TRUE(baked);
    // Halfway through the clip the hips are at x = 30, which takes the vertex from (0, 0, 1) to
    // (30, 0, 1).
    EXPECT_EQ(baked->Frame(0, baked->Clips()[0].FrameAt(0.5))->Data().vertices[1], (Vector3{60 * 0.5f, 0, 1}));
    // The clip starts at 2 s and lasts 1 s, which makes 3 s.
    EXPECT_EQ(AssetRef<Timeline>("Show/Intro")->Duration(), 3) << "the clip starts after 2 s";

    SceneObject& hero = SceneObject::Create("Hero");
    const Transform& hips = SceneObject::Create("Hips", &hero.GetTransform()).GetTransform();
    hero.AddComponent<Animator>().SetController(AssetPaths::Load<AnimatorController>("Hero/Moves"));
    RunFrames(1, 0.25f);
    // One frame of 0.25 s at 60 m/s moves the hips to x = 15.
    EXPECT_EQ(hips.Position().x, 60 * 0.25f);
}

TEST_F(AnimationsTest, ErrorNamesFileAndReason) {
    // Each case holds a file name, its contents and a part of the expected message.
    const std::array<const char*, 3> cases[] = {
        {"Bad.anim", R"({"tracks": {"Hips": {"position": 1}}})", "Hips: position"},
        {"Bad.controller", R"({"layers": {"Base": {"states": {"a": {}}, "transitions": [{"to": "b"}]}}})",
         "no state \"b\""},
        {"Bad.timeline", R"({"tracks": [{"kind": "film"}]})", "kind"},
        {"Bad.meshanim", R"({"model": "Model/Imp", "clips": {"Run1": "Anim/Gone"}})", "Anim/Gone"},
        {"Bad.meshanim", R"({"model": "Bad", "clips": {"Run1": "Anim/Run"}})", "template Bad"},
        {"Bad.meshanim", R"({"model": "Model/Imp", "framesASecond": 1e9, "clips": {"Run1": "Anim/Run"}})",
         "frames a second"}};
    for (const auto& [file, text, reason] : cases) {
        Put(file, text);
        std::string said;
        try {
            PackAll();
        } catch (const Error& error) {
            said = error.what();
        }
        EXPECT_TRUE(said.find(file) != said.npos && said.find(reason) != said.npos) << said;
        // Remove the broken file, or it could cause the error in the next case.
        Files::Delete(mContent + file);
    }
    // Models that were created for baking must be gone, even though the packer threw.
    EXPECT_TRUE(SceneObject::Roots().empty());
}

}  // namespace Quillory
