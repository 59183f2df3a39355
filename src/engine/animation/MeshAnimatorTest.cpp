#include "engine/animation/MeshAnimator.h"

#include "engine/animation/testing/Puppet.h"
#include "engine/render/MeshRenderer.h"
#include "engine/testing/Allocations.h"

namespace Quillory {

class MeshAnimatorTest : public PuppetTest {
protected:
    /// Creates a triangle with one vertex on the hips, one on the arm a metre in front, and one between the two.
    MeshAnimatorTest() {
        MeshData data{.vertices = {{0, 0, 0}, {0, 0, 2}, {0, 1, 1}}, .indices = {0, 1, 2}};
        data.boneWeights = {{{0}}, {{1}}, {{0, 1}, {0.5f, 0.5f}}};
        data.bindPoses = {{}, Matrix4x4::TRS({0, 0, -1}, {}, Vector3::One())};
        auto& skin = SceneObject::Create("Body", &root.GetTransform()).AddComponent<SkinnedMeshRenderer>();
        skin.mesh = std::make_shared<Mesh>(data);
        skin.bones = {&hips, &arm};
        arm.SetLocalPosition({0, 0, 1});
        root.GetTransform().SetPosition({50, 0, 0});
        // "Run1" moves the hips by 8 m along x in a second. "Hurt1" turns the arm by 90 degrees in half a second.
        const MeshAnimation::NamedClip clips[] = {
            {"Run1", ReadAsset<AnimationClip>(
                         R"({"loop": true, "tracks": {"Hips": {"position": [[0, [0, 0, 0]], [1, [8, 0, 0]]]}},
                                                  "events": [{"time": 0.5, "call": "Say", "with": "step"}]})")},
            {"Hurt1", ReadAsset<AnimationClip>(
                          R"({"tracks": {"Hips/Arm": {"rotation": [[0, [0, 0, 0]], [0.5, [0, 90, 0]]]}}})")}};
        baked = MeshAnimation::Bake(root, clips, 4);
        player.SetAnimation(ReadAsset<MeshAnimation>(baked));
        player.eventReceiver = &root;
    }

    Vector3 HipsVertex() const { return shown.mesh->Data().vertices[0]; }
    Vector3 ArmVertex() const { return shown.mesh->Data().vertices[1]; }

    std::string baked;
    MeshRenderer& shown = SceneObject::Create("Monster").AddComponent<MeshRenderer>();
    MeshAnimator& player = shown.Object().AddComponent<MeshAnimator>();
};

TEST_F(MeshAnimatorTest, ShowsSkinnedPoseAndFadesIntoNextClip) {
    player.AddFinished({this, [this](const std::string& clip) {
                            puppet.said.push_back(clip + " finished");
                            player.CrossFade("Run1", 0.5f);
                        }});
    // "Run1" loops and moves the body by 8 m in a second, so after 1.25 seconds it has moved by 2 m. The vertex on the
    // arm starts at {0, 0, 2}.
    RunSeconds(1.25f);
    EXPECT_EQ(ArmVertex(), (Vector3{2, 0, 2}));
    EXPECT_FALSE(player.Play("Unknown"));

    // Play the whole clip "Hurt1" in one frame. The arm then points along x.
    player.Play("Hurt1");
    player.speed = player.GetClip("Hurt1")->length / 0.25f;
    RunSeconds(0.25f);
    EXPECT_EQ(HipsVertex(), Vector3());
    EXPECT_EQ(ArmVertex(), (Vector3{1, 0, 1}));
    EXPECT_EQ(shown.mesh->Data().normals[1], Vector3::Forward());

    // The fade to "Run1" takes 0.5 seconds. Halfway, the vertex is between {1, 0, 1} and {2, 0, 2}.
    player.speed = 1;
    RunSeconds(0.25f);
    EXPECT_EQ(ArmVertex(), (Vector3{1.5f, 0, 1.5f}));

    // Nothing moves during the pause. One frame later, "Run1" has played for 0.5 seconds.
    player.Pause();
    RunSeconds(2.25f);
    player.Resume();
    RunSeconds(0.25f);
    EXPECT_EQ(ArmVertex(), (Vector3{4, 0, 2}));
    EXPECT_THAT(puppet.said, ::testing::ElementsAre("step", "Run1 finished", "Hurt1 finished"));
    EXPECT_EQ(X(hips), 0) << "the skeleton itself shouldn't move";
}

TEST_F(MeshAnimatorTest, AllocatesNothingOnceFramesAreCached) {
    player.eventReceiver = nullptr;
    const auto play = [&] {
        for (const char* clip : {"Hurt1", "Run1"}) {
            player.CrossFade(clip, 0.1f);
            RunFrames(40);
        }
    };
    EXPECT_GT(AllocationsOf(play), 0u);
    EXPECT_EQ(AllocationsOf(play), 0u);
}

TEST_F(MeshAnimatorTest, RejectsOrPlaysDamagedFiles) {
    int played = 0;
    for (size_t at = 0; at < baked.size(); ++at) {
        EXPECT_THROW(ReadAsset<MeshAnimation>(baked.substr(0, at)), Error) << "a truncated file must be rejected";
        // Replace one byte. The file must then either be rejected, or play without a crash.
        std::string damaged = baked;
        damaged[at] = std::isdigit(static_cast<unsigned char>(baked[at])) ? '9' : '\x7f';
        try {
            player.SetAnimation(ReadAsset<MeshAnimation>(damaged));
        } catch (const Error&) {
            continue;
        }
        played += player.CrossFade("Hurt1", 0.5f);
        RunSeconds(0.5f);
    }
    EXPECT_GT(played, 100);
}

}  // namespace Quillory
