/*
 * Checks that local and world values of transforms agree after moves, changes of parent and
 * rejected calls. Small scenes are compared with numbers worked out by hand. Random chains of four
 * objects are compared with a plain recalculation from the local values, which doesn't depend on
 * cached world poses. Where a call must be refused, the test counts the logged errors.
 */
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class TransformTest : public GameTest {};

TEST_F(TransformTest, KeepsWorldPositionUnderNewParent) {
    SceneObject& parent = SceneObject::Create("parent");
    parent.GetTransform().SetPositionAndRotation({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    parent.GetTransform().SetLocalScale({2, 2, 2});
    SceneObject& child = SceneObject::Create("child");
    child.GetTransform().SetPosition({1, 2, 3});
    // `keepWorld` is true by default, so the local position becomes the offset (-9, 2, 3) turned
    // back by 90 degrees and divided by 2: (-1.5, 1, -4.5).
    child.GetTransform().SetParent(&parent.GetTransform());
    EXPECT_EQ(child.GetTransform().Position(), (Vector3{1, 2, 3}));
    EXPECT_EQ(child.GetTransform().Forward(), Vector3::Forward());

    // When the parent rotates, the child moves around it: the distance from the parent changes from (-9, 2, 3) to
    // (-3, 2, -9).
    parent.GetTransform().SetRotation(Quaternion::Euler(0, 0, 0));
    EXPECT_LT(Distance(child.GetTransform().Position(), {7, 2, -9}), 1e-4f);
    EXPECT_EQ(parent.GetTransform().Find("child"), &child.GetTransform());
    parent.GetTransform().SetParent(&child.GetTransform());
    EXPECT_EQ(TakeErrors().size(), 1u) << "should not put a parent below its own child";
}

TEST_F(TransformTest, TransformsPointsAndOrdersChildren) {
    Transform& parent = SceneObject::Create("parent").GetTransform();
    parent.SetPositionAndRotation({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    parent.SetLocalScale({1, 1, 2});
    // Scaling turns (1, 0, 3) into (1, 0, 6), the rotation turns this into (6, 0, -1), and the position adds 10 to x.
    EXPECT_EQ(parent.TransformPoint({1, 0, 3}), Vector3(16, 0, -1));
    // The inverse goes backwards: subtracting the position gives (6, 0, -1), turning back gives
    // (1, 0, 6), and dividing by the scale gives (1, 0, 3).
    EXPECT_EQ(parent.InverseTransformPoint({16, 0, -1}), Vector3(1, 0, 3));

    std::vector<Transform*> children;
    for (const char* name : {"a", "b", "c"}) children.push_back(&SceneObject::Create(name, &parent).GetTransform());
    children[2]->SetSiblingIndex(0);
    EXPECT_THAT(parent.Children(), ::testing::ElementsAre(children[2], children[0], children[1]));
    EXPECT_EQ(children[1]->SiblingIndex(), 2u);
    // Index 9 is clamped to 2, the end of the list once the object is taken out, which restores
    // the order of creation.
    children[2]->SetSiblingIndex(9);
    EXPECT_THAT(parent.Children(), ::testing::ElementsAreArray(children)) << "an index that is too high means the end";
}

TEST_F(TransformTest, RejectsInfiniteAndNaNValues) {
    SceneObject& object = SceneObject::Create("object");
    object.GetTransform().SetPosition({1, 2, 3});
    object.GetTransform().SetPosition({std::nanf(""), 0, 0});
    // The value is checked before it is normalized and stored, so the old rotation stays.
    object.GetTransform().SetRotation({0, 0, INFINITY, 1});
    EXPECT_EQ(TakeErrors().size(), 2u);
    EXPECT_EQ(object.GetTransform().Position(), (Vector3{1, 2, 3}));
}

class NestedTransformTest : public TransformTest {
protected:
    /// Returns the innermost of four nested objects, which are mirrored, stretched and sheared at random.
    Transform& AddNestedObjects() {
        // No scale is 0, because the inverse would then return 0 for that axis and couldn't
        // recover the point.
        const Vector3 scales[] = {{10, 1, 1}, {-1, 1, 1}, {2, 2, 2}, {1, -3, 0.5f}, {-2, -2, -2}, {1, 1, 1}};
        Transform* last = nullptr;
        for (int level = 0; level < 4; ++level) {
            last = &SceneObject::Create("link", last).GetTransform();
            // An unrotated object isn't sheared by its own parent's uneven scale, so leaving out
            // some turns also covers poses without shear.
            const Quaternion turn =
                random.Value() < 0.3f ? Quaternion() : Quaternion::Euler(random.InsideUnitSphere() * 180);
            last->SetLocalPose(random.InsideUnitSphere(), turn, scales[random.Range(0, 6)]);
        }
        return *last;
    }
    /// Transforms a point by each of the nested objects, one after another.
    static Vector3 TransformStepByStep(const Transform& innermost, Vector3 point) {
        // Goes from the innermost object outwards, because each local pose leads into the space of
        // the next parent.
        for (const Transform* step = &innermost; step; step = step->Parent()) {
            point = step->LocalPosition() + step->LocalRotation() * Scale(step->LocalScale(), point);
        }
        return point;
    }

    RandomSequence random;
};

TEST_F(NestedTransformTest, MatchesStepByStepTransformation) {
    for (int round = 0; round < 200; ++round) {
        const Transform& innermost = AddNestedObjects();
        const Vector3 local = random.OnUnitSphere();
        const Vector3 expected = TransformStepByStep(innermost, local);
        // Rounding errors grow with the size of the numbers: at a length of 9, the tolerance is
        // 0.001.
        const float tolerance = 1e-4f * (1 + expected.Length());
        ASSERT_LT(Distance(innermost.TransformPoint(local), expected), tolerance);
        ASSERT_LT(Distance(innermost.LocalToWorldMatrix().MultiplyPoint(local), expected), tolerance);
        ASSERT_LT(Distance(innermost.WorldToLocalMatrix().MultiplyPoint(expected), local), 0.01f);
    }
}

TEST_F(NestedTransformTest, HasRotationThatWasSet) {
    const Quaternion rotation = Quaternion::Euler(20, 30, 40);
    for (int round = 0; round < 200; ++round) {
        Transform& innermost = AddNestedObjects();
        // Parents may be mirrored, so the rotation survives only if `SetRotation` and `Compute`
        // flip the same axes.
        innermost.SetRotation(rotation);
        ASSERT_LT(Angle(innermost.Rotation(), rotation), 0.3f);
    }
}

TEST_F(TransformTest, LossyScaleIsAlongOwnAxes) {
    // The parent is stretched along its x axis. The child is rotated by 90 degrees, so that is its own z axis.
    Transform& parent = SceneObject::Create("parent").GetTransform();
    parent.SetLocalScale({10, 1, 1});
    Transform& child = SceneObject::Create("a/b", &parent).GetTransform();
    child.SetLocalEulerAngles({0, 90, 0});
    // Multiplying the scales of parent and child would give (10, 1, 1); the 10 moves to z only
    // because the sheared pose is measured along the child's own axes.
    EXPECT_LT(Distance(child.LossyScale(), {1, 1, 10}), 1e-4f);
    EXPECT_EQ(parent.Find("a/b"), &child) << "a name may contain a slash";
    // As a root, the child takes (1, 1, 10) as its local scale. On return it inherits the same
    // scale again, and the division gives (1, 1, 1).
    child.SetParent(nullptr);
    child.SetParent(&parent);
    EXPECT_LT(Distance(child.LocalScale(), {1, 1, 1}), 1e-4f) << "leaving and returning must not change the scale";
}

}  // namespace Quillory
