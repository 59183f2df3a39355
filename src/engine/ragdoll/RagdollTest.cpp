#include "engine/ragdoll/Ragdoll.h"

#include <random>

#include "engine/animation/Animator.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/physics/Physics.h"
#include "engine/physics/testing/PhysicsStage.h"
#include "engine/ragdoll/PuppetBehaviour.h"
#include "engine/ragdoll/testing/MakeRagdoll.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

class RagdollTest : public PhysicsStage {
protected:
    /// Lets the ragdoll fall without any muscle strength. Switches to `PuppetBehaviour` after one second.
    struct Tumble final : RagdollBehaviour {
        std::string_view GetTypeSpring() const override { return "Tumble"; }
        void OnActivate() override {
            forceActive = true;
            for (Muscle& muscle : Controller()->Muscles()) muscle.pinWeightMlp = muscle.muscleWeightMlp = 0;
        }
        void OnDeactivate() override { forceActive = false; }
        void OnFixedUpdate(float seconds) override {
            if ((timer += seconds) > 1) RagdollEvent{"BehaviourPuppet", ""}.Trigger(*Controller());
        }
        void OnLateUpdate(float) override {
            if (late) late();
        }
        void OnMuscleReconnected(Muscle&) override { ++reconnected; }

        float timer = 0;
        int reconnected = 0;
        std::function<void()> late;
    };

    RagdollTest() { AddGrid({}, 60, 2); }

    static SceneObject& CharacterOf(Ragdoll& ragdoll) { return ragdoll.GetTransform().Parent()->Object(); }
    static PuppetBehaviour& PuppetOf(Ragdoll& ragdoll) {
        return *CharacterOf(ragdoll).GetComponentInChildren<PuppetBehaviour>();
    }
    static void HitAll(Ragdoll& ragdoll, float unpin, const Vector3& force) {
        for (Muscle& muscle : ragdoll.Muscles())
            muscle.body->GetComponent<MuscleHitReceiver>()->Hit(unpin, force, muscle.body->Position());
    }
    /// Returns the largest distance between a body and its animated position.
    static float MaxDeviation(Ragdoll& ragdoll) {
        float most = 0;
        for (size_t i = 0; i < 11; ++i)
            most = std::max(most, Distance(ragdoll.Muscles()[i].body->Position(), ragdoll.GoalOf(i)));
        return most;
    }
};

TEST_F(RagdollTest, HundredThrownRagdollsComeToRestWithJointsClosed) {
    std::mt19937 random(5);
    const auto randomFloat = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
    std::vector<Ragdoll*> all;
    std::vector<Vector3> joints;
    for (int i = 0; i < 100; ++i) {
        Ragdoll& ragdoll = *all.emplace_back(&MakeRagdoll());
        for (const Muscle& muscle : i == 0 ? ragdoll.Muscles() : std::span<Muscle>())
            joints.push_back(muscle.target->LocalPosition());
        ragdoll.Teleport({randomFloat(-9, 9), randomFloat(1.5f, 12), randomFloat(-9, 9)},
                         Quaternion::Euler(randomFloat(0, 360), randomFloat(0, 360), 0), true);
        ragdoll.Kill();
        HitAll(ragdoll, 5, {randomFloat(-800, 800), randomFloat(-2000, 800), randomFloat(-800, 800)});
    }
    // The joints must stay closed all the time. After the last step, all bodies must lie still on the ground.
    for (int step = 0; step <= 120; ++step) {
        RunFrames(1, kStep);
        for (Ragdoll* ragdoll : all) {
            for (size_t i = 0; i < 11; ++i) {
                const Muscle& muscle = ragdoll->Muscles()[i];
                const Bounds bounds = muscle.body->GetComponent<Collider>()->GetBounds();
                ASSERT_GT(bounds.center.y, 0) << "step " << step;
                if (i > 0) {
                    const Transform& parent = ragdoll->Muscles()[muscle.parent].body->GetTransform();
                    ASSERT_LT(Distance(parent.TransformPoint(joints[i]), muscle.body->Position()),
                              step < 120 ? 0.25f : 0.01f)
                        << "step " << step;
                }
                if (step < 120) continue;
                ASSERT_GT(bounds.Min().y, -0.02f);
                ASSERT_LT(bounds.center.y, 0.7f);
                ASSERT_LT(muscle.body->Velocity().Length(), 0.15f);
                ASSERT_LT(Distance(muscle.target->Position(), muscle.body->Position()), 0.02f);
                // The joint must not bend farther than its limit.
                const Quaternion& parent =
                    ragdoll->Muscles()[std::max(muscle.parent, 0)].body->GetTransform().Rotation();
                const Vector3 along = muscle.body->GetComponent<CapsuleCollider>()->Center();
                ASSERT_LT(Angle(parent * along, muscle.body->GetTransform().Rotation() * along), muscle.swing + 8);
            }
        }
    }
}

