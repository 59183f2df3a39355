/*
 * Hands out copies of a template from a stack and takes them back under a root object. `mCountAll`
 * rises when `Get` creates a copy and falls when `Get` pops a destroyed one, so a copy destroyed
 * while idle stays in the counts until then.
 */
#include "assets/pools/GameObjectPool.h"

#include "engine/base/Debug.h"
#include "engine/tween/Tween.h"

namespace Quillory {

GameObjectPool::GameObjectPool(ObjectTemplate kPrefabAsset, Action actionOnGet, Action actionOnRelease,
                               SceneObject* kRoot)
    : m_ActionOnGet(std::move(actionOnGet)),
      m_ActionOnRelease(std::move(actionOnRelease)),
      m_kAsset(std::move(kPrefabAsset)),
      m_kPoolRoot(kRoot) {}

SceneObject& GameObjectPool::Get() {
    SceneObject* element = nullptr;
    while (!element && !m_Stack.empty()) {
        element = m_Stack.back().Get();
        m_Stack.pop_back();
        // Null if the object was destroyed while it was idle.
        if (!element) --mCountAll;
    }
    if (!element) {
        element = &need(m_kAsset ? &*m_kAsset : nullptr, "template of a pool").Instantiate();
        ++mCountAll;
    }
    // A reused copy is still a child of the root here. Moving it elsewhere is up to the callback
    // or the caller.
    m_ActionOnGet(*element);
    return *element;
}

void GameObjectPool::Release(SceneObject* element) {
    if (!m_kAsset || !element || !element->Alive() || !m_kPoolRoot) return;
    if (std::find(m_Stack.begin(), m_Stack.end(), Ref<SceneObject>(element)) != m_Stack.end()) {
        return Debug::LogError("Internal error. Trying to destroy object that is already released to pool.");
    }
    Tween::KillAll(*element, true);
    m_ActionOnRelease(*element);
    element->GetTransform().SetParent(&m_kPoolRoot->GetTransform());
    // Only a copy that really moved under the root becomes idle. Otherwise, it stays counted as
    // active, although `m_ActionOnRelease` has already run.
    if (element->GetTransform().Parent() == &m_kPoolRoot->GetTransform()) m_Stack.emplace_back(element);
    else Debug::LogError("Release Pool Error:{0} holds the pool's root", element->Name());
}

void GameObjectPool::TearDown() {
    m_kAsset.reset();
    m_Stack.clear();
    mCountAll = 0;
}

}  // namespace Quillory
