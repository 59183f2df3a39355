#pragma once

#include "engine/animation/Animation.h"
#include "engine/scene/SceneObject.h"

/// Finds, creates and destroys scene objects and components. `subnode` is the name of a child, or a path such as "a/b".
namespace Quillory::Util {

/// Returns the names from the root to the object, such as "a/b/c", with at most 30 ancestors; "null" for a null object.
std::string GetFullPath(const SceneObject* object);
std::string GetFullPath(const Component* component);

/// Returns the object at the path `subnode` below an object, or null if there is none. Throws `Error` if the object is
/// null.
SceneObject* Child(const SceneObject* object, std::string_view subnode);
SceneObject* Child(const Transform* transform, std::string_view subnode);
/// Returns the object at the path `subnode` below the parent of an object, or null if there is none. Throws `Error` if
/// the object has no parent.
SceneObject* Peer(const SceneObject* object, std::string_view subnode);
SceneObject* Peer(const Transform* transform, std::string_view subnode);

/// Returns the first component of class T on the object at `subnode`. Null if `transform` is null, or if there is no
/// such object or component.
template <class T>
T* Get(const Transform* transform, std::string_view subnode) {
    const Transform* node = transform ? transform->Find(subnode) : nullptr;
    return node ? node->Object().GetComponent<T>() : nullptr;
}
template <class T>
T* Get(const SceneObject* object, std::string_view subnode) {
    return object ? Get<T>(&object->GetTransform(), subnode) : nullptr;
}
/// Returns the first component of class T on the object at `subnode`, or null if it has none. Throws `Error` if
/// `component` is null or there is no object at `subnode`.
template <class T>
T* Get(const Component* component, std::string_view subnode) {
    const Transform& transform = need(component, "component").GetTransform();
    return need(transform.Find(subnode), "object below the component").Object().GetComponent<T>();
}

/// Adds a component of class T to an object. Components of this class that the object already has are destroyed at the
/// end of the frame.
template <class T>
T* Add(SceneObject* object) {
    if (!object) return nullptr;
    for (T* old : object->GetComponents<T>()) SceneObject::Destroy(*old);
    return &object->AddComponent<T>();
}
template <class T>
T* Add(Transform* transform) {
    return Add<T>(&need(transform, "transform").Object());
}

/// Returns the first component whose class, or one of its base classes, has this name.
Component* GetComponent(const SceneObject& object, std::string_view typeName);

// The following two functions throw `Error` if there is no component class of the given name.

/// Adds a component by the name of its class. Namespaces in the name are ignored.
Component& AddComponent(SceneObject* object, std::string_view assembly, std::string_view classname);
/// Returns the first component of this class on the object or below it, depth first. Inactive objects are skipped.
Component* GetComponentInChildren(const SceneObject* object, std::string_view typeName);

std::vector<Animation*> GetComponentsInChildrenForLua(const SceneObject* obj, bool isforce);

/// Finds an object by its name. Searches `start` and all objects below it, breadth first.
SceneObject* FindDescendant_BFS(SceneObject* start, std::string_view childName);
Transform* FindDescendant_BFS(Transform* start, std::string_view childName);

/// Calls `visitFunc` for each node, breadth first. Returns the first result that is neither empty nor
/// `failReturnValue`.
template <class Parameter, class Result>
Result BFSVisit(Transform& root, Result (*visitFunc)(Transform&, const Parameter&), const Parameter& para,
                const Result& failReturnValue) {
    std::vector<Transform*> nodes = {&root};
    for (size_t i = 0; i < nodes.size(); ++i) {
        const Result result = visitFunc(*nodes[i], para);
        if (result != Result() && result != failReturnValue) return result;
        nodes.insert(nodes.end(), nodes[i]->Children().begin(), nodes[i]->Children().end());
    }
    return failReturnValue;
}

/// Destroys all children at the end of the frame.
void DestroyAllChildren(const Transform* transform);
/// Destroys all children immediately, starting with the last one.
void ClearChild(const Transform* transform);
void DestoryGameobject(SceneObject* object);
void DestroyImmediate(SceneObject* object);

/// Resets the local position, rotation and scale.
void InitTransformValue(Transform* transform);

}  // namespace Quillory::Util