TEST_F(RagdollTest, PinsFollowAnimationAndTightenAgainAfterHit) {
    Ragdoll& ragdoll = MakeRagdoll();
    Transform &root = *ragdoll.TargetRoot(), &arm = *root.Find("Hips/Chest/ArmR"), &hand = *arm.Find("HandR");
    for (int frame = 0; frame < 120; ++frame) {
        root.SetPosition({0, 0, std::min(frame, 90) * 0.03f});
        arm.SetLocalRotation(Quaternion::Euler(0, 0, std::min(frame, 60)));
        RunFrames(1, 1.0f / 60);
        ASSERT_LT(MaxDeviation(ragdoll), 0.25f) << frame;
    }
    // The character has walked 2.7 m, and raised its arm by 60 degrees.
    const Vector3 raised{0.35f, 1.4f + 0.15f * std::sqrt(3.0f), 2.7f};
    EXPECT_LT(Distance(hand.Position(), raised), 0.02f);

    // Muscle 6 is the hand.
    ragdoll.Hit(6, 1, {0, 0, -300}, hand.Position() + Vector3{0.1f, 0.2f, 0});
    EXPECT_EQ(ragdoll.Muscles()[1].pinWeightMlp, 0.75f) << "the chest, two joints from the hand, should lose a quarter";
    RunFrames(2, kStep);
    EXPECT_GT(MaxDeviation(ragdoll), 0.02f);
    RunSeconds(2);
    EXPECT_EQ(PuppetOf(ragdoll).State(), PuppetState::Puppet);
    EXPECT_LT(Distance(hand.Position(), raised), 0.02f) << "the arm should go back to its last animated pose";
}

TEST_F(RagdollTest, MusclesAloneKeepPoseButNotPosition) {
    for (const float weight : {1.0f, 0.0f}) {
        Ragdoll& ragdoll = MakeRagdoll();
        PuppetOf(ragdoll).SetEnabled(false);
        ragdoll.pinWeight = 0;
        ragdoll.muscleWeight = weight;
        HitAll(ragdoll, 0, {0, 0, 100});
        RunSeconds(4);
        float bent = 0;
        for (const Muscle& muscle : ragdoll.Muscles().subspan(1))
            bent = std::max(bent, Angle(muscle.target->LocalRotation(), {}));
        EXPECT_EQ(bent < 8, weight == 1) << bent;
        EXPECT_LT(ragdoll.Muscles()[2].target->Position().y, 0.6f);
    }
}

TEST_F(RagdollTest, FallsWhenUnpinnedAndGetsUpWhereItLiesIfAllowed) {
    Ragdoll& ragdoll = MakeRagdoll();
    PuppetBehaviour& puppet = PuppetOf(ragdoll);
    const Transform& head = *ragdoll.Muscles()[2].target;
    puppet.canGetUp = false;
    HitAll(ragdoll, 5, {400, 300, 0});
    RunSeconds(5);
    EXPECT_EQ(puppet.State(), PuppetState::Unpinned);
    EXPECT_LT(head.Position().y, 0.5f);
    const Vector3 hips = ragdoll.Muscles()[0].body->Position();
    EXPECT_GT(hips.x, 2);

    puppet.canGetUp = true;
    RunSeconds(0.5f);
    EXPECT_EQ(puppet.State(), PuppetState::GetUp);
    RunSeconds(1.5f);
    EXPECT_EQ(puppet.State(), PuppetState::Puppet);
    EXPECT_LT(Distance(head.Position(), {hips.x, 1.45f, hips.z}), 0.05f);
}

