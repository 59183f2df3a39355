#include <lua.hpp>

#include "core/lua/binding/NativeScope.h"
#include "core/lua/binding/ScriptClass.h"
#include "core/strings/StringFunctions.h"

// Makes exported classes and objects accessible to scripts: each class as a table, and each object as a handle, which
// is a userdata with a reference to the object.

namespace Quillory {

namespace {

/// Makes `pairs`, `ipairs`, `Util.ListAdd` and `Util.ListRemove` accept native containers as well as tables.
constexpr char kListScript[] = R"lua(
local type, next, pairs, ipairs, ToTable = type, next, pairs, ipairs, ToTable

local function next_item(list, index)
    if index < #list then return index + 1, list[index + 1] end
end
function _G.ipairs(list)
    if type(list) == "userdata" then return next_item, list, 0 end
    return ipairs(list)
end
function _G.pairs(items)
    if type(items) ~= "userdata" then return pairs(items) end
    local keys = ToTable(items)
    return function(_, last)
        for key in next, keys, last do
            local value = items[key]
            if value ~= nil then return key, value end
        end
    end
end

function Util.ListAdd(list, value) list[#list + 1] = value end
function Util.ListRemove(list, value)
    local count = #list
    for found = 1, count do
        if list[found] == value then
            local last = list[count]
            list[count] = nil
            for i = found, count - 2 do list[i] = list[i + 1] end
            if found < count then list[count - 1] = last end
            return
        end
    end
end
)lua";

/// The content of a handle's userdata. `mark` distinguishes handles from the userdata of the interpreter's libraries.
struct ObjectHandle {
    static constexpr char kMark = 0;
    const char* mark = &kMark;
    ScriptObject object;
};

template <class T>
const T& Upvalue(lua_State* lua, int index) {
    return *static_cast<const T*>(lua_touserdata(lua, lua_upvalueindex(index)));
}

int CallExported(lua_State* lua) {
    const auto& function = Upvalue<ScriptOverloads>(lua, 1);
    return CallNative(
        lua, [&] { return function.fullName; },
        [&](ScriptStack stack, ScriptState&) { return function.Choose(stack).Call(stack); });
}

std::string FullMemberName(const ScriptClass& type, std::string_view name) {
    return std::string(type.Title()).append(".").append(name);
}

/// Returns the second argument, or an empty string if it isn't a string.
std::string_view MemberName(ScriptStack stack) {
    std::string_view name;
    if (stack.TypeOf(2) == ScriptStack::Type::String) stack.String(2, name);
    return name;
}

/// Returns the object. Throws `Error` if it has been destroyed.
const ScriptObject& CheckAlive(const ScriptObject& object, const ScriptClass& type) {
    if (!object.Alive()) throw Error(std::string(type.Title()) + " is gone");
    return object;
}

void* Locate(const ScriptProperty& property, const ScriptObject* object) {
    return const_cast<void*>(property.locate(property.owner ? object->Cast(*property.owner, false) : nullptr));
}

void GetProperty(ScriptStack stack, const ScriptProperty& property, const ScriptObject* object) {
    if (property.accessor) {
        property.accessor->get(stack, property.owner ? *object : ScriptObject(), Locate(property, object));
    } else {
        property.get.signature->call(stack, property.get.target);
    }
}

void SetProperty(ScriptStack stack, const ScriptProperty& property, const ScriptObject* object) {
    const bool writable = property.accessor ? property.accessor->set != nullptr : property.set.signature != nullptr;
    if (!writable || (property.owner && object->ReadOnly())) throw Error("may only be read");
    if (property.accessor) return property.accessor->set(stack, Locate(property, object));
    lua_insert(stack.Lua(), 2);  // Keep the name on the stack: an error message may need it.
    property.set.signature->call(stack, property.set.target);
}

/// `__index` of classes and objects. Arguments: an object or the table of a class, and the member's name. Functions,
/// including those added by scripts, take precedence over properties, and a class's own members over inherited ones.
int ReadMember(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    const std::string_view name = MemberName(ScriptStack(lua));
    return CallNative(
        lua, [&] { return FullMemberName(type, name); },
        [&](ScriptStack stack, ScriptState& state) {
            const ScriptObject* object = ObjectAt(stack, 1);
            for (const ScriptClass* part : type.exported) {
                if (state.PushTable(stack, *part)) {
                    stack.PushCopy(2);
                    lua_rawget(lua, -2);
                    if (!stack.IsNil(-1)) return 1;
                    stack.Pop(2);
                }
                const ScriptProperty* property = part->FindProperty(name, object);
                if (!property) continue;
                if (property->owner) CheckAlive(*object, type);
                GetProperty(stack, *property, object);
                return 1;
            }
            return 0;
        });
}

/// `__newindex` of classes and objects. Arguments: an object or the table of a class, the member's name, and its value.
/// Scripts may also add functions to the table of a class.
int WriteMember(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    const std::string_view name = MemberName(ScriptStack(lua));
    return CallNative(
        lua, [&] { return FullMemberName(type, name); },
        [&](ScriptStack stack, ScriptState&) {
            const ScriptObject* object = ObjectAt(stack, 1);
            for (const ScriptClass* part : type.exported) {
                const ScriptProperty* property = part->FindProperty(name, object);
                if (!property) continue;
                if (property->owner) CheckAlive(*object, type);
                SetProperty(stack, *property, object);
                return 0;
            }
            const bool adds = stack.TypeOf(1) == ScriptStack::Type::Table && lua_isfunction(lua, 3);
            if (!adds) throw Error("there is no such field");
            stack.SetPair(1);
            return 0;
        });
}

/// Calls an operator of a native list or map, whose handle is the first argument.
template <int (*kOperator)(ScriptStack, const ScriptContainer&, const ScriptObject&)>
int OnContainer(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    return CallNative(
        lua, [] { return "container"; },
        [&](ScriptStack stack, ScriptState&) {
            return kOperator(stack, *type.container, CheckAlive(need(ObjectAt(stack, 1), "container"), type));
        });
}

int CountItems(ScriptStack stack, const ScriptContainer& container, const ScriptObject& object) {
    stack.PushNumber(static_cast<double>(container.size(object.Address())));
    return 1;
}

int ReadItem(ScriptStack stack, const ScriptContainer& container, const ScriptObject& object) {
    if (stack.IsNil(2)) return 0;
    container.get(stack, object.Address());
    return 1;
}

int WriteItem(ScriptStack stack, const ScriptContainer& container, const ScriptObject& object) {
    if (!container.set || object.ReadOnly()) throw Error("may only be read");
    const ScriptObject* key = ObjectAt(stack, 2);
    if (stack.IsNil(2) || (key && !key->Alive() && !stack.IsNil(3))) ThrowWrongType(stack, 2, "key");
    container.set(stack, object.Address());
    return 0;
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

/// `__gc` of handles. Clears the handle but keeps it valid, because a script may still find it in a table with weak
/// keys. Takes the script state from an upvalue, because `ScriptState::Of` doesn't work while the state is closing.
int ReleaseObject(lua_State* lua) {
    auto& state = *static_cast<ScriptState*>(lua_touserdata(lua, lua_upvalueindex(1)));
    state.ReleaseLater(static_cast<ObjectHandle*>(lua_touserdata(lua, 1))->object.Release());
    return 0;
}

int CallNativeFunction(lua_State* lua) {
    return CallNative(
        lua, [] { return "native function"; },
        [lua](ScriptStack stack, ScriptState&) {
            const auto call =
                reinterpret_cast<int (*)(ScriptStack, const ScriptObject&)>(lua_touserdata(lua, lua_upvalueindex(2)));
            // Copy the reference, because the call may release the function that contains it.
            const ScriptObject object = Upvalue<ObjectHandle>(lua, 1).object;
            return call(stack, object);
        });
}

void SetClosure(lua_State* lua, const char* name, lua_CFunction function, const void* upvalue) {
    lua_pushlightuserdata(lua, const_cast<void*>(upvalue));
    lua_pushcclosure(lua, function, 1);
    lua_setfield(lua, -2, name);
}

/// Replaces the table on top of the stack with its member table of this name. Creates the member if necessary.
void OpenMemberTable(lua_State* lua, const std::string& name) {
    lua_pushlstring(lua, name.data(), name.size());
    lua_pushvalue(lua, -1);
    lua_rawget(lua, -3);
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
    OpenVectorTypes();
    Load(kListScript, "=lists")();
}

void ScriptState::OpenTable(const ScriptClass& type) {
    lua_State* lua = mMain;
    lua_pushvalue(lua, LUA_GLOBALSINDEX);
    for (const std::string_view part : SplitFields(type.name, '.')) OpenMemberTable(lua, std::string(part));
    for (const auto& [name, function] : type.functions) SetClosure(lua, name.c_str(), &CallExported, &function);
    for (const auto& [name, value] : type.constants) {
        lua_pushnumber(lua, value);
        lua_setfield(lua, -2, name.c_str());
    }
    if (!type.properties.empty() || type.exported.size() > 1) {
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
    SetClosure(lua, "__index", type.container ? &OnContainer<ReadItem> : &ReadMember, &type);
    SetClosure(lua, "__newindex", type.container ? &OnContainer<WriteItem> : &WriteMember, &type);
    if (type.container) SetClosure(lua, "__len", &OnContainer<CountItems>, &type);
    SetClosure(lua, "__tostring", &DescribeObject, &type);
    SetClosure(lua, "__gc", &ReleaseObject, this);
    lua_pushboolean(lua, false);
    lua_setfield(lua, -2, "__metatable");
    SlotsOf(type).metatable = Store(Stack());

    // The table of existing handles has weak values, so that unused handles can be collected.
    lua_newtable(lua);
    lua_createtable(lua, 0, 1);
    lua_pushliteral(lua, "v");
    lua_setfield(lua, -2, "__mode");
    lua_setmetatable(lua, -2);
    SlotsOf(type).objects = Store(Stack());
}

void ScriptState::PushObject(ScriptStack stack, const ScriptObject& object) {
    lua_State* lua = stack.Lua();
    const ScriptClass& type = ScriptClasses::Get().Of(object.Type());
    if (type.twin.replaces) {
        if (const ScriptObject other = object.Twin(); other.Alive()) return PushObject(stack, other);
    }
    if (!SlotsOf(type).metatable) OpenHandles(type);
    const ClassSlots slots = SlotsOf(type);
    const auto key = static_cast<double>(reinterpret_cast<uintptr_t>(object.Address()));

    lua_rawgeti(lua, LUA_REGISTRYINDEX, slots.objects);
    lua_pushnumber(lua, key);
    lua_rawget(lua, -2);
    const ScriptObject* existing = ObjectAt(stack, -1);
    if (!existing || *existing != object) {
        stack.Pop();
        new (lua_newuserdata(lua, sizeof(ObjectHandle))) ObjectHandle{.object = object};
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

const ScriptObject* ObjectAt(ScriptStack stack, int position) {
    if (stack.TypeOf(position) != ScriptStack::Type::Object) return nullptr;
    if (lua_objlen(stack.Lua(), position) != sizeof(ObjectHandle)) return nullptr;
    const auto* handle = static_cast<const ObjectHandle*>(lua_touserdata(stack.Lua(), position));
    return handle->mark == &ObjectHandle::kMark ? &handle->object : nullptr;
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
    stack.Pop();
    return object;
}

}  // namespace Quillory
