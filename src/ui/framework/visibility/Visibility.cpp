/*
 * Shows and hides objects, either by activation or by shifting them out of view. For shifting,
 * `HiddenObjects` records which objects currently carry the offset, and a position is only right
 * if it agrees with that record. `SetActiveByLocal` therefore changes both together, and
 * `SetShownPosition` consults the record before it writes a position. The functions and the record
 * itself are exported to Lua.
 */
#include "ui/framework/visibility/Visibility.h"

#include <unordered_map>

#include "core/lua/binding/ScriptExport.h"
#include "ui/framework/UIServices.h"
#include "ui/framework/visibility/GroupGameObject.h"

namespace Quillory {

namespace {

// Subtracted to hide and added to show: an object at (10, 20, 0) is hidden at (-4990, -4980, 0).
constexpr Vector3 kHidingOffset{5000, 5000, 0};

/// Map key that refers to an object. The hash stays the same after the object is destroyed.
struct HiddenObjectKey {
    // Deliberately implicit, so that the map functions can be called with a `SceneObject`.
    HiddenObjectKey(SceneObject& hidden) : object(&hidden), id(hidden.InstanceId()) {}
    // Leaves `object` null. The key still finds its entry, because comparison and hash use only
    // the ID.
    explicit HiddenObjectKey(int32_t destroyedId) : id(destroyedId) {}
    bool operator==(const HiddenObjectKey& other) const { return id == other.id; }
    struct Hash {
        size_t operator()(const HiddenObjectKey& key) const noexcept { return key.id; }
    };

    Ref<SceneObject> object;
    int32_t id;
};

struct HiddenObjects {
    HiddenObjects() { disableObj.reserve(200); }

    /// Adds an object. Whenever the map has doubled in size, first removes the entries of destroyed objects.
    void Add(SceneObject& object) {
        if (disableObj.size() >= sweepAt) {
            std::erase_if(disableObj, [](const auto& entry) { return !entry.first.object; });
            // If 80 entries survive, the next sweep comes at 260. The growing threshold keeps
            // sweeps rare even when many objects are hidden at once.
            sweepAt = 2 * disableObj.size() + 100;
        }
        disableObj.emplace(object, false);
    }

    /// The objects hidden by `SetActiveByLocal`. The values have no meaning.
    std::unordered_map<HiddenObjectKey, bool, HiddenObjectKey::Hash> disableObj;
    /// Size of the map at which the entries of destroyed objects are removed.
    size_t sweepAt = 200;
};

}  // namespace

// Converts the map's keys for Lua. It has to be declared before the export of `disableObj` below
// makes use of it.
template <>
struct ScriptType<HiddenObjectKey> {
    /// Pushes the object. If it was destroyed, pushes its ID instead, because Lua table keys can't be nil.
    static void Push(ScriptStack stack, const HiddenObjectKey& key) {
        if (key.object) PushValue(stack, *key.object);
        else stack.PushNumber(key.id);
    }
    static Fit Fits(ScriptStack stack, int position) {
        const bool isNumber = stack.TypeOf(position) == ScriptStack::Type::Number;
        return isNumber ? Fit::Converts : ScriptType<SceneObject*>::Fits(stack, position);
    }
    static HiddenObjectKey Read(ScriptStack stack, int position) {
        // A number is taken as an ID, so a key that was pushed for a destroyed object can be
        // passed back in.
        if (double id; stack.Number(position, id)) return HiddenObjectKey(ToInt(id));
        return need(ScriptType<SceneObject*>::Read(stack, position), "scene object");
    }
};

void SetActiveByLocal(SceneObject& object, bool active) {
    // Needed for correctness, not just speed: hiding an object twice would subtract the offset
    // twice, but showing it would add it only once.
    if (GetActiveByLocal(object) == active) return;
    auto& hidden = Runtime::State<HiddenObjects>();
    Transform& transform = object.GetTransform();
    if (active) {
        hidden.disableObj.erase(object);
        // Added to the current position, not a saved one, so any movement made while the object
        // was hidden is kept.
        transform.SetLocalPosition(transform.LocalPosition() + kHidingOffset);
    } else {
        hidden.Add(object);
        transform.SetLocalPosition(transform.LocalPosition() - kHidingOffset);
    }
}

bool GetActiveByLocal(SceneObject& object) {
    return !Runtime::State<HiddenObjects>().disableObj.contains(object);
}

void SetShownPosition(SceneObject& object, const Vector3& position) {
    // For a hidden object the offset is included, so that it appears exactly at `position` once it
    // is shown.
    object.GetTransform().SetLocalPosition(GetActiveByLocal(object) ? position : position - kHidingOffset);
}

void ClearDisableObj() {
    // Only forgets which objects are hidden. Their positions keep the offset, and
    // `GetActiveByLocal` returns true for them from then on.
    Runtime::State<HiddenObjects>().disableObj.clear();
}

void SetActiveExt(SceneObject* object, bool active) {
    // Compares the object's own flag, so an object under an inactive parent can still be switched.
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
    // Works on a copy, because activating a child can run code that adds, removes or destroys
    // children.
    const std::vector<Ref<Transform>> children(trans->Children().begin(), trans->Children().end());
    for (const Ref<Transform>& child : children) {
        if (child) SetActiveExt(&child->Object(), isBool);
    }
}

void SetShowTeamTips(bool bShow, bool bReset) {
    auto& tips = Runtime::State<TeamTips>();
    // Without `bReset`, the time of the last tips stays as it was and only the flag changes.
    if (bReset) tips.lastTeamTipsTime = static_cast<int32_t>(UIServices::ServerTime() / 1000);
    tips.bShowTeamTips = bShow;
}

SCRIPT_TABLE(Util) {
    exports.Function<&SetActiveExt>();
    exports.Function<&GroupSetActive>();
    exports.Function<&ActiveAllChidren>();
    exports.Function<&GetActive>();
    exports.Function<&SetShowTeamTips>();
    // Scripts get access to the map itself, so its key conversion above has to work in both
    // directions.
    exports.GameStateProperty<&HiddenObjects::disableObj>();
    exports.GameStateProperty<&TeamTips::bShowTeamTips>();
    exports.GameStateProperty<&TeamTips::lastTeamTipsTime>();
}

}  // namespace Quillory
