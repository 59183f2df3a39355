/*
 * Looks up, adds and destroys scene objects and components through paths and class names given as
 * text. Overloads for objects mostly delegate to those for transforms, and `ObjectOf` turns a
 * transform that was found back into its object, letting null pass through. Class names are
 * resolved in two ways: `ClassOf` asks the registry of component classes, while `IsOfClass`
 * compares the names of a component's own class and its bases. Where an argument must exist,
 * `need` guards it; other functions take null and return null or do nothing.
 */
#include "core/util/SceneObjects.h"

#include "core/lua/binding/BaseClasses.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

SceneObject* ObjectOf(const Transform* transform) {
    return transform ? &transform->Object() : nullptr;
}

const ComponentClass& ClassOf(std::string_view name) {
    const ComponentClass* type = ComponentClass::Find(name);
    if (!type) throw Error("No component class " + std::string(name));
    return *type;
}

bool IsOfClass(const Component& component, std::string_view name) {
    for (const BaseClass& part : BaseClasses(typeid(component))) {
        if (TypeName(*part.type) == name) return true;
    }
    return false;
}

}  // namespace

std::string Util::GetFullPath(const SceneObject* object) {
    if (!object) return "null";
    std::string path = object->Name();
    const Transform* parent = object->GetTransform().Parent();
    // Climbs from the object and prepends each name: "c", "b/c", "a/b/c". With more than 30
    // ancestors the path silently starts in the middle of the tree.
    for (int i = 0; parent && i < 30; ++i, parent = parent->Parent()) path = parent->Object().Name() + "/" + path;
    return path;
}

std::string Util::GetFullPath(const Component* component) {
    return GetFullPath(component ? &component->Object() : nullptr);
}

SceneObject* Util::Child(const SceneObject* object, std::string_view subnode) {
    return Child(&need(object, "object").GetTransform(), subnode);
}

SceneObject* Util::Child(const Transform* transform, std::string_view subnode) {
    return ObjectOf(need(transform, "transform").Find(subnode));
}

SceneObject* Util::Peer(const SceneObject* object, std::string_view subnode) {
    return Peer(&need(object, "object").GetTransform(), subnode);
}

SceneObject* Util::Peer(const Transform* transform, std::string_view subnode) {
    // An object at the root has no parent, so the outer `need` throws instead of searching from
    // null.
    return ObjectOf(need(need(transform, "transform").Parent(), "parent").Find(subnode));
}

Component& Util::AddComponent(SceneObject* object, std::string_view, std::string_view classname) {
    // Without a dot, `rfind` returns `npos`, and adding 1 wraps to 0, which keeps the whole name.
    // "UI.Image" becomes "Image".
    return need(object, "object").AddComponent(ClassOf(classname.substr(classname.rfind('.') + 1)).Make());
}

Component* Util::GetComponent(const SceneObject& object, std::string_view typeName) {
    for (Component* component : object.GetComponents<Component>()) {
        if (IsOfClass(*component, typeName)) return component;
    }
    return nullptr;
}

Component* Util::GetComponentInChildren(const SceneObject* object, std::string_view typeName) {
    if (!object || typeName.empty()) return nullptr;
    for (Component* component : object->GetComponentsInChildren<Component>()) {
        if (IsOfClass(*component, typeName)) return component;
    }
    // Checked only after the search has failed, so a component is also found if its own class
    // isn't registered.
    ClassOf(typeName);  // Throws if there is no such class.
    return nullptr;
}

std::vector<Animation*> Util::GetComponentsInChildrenForLua(const SceneObject* obj, bool isforce) {
    return obj ? obj->GetComponentsInChildren<Animation>(isforce) : std::vector<Animation*>();
}

SceneObject* Util::FindDescendant_BFS(SceneObject* start, std::string_view childName) {
    return start && start->Alive() ? ObjectOf(FindDescendant_BFS(&start->GetTransform(), childName)) : nullptr;
}

Transform* Util::FindDescendant_BFS(Transform* start, std::string_view childName) {
    // The `+` turns the lambda into a plain function pointer, the type that `BFSVisit` takes.
    const auto named =
        +[](Transform& node, const std::string_view& name) { return node.Object().Name() == name ? &node : nullptr; };
    return start ? BFSVisit<std::string_view, Transform*>(*start, named, childName, nullptr) : nullptr;
}

void Util::DestroyAllChildren(const Transform* transform) {
    if (!transform) return;
    // The children stay in the list until the end of the frame, so it can be iterated directly.
    for (const Transform* child : transform->Children()) child->Object().Destroy();
}

void Util::ClearChild(const Transform* transform) {
    if (!transform) return;
    const auto children = transform->Children();
    // Immediate destruction shortens the parent's list, so this goes from the last index down.
    // `i-- > 0` compares before it decrements, so the body isn't entered when there are no
    // children.
    for (size_t i = children.size(); i-- > 0;) children[i]->Object().DestroyImmediate();
}

void Util::DestoryGameobject(SceneObject* object) {
    DestroyImmediate(object);
}

void Util::DestroyImmediate(SceneObject* object) {
    if (object) object->DestroyImmediate();
}

void Util::InitTransformValue(Transform* transform) {
    need(transform, "transform").SetLocalPose({}, {}, Vector3::One());
}

}  // namespace Quillory
