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
    for (const KeyCode key : {KeyCode::T, KeyCode::Y, KeyCode::F, KeyCode::G}) {
        Keyboard::Press(key);
        RunFrames(1);
    }
    const Transform& apart = SceneObject::Find("SceneItemWorld")->GetTransform();
    ASSERT_EQ(apart.ChildCount(), 10u);
    EXPECT_EQ(apart.Children()[0]->Object().Layer(), Layers::NameToLayer("PoolItem"));
    EXPECT_FALSE(Physics::Raycast({-5000, 3, -5000}, -Vector3::Up(), 5, {}));
}

}  // namespace Quillory
