/*
 * Drives whole ragdolls through simulated frames and checks where their bodies and visible bones
 * end up. A typical test makes a ragdoll, disturbs it with a hit, a changed weight or another
 * mode, lets `RunFrames` or `RunSeconds` advance the stage, and then compares positions with
 * values worked out from the standing figure. `RagdollTest` provides the ground and the helpers;
 * the fixtures derived from it add random throws, an animator, a second behaviour or a JSON
 * template. In `Muscle`, `body` is the simulated side and `target` the visible one, so the member
 * that a test reads decides which of the two it checks.
 */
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
    /// Indices of some of the 11 muscles that `MakeRagdoll` creates.
    enum : size_t { kHips = 0, kChest = 1, kHead = 2, kArmL = 3, kHandR = 6 };
    /// Height of the lower end of the head while the figure stands.
    static constexpr float kHeadHeight = 1.45f;

    /// Lets the ragdoll fall without any muscle strength. Switches to `PuppetBehaviour` after one second.
    struct Tumble final : RagdollBehaviour {
        std::string_view GetTypeSpring() const override { return "Tumble"; }
        void OnActivate() override {
            forceActive = true;
            // `OnDeactivate` doesn't restore these multipliers, so the behaviour that takes over
            // starts with limp, unpinned muscles.
            for (Muscle& muscle : Controller()->Muscles()) muscle.pinWeightMlp = muscle.muscleWeightMlp = 0;
        }
        void OnDeactivate() override { forceActive = false; }
        void OnFixedUpdate(float seconds) override {
            // The time is summed up from the fixed steps and not reset on activation, so one
            // instance gives one full second of falling.
            secondsActive += seconds;
            if (secondsActive > 1) RagdollEvent{"BehaviourPuppet", ""}.Trigger(*Controller());
        }
        void OnLateUpdate(float) override {
            if (onLateUpdate) onLateUpdate();
        }
        void OnMuscleReconnected(Muscle&) override { ++reconnected; }

        float secondsActive = 0;
        int reconnected = 0;
        // Lets a test run code in the middle of the ragdoll's own frame. It may stay empty, which
        // is why `OnLateUpdate` checks it: calling an empty `std::function` throws.
        std::function<void()> onLateUpdate;
    };

    // 60 cells of width 2 give a ground that is 120 wide, so there is room for the tests that
    // place the figure at x = 20 and x = 30.
    RagdollTest() { AddGrid({}, {.cellsPerSide = 60, .cellWidth = 2}); }

    static SceneObject& CharacterOf(Ragdoll& ragdoll) { return ragdoll.GetTransform().Parent()->Object(); }
    // Searches from the character downwards. The behaviour is found even while it is disabled,
    // which `OnlyOneBehaviourIsActive` relies on. The result is dereferenced unchecked, so the
    // character must have one.
    static PuppetBehaviour& PuppetOf(Ragdoll& ragdoll) {
        return *CharacterOf(ragdoll).GetComponentInChildren<PuppetBehaviour>();
    }
    /// Values for `unpin`. A hit with `kKnockOut` makes a living ragdoll fall.
    static constexpr float kKeepPins = 0, kKnockOut = 5;
    /// Hits each body.
    static void HitAll(Ragdoll& ragdoll, float unpin, const Vector3& force) {
        // The force isn't divided among the bodies: with 11 muscles, the figure as a whole
        // receives 11 times `force`.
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

// Throws ragdolls from random places and checks how they land. The helpers use `ASSERT_*`, which
// only leaves the helper itself, so a caller that wants to stop has to ask `HasFatalFailure`.
class ThrownRagdollTest : public RagdollTest {
protected:
    float RandomBetween(float from, float to) { return std::uniform_real_distribution(from, to)(random); }

    /// Throws a dead ragdoll from a random position.
    Ragdoll& ThrowRagdoll() {
        Ragdoll& ragdoll = MakeRagdoll();
        // The height starts at 1.5, so that the figure begins above the ground whichever way it is
        // turned. The vertical force below ranges from -2000 to 800, so many throws hit the ground
        // hard.
        ragdoll.Teleport({RandomBetween(-9, 9), RandomBetween(1.5f, 12), RandomBetween(-9, 9)},
                         Quaternion::Euler(RandomBetween(0, 360), RandomBetween(0, 360), 0), /*moveToTarget=*/true);
        ragdoll.Kill();
        HitAll(ragdoll, kKnockOut, {RandomBetween(-800, 800), RandomBetween(-2000, 800), RandomBetween(-800, 800)});
        return ragdoll;
    }
    /// Expects all bodies to be above the ground. `joints` contains the position of each joint relative to the parent
    /// bone.
    static void ExpectClosedJoints(Ragdoll& ragdoll, const std::vector<Vector3>& joints, float maxGap) {
        for (size_t i = 0; i < joints.size(); ++i) {
            const Muscle& muscle = ragdoll.Muscles()[i];
            // Only the centre has to stay above the ground here, because a fast body may briefly
            // sink in a little. `ExpectLiesStillOnGround` checks the lowest point.
            ASSERT_GT(muscle.body->GetComponent<Collider>()->GetBounds().center.y, 0);
            if (i == 0) continue;  // The hips have no joint.
            const Transform& parent = ragdoll.Muscles()[muscle.parent].body->GetTransform();
            // A body's position is at its joint, so the gap is the distance between that position
            // and the same joint as seen from the parent body.
            ASSERT_LT(Distance(parent.TransformPoint(joints[i]), muscle.body->Position()), maxGap);
        }
    }
    static void ExpectLiesStillOnGround(Ragdoll& ragdoll) {
        for (const Muscle& muscle : ragdoll.Muscles()) {
            const Bounds bounds = muscle.body->GetComponent<Collider>()->GetBounds();
            ASSERT_GT(bounds.Min().y, -0.02f);
            // A limb may lie on top of another one, but 0.7 is far below the 1.45 at which the
            // head of a standing figure begins.
            ASSERT_LT(bounds.center.y, 0.7f);
            ASSERT_LT(muscle.body->Velocity().Length(), 0.15f);
            ASSERT_LT(Distance(muscle.target->Position(), muscle.body->Position()), 0.02f)
                << "the visible bone should be at its body";
            // The joint must not bend farther than its limit.
            const Quaternion& parent = ragdoll.Muscles()[std::max(muscle.parent, 0)].body->GetTransform().Rotation();
            // The capsule's centre, seen from the joint, gives the direction of the bone. Turning
            // it by the parent's and by the bone's own rotation gives the angle of the swing,
            // without any twist about the bone. With a `swing` of 30, up to 38 degrees pass. The
            // hips are compared with themselves, which gives 0.
            const Vector3 along = muscle.body->GetComponent<CapsuleCollider>()->Center();
            ASSERT_LT(Angle(parent * along, muscle.body->GetTransform().Rotation() * along), muscle.swing + 8);
        }
    }

    // The fixed seed repeats the same throws in each run of a build. Another compiler may produce
    // different ones, because the standard leaves open how `uniform_real_distribution` calculates
    // and in which order function arguments are evaluated.
    std::mt19937 random{5};
};

TEST_F(ThrownRagdollTest, HundredRagdollsComeToRestWithJointsClosed) {
    std::vector<Ragdoll*> all;
    // All ragdolls share one stage. They can overlap without disturbing each other, because bones
    // only collide with scenery.
    for (int i = 0; i < 100; ++i) all.push_back(&ThrowRagdoll());
    // The joints are the same in all ragdolls.
    std::vector<Vector3> joints;
    // A target's local position is relative to the target of its parent muscle, so it can be
    // applied to the parent's body as well.
    for (const Muscle& muscle : all[0]->Muscles()) joints.push_back(muscle.target->LocalPosition());

    // Joints may open up to 0.25 during the fall and the impacts, but must have closed to 0.01
    // after the last step. Checking `HasFatalFailure` ends the loop after the first bad step,
    // instead of reporting the same failure for all later ones.
    for (int step = 0; step < 120 && !HasFatalFailure(); ++step) {
        SCOPED_TRACE(step);
        RunFrames(1, kStep);
        for (Ragdoll* ragdoll : all) ExpectClosedJoints(*ragdoll, joints, /*maxGap=*/0.25f);
    }
    RunFrames(1, kStep);
    for (Ragdoll* ragdoll : all) {
        ExpectClosedJoints(*ragdoll, joints, /*maxGap=*/0.01f);
        ExpectLiesStillOnGround(*ragdoll);
    }
}

TEST_F(RagdollTest, PinsFollowAnimation) {
    Ragdoll& ragdoll = MakeRagdoll();
    Transform &root = *ragdoll.TargetRoot(), &arm = *root.Find("Hips/Chest/ArmR"), &hand = *arm.Find("HandR");
    // The character walks forwards and raises its arm.
    constexpr float kDistance = 2.7f, kArmAngle = 60;
    for (int frame = 0; frame < 120; ++frame) {
        // The character walks 0.03 per frame and reaches 2.7 at frame 90. The arm turns by one
        // degree per frame and is up at frame 60. The last 30 frames therefore give the bodies
        // time to settle before the strict check at the end.
        root.SetPosition({0, 0, std::min(frame * 0.03f, kDistance)});
        arm.SetLocalRotation(Quaternion::Euler(0, 0, std::min<float>(frame, kArmAngle)));
        RunFrames(1, 1.0f / 60);
        ASSERT_LT(MaxDeviation(ragdoll), 0.25f) << frame;
    }
    const Vector3 shoulder{0.2f, 1.4f, kDistance};
    constexpr float kArmLength = 0.3f;
    // The arm points along x when it isn't raised. At 60 degrees, the hand is 0.15 to the side of
    // the shoulder and about 0.26 above it, so it is expected near (0.35, 1.66, 2.7).
    const Vector3 raised = shoulder + Quaternion::Euler(0, 0, kArmAngle) * Vector3{kArmLength, 0, 0};
    EXPECT_LT(Distance(hand.Position(), raised), 0.02f);
}

TEST_F(RagdollTest, HitLoosensPinsForShortTime) {
    Ragdoll& ragdoll = MakeRagdoll();
    Transform& arm = *ragdoll.TargetRoot()->Find("Hips/Chest/ArmR");
    arm.SetLocalRotation(Quaternion::Euler(0, 0, 60));
    RunSeconds(2);
    const Transform& hand = *arm.Find("HandR");
    // Copied after the pose has settled, so that later checks compare the hand with where the
    // simulation really held it.
    const Vector3 raised = hand.Position();

    ragdoll.Hit(kHandR, /*unpin=*/1, /*force=*/{0, 0, -300}, raised + Vector3{0.1f, 0.2f, 0});
    // Read before any frame runs, because the pins recover with time. The path is hand, arm,
    // chest, so the multiplier is 1 - 0.25 = 0.75. Floats represent all these values exactly,
    // which allows `EXPECT_EQ`.
    EXPECT_EQ(ragdoll.Muscles()[kChest].pinWeightMlp, 1 - 0.5f * 0.5f)
        << "each of the two joints between the hand and the chest should halve the effect";
    RunFrames(2, kStep);
    EXPECT_GT(MaxDeviation(ragdoll), 0.02f) << "the hit should push the hand away from the animation";
    RunSeconds(2);
    EXPECT_EQ(PuppetOf(ragdoll).State(), PuppetState::Puppet);
    EXPECT_LT(Distance(hand.Position(), raised), 0.02f) << "the arm should go back to its animated pose";
}

TEST_F(RagdollTest, MusclesAloneKeepPoseButNotPosition) {
    // Without pins, both ragdolls fall. Only the one with muscles stays as straight as the animation.
    for (const bool hasMuscles : {true, false}) {
        Ragdoll& ragdoll = MakeRagdoll();
        PuppetOf(ragdoll).SetEnabled(false);
        ragdoll.pinWeight = 0;
        ragdoll.muscleWeight = hasMuscles ? 1 : 0;
        HitAll(ragdoll, kKeepPins, {0, 0, 100});
        RunSeconds(4);
        float largestBend = 0;
        // The hips are left out: their local rotation shows how the whole figure lies, not how far
        // a joint is bent.
        for (const Muscle& muscle : ragdoll.Muscles().subspan(1))
            largestBend = std::max(largestBend, Angle(muscle.target->LocalRotation(), {}));
        constexpr float kStraight = 8;
        // Checks both cases at once: with muscles the largest bend must be below 8 degrees, and
        // without them it must not be.
        EXPECT_EQ(largestBend < kStraight, hasMuscles) << largestBend;
        EXPECT_LT(ragdoll.Muscles()[kHead].target->Position().y, 0.6f) << "should have fallen";
    }
}

TEST_F(RagdollTest, FallsWhenUnpinnedAndGetsUpWhereItLiesIfAllowed) {
    Ragdoll& ragdoll = MakeRagdoll();
    PuppetBehaviour& puppet = PuppetOf(ragdoll);
    const Transform& head = *ragdoll.Muscles()[kHead].target;
    puppet.canGetUp = false;
    HitAll(ragdoll, kKnockOut, {400, 300, 0});
    RunSeconds(5);
    EXPECT_EQ(puppet.State(), PuppetState::Unpinned);
    EXPECT_LT(head.Position().y, 0.5f) << "should lie on the ground";
    // A copy, because the body moves again while the figure gets up. The last check expects the
    // head to be right above this place.
    const Vector3 hips = ragdoll.Muscles()[kHips].body->Position();
    EXPECT_GT(hips.x, 2) << "the hit should have thrown it away";

    // It has been lying still for long enough, so it starts to get up immediately. This takes a second.
    puppet.canGetUp = true;
    RunSeconds(0.5f);
    EXPECT_EQ(puppet.State(), PuppetState::GetUp);
    RunSeconds(1.5f);
    EXPECT_EQ(puppet.State(), PuppetState::Puppet);
    EXPECT_LT(Distance(head.Position(), {hips.x, kHeadHeight, hips.z}), 0.05f);
}

class AnimatedRagdollTest : public RagdollTest {
protected:
    /// Adds an animator with two states, which differ in the height of the hips: "stand" (0.9 m) and "rise" (1.5 m).
    AnimatedRagdollTest() {
        // A single key at time 0 keeps the hips at a constant height, so the height alone tells
        // which state is playing.
        AssetPaths::Put("Stand", ReadAsset<AnimationClip>(R"({"tracks": {"Hips": {"position": [[0, [0, 0.9, 0]]]}}})"));
        AssetPaths::Put("Rise", ReadAsset<AnimationClip>(R"({"tracks": {"Hips": {"position": [[0, [0, 1.5, 0]]]}}})"));
        ragdoll.TargetRoot()->Object().AddComponent<Animator>().SetController(
            ReadAsset<AnimatorController>(R"({"layers": {"Base": {"states": {"stand": "Stand", "rise": "Rise"}}}})"));
    }
    float HeightOfHips() { return ragdoll.Muscles()[kHips].target->Position().y; }

    // Lower than the hips in both animations (0.9 and 1.5), so hips below this height must have
    // been placed by the bodies.
    static constexpr float kLying = 0.5f;
    Ragdoll& ragdoll = MakeRagdoll();
};

TEST_F(AnimatedRagdollTest, GetsUpWithItsAnimatorState) {
    PuppetOf(ragdoll).onGetUp.animatorState = "rise";
    HitAll(ragdoll, kKnockOut, {0, 0, 200});
    RunSeconds(1);
    EXPECT_LT(HeightOfHips(), kLying) << "the bodies should override the animation";
    RunSeconds(6);
    EXPECT_NEAR(HeightOfHips(), 1.5f, 0.02f) << "should have got up with the animation \"Rise\"";
}

TEST_F(AnimatedRagdollTest, CorpseStaysOnGroundUntilResurrected) {
    ragdoll.Kill();
    HitAll(ragdoll, kKeepPins, {0, 0, 200});
    RunSeconds(3);
    ragdoll.SetEnabled(false);
    RunSeconds(1);
    EXPECT_LT(HeightOfHips(), kLying) << "the animation should not move the corpse";
    ragdoll.Resurrect();
    RunSeconds(1);
    // Just under the 0.9 of "stand", and well above a lying figure.
    EXPECT_GT(HeightOfHips(), 0.85f) << "should stand again";
}

TEST_F(RagdollTest, CollidesOnlyWithSceneryAndNeverPassesThinWalls) {
    AddBox({2, 1, 0}, {1, 9, 9}, "Player_Collision");
    AddBox({4, 1, 0}, {1, 9, 9}).SetTrigger(true);
    // Much thinner than the distance that a fast bone covers in a sub-step, so contacts alone
    // could miss it. This is the case for which `RagdollBone::Move` looks for scenery on the way
    // to the next pose.
    AddBox({6, 1, 0}, {0.02f, 40, 40});
    Ragdoll& ragdoll = MakeRagdoll();
    ragdoll.Kill();
    HitAll(ragdoll, kKnockOut, {3000, 300, 0});
    RunSeconds(3);
    // Accepts centres from 4.4 to 6.0. This is beyond the middle of the player-only box at 2 and
    // of the trigger at 4, neither of which may stop the bodies, but not past the wall at 6.
    for (const Muscle& muscle : ragdoll.Muscles())
        EXPECT_NEAR(muscle.body->GetComponent<Collider>()->GetBounds().center.x, 5.2f, 0.8f);
}

TEST_F(RagdollTest, DeadRagdollKeepsPoseAndCanBeReused) {
    Ragdoll& ragdoll = MakeRagdoll();
    const Transform& head = *ragdoll.Muscles()[kHead].target;
    ragdoll.Kill();
    HitAll(ragdoll, kKeepPins, {0, 0, 100});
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
    // The head is straight above the root, so the turn about the vertical axis doesn't change
    // where it is expected.
    ragdoll.Teleport({20, 0, 0}, Quaternion::Euler(0, 90, 0), /*moveToTarget=*/true);
    RunSeconds(1);
    EXPECT_LT(Distance(head.Position(), {20, kHeadHeight, 0}), 0.02f) << "should stand at its new position";
}

TEST_F(RagdollTest, BlendsFromFallToKinematicMode) {
    Ragdoll& ragdoll = MakeRagdoll();
    const Transform& head = *ragdoll.Muscles()[kHead].target;
    HitAll(ragdoll, kKnockOut, {0, 0, 100});
    PuppetOf(ragdoll).canGetUp = false;
    RunSeconds(3);
    const float low = head.Position().y;
    // The blend lasts ten steps. After five, the head should be at the mean of both heights: if it
    // lay at 0.25, that is (0.25 + 1.45) / 2 = 0.85. The six steps after that go one beyond the
    // end of the blend.
    ragdoll.blendTime = 10 * kStep;
    ragdoll.SetMode(RagdollMode::Kinematic);
    RunFrames(5, kStep);
    EXPECT_TRUE(ragdoll.IsSwitchingMode());
    EXPECT_NEAR(head.Position().y, (low + kHeadHeight) / 2, 0.05f) << "after half the time, should be halfway up";
    RunFrames(6, kStep);
    EXPECT_FALSE(ragdoll.IsActive());
}

TEST_F(RagdollTest, KinematicBodiesFollowAnimationAndCanBeHit) {
    Ragdoll& ragdoll = MakeRagdoll();
    ragdoll.blendTime = 0;
    ragdoll.SetMode(RagdollMode::Kinematic);
    RunFrames(2, kStep);
    ragdoll.TargetRoot()->SetPosition({30, 0, 0});
    RunFrames(1, kStep);
    EXPECT_LT(Distance(ragdoll.Muscles()[kHead].target->Position(), {30, kHeadHeight, 0}), 0.001f);

    // `MakeRagdoll` puts all bodies on the layer "DeadPlayer".
    const auto isHeadHit = [] {
        const Vector3 middleOfHead{30, 1.6f, 0};
        // With both ends at the same point, the capsule is a sphere. The mask excludes the ground
        // and other scenery, so only a ragdoll body can be hit. This checks the body itself, while
        // the distance above checks the visible head.
        return Physics::CheckCapsule(middleOfHead, middleOfHead, 0.05f, {Layers::Mask({"DeadPlayer"})});
    };
    EXPECT_TRUE(isHeadHit());
    ragdoll.DisableImmediately();
    // No frame runs in between, so the bodies must disappear from queries immediately.
    EXPECT_FALSE(isHeadHit());
}

class RagdollBehaviourTest : public RagdollTest {
protected:
    /// Makes the ragdoll fall, by activating its second behaviour. After a second, that behaviour switches back to the
    /// `PuppetBehaviour`.
    RagdollBehaviourTest() {
        // Disabling the ragdoll first makes the `IsActive` check meaningful: activating `Tumble`
        // has to bring the ragdoll back without a frame in between.
        ragdoll.DisableImmediately();
        tumble.Activate();
    }

    Ragdoll& ragdoll = MakeRagdoll();
    // Must be declared after `ragdoll`, because members are initialised in the order of their
    // declaration and this one uses it.
    Tumble& tumble = PuppetOf(ragdoll).Object().AddComponent<Tumble>();
};

TEST_F(RagdollBehaviourTest, OnlyOneBehaviourIsActive) {
    EXPECT_TRUE(ragdoll.IsActive());
    EXPECT_FALSE(PuppetOf(ragdoll).Enabled());
    ragdoll.SetMode(RagdollMode::Active);
    RunSeconds(1.3f);
    EXPECT_FALSE(tumble.Enabled()) << "`Tumble` should have switched to `PuppetBehaviour` after a second";
    EXPECT_EQ(PuppetOf(ragdoll).State(), PuppetState::Unpinned);
}

TEST_F(RagdollBehaviourTest, DisconnectedHeadFliesAwayWhenHit) {
    ragdoll.SetMode(RagdollMode::Active);
    const Muscle& head = ragdoll.Muscles()[kHead];
    ragdoll.SetConnected(kHead, false);
    ragdoll.Hit(kHead, /*unpin=*/0, /*force=*/{900, 0, 0}, head.body->Position());
    // Shorter than the second after which `Tumble` hands over, so the head flies without
    // interference from `PuppetBehaviour`. Covering 4 in this time means an average speed of 8,
    // which is also the limit for the mapped velocity.
    RunSeconds(0.5f);
    EXPECT_GT(head.body->Position().x, 4);
    EXPECT_GT(head.mappedVelocity.x, 8);
    ragdoll.SetConnected(kHead, true);
    EXPECT_EQ(tumble.reconnected, 1);
}

TEST_F(RagdollBehaviourTest, BehaviourMayDestroyItsCharacter) {
    const Ref<Ragdoll> destroyed = &ragdoll;
    // The character is destroyed while its own behaviour is being updated. Afterwards `ragdoll`
    // and `tumble` refer to destroyed objects, so the test may only look at `destroyed`, which
    // becomes empty by itself.
    tumble.onLateUpdate = [&] { CharacterOf(ragdoll).DestroyImmediate(); };
    RunSeconds(0.5f);
    EXPECT_FALSE(destroyed);
}

TEST_F(RagdollTest, IsInvalidOnceBodyIsDestroyed) {
    Ragdoll& ragdoll = MakeRagdoll();
    ragdoll.Muscles()[kArmL].body->Object().DestroyImmediate();
    RunSeconds(0.5f);
    // `RagdollRig::Step` asks `IsValid` before it touches any bone, so the frames after the loss
    // of a body must pass without using it.
    EXPECT_FALSE(ragdoll.IsValid());
}

class RagdollTemplateTest : public RagdollTest {
protected:
    // The targets are nested, but the bodies A and B are siblings. Only `parent`, an index into
    // `muscles`, joins B to A.
    const std::string text = R"({"children": [
        {"name": "T", "children": [{"name": "A", "position": [0, 1, 0], "children": [{"name": "B"}]}]},
        {"name": "R", "components": [{"class": "Ragdoll", "targetRoot": "T", "pinWeight": 0.1, "blendTime": 1, "muscles": [
            {"body": "R/A", "target": "T/A"},
            {"body": "R/B", "target": "T/A/B", "parent": 0, "swing": 30, "middle": [10, 0, 0]}]}],
         "children": [
            {"name": "A", "position": [0, 1, 0], "components": [{"class": "BoxCollider"}, {"class": "Rigidbody", "mass": 2}]},
            {"name": "B", "components": [{"class": "CapsuleCollider", "radius": 0.1, "height": 1}, {"class": "Rigidbody"}]}]}]})";
};

TEST_F(RagdollTemplateTest, RunsFromTemplate) {
    const SceneObject& made = ObjectTemplate::Parse(text, "ragdoll")->Instantiate();
    EXPECT_TRUE(made.GetComponentInChildren<Ragdoll>()->IsActive());
    RunSeconds(1);
    EXPECT_TRUE(TakeErrors().empty());
}

TEST_F(RagdollTemplateTest, SurvivesMalformedTemplates) {
    for (const std::string& malformed : MutationsOf(text)) {
        const auto parsed = ObjectTemplate::Parse(malformed, "malformed");
        // Some mutations can't be parsed and give null. Those that can are run for two frames and
        // then destroyed, so that the next one starts on an empty stage.
        SceneObject* created = parsed ? &parsed->Instantiate() : nullptr;
        RunFrames(2, kStep);
        if (created) created->DestroyImmediate();
    }
    // Proves that at least one mutation got as far as the check of a muscle's parent, instead of
    // all of them being rejected earlier.
    EXPECT_TRUE(std::ranges::any_of(
        TakeErrors(), [](const std::string& line) { return line.ends_with("must be an earlier muscle"); }));
}

}  // namespace Quillory
