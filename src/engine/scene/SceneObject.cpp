#include "engine/scene/SceneObject.h"

#include <memory_resource>

#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneState.h"
#include "engine/scene/TransformListener.h"

namespace Quillory {

SceneObject::SceneObject(std::string name) : mName(std::move(name)), mTransform(new Transform(*this)) {}

SceneObject::~SceneObject() = default;

SceneObject& SceneObject::Create(std::string name, Transform* parent) {
    auto* object = new SceneObject(std::move(name));
    Transform& transform = object->GetTransform();
    SceneState::Get().roots.push_back(&transform);
    object->mScene = SceneState::Get().activeScene;
    if (!parent) return *object;
    transform.SetParent(parent, /*keepWorld=*/false);
    // `SetParent` fails if the parent is being destroyed. In that case, destroy the new object as well. `Destroy` only
    // takes effect later in the frame, so the caller can still use the object.
    if (!transform.Parent()) object->Destroy();
    return *object;
}

SceneObject* SceneObject::Find(std::string_view path) {
    // Split the path into the name of the first object, and the rest of the path from there.
    if (path.starts_with('/')) path.remove_prefix(1);
    const size_t slash = path.find('/');
    const bool isOnlyName = slash == path.npos;
    const std::string_view firstName = path.substr(0, slash);

    // Several objects may have the first name. Continue until the rest of the path leads to an active object.
    SceneObject* found = nullptr;
    for (const SceneObject* root : Roots()) {
        root->Visit(/*withInactive=*/false, [&](const SceneObject& object) {
            if (object.mName != firstName) return false;
            const Transform* transform =
                isOnlyName ? object.mTransform.get() : object.mTransform->Find(path.substr(slash + 1));
            if (transform && transform->Object().ActiveInHierarchy()) found = &transform->Object();
            return found != nullptr;
        });
        if (found) return found;
    }
    return nullptr;
}

SceneObject* SceneObject::FindWithTag(std::string_view tag) {
    const std::vector<SceneObject*> all = FindAllWithTag(tag);
    return all.empty() ? nullptr : all.front();
}

std::vector<SceneObject*> SceneObject::FindAllWithTag(std::string_view tag) {
    std::vector<SceneObject*> found;
    for (const Transform* root : SceneState::Get().roots) {
        root->Object().Visit(/*withInactive=*/false, [&](const SceneObject& object) {
            // `Visit` passes a constant reference. The transform returns one that can be changed.
            if (object.mTag == tag) found.push_back(&object.mTransform->Object());
            return false;  // Continue with the next object.
        });
    }
    return found;
}

std::vector<SceneObject*> SceneObject::Roots() {
    std::vector<SceneObject*> objects;
    for (const Transform* root : SceneState::Get().roots) objects.push_back(&root->Object());
    return objects;
}

void SceneObject::UnloadScene() {
    for (const Ref<SceneObject> root : Roots()) {
        if (root && !root->mKept) root->DestroyImmediate();
    }
}

void SceneObject::SetLayer(int layer) {
    if (layer < 0 || layer > 31)
        return Debug::LogError("{0} can't be put on layer {1}: layers are 0 to 31", mName, layer);
    mLayer = layer;
    mTransform->NotifyListeners();
}

void SceneObject::SetLayerOfTree(int layer) {
    SetLayer(layer);
    if (mLayer != layer) return;
    for (const Transform* child : mTransform->Children()) child->Object().SetLayerOfTree(layer);
}

bool SceneObject::SendMessage(std::string_view method, const MethodArgument& argument) {
    // Iterate over a copy, because methods may add or destroy components. Destroyed components stay in memory until the
    // end of the frame, so their pointers stay valid. The copy is on the stack, because clip events call this in every
    // frame.
    std::array<Component*, 32> room;
    std::pmr::monotonic_buffer_resource memory(room.data(), sizeof room);
    std::pmr::vector<Component*> components(&memory);
    components.reserve(mComponents.size());
    for (const auto& component : mComponents) components.push_back(component.get());
    bool wasCalled = false;
    for (Component* component : components) {
        if (!component->Alive()) continue;
        // A method that throws counts as called.
        bool hasMethod = true;
        CallGuarded(typeid(*component), "a message", [&] { hasMethod = component->CallMethod(method, argument); });
        wasCalled |= hasMethod;
    }
    return wasCalled;
}

void SceneObject::SetActive(bool active) {
    mActiveSelf = active;
    UpdateActive();
}

void SceneObject::UpdateActive() {
    const Transform* parent = mTransform->Parent();
    const bool active = mActiveSelf && (!parent || parent->Object().mActive);
    if (active == mActive || mBeingDestroyed) return;
    mActive = active;

    // The callbacks `OnEnable` and `OnDisable` may toggle this object again. That call has then already updated the
    // rest, so stop.
    const auto wasToggledAgain = [&] { return mActive != active; };

    // The callbacks may also change the lists, so iterate over copies. Destroyed components and objects stay in memory
    // until the end of the frame. The copies are on the stack because pooled objects are toggled all the time.
    std::array<std::byte, 512> room;
    std::pmr::monotonic_buffer_resource memory(room.data(), room.size());
    std::pmr::vector<Component*> components(&memory);
    components.reserve(mComponents.size());
    for (const auto& component : mComponents) components.push_back(component.get());
    for (Component* component : components) {
        if (wasToggledAgain()) return;
        if (!active) component->StopAllCoroutines();
        component->UpdateRunning();
    }

    const auto& below = mTransform->Children();
    for (const Transform* child : std::pmr::vector<Transform*>(below.begin(), below.end(), &memory)) {
        if (wasToggledAgain()) return;
        child->Object().UpdateActive();
    }
}

/// All other ways to add a component lead here.
Component& SceneObject::AddComponent(std::unique_ptr<Component> component) {
    SceneState& state = SceneState::Get();
    Component& added = *component;
    added.mObject = this;
    if (mBeingDestroyed) {
        Debug::LogError("{0} is being destroyed, so {1} can't be added", mName, TypeName(typeid(added)));
        // Let the component exist until the end of the frame, because the caller receives a reference to it.
        added.EndLife();
        state.deadComponents.push_back(std::move(component));
        return added;
    }

    mComponents.push_back(std::move(component));
    // While a whole tree of objects is being created, `Awake` has to wait until the tree is complete.
    if (state.awakeDeferrals > 0) {
        state.waitForAwake.push_back(&added);
    } else {
        Wake(added);
    }
    return added;
}

Component* SceneObject::AddComponent(std::string_view className) {
    if (const auto* type = ComponentClass::Find(className)) return &AddComponent(type->Make());
    Debug::LogError("No component class {0} for {1}", className, mName);
    return nullptr;
}

void SceneObject::Wake(Component& component) {
    CallGuarded(typeid(component), "Awake", [&] { component.Awake(); });
    component.mAwake = component.Alive();
    component.UpdateRunning();
    // If the component was destroyed in its own `Awake`, it still has to release what `Awake` acquired.
    if (!component.mAwake) CallGuarded(typeid(component), "OnDestroy", [&] { component.OnDestroy(); });
}

void SceneObject::Destroy() {
    if (std::exchange(mDoomed, true)) return;
    SceneState::Get().doomedObjects.push_back(this);
    TransformListener::Notify(mTransform->Parent(), &TransformListener::OnChildrenChanged);
}

void SceneObject::Destroy(Component& component) {
    SceneState::Get().doomedComponents.push_back(&component);
}

void SceneObject::DestroyImmediate() {
    // The object is already being destroyed. Still detach it from its parent, because the caller may be a loop that
    // runs until the parent has no children left.
    if (mBeingDestroyed) return mTransform->Detach();

    // First, call all callbacks, while the objects still exist.
    std::vector<SceneObject*> tree;
    RetireTree(tree);

    // Then take the tree apart, starting with the last descendants. `deadObjects` becomes the owner of the objects, and
    // deletes them at the end of the frame. Until now, they belonged to the scene.
    for (auto last = tree.rbegin(); last != tree.rend(); ++last) {
        SceneObject& object = **last;
        Transform& transform = *object.mTransform;
        // Any remaining children are already being destroyed further up the call stack. For example, the `OnDestroy` of
        // a child may have destroyed its parent, and so led to this call.
        while (!transform.Children().empty()) transform.Children().back()->Detach();
        transform.Detach();
        transform.EndLife();
        object.EndLife();
        SceneState::Get().deadObjects.emplace_back(&object);
    }
}

/// Destroys a single component, not the whole object.
void SceneObject::DestroyImmediate(Component& component) {
    if (!component.Alive()) return;
    SceneObject& object = *component.mObject;
    Retire(component);

    // One of the callbacks may have destroyed the component already.
    const auto found = std::find_if(object.mComponents.begin(), object.mComponents.end(),
                                    [&](const auto& candidate) { return candidate.get() == &component; });
    if (found == object.mComponents.end()) return;
    SceneState::Get().deadComponents.push_back(std::move(*found));
    object.mComponents.erase(found);
}

void SceneObject::Retire(Component& component) {
    component.StopAllCoroutines();
    // From here on, nothing can enable the component again.
    const bool awake = std::exchange(component.mAwake, false);
    if (std::exchange(component.mRunning, false)) {
        CallGuarded(typeid(component), "OnDisable", [&] { component.OnDisable(); });
    }
    if (awake) CallGuarded(typeid(component), "OnDestroy", [&] { component.OnDestroy(); });
    component.EndLife();
    // Stop the routines that the callbacks have started.
    component.StopAllCoroutines();
    SceneState::Get().listsHaveDestroyed = true;
}

void SceneObject::RetireTree(std::vector<SceneObject*>& tree) {
    mBeingDestroyed = true;
    tree.push_back(this);
    const auto alive = [](const std::unique_ptr<Component>& component) { return component->Alive(); };
    // A callback may remove components, so search again each time.
    for (;;) {
        const auto next = std::ranges::find_if(mComponents, alive);
        if (next == mComponents.end()) break;
        Retire(**next);
    }
    // Iterate over a copy, because a callback may move children away, or destroy them. Destroyed children stay in
    // memory until the end of the frame.
    for (const Transform* child : std::vector(mTransform->Children())) {
        if (child->Parent() == mTransform.get() && !child->Object().mBeingDestroyed) child->Object().RetireTree(tree);
    }
}

void SceneObject::DontDestroyOnLoad() {
    mTransform->Root().Object().mKept = true;
}

}  // namespace Quillory
