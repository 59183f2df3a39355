/*
 * Builds the Lua side of the exported classes and answers the calls that come back from it.
 * OpenClasses makes the tables of the named classes, while the metatable for the handles of a
 * class waits until PushObject first needs it. Handles, and tables with properties or base
 * classes, look up through ReadMember and WriteMember, which walk from the class to its bases. The
 * closures carry raw pointers to the native descriptions, so those must stay in place as long as
 * the closures can run.
 */
#include <lua.hpp>

#include "core/lua/NativeScope.h"
#include "core/lua/ScriptClass.h"

// How exported classes and objects look to scripts: a table for each class, a handle for each object.

namespace Quillory {

namespace {

// Works for both kinds of userdata: a light one yields the pointer that SetClosure stored, a full
// one the address of its block, as with the ScriptObject that CallNativeFunction reads.
template <class T>
const T& Upvalue(lua_State* lua, int index) {
    return *static_cast<const T*>(lua_touserdata(lua, lua_upvalueindex(index)));
}

int CallExported(lua_State* lua) {
    const auto& function = Upvalue<ScriptOverloads>(lua, 1);
    return CallNative(
        lua, [&] { return function.fullName; },
        [&](ScriptStack stack, ScriptState&) { return function.Choose(stack).call(stack); });
}

std::string MemberText(lua_State* lua, const ScriptClass& type) {
    // The type is checked first because lua_tostring would turn a number key into a string in
    // place on the stack.
    const char* name = lua_type(lua, 2) == LUA_TSTRING ? lua_tostring(lua, 2) : "?";
    return std::string(type.Title()) + "." + name;
}

/// The property of an object, or of a class when there is none.
const ScriptProperty* FindProperty(const ScriptClass& type, std::string_view name, const ScriptObject* object) {
    const ScriptProperty* found = nullptr;
    type.Visit([&](const ScriptClass& part) {
        found = part.FindProperty(name);
        // Without an object, an object's property is passed over and the search goes on in the
        // base classes.
        if (found && !object && !found->ofClass) found = nullptr;
        return found != nullptr;
    });
    return found;
}

/// Arguments: an object or the table of a class, and a name. Functions, also those that scripts added, go before
/// properties, the class itself before its base classes.
int ReadMember(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    return CallNative(
        lua, [&] { return MemberText(lua, type); },
        [&](ScriptStack stack, ScriptState& state) {
            std::string_view name;
            if (stack.KindOf(2) != ScriptStack::Kind::Text || !stack.Text(2, name)) return 0;
            const ScriptObject* object = ObjectAt(stack, 1);
            const bool found = type.Visit([&](const ScriptClass& part) {
                // The lookup is raw, since the __index of a class table is ReadMember again. On a
                // hit the table stays below the value, but only the top entry is returned; on a
                // miss both nil and table are dropped before the next step.
                if (state.PushTable(stack, part)) {
                    stack.PushCopy(2);
                    lua_rawget(lua, -2);
                    if (!stack.IsNothing(-1)) return true;
                    stack.Drop(2);
                }
                const ScriptProperty* property = part.FindProperty(name);
                if (!property || (!object && !property->ofClass)) return false;
                property->get(stack, object);
                return true;
            });
            return found ? 1 : 0;
        });
}

/// Further argument: the value. In the table of a class, scripts add functions of their own.
int WriteMember(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    return CallNative(
        lua, [&] { return MemberText(lua, type); },
        [&](ScriptStack stack, ScriptState&) {
            std::string_view name;
            if (stack.KindOf(2) == ScriptStack::Kind::Text) stack.Text(2, name);
            const ScriptObject* object = ObjectAt(stack, 1);
            const ScriptProperty* property = FindProperty(type, name, object);
            if (property && !property->set) throw Error("may only be read");
            if (property) {
                property->set(stack, object, -1);
            } else if (object) {
                throw Error("there is no such field");
            } else if (stack.KindOf(1) == ScriptStack::Kind::Table) {
                // Key and value are still the top two entries. Lua asks __newindex only for keys
                // that the table lacks, so replacing a function that is already there does not
                // come through here.
                stack.SetPair(1);
            }
            return 0;
        });
}

int DescribeObject(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    const ScriptObject* object = ObjectAt(ScriptStack(lua), 1);
    const std::string_view title = type.Title();
    lua_pushlstring(lua, title.data(), title.size());
    if (object && object->Alive()) {
        lua_pushfstring(lua, ": %p", lua_topointer(lua, 1));
    } else {
        lua_pushliteral(lua, " (gone)");
    }
    lua_concat(lua, 2);
    return 1;
}

/// Here the state cannot be asked for: it may be closing.
int ReleaseObject(lua_State* lua) {
    const NativeScope scope(*static_cast<ScriptState*>(lua_touserdata(lua, lua_upvalueindex(1))), lua);
    // PushObject built the object with placement new, so only the destructor is called; Lua frees
    // the memory itself.
    static_cast<ScriptObject*>(lua_touserdata(lua, 1))->~ScriptObject();
    return 0;
}

int CallNativeFunction(lua_State* lua) {
    return CallNative(
        lua, [] { return "native function"; },
        [lua](ScriptStack stack, ScriptState&) {
            const auto call = reinterpret_cast<int (*)(ScriptStack, const ScriptObject&)>(
                lua_touserdata(lua, lua_upvalueindex(2)));
            // A copy, since the call may drop the function.
            const ScriptObject object = Upvalue<ScriptObject>(lua, 1);
            return call(stack, object);
        });
}

void SetClosure(lua_State* lua, const char* name, lua_CFunction function, const void* upvalue) {
    lua_pushlightuserdata(lua, const_cast<void*>(upvalue));
    lua_pushcclosure(lua, function, 1);
    lua_setfield(lua, -2, name);
}

/// Replaces the table on top with the one that it holds under the name, which is made if need be.
void EnterTable(lua_State* lua, const std::string& name) {
    lua_pushlstring(lua, name.data(), name.size());
    lua_pushvalue(lua, -1);
    lua_rawget(lua, -3);
    // Any value other than a table is replaced. For a new table the stack is outer, name, new,
    // name, new; the rawset at -5 enters it in the outer one and leaves outer, name, new.
    if (!lua_istable(lua, -1)) {
        lua_pop(lua, 1);
        lua_newtable(lua);
        lua_pushvalue(lua, -2);
        lua_pushvalue(lua, -2);
        lua_rawset(lua, -5);
    }
    lua_replace(lua, -3);
    lua_pop(lua, 1);
}

}  // namespace

void ScriptState::OpenClasses() {
    for (const ScriptClass& type : ScriptClasses::Get().All()) {
        if (!type.name.empty()) OpenTable(type);
    }
    OpenRecords();
}

void ScriptState::OpenTable(const ScriptClass& type) {
    lua_State* lua = mMain;
    lua_pushvalue(lua, LUA_GLOBALSINDEX);
    // With "StageManager.StageCreateConfig" the first round takes 0 to 12 and goes on at 13. The
    // second finds no dot, so min turns npos into the length 30, and start becomes 31, which ends
    // the loop. EnterTable keeps a table that is there, so outer and inner classes may come in
    // either order.
    for (size_t start = 0; start < type.name.size();) {
        const size_t end = std::min(type.name.find('.', start), type.name.size());
        EnterTable(lua, type.name.substr(start, end - start));
        start = end + 1;
    }
    for (const ScriptOverloads& function : type.functions) {
        SetClosure(lua, function.name.c_str(), &CallExported, &function);
    }
    for (const auto& [name, value] : type.constants) {
        lua_pushnumber(lua, value);
        lua_setfield(lua, -2, name.c_str());
    }
    if (!type.properties.empty() || !type.bases.empty()) {
        lua_newtable(lua);
        SetClosure(lua, "__index", &ReadMember, &type);
        SetClosure(lua, "__newindex", &WriteMember, &type);
        lua_pushboolean(lua, false);
        lua_setfield(lua, -2, "__metatable");
        lua_setmetatable(lua, -2);
    }
    SlotsOf(type).table = Store(Stack());
}

bool ScriptState::PushTable(ScriptStack stack, const ScriptClass& type) const {
    // Slot 0 means that the class has no table in this state; then nothing is pushed. Classes can
    // be added after the list was sized, hence the check of the index.
    const int slot = type.index < mClasses.size() ? mClasses[type.index].table : 0;
    if (slot) lua_rawgeti(stack.Lua(), LUA_REGISTRYINDEX, slot);
    return slot;
}

ScriptState::ClassSlots& ScriptState::SlotsOf(const ScriptClass& type) {
    if (type.index >= mClasses.size()) mClasses.resize(type.index + 1);
    return mClasses[type.index];
}

void ScriptState::OpenHandles(const ScriptClass& type) {
    lua_State* lua = mRunning;
    lua_newtable(lua);
    SetClosure(lua, "__index", &ReadMember, &type);
    SetClosure(lua, "__newindex", &WriteMember, &type);
    SetClosure(lua, "__tostring", &DescribeObject, &type);
    SetClosure(lua, "__gc", &ReleaseObject, this);
    lua_pushboolean(lua, false);
    lua_setfield(lua, -2, "__metatable");
    SlotsOf(type).metatable = Store(Stack());

    // Forgets objects that no script holds any more.
    lua_newtable(lua);
    // Weak values: an entry is cleared before the __gc of its handle runs, so PushObject cannot
    // find a handle that was destroyed.
    lua_createtable(lua, 0, 1);
    lua_pushliteral(lua, "v");
    lua_setfield(lua, -2, "__mode");
    lua_setmetatable(lua, -2);
    SlotsOf(type).objects = Store(Stack());
}

// Gives the same handle for the same object as long as a script holds it, so that handles compare
// equal and work as table keys. Known handles are kept per class, because an object and its first
// member can share an address.
void ScriptState::PushObject(ScriptStack stack, const ScriptObject& object) {
    lua_State* lua = stack.Lua();
    const ScriptClass& type = ScriptClasses::Get().Of(object.Type());
    if (!SlotsOf(type).metatable) OpenHandles(type);
    const ClassSlots slots = SlotsOf(type);
    const auto key = static_cast<double>(reinterpret_cast<uintptr_t>(object.Address()));

    lua_rawgeti(lua, LUA_REGISTRYINDEX, slots.objects);
    lua_pushnumber(lua, key);
    lua_rawget(lua, -2);
    const ScriptObject* known = ObjectAt(stack, -1);
    // An address can be used again by another object, so a handle found there counts only if it
    // equals the object; otherwise a new one takes its entry.
    if (!known || *known != object) {
        stack.Drop();
        new (lua_newuserdata(lua, sizeof(ScriptObject))) ScriptObject(object);
        // The metatable comes after the constructor, so that __gc cannot meet memory without an
        // object in it.
        lua_rawgeti(lua, LUA_REGISTRYINDEX, slots.metatable);
        lua_setmetatable(lua, -2);
        lua_pushnumber(lua, key);
        lua_pushvalue(lua, -2);
        lua_rawset(lua, -4);
    }
    lua_remove(lua, -2);
}

void PushObject(ScriptStack stack, const ScriptObject& object) {
    ScriptState::Of(stack.Lua()).PushObject(stack, object);
}

// The pointer leads into the handle's own memory and is good only while something keeps the handle
// from being collected.
const ScriptObject* ObjectAt(ScriptStack stack, int position) {
    // Scripts can hold no other userdata.
    if (stack.KindOf(position) != ScriptStack::Kind::Object) return nullptr;
    return static_cast<const ScriptObject*>(lua_touserdata(stack.Lua(), position));
}

void PushNativeFunction(ScriptStack stack, const ScriptObject& object, int (*call)(ScriptStack, const ScriptObject&)) {
    PushObject(stack, object);
    lua_pushlightuserdata(stack.Lua(), reinterpret_cast<void*>(call));
    lua_pushcclosure(stack.Lua(), &CallNativeFunction, 2);
}

const ScriptObject* NativeFunctionAt(ScriptStack stack, int position) {
    if (lua_tocfunction(stack.Lua(), position) != &CallNativeFunction) return nullptr;
    lua_getupvalue(stack.Lua(), position, 1);
    const ScriptObject* object = ObjectAt(stack, -1);
    // The closure still holds the handle as its upvalue, so the pointer stays good after the drop.
    stack.Drop();
    return object;
}

void ScriptObject::Learn(const std::type_info& base, void* part) const {
    ScriptClasses::Get().Learn(*mType, mObject, base, part);
}

bool ScriptObject::Is(std::string_view className) const {
    if (TypeName(*mType) == className) return true;
    return ScriptClasses::Get().Of(*mType).Visit([&](const ScriptClass& part) { return part.name == className; });
}

void* ScriptObject::Cast(const std::type_info& type) const {
    ScriptClasses& classes = ScriptClasses::Get();
    // A shift of 0 is still a value, so the class itself and a base at the start of the object
    // succeed. Only steps towards base classes are found; otherwise the result is null.
    const auto shift = classes.Of(*mType).ShiftTo(classes.Of(type));
    return shift ? static_cast<char*>(mObject) + *shift : nullptr;
}

}  // namespace Quillory
