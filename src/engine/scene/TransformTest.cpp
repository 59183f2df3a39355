#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class TransformTest : public GameTest {};

TEST_F(TransformTest, KeepsItsPlaceUnderANewParent) {
    SceneObject& parent = SceneObject::Create("parent");
    parent.GetTransform().SetPositionAndRotation({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    parent.GetTransform().SetLocalScale({2, 2, 2});
    SceneObject& child = SceneObject::Create("child");
    child.GetTransform().SetPosition({1, 2, 3});
    child.GetTransform().SetParent(&parent.GetTransform());
    EXPECT_EQ(child.GetTransform().Position(), (Vector3{1, 2, 3}));
    EXPECT_EQ(child.GetTransform().Forward(), Vector3::Forward());

    // The child stands 4.5 behind the parent's nose, which now turns back.
    parent.GetTransform().SetRotation(Quaternion::Euler(0, 0, 0));
    EXPECT_LT(Distance(child.GetTransform().Position(), {7, 2, -9}), 1e-4f);
    EXPECT_EQ(parent.GetTransform().Find("child"), &child.GetTransform());
    parent.GetTransform().SetParent(&child.GetTransform());
    EXPECT_EQ(TakeErrors().size(), 1u) << "a parent below its own child";
}

TEST_F(TransformTest, CarriesPointsAndKeepsTheOrderOfItsChildren) {
    Transform& parent = SceneObject::Create("parent").GetTransform();
    parent.SetPositionAndRotation({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    parent.SetLocalScale({1, 1, 2});
    EXPECT_EQ(parent.TransformPoint({1, 0, 3}), Vector3(16, 0, -1));
    EXPECT_EQ(parent.InverseTransformPoint({16, 0, -1}), Vector3(1, 0, 3));

    std::vector<Transform*> children;
    for (const char* name : {"a", "b", "c"}) children.push_back(&SceneObject::Create(name, &parent).GetTransform());
    children[2]->SetSiblingIndex(0);
    EXPECT_THAT(parent.Children(), ::testing::ElementsAre(children[2], children[0], children[1]));
    EXPECT_EQ(children[1]->SiblingIndex(), 2u);
    children[2]->SetSiblingIndex(9);
    EXPECT_THAT(parent.Children(), ::testing::ElementsAreArray(children));
}

TEST_F(TransformTest, RefusesWhatIsNotANumber) {
    SceneObject& object = SceneObject::Create("object");
    object.GetTransform().SetPosition({1, 2, 3});
    object.GetTransform().SetPosition({std::nanf(""), 0, 0});
    object.GetTransform().SetRotation({0, 0, INFINITY, 1});
    EXPECT_EQ(TakeErrors().size(), 2u);
    EXPECT_EQ(object.GetTransform().Position(), (Vector3{1, 2, 3}));
}

}  // namespace Quillory
