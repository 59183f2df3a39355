#include "core/lua/ScriptExport.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Time.h"

// What scripts reach of the engine layer, which knows nothing of them.

namespace Quillory {

namespace {

Component* GetComponent(const SceneObject& object, std::string_view className) {
    for (const auto& component : object.Components()) {
        if (component->Alive() && ScriptObject(component.get()).Is(className)) return component.get();
    }
    return nullptr;
}

/// Nothing, and an object that is gone.
bool IsNull(const ScriptObject& object) {
    return !object.Alive();
}

}  // namespace

SCRIPT_TABLE(_G) {
    exports.Function<&IsNull>();
}

SCRIPT_CLASS(SceneObject) {
    exports.Function<[](const std::string& name, Transform* parent) { return &SceneObject::Create(name, parent); }>(
        "Create");
    exports.Function<&SceneObject::Find>();
    exports.Function<&SceneObject::SetActive>();
    exports.Function<Overload<void()>(&SceneObject::Destroy)>();
    exports.Function<&SceneObject::DontDestroyOnLoad>();
    exports.Function<&GetComponent>();
    exports.Function<[](SceneObject& self, std::string_view className) { return self.AddComponent(className); }>(
        "AddComponent");
    exports.Property<&SceneObject::Name, &SceneObject::SetName>("name");
    exports.Property<&SceneObject::Layer, &SceneObject::SetLayer>("layer");
    exports.Property<&SceneObject::GetTransform>("transform");
    exports.Property<&SceneObject::ActiveSelf>("activeSelf");
    exports.Property<&SceneObject::ActiveInHierarchy>("activeInHierarchy");
}

SCRIPT_CLASS(Component) {
    exports.Function<[](const Component& self, std::string_view name) { return GetComponent(self.Object(), name); }>(
        "GetComponent");
    exports.Property<&Component::Object>("gameObject");
    exports.Property<&Component::GetTransform>("transform");
    exports.Property<&Component::Enabled, &Component::SetEnabled>("enabled");
}

SCRIPT_CLASS(Transform) {
    exports.Function<&Transform::Find>();
    exports.Function<[](Transform& self, Transform* parent, std::optional<bool> keepWorld) {
        self.SetParent(parent, keepWorld.value_or(true));
    }>("SetParent");
    exports.Function<[](const Transform& self, uint32_t index) {
        if (index >= self.ChildCount()) throw Error(Format("no child {0}", index));
        return self.Children()[index];
    }>("GetChild");
    exports.Function<&Transform::TransformPoint>();
    exports.Function<&Transform::InverseTransformPoint>();
    exports.Property<&Transform::Object>("gameObject");
    exports.Property<&Transform::Parent>("parent");
    exports.Property<[](const Transform& self) { return static_cast<int>(self.ChildCount()); }>("childCount");
    exports.Property<&Transform::Position, &Transform::SetPosition>("position");
    exports.Property<&Transform::Rotation, &Transform::SetRotation>("rotation");
    exports.Property<&Transform::EulerAngles, &Transform::SetEulerAngles>("eulerAngles");
    exports.Property<&Transform::LocalPosition, &Transform::SetLocalPosition>("localPosition");
    exports.Property<&Transform::LocalRotation, &Transform::SetLocalRotation>("localRotation");
    exports.Property<&Transform::LocalScale, &Transform::SetLocalScale>("localScale");
    exports.Property<&Transform::Forward>("forward");
    exports.Property<&Transform::Up>("up");
    exports.Property<&Transform::Right>("right");
}

SCRIPT_TABLE(Time) {
    exports.Property<[] { return Time::DeltaTime(); }>("deltaTime");
    exports.Property<[] { return Time::UnscaledDeltaTime(); }>("unscaledDeltaTime");
    exports.Property<[] { return Time::Now(); }>("time");
    exports.Property<[] { return Time::RealtimeSinceStartup(); }>("realtimeSinceStartup");
    exports.Property<[] { return static_cast<double>(Time::FrameCount()); }>("frameCount");
    exports.Property<[] { return Time::TimeScale(); }>("timeScale");
}

}  // namespace Quillory
