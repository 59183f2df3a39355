#include "ui/framework/visibility/Visibility.h"

#include <unordered_map>

#include "core/lua/binding/ScriptExport.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/visibility/GroupGameObject.h"

namespace Quillory {

namespace {

constexpr Vector3 kHidingOffset{5000, 5000, 0};

/// Refers to an object, and can be used as a map key. Its hash stays the same after the object is destroyed.
struct MovedObject {
    MovedObject(SceneObject& moved) : object(&moved), id(moved.InstanceId()) {}
    explicit MovedObject(int32_t gone) : id(gone) {}
    bool operator==(const MovedObject& other) const { return id == other.id; }
    struct Hash {
        size_t operator()(const MovedObject& key) const noexcept { return key.id; }
    };

    Ref<SceneObject> object;
    int32_t id;
};

struct MovedObjects {
    MovedObjects() { disableObj.reserve(200); }

    /// Adds an object. Each time the map has doubled in size, first removes the entries of destroyed objects.
    void Add(SceneObject& object) {
        if (disableObj.size() >= sweepAt) {
            std::erase_if(disableObj, [](const auto& entry) { return !entry.first.object; });
            sweepAt = 2 * disableObj.size() + 100;
        }
        disableObj.emplace(object, false);
    }

    std::unordered_map<MovedObject, bool, MovedObject::Hash> disableObj;
    size_t sweepAt = 200;
};

}  // namespace

template <>
struct ScriptType<MovedObject> {
    /// Pushes the ID of a destroyed object, because a key in a Lua table can't be nil.
    static void Push(ScriptStack stack, const MovedObject& key) {
        key.object ? PushValue(stack, *key.object) : stack.PushNumber(key.id);
    }
    static Fit Fits(ScriptStack stack, int position) {
        const bool isNumber = stack.KindOf(position) == ScriptStack::Kind::Number;
        return isNumber ? Fit::Converts : ScriptType<SceneObject*>::Fits(stack, position);
    }
    static MovedObject Read(ScriptStack stack, int position) {
        if (double id; stack.Number(position, id)) return MovedObject(ToInt(id));
        return need(ScriptType<SceneObject*>::Read(stack, position), "scene object");
    }
};

void SetActiveByLocal(SceneObject& object, bool active) {
    if (GetActiveByLocal(object) == active) return;
    auto& moved = Runtime::State<MovedObjects>();
    Transform& place = object.GetTransform();
    active ? void(moved.disableObj.erase(object)) : moved.Add(object);
    place.SetLocalPosition(active ? place.LocalPosition() + kHidingOffset : place.LocalPosition() - kHidingOffset);
}

bool GetActiveByLocal(SceneObject& object) {
    return !Runtime::State<MovedObjects>().disableObj.contains(object);
}

void SetShownPosition(SceneObject& object, const Vector3& position) {
    object.GetTransform().SetLocalPosition(GetActiveByLocal(object) ? position : position - kHidingOffset);
}

void ClearDisableObj() {
    Runtime::State<MovedObjects>().disableObj.clear();
}

void SetActiveExt(SceneObject* object, bool active) {
    if (object && object->ActiveSelf() != active) object->SetActive(active);
}

bool GetActive(const SceneObject* object) {
    return object && object->ActiveSelf();
}

void GroupSetActive(SceneObject& object, bool value) {
    GroupGameObjectExtension::GroupSetActive(object, value);
}

void ActiveAllChidren(Transform* trans, bool isBool) {
    if (!trans) return Debug::LogError("ActiveAllChidren trans  = null");
    const std::vector<Ref<Transform>> children(trans->Children().begin(), trans->Children().end());
    for (const Ref<Transform>& child : children) {
        if (child) SetActiveExt(&child->Object(), isBool);
    }
}

void SetShowTeamTips(bool bShow, bool bReset) {
    auto& tips = Runtime::State<TeamTips>();
    if (bReset) tips.lastTeamTipsTime = static_cast<int32_t>(UIServices::ServerTime() / 1000);
    tips.bShowTeamTips = bShow;
}

SCRIPT_TABLE(Util) {
    exports.Function<&SetActiveExt>();
    exports.Function<&GroupSetActive>();
    exports.Function<&ActiveAllChidren>();
    exports.Function<&GetActive>();
    exports.Function<&SetShowTeamTips>();
    exports.StateProperty<&MovedObjects::disableObj>("disableObj");
    exports.StateProperty<&TeamTips::bShowTeamTips>();
    exports.StateProperty<&TeamTips::lastTeamTipsTime>();
}

}  // namespace Quillory
