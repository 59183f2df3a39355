#include "core/lua/binding/ScriptExport.h"
#include "core/util/SceneObjects.h"
#include "engine/time/Time.h"
#include "engine/ui/RectTransform.h"

// Exports the engine layer to scripts. This code is in the core because the engine doesn't know about scripts.

namespace Quillory {

namespace {

/// Finds a component by the name of its class. For scripts, a transform is a component too.
ScriptObject ComponentNamed(const SceneObject& object, std::string_view className) {
    if (className == "Transform") return ScriptObject(&object.GetTransform());
    Component* component = Util::GetComponent(object, className);
    return component ? ScriptObject(component) : ScriptObject();
}

/// Exports the members that components and transforms have in common.
template <class Part>
void ExportPartOfObject(ScriptClassExports<Part>& exports) {
    exports
        .template Function<[](const Part& self, std::string_view name) { return ComponentNamed(self.Object(), name); }>(
            "GetComponent");
    exports.template Property<&Part::Object>("gameObject");
    exports.template Property<[](const Part& self) { return &self.Object().GetTransform(); }>("transform");
    exports.template Property<[](const Part& self) { return self.Object().Name(); },
                              [](const Part& self, const std::string& name) { self.Object().SetName(name); }>("name");
}

int ToTable(ScriptStack stack) {
    PushAsTable(stack, 1);
    return 1;
}

/// True for nil and for a destroyed object.
bool IsNull(const ScriptObject& object) {
    return !object.Alive();
}

}  // namespace

SCRIPT_TABLE(_G) {
    exports.Function<&IsNull>();
    exports.RawFunction("ToTable", &ToTable);
}

// The members of `SceneObject` that scripts can use. They have their C++ names unless another one is given.
SCRIPT_CLASS(SceneObject) {
    exports.Function<[](const std::string& name, Transform* parent) { return &SceneObject::Create(name, parent); }>(
        "Create");
    exports.Function<&SceneObject::Find>();
    exports.Function<&SceneObject::SetActive>();
    exports.Function<Overload<void()>(&SceneObject::Destroy)>();
    exports.Function<&SceneObject::DontDestroyOnLoad>();
    exports.Function<&ComponentNamed>("GetComponent");
    exports.Function<[](SceneObject& self, std::string_view className) { return self.AddComponent(className); }>(
        "AddComponent");
    exports.Property<&SceneObject::Name, &SceneObject::SetName>("name");
    exports.Property<&SceneObject::Layer, &SceneObject::SetLayer>("layer");
    exports.Property<&SceneObject::GetTransform>("transform");
    exports.Property<&SceneObject::ActiveSelf>("activeSelf");
    exports.Property<&SceneObject::ActiveInHierarchy>("activeInHierarchy");
}

SCRIPT_CLASS(Component) {
    ExportPartOfObject(exports);
    exports.Property<&Component::Enabled, &Component::SetEnabled>("enabled");
}

// The members of `Transform` that scripts can use. They have their C++ names unless another one is given.
SCRIPT_CLASS(Transform) {
    ExportPartOfObject(exports);
    // Scripts can use the members of a `RectTransform` on its transform, because both are one object for them.
    exports.AddMembersOf<&RectTransform::Of>();
    exports.Function<&Transform::Find>();
    exports.Function<&Transform::SetParent>().Defaults({true});
    exports.Function<[](const Transform& self, uint32_t index) {
        if (index >= self.ChildCount()) throw Error(Format("no child {0}", index));
        return self.Children()[index];
    }>("GetChild");
    exports.Function<&Transform::TransformPoint>();
    exports.Function<&Transform::InverseTransformPoint>();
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
