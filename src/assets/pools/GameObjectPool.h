#pragma once

#include "engine/content/ObjectTemplate.h"

namespace Quillory {

/// Copies of one template. Idle ones wait below a root; the last one given back is the first to be lent.
class GameObjectPool {
public:
    using Action = Delegate<void(SceneObject&)>;

    /// The actions run with each object that is lent or given back.
    GameObjectPool(ObjectTemplate kPrefabAsset, Action actionOnGet, Action actionOnRelease, SceneObject* kRoot);

    SceneObject& Get();
    /// Takes an object back. Ignores objects that are gone or idle already, and everything after the end.
    void Release(SceneObject* element);
    /// Forgets the idle objects; they belong to the root.
    void TearDown();

    /// How many objects it has made.
    int countAll() const { return mCountAll; }
    int countActive() const { return mCountAll - countInactive(); }
    int countInactive() const { return static_cast<int>(m_Stack.size()); }

private:
    std::vector<Ref<SceneObject>> m_Stack;
    Action m_ActionOnGet;
    Action m_ActionOnRelease;
    int mCountAll = 0;
    std::optional<ObjectTemplate> m_kAsset;
    Ref<SceneObject> m_kPoolRoot;
};

}  // namespace Quillory
