#pragma once

#include "engine/animation/Animation.h"
#include "engine/scene/SceneObject.h"

/// Finds, makes and destroys scene objects and their components. A subnode is a child's name, or a path "a/b".
namespace Quillory::Util {

/// The names from the root down to the object, "a/b/c", with 30 ancestors at most; "null" for none.
std::string GetFullPath(const SceneObject* object);
std::string GetFullPath(const Component* component);

/// The node below an object; none when there is no such node. The object itself must be there.
SceneObject* Child(const SceneObject* object, std::string_view subnode);
SceneObject* Child(const Transform* transform, std::string_view subnode);
/// The node below the object's parent, which must be there too.
SceneObject* Peer(const SceneObject* object, std::string_view subnode);
SceneObject* Peer(const Transform* transform, std::string_view subnode);

/// The first T on the node; none without object, node or T.
template <class T>
T* Get(const Transform* transform, std::string_view subnode) {
    const Transform* node = transform ? transform->Find(subnode) : nullptr;
    return node ? node->Object().GetComponent<T>() : nullptr;
}
template <class T>
T* Get(const SceneObject* object, std::string_view subnode) {
    return object ? Get<T>(&object->GetTransform(), subnode) : nullptr;
}
/// The first T on a node, which must be there.
template <class T>
T* Get(const Component* component, std::string_view subnode) {
    const Transform& transform = need(component, "component").GetTransform();
    return need(transform.Find(subnode), "node below the component").Object().GetComponent<T>();
}

/// Adds a T in place of those that are there, which go at the end of the frame.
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

/// The first component whose class, or one that it comes from, has this name.
Component* GetComponent(const SceneObject& object, std::string_view typeName);

// These take the name of a component's class; one that does not exist throws `Error`.

/// Adds a component of the named class; the name may carry namespaces.
Component& AddComponent(SceneObject* object, std::string_view assembly, std::string_view classname);
/// The first component of the named class on the object or below it, on active objects only, in depth.
Component* GetComponentInChildren(const SceneObject* object, std::string_view typeName);

std::vector<Animation*> GetComponentsInChildrenForLua(const SceneObject* obj, bool isforce);

/// The nearest node of that name, a whole level before the next, with the start itself first.
SceneObject* FindDescendant_BFS(SceneObject* start, std::string_view childName);
Transform* FindDescendant_BFS(Transform* start, std::string_view childName);

/// Asks for each node, a level before the next, until an answer is neither empty nor `failReturnValue`.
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
/// Destroys all children at once, the last one first.
void ClearChild(const Transform* transform);
void DestoryGameobject(SceneObject* object);
void DestroyImmediate(SceneObject* object);

/// Sets the transform to unit scale, no offset and no turn.
void InitTransformValue(Transform* transform);

}  // namespace Quillory::Util
