#include "core/lua/binding/ScriptObject.h"

#include "core/lua/binding/ScriptClass.h"
#include "core/lua/binding/ScriptObjectTypes.h"
#include "engine/base/TypeName.h"

namespace Quillory {

ScriptObject::ScriptObject() = default;
ScriptObject::ScriptObject(const ScriptObject&) = default;
ScriptObject& ScriptObject::operator=(const ScriptObject&) = default;

// A script can chain objects that keep each other as long as it likes, so they go one after another, not inside each
// other.
ScriptObject::~ScriptObject() {
    static thread_local std::vector<std::shared_ptr<void>>* waiting = nullptr;
    if (mOwner.use_count() != 1) return;
    if (waiting) {
        waiting->push_back(std::move(mOwner));
        return;
    }
    std::vector<std::shared_ptr<void>> owners;
    waiting = &owners;
    mOwner = nullptr;
    while (!owners.empty()) {
        const std::shared_ptr<void> last = std::move(owners.back());
        owners.pop_back();
    }
    waiting = nullptr;
}

ScriptObject::ScriptObject(const std::type_info& type, const void* whole, bool readOnly)
    : mType(&type), mObject(const_cast<void*>(whole)), mConst(readOnly) {}

ScriptObject ScriptObject::Own(const std::type_info& type, const void* made, bool readOnly, void (*release)(void*)) {
    ScriptObject object(type, made, readOnly);
    object.mOwner.reset(object.mObject, release);
    return object;
}

ScriptObject ScriptObject::Part(const std::type_info& type, const void* member, bool readOnly) const {
    ScriptObject part = *this;
    part.mType = &type;
    part.mObject = const_cast<void*>(member);
    part.mConst |= readOnly;
    return part;
}

void ScriptObject::Follow(const Tracked* object) {
    mMortal = object;
    if (object) mLife = object->GetLife();
}

void* ScriptObject::Cast(const std::type_info& type, bool toChange) const {
    if (!Alive() || (mConst && toChange)) return nullptr;
    if (mType == &type) return mObject;
    const ClassPart* part = ScriptClasses::Get().Of(*mType).FindPart(type);
    return part ? static_cast<char*>(mObject) + part->shift : nullptr;
}

std::shared_ptr<void> ScriptObject::Abandon() {
    mObject = nullptr;
    return std::move(mOwner);
}

Fit ObjectFits(ScriptStack stack, int position, const std::type_info& type, bool toChange) {
    if (stack.IsNothing(position)) return Fit::Converts;
    const ScriptObject* object = ObjectAt(stack, position);
    if (!object || (toChange && object->ReadOnly())) return Fit::No;
    const ClassPart* part = ScriptClasses::Get().Of(object->Type()).FindPart(type);
    if (part) return Fit::Exact + part->distance;
    return object->Alive() ? Fit::No : Fit::Converts;
}

void* ReadObject(ScriptStack stack, int position, const std::type_info& type, bool toChange) {
    const ScriptObject* object = ObjectAt(stack, position);
    const bool missing = object ? !object->Alive() : stack.IsNothing(position);
    return missing ? nullptr : NeedObject(stack, position, type, toChange);
}

void* NeedObject(ScriptStack stack, int position, const std::type_info& type, bool toChange) {
    const ScriptObject* object = ObjectAt(stack, position);
    void* found = object ? object->Cast(type, toChange) : nullptr;
    if (!found) ThrowWrongKind(stack, position, TypeName(type).c_str());
    return found;
}

void ThrowNotShared(const std::type_info& type) {
    throw Error(TypeName(type) + " belongs to the game");
}

void ScriptType<ScriptObject>::Push(ScriptStack stack, const ScriptObject& object) {
    object.Alive() ? PushObject(stack, object) : stack.PushNothing();
}

Fit ScriptType<ScriptObject>::Fits(ScriptStack stack, int position) {
    return stack.IsNothing(position) || ObjectAt(stack, position) ? Fit::Converts : Fit::No;
}

ScriptObject ScriptType<ScriptObject>::Read(ScriptStack stack, int position) {
    const ScriptObject* object = ObjectAt(stack, position);
    if (!object && !stack.IsNothing(position)) ThrowWrongKind(stack, position, "object");
    return object ? *object : ScriptObject();
}

}  // namespace Quillory
