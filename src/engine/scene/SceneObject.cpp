#include "engine/scene/SceneObject.h"

#include <memory_resource>

#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneState.h"

namespace Quillory {

SceneObject::SceneObject(std::string name) : mName(std::move(name)), mTransform(new Transform(*this)) {}

SceneObject::~SceneObject() = default;

SceneObject& SceneObject::Create(std::string name, Transform* parent) {
    auto* object = new SceneObject(std::move(name));
    Transform& place = object->GetTransform();
    SceneState::Get().roots.push_back(&place);
    if (!parent) return *object;
    place.SetParent(parent, false);
    // Below an object that is going it would have gone too.
    if (!place.Parent()) object->Destroy();
    return *object;
}

SceneObject* SceneObject::Find(std::string_view path) {
    const size_t slash = path.find('/', 1);
    const std::string_view name = path.substr(path.starts_with('/'), slash - path.starts_with('/'));
    SceneObject* found = nullptr;
    for (const SceneObject* root : Roots()) {
        const bool ended = root->Visit(false, [&](const SceneObject& object) {
            if (object.mName != name) return false;
            Transform* place = slash == path.npos ? object.mTransform.get()
                                                  : object.mTransform->Find(path.substr(slash + 1));
            found = place && place->Object().ActiveInHierarchy() ? &place->Object() : nullptr;
            return found != nullptr;
        });
        if (ended) break;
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
    if (layer < 0 || layer > 31) return Debug::LogError("{0} cannot be put on layer {1}", mName, layer);
    mLayer = layer;
    mTransform->TellFollowers();
}

void SceneObject::SetActive(bool active) {
    mActiveSelf = active;
    UpdateActive();
}

void SceneObject::UpdateActive() {
    const Transform* parent = mTransform->Parent();
    const bool active = mActiveSelf && (!parent || parent->Object().mActive);
    if (active == mActive || mGoing) return;
    mActive = active;
    // The hooks may change the lists, so these are copies, and the flag again: then the last change wins. Pooled
    // objects are switched all the time, and few copies are too long for the stack.
    std::array<std::byte, 512> room;
    std::pmr::monotonic_buffer_resource memory(room.data(), room.size());
    std::pmr::vector<Component*> components(&memory);
    components.reserve(mComponents.size());
    for (const auto& component : mComponents) components.push_back(component.get());
    for (Component* component : components) {
        if (mActive != active) return;
        if (!active) component->StopAllCoroutines();
        component->UpdateRunning();
    }
    const auto& below = mTransform->Children();
    for (const Transform* child : std::pmr::vector<Transform*>(below.begin(), below.end(), &memory)) {
        if (mActive != active) return;
        child->Object().UpdateActive();
    }
}

Component& SceneObject::AddComponent(std::unique_ptr<Component> component) {
    SceneState& state = SceneState::Get();
    Component& added = *component;
    added.mObject = this;
    if (mGoing) {
        Debug::LogError("{0} is being destroyed and takes no {1}", mName, TypeName(typeid(added)));
        added.EndLife();
        state.deadComponents.push_back(std::move(component));
        return added;
    }
    added.mSerial = ++state.serials;
    mComponents.push_back(std::move(component));
    if (state.assemblies > 0) {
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
    Guarded(typeid(component), "Awake", [&] { component.Awake(); });
    component.mAwake = component.Alive();
    component.UpdateRunning();
    // What it destroyed itself still has to give back what it took.
    if (!component.mAwake) Guarded(typeid(component), "OnDestroy", [&] { component.OnDestroy(); });
}

void SceneObject::Destroy() {
    if (std::exchange(mDoomed, true)) return;
    SceneState::Get().doomedObjects.push_back(this);
}

void SceneObject::Destroy(Component& component) {
    SceneState::Get().doomedComponents.push_back(&component);
}

void SceneObject::DestroyImmediate() {
    if (std::exchange(mGoing, true)) return;
    mTransform->Detach();
    Release();
}

void SceneObject::DestroyImmediate(Component& component) {
    if (!component.Alive()) return;
    SceneObject& object = *component.mObject;
    Retire(component);
    const auto place = std::find_if(object.mComponents.begin(), object.mComponents.end(),
                                    [&](const auto& own) { return own.get() == &component; });
    if (place == object.mComponents.end()) return;
    SceneState::Get().deadComponents.push_back(std::move(*place));
    object.mComponents.erase(place);
}

void SceneObject::Retire(Component& component) {
    component.StopAllCoroutines();
    // From here on nothing can switch the component on again.
    const bool awake = std::exchange(component.mAwake, false);
    if (std::exchange(component.mRunning, false)) {
        Guarded(typeid(component), "OnDisable", [&] { component.OnDisable(); });
    }
    if (awake) Guarded(typeid(component), "OnDestroy", [&] { component.OnDestroy(); });
    component.EndLife();
    // Those that the hooks have started.
    component.StopAllCoroutines();
    SceneState::Get().phasesChanged = true;
}

void SceneObject::Release() {
    const auto alive = [](const std::unique_ptr<Component>& component) { return component->Alive(); };
    // A hook may take out components, so each turn looks for the next anew.
    for (;;) {
        const auto next = std::ranges::find_if(mComponents, alive);
        if (next == mComponents.end()) break;
        Retire(**next);
    }
    while (!mTransform->Children().empty()) mTransform->Children().front()->Object().DestroyImmediate();
    mTransform->EndLife();
    EndLife();
    SceneState::Get().deadObjects.emplace_back(this);
}

void SceneObject::DontDestroyOnLoad() {
    const Transform* root = mTransform.get();
    while (root->Parent()) root = root->Parent();
    root->Object().mKept = true;
}

}  // namespace Quillory
