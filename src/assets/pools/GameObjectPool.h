#pragma once

#include "engine/content/ObjectTemplate.h"

namespace Quillory {

/// A last-in, first-out pool of copies of a template. Idle copies are children of a root object.
class GameObjectPool {
public:
    using Action = Delegate<void(SceneObject&)>;

    /// `actionOnGet` is called for each object that is taken from the pool, `actionOnRelease` for each object that is
    /// returned.
    GameObjectPool(ObjectTemplate kPrefabAsset, Action actionOnGet, Action actionOnRelease, SceneObject* kRoot);

    /// Returns the idle copy that was returned last or, if there is none, a new one.
    SceneObject& Get();
    /// Returns an object to the pool. Logs an error if it is already idle. Ignores destroyed objects, and everything
    /// after `TearDown`.
    void Release(SceneObject* element);
    /// Shuts down the pool. Idle objects remain children of the root object.
    void TearDown();

    /// Number of objects that belong to the pool, whether in use or idle.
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
