#include "battle/GameLayers.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/input/Keyboard.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/scene/Layers.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

using TestPhyUpdateTest = GameTest;

TEST_F(TestPhyUpdateTest, KeepsObjectsInSeparateWorld) {
    InitConstants();
    ObjectTemplate::Parse(R"({
        "name": "tester",
        "components": [{"class": "TestPhyUpdate", "m_kDynamicObj": "box"}],
        "children": [{"name": "box", "layer": "Ground", "components": [{"class": "BoxCollider", "size": [1, 2, 1]}]}]
    })",
                          "tester.json")
        ->Instantiate();
    RunFrames(1);
    // T adds copies of the box to the separate world, Y moves them to the pool's layer. F casts rays in the scene, G in
    // the separate world.
    for (const KeyCode key : {KeyCode::T, KeyCode::Y, KeyCode::F, KeyCode::G}) {
        Keyboard::Press(key);
        RunFrames(1);
    }
    const Transform& apart = SceneObject::Find("SceneItemWorld")->GetTransform();
    constexpr size_t kCopiesPerPress = 10;
    ASSERT_EQ(apart.ChildCount(), kCopiesPerPress);
    EXPECT_EQ(apart.Children()[0]->Object().Layer(), Layers::NameToLayer("PoolItem"));
    // The copies are at {-5000, 0, -5000}. Cast a ray down to them from above.
    EXPECT_FALSE(Physics::Raycast({-5000, 3, -5000}, -Vector3::Up(), 5, {}))
        << "the scene shouldn't contain the copies";
}

}  // namespace Quillory
