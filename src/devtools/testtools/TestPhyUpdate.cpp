#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "engine/content/FieldList.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/input/Keyboard.h"
#include "engine/math/Random.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Layers.h"

namespace Quillory {

/// Compares raycasts in the scene with raycasts in a separate physics world. Press T to add objects to the separate
/// world, Y to move them to the pool's layer, and U to move them back. Press F to cast rays in the scene, and G in the
/// separate world.
class TestPhyUpdate final : public Component {
public:
    /// Object whose copies are added to the separate physics world.
    Ref<SceneObject> m_kDynamicObj;

    FIELDS(TestPhyUpdate, m_kDynamicObj)

protected:
    void Start() override {
        m_nPoolLayerMask = Layers::NameToLayer("PoolItem");
        m_nSceneMask = m_kDynamicObj ? m_kDynamicObj->Layer() : 0;
        m_kSceneItemWorld = &SceneObject::Create("SceneItemWorld").AddComponent<PhysicsScene>();
    }

    void Update() override {
        if (Keyboard::WentDown(KeyCode::T) && m_kDynamicObj) AddObjects();
        if (Keyboard::WentDown(KeyCode::Y)) SetLayers(m_nPoolLayerMask);
        if (Keyboard::WentDown(KeyCode::U)) SetLayers(m_nSceneMask);
        if (Keyboard::WentDown(KeyCode::F)) CastRays(&Physics::RaycastNonAlloc);
        if (Keyboard::WentDown(KeyCode::G) && m_kSceneItemWorld) {
            CastRays([&](auto&&... arguments) { return m_kSceneItemWorld->RaycastNonAlloc(arguments...); });
        }
    }

private:
    void AddObjects() {
        for (int i = 0; i < 10; ++i) {
            SceneObject& copy = Instantiate(*m_kDynamicObj, &m_kSceneItemWorld->GetTransform());
            copy.GetTransform().SetPosition({-5000, 0, -5000});
            m_kDynamicList.push_back(&copy);
        }
    }

    void SetLayers(int layer) {
        for (const auto& object : m_kDynamicList) {
            if (object) object->SetLayer(layer);
        }
    }

    template <class Cast>
    void CastRays(Cast&& cast) {
        RaycastHit hit;
        Vector3 origin = GetTransform().Position();
        for (int i = 0; i < 500; ++i) {
            origin.y += Random::Range(0.0f, 2.0f);
            cast(origin, GetTransform().Forward(), std::span(&hit, 1), _maxRayDist,
                 QueryFilter{BattleLayers()._obstacleMask});
        }
    }

    int m_nPoolLayerMask = 0;
    int m_nSceneMask = 0;
    Ref<PhysicsScene> m_kSceneItemWorld;
    std::vector<Ref<SceneObject>> m_kDynamicList;
};

REGISTER_COMPONENT(TestPhyUpdate)

}  // namespace Quillory