TEST_F(RagdollTest, AnimatorPlaysGetUpStateAndStopsAfterDeath) {
    // The two animations differ in the height of the hips.
    AssetPaths::Put("Stand", ReadAsset<AnimationClip>(R"({"tracks": {"Hips": {"position": [[0, [0, 0.9, 0]]]}}})"));
    AssetPaths::Put("Rise", ReadAsset<AnimationClip>(R"({"tracks": {"Hips": {"position": [[0, [0, 1.5, 0]]]}}})"));
    Ragdoll& ragdoll = MakeRagdoll();
    auto& animator = ragdoll.TargetRoot()->Object().AddComponent<Animator>();
    animator.SetController(
        ReadAsset<AnimatorController>(R"({"layers": {"Base": {"states": {"stand": "Stand", "rise": "Rise"}}}})"));
    PuppetOf(ragdoll).onGetUp.animatorState = "rise";
    const Transform& hips = *ragdoll.Muscles()[0].target;
    HitAll(ragdoll, 5, {0, 0, 200});
    RunSeconds(1);
    EXPECT_LT(hips.Position().y, 0.5f) << "the bodies should override the animation";
    RunSeconds(6);
    EXPECT_NEAR(hips.Position().y, 1.5f, 0.02f) << "should have got up with the animation \"Rise\"";

    ragdoll.Kill();
    HitAll(ragdoll, 0, {0, 0, 200});
    RunSeconds(3);
    ragdoll.SetEnabled(false);
    RunSeconds(1);
    EXPECT_LT(hips.Position().y, 0.5f) << "the corpse should stay on the ground";
    ragdoll.Resurrect();
    RunSeconds(1);
    EXPECT_GT(hips.Position().y, 0.85f);
}

TEST_F(RagdollTest, CollidesOnlyWithSceneryAndNeverPassesThinWalls) {
    AddBox({2, 1, 0}, {1, 9, 9}, "Player_Collision");
    AddBox({4, 1, 0}, {1, 9, 9}).SetTrigger(true);
    AddBox({6, 1, 0}, {0.02f, 40, 40});
    Ragdoll& ragdoll = MakeRagdoll();
    ragdoll.Kill();
    HitAll(ragdoll, 5, {3000, 300, 0});
    RunSeconds(3);
    for (const Muscle& muscle : ragdoll.Muscles())
        EXPECT_NEAR(muscle.body->GetComponent<Collider>()->GetBounds().center.x, 5.2f, 0.8f);
}

TEST_F(RagdollTest, ModesBlendAndDeadRagdollCanBeReused) {
    Ragdoll& ragdoll = MakeRagdoll();
    const Transform& head = *ragdoll.Muscles()[2].target;
    const auto found = [&](const Vector3& at) {
        return Physics::CheckCapsule(at, at, 0.05f, {Layers::Mask({"DeadPlayer"})});
    };
    ragdoll.Kill();
    HitAll(ragdoll, 0, {0, 0, 100});
    RunSeconds(3);
    ragdoll.SetEnabled(false);
    RunSeconds(1);
    EXPECT_LT(head.Position().y, 0.5f) << "the corpse should keep its pose";

    // Reuse the dead ragdoll in another place.
    CharacterOf(ragdoll).SetActive(false);
    CharacterOf(ragdoll).SetActive(true);
    ragdoll.SetEnabled(true);
    ragdoll.Resurrect();
    PuppetOf(ragdoll).SetState(PuppetState::Puppet);
    ragdoll.Teleport({20, 0, 0}, Quaternion::Euler(0, 90, 0), true);
    RunSeconds(1);
    EXPECT_LT(Distance(head.Position(), {20, 1.45f, 0}), 0.02f);

    // Let it fall, then blend back to the animation, in which the head is at a height of 1.45 m. After 5 of 10 steps,
    // it should be halfway up.
    HitAll(ragdoll, 5, {0, 0, 100});
    PuppetOf(ragdoll).canGetUp = false;
    RunSeconds(3);
    const float low = head.Position().y;
    ragdoll.blendTime = 10 * kStep;
    ragdoll.SetMode(RagdollMode::Kinematic);
    RunFrames(5, kStep);
    EXPECT_TRUE(ragdoll.IsSwitchingMode());
    EXPECT_NEAR(head.Position().y, (low + 1.45f) / 2, 0.05f);
    RunFrames(6, kStep);
    EXPECT_FALSE(ragdoll.IsActive());
    ragdoll.TargetRoot()->SetPosition({30, 0, 0});
    RunFrames(1, kStep);
    EXPECT_LT(Distance(head.Position(), {30, 1.45f, 0}), 0.001f);
    EXPECT_TRUE(found({30, 1.6f, 0}));
    ragdoll.DisableImmediately();
    EXPECT_FALSE(found({30, 1.6f, 0}));
}

