#include "core/lua/binding/ScriptObject.h"

#include "core/lua/binding/ScriptClass.h"
#include "core/lua/binding/ScriptObjectTypes.h"
#include "engine/base/TypeName.h"

namespace Quillory {

ScriptObject::ScriptObject() = default;
ScriptObject::ScriptObject(const ScriptObject&) = default;
ScriptObject& ScriptObject::operator=(const ScriptObject&) = default;

// Scripts can create long chains of objects that keep each other alive. Release them in a loop, because recursion could
// overflow the stack: the destructor for the first object of the chain runs the loop, and the destructors that are
// called in the meantime only add their objects to its list.
ScriptObject::~ScriptObject() {
    // The list of the running loop; null if there is none.
    static thread_local std::vector<std::shared_ptr<void>>* toRelease = nullptr;

    const bool releasesObject = mOwner.use_count() == 1;
    if (!releasesObject) return;
    if (toRelease) {
        toRelease->push_back(std::move(mOwner));
        return;
    }

    std::vector<std::shared_ptr<void>> list;
    toRelease = &list;
    mOwner = nullptr;  // This can add objects to the list, and so can each object released below.
    while (!list.empty()) {
        const std::shared_ptr<void> last = std::move(list.back());
        list.pop_back();
    }
    toRelease = nullptr;
}

ScriptObject::ScriptObject(const std::type_info& type, const void* object, bool readOnly)
    : mType(&type), mObject(const_cast<void*>(object)), mConst(readOnly) {}

ScriptObject ScriptObject::Own(const std::type_info& type, const void* created, bool readOnly, void (*release)(void*)) {
    ScriptObject object(type, created, readOnly);
    object.mOwner.reset(object.mObject, release);
    return object;
}

ScriptObject ScriptObject::Member(const std::type_info& type, const void* member, bool readOnly) const {
    ScriptObject part = *this;
    part.mType = &type;
    part.mObject = const_cast<void*>(member);
    part.mConst |= readOnly;
    return part;
}

void ScriptObject::Track(const Tracked* object) {
    mTracked = object;
    if (object) mLife = object->GetLifeHandle();
}

void* ScriptObject::Cast(const std::type_info& type, bool writable) const {
    if (!Alive() || (mConst && writable)) return nullptr;
    if (mType == &type) return mObject;
    const ScriptClass& own = ScriptClasses::Get().Of(*mType);
    if (const BaseClass* part = own.FindBaseClass(type)) return static_cast<char*>(mObject) + part->offset;
    return own.IsTwinA(type) ? Twin().Cast(type, writable) : nullptr;
}

ScriptObject ScriptObject::Twin() const {
    const ScriptTwin* twin = Alive() ? &ScriptClasses::Get().Of(*mType).twin : nullptr;
    return twin && twin->find ? twin->find(mObject) : ScriptObject();
}

std::shared_ptr<void> ScriptObject::Release() {
    mObject = nullptr;
    return std::move(mOwner);
}

Fit ObjectFits(ScriptStack stack, int position, const std::type_info& type, bool writable) {
    if (stack.IsNil(position)) return Fit::Converts;
    const ScriptObject* object = ObjectAt(stack, position);
    if (!object || (writable && object->ReadOnly() && object->Alive())) return Fit::No;
    const ScriptClass& own = ScriptClasses::Get().Of(object->Type());
    if (const BaseClass* part = own.FindBaseClass(type)) return Worsen(Fit::Exact, part->distance);
    // A destroyed object is passed as null, so it fits every class.
    if (!object->Alive()) return Fit::Converts;
    // The object's twin fits, too, but less well than any base class.
    constexpr int kFartherThanBases = 20;
    if (object->Cast(type, writable)) return Worsen(Fit::Exact, kFartherThanBases);
    // Objects of this class can have a twin of the right type, but this one has none. Null is passed instead.
    return own.twin.type == &type ? Fit::Converts : Fit::No;
}

Fit NeededObjectFits(ScriptStack stack, int position, const std::type_info& type, bool writable) {
    const ScriptObject* object = ObjectAt(stack, position);
    return object && object->Cast(type, writable) ? ObjectFits(stack, position, type, writable) : Fit::No;
}

void* ReadObject(ScriptStack stack, int position, const std::type_info& type, bool writable) {
    const ScriptObject* object = ObjectAt(stack, position);
    void* found = object ? object->Cast(type, writable) : nullptr;
    if (!found && ObjectFits(stack, position, type, writable) == Fit::No) {
        ThrowWrongType(stack, position, TypeName(type).c_str());
    }
    return found;
}

void* NeedObject(ScriptStack stack, int position, const std::type_info& type, bool writable) {
    const ScriptObject* object = ObjectAt(stack, position);
    void* found = object ? object->Cast(type, writable) : nullptr;
    if (!found) ThrowWrongType(stack, position, TypeName(type).c_str());
    return found;
}

void ThrowNotShared(const std::type_info& type) {
    throw Error(TypeName(type) + " is owned by the game and can't be shared");
}

void ScriptType<ScriptObject>::Push(ScriptStack stack, const ScriptObject& object) {
    object.Alive() ? PushObject(stack, object) : stack.PushNil();
}

Fit ScriptType<ScriptObject>::Fits(ScriptStack stack, int position) {
    return stack.IsNil(position) || ObjectAt(stack, position) ? Fit::Converts : Fit::No;
}

ScriptObject ScriptType<ScriptObject>::Read(ScriptStack stack, int position) {
    const ScriptObject* object = ObjectAt(stack, position);
    if (!object && !stack.IsNil(position)) ThrowWrongType(stack, position, "object");
    return object ? *object : ScriptObject();
}

}  // namespace Quillory
