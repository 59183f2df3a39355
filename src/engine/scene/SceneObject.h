#pragma once

#include <algorithm>
#include <vector>

#include "engine/base/Cast.h"
#include "engine/base/TypeName.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// A named thing in the scene: a transform and its components. The scene owns it; keep a `Ref<SceneObject>`.
class SceneObject final : public Tracked {
public:
    /// A new empty object, at the root or below a parent.
    static SceneObject& Create(std::string name, Transform* parent = nullptr);
    /// The first loaded active object of that name, or path "a/b" from a root.
    static SceneObject* Find(std::string_view path);
    /// Active objects only.
    static SceneObject* FindWithTag(std::string_view tag);
    static std::vector<SceneObject*> FindAllWithTag(std::string_view tag);
    static std::vector<SceneObject*> Roots();
    /// Destroys every root that was not kept, as a scene change does.
    static void UnloadScene();

    ~SceneObject();

    const std::string& Name() const { return mName; }
    void SetName(std::string name) { mName = std::move(name); }
    /// 0 to 31, see `Layers`.
    int Layer() const { return mLayer; }
    void SetLayer(int layer);
    /// Of this object and all below it.
    void SetLayerOfTree(int layer);
    /// Any text; empty for none.
    const std::string& Tag() const { return mTag; }
    void SetTag(std::string tag) { mTag = std::move(tag); }
    int32_t InstanceId() const { return mInstanceId; }

    /// The object's own flag, and whether all its parents are active too.
    bool ActiveSelf() const { return mActiveSelf; }
    bool ActiveInHierarchy() const { return mActive; }
    void SetActive(bool active);

    Transform& GetTransform() const { return *mTransform; }

    template <class T>
    T& AddComponent() {
        return static_cast<T&>(AddComponent(Component::Make<T>()));
    }
    template <class T>
    T& GetOrAddComponent() {
        T* found = GetComponent<T>();
        return found ? *found : AddComponent<T>();
    }
    /// By the name it was registered with; none, and an error line, when there is no such class.
    Component* AddComponent(std::string_view className);
    Component& AddComponent(std::unique_ptr<Component> component);

    /// The first component of the class or one derived from it.
    template <class T>
    T* GetComponent() const {
        for (const auto& component : mComponents) {
            if (auto* found = Cast<T>(component.get()); found && component->Alive()) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetComponents() const;
    /// This object's first, then the children's, in depth.
    template <class T>
    T* GetComponentInChildren(bool withInactive = false) const;
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool withInactive = false) const;
    template <class T>
    T* GetComponentInParent() const;
    /// The first of that class among all loaded objects.
    template <class T>
    static T* FindObjectOfType();
    template <class T>
    static std::vector<T*> FindObjectsOfType(bool withInactive = false);

    /// Calls the method on each component that names it in `METHODS`, also on one that is switched off. False when
    /// none does.
    bool SendMessage(std::string_view method, const MethodArgument& argument = {});

    const std::vector<std::unique_ptr<Component>>& Components() const { return mComponents; }

    /// Ahead of the frame's layout, or else at its end; until then the object stays as it is, but no layout counts it.
    void Destroy();
    bool IsDoomed() const { return mDoomed; }
    static void Destroy(Component& component);
    /// At once; the hooks of the whole tree run while it still stands in its place. References read "gone" from here
    /// on, the object's memory goes when no callback can be inside it.
    void DestroyImmediate();
    static void DestroyImmediate(Component& component);
    /// A root that stays when the scene changes.
    void DontDestroyOnLoad();

private:
    friend class Assembly;
    friend class FrameLoop;
    friend class Scenes;
    friend class Transform;

    explicit SceneObject(std::string name);

    static void Wake(Component& component);
    static void Retire(Component& component);
    void UpdateActive();
    /// Runs the last hooks of this object and those below it, and lists them.
    void RetireTree(std::vector<SceneObject*>& tree);
    template <class Visitor>
    bool Visit(bool withInactive, Visitor&& visit) const;

    std::string mName;
    std::string mTag;
    int32_t mInstanceId = NextInstanceId();
    /// Of a root: the scene that it ends with.
    int32_t mScene = 0;
    int mLayer = 0;
    bool mActiveSelf = true;
    bool mActive = true;
    bool mKept = false;
    bool mDoomed = false;
    /// Its destruction has begun: it takes no components, children or parent any more.
    bool mGoing = false;
    std::unique_ptr<Transform> mTransform;
    std::vector<std::unique_ptr<Component>> mComponents;
};

template <class T>
T* Component::GetComponent() const {
    return mObject->GetComponent<T>();
}

template <class Visitor>
bool SceneObject::Visit(bool withInactive, Visitor&& visit) const {
    if (!withInactive && !mActive) return false;
    if (visit(*this)) return true;
    for (const Transform* child : mTransform->Children()) {
        if (child->Object().Visit(withInactive, visit)) return true;
    }
    return false;
}

template <class T>
std::vector<T*> SceneObject::GetComponents() const {
    std::vector<T*> found;
    for (const auto& component : mComponents) {
        if (auto* match = Cast<T>(component.get()); match && component->Alive()) found.push_back(match);
    }
    return found;
}

template <class T>
T* SceneObject::GetComponentInChildren(bool withInactive) const {
    T* found = nullptr;
    Visit(withInactive, [&](const SceneObject& object) { return (found = object.GetComponent<T>()) != nullptr; });
    return found;
}

template <class T>
std::vector<T*> SceneObject::GetComponentsInChildren(bool withInactive) const {
    std::vector<T*> found;
    Visit(withInactive, [&](const SceneObject& object) {
        for (const auto& component : object.mComponents) {
            if (auto* match = Cast<T>(component.get()); match && component->Alive()) found.push_back(match);
        }
        return false;
    });
    return found;
}

template <class T>
T* SceneObject::GetComponentInParent() const {
    for (const Transform* place = mTransform.get(); place; place = place->Parent()) {
        if (T* found = place->Object().GetComponent<T>()) return found;
    }
    return nullptr;
}

template <class T>
T* SceneObject::FindObjectOfType() {
    for (const SceneObject* root : Roots()) {
        if (T* found = root->GetComponentInChildren<T>()) return found;
    }
    return nullptr;
}

template <class T>
std::vector<T*> SceneObject::FindObjectsOfType(bool withInactive) {
    std::vector<T*> found;
    for (const SceneObject* root : Roots()) {
        for (T* match : root->GetComponentsInChildren<T>(withInactive)) found.push_back(match);
    }
    return found;
}

}  // namespace Quillory