TEST_F(RagdollTest, BehavioursSwitchAndMayDestroyTheirRagdoll) {
    Ragdoll& ragdoll = MakeRagdoll();
    auto& tumble = PuppetOf(ragdoll).Object().AddComponent<Tumble>();
    ragdoll.DisableImmediately();
    tumble.Activate();
    EXPECT_TRUE(ragdoll.IsActive());
    EXPECT_FALSE(PuppetOf(ragdoll).Enabled());
    ragdoll.SetMode(RagdollMode::Active);
    // Muscle 2 is the head. Once disconnected, it flies away when hit.
    ragdoll.SetConnected(2, false);
    ragdoll.Hit(2, 0, {900, 0, 0}, ragdoll.Muscles()[2].body->Position());
    RunSeconds(0.5f);
    EXPECT_GT(ragdoll.Muscles()[2].body->Position().x, 4);
    EXPECT_GT(ragdoll.Muscles()[2].mappedVelocity.x, 8);
    ragdoll.SetConnected(2, true);
    EXPECT_EQ(tumble.reconnected, 1);
    RunSeconds(0.8f);
    EXPECT_FALSE(tumble.Enabled()) << "`Tumble` should have switched to `PuppetBehaviour` after a second";
    EXPECT_EQ(PuppetOf(ragdoll).State(), PuppetState::Unpinned);

    tumble.timer = 0;
    tumble.Activate();
    tumble.late = [&] { CharacterOf(ragdoll).DestroyImmediate(); };
    MakeRagdoll().Muscles()[3].body->Object().DestroyImmediate();
    RunSeconds(0.5f);
    EXPECT_EQ(SceneObject::FindObjectOfType<Ragdoll>()->IsValid(), false);
}

TEST_F(RagdollTest, RunsFromTemplateAndSurvivesMalformedOnes) {
    const std::string text = R"({"children": [
        {"name": "T", "children": [{"name": "A", "position": [0, 1, 0], "children": [{"name": "B"}]}]},
        {"name": "R", "components": [{"class": "Ragdoll", "targetRoot": "T", "pinWeight": 0.1, "blendTime": 1, "muscles": [
            {"body": "R/A", "target": "T/A"},
            {"body": "R/B", "target": "T/A/B", "parent": 0, "swing": 30, "middle": [10, 0, 0]}]}],
         "children": [
            {"name": "A", "position": [0, 1, 0], "components": [{"class": "BoxCollider"}, {"class": "Rigidbody", "mass": 2}]},
            {"name": "B", "components": [{"class": "CapsuleCollider", "radius": 0.1, "height": 1}, {"class": "Rigidbody"}]}]}]})";
    SceneObject& sound = ObjectTemplate::Parse(text, "sound")->Instantiate();
    EXPECT_TRUE(sound.GetComponentInChildren<Ragdoll>()->IsActive());
    RunSeconds(1);
    EXPECT_TRUE(TakeErrors().empty());
    sound.DestroyImmediate();
    for (const std::string& broken : MutationsOf(text)) {
        const auto parsed = ObjectTemplate::Parse(broken, "broken");
        SceneObject* created = parsed ? &parsed->Instantiate() : nullptr;
        RunFrames(2, kStep);
        if (created) created->DestroyImmediate();
    }
    EXPECT_TRUE(std::ranges::any_of(
        TakeErrors(), [](const std::string& line) { return line.ends_with("must be an earlier muscle"); }));
}

}  // namespace Quillory
