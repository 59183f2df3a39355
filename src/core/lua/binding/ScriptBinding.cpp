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
    const auto nameForErrors = [&] { return function.fullName; };
    return CallNative(lua, nameForErrors,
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

// In the functions below, `object` may be null if the property is static.

/// Returns the address of the variable behind a property.
void* Locate(const ScriptProperty& property, const ScriptObject* object) {
    void* const owner = property.IsStatic() ? nullptr : object->Cast(*property.owner, /*writable=*/false);
    return const_cast<void*>(property.locate(owner));
}

/// Pushes the value of a property. The object is at position 1 of the stack, where the getter expects it.
void PushProperty(ScriptStack stack, const ScriptProperty& property, const ScriptObject* object) {
    if (property.accessor) {
        property.accessor->get(stack, property.IsStatic() ? ScriptObject() : *object, Locate(property, object));
    } else {
        property.get.signature->call(stack, property.get.target);
    }
}

/// Changes a property. The stack contains the object or class, the property's name and the new value.
void SetProperty(ScriptStack stack, const ScriptProperty& property, const ScriptObject* object) {
    // A property is either a variable, which has an `accessor`, or it has a getter and perhaps a setter.
    const bool isVariable = property.accessor != nullptr;
    const bool writable = isVariable ? property.accessor->set != nullptr : property.set.signature != nullptr;
    if (!writable || (!property.IsStatic() && object->ReadOnly())) throw Error("may only be read");
    if (isVariable) return property.accessor->set(stack, Locate(property, object));

    // The setter expects the value right after the object. Move it there, but keep the name on the stack: an error
    // message may need it.
    lua_insert(stack.Lua(), 2);
    property.set.signature->call(stack, property.set.target);
}

/// `__index` of classes and objects. Arguments: an object or the table of a class, and the member's name. Functions,
/// including those added by scripts, take precedence over properties, and a class's own members over inherited ones.
int ReadMember(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    const std::string_view name = MemberName(ScriptStack(lua));
    const auto nameForErrors = [&] { return FullMemberName(type, name); };
    return CallNative(lua, nameForErrors, [&](ScriptStack stack, ScriptState& state) {
        // Null for the table of a class. `FindProperty` then only finds static properties.
        const ScriptObject* object = ObjectAt(stack, 1);
        for (const ScriptClass* candidate : type.classesToSearch) {
            // The table of the class contains its functions and constants.
            if (state.PushTable(stack, *candidate)) {
                stack.PushCopy(2);    // Push the member's name.
                lua_rawget(lua, -2);  // Replace the name with the member, or with nil.
                if (!stack.IsNil(-1)) return 1;
                stack.Pop(2);  // Remove the nil and the table.
            }

            const ScriptProperty* property = candidate->FindProperty(name, object);
            if (!property) continue;
            if (!property->IsStatic()) CheckAlive(*object, type);
            PushProperty(stack, *property, object);
            return 1;
        }
        return 0;  // There is no such member, so the script receives nil.
    });
}

/// `__newindex` of classes and objects. Arguments: an object or the table of a class, the member's name, and its value.
/// Scripts may also add functions to the table of a class.
int WriteMember(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    const std::string_view name = MemberName(ScriptStack(lua));
    const auto nameForErrors = [&] { return FullMemberName(type, name); };
    return CallNative(lua, nameForErrors, [&](ScriptStack stack, ScriptState&) {
        // Null for the table of a class, which only has static properties.
        const ScriptObject* object = ObjectAt(stack, 1);
        for (const ScriptClass* candidate : type.classesToSearch) {
            const ScriptProperty* property = candidate->FindProperty(name, object);
            if (!property) continue;
            if (!property->IsStatic()) CheckAlive(*object, type);
            SetProperty(stack, *property, object);
            return 0;
        }

        const bool addsFunction = stack.TypeOf(1) == ScriptStack::Type::Table && lua_isfunction(lua, 3);
        if (!addsFunction) throw Error("there is no such field");
        stack.SetPair(1);  // Stores the last two arguments, the name and the function, in the table of the class.
        return 0;
    });
}

/// Calls an operator of a native list or map, whose handle is the first argument. The key and the new value follow at
/// the positions `ScriptContainer::kKey` and `kValue`.
template <int (*kOperator)(ScriptStack, const ScriptContainer&, const ScriptObject&)>
int OnContainer(lua_State* lua) {
    const auto& type = Upvalue<ScriptClass>(lua, 1);
    const auto nameForErrors = [] { return "container"; };
    return CallNative(lua, nameForErrors, [&](ScriptStack stack, ScriptState&) {
        return kOperator(stack, *type.container, CheckAlive(need(ObjectAt(stack, 1), "container"), type));
    });
}

/// Implements `#container`.
int CountItems(ScriptStack stack, const ScriptContainer& container, const ScriptObject& object) {
    stack.PushNumber(static_cast<double>(container.size(object.Address())));
    return 1;
}

/// Implements `container[key]`.
int ReadItem(ScriptStack stack, const ScriptContainer& container, const ScriptObject& object) {
    if (stack.IsNil(ScriptContainer::kKey)) return 0;
    container.get(stack, object.Address());
    return 1;
}

/// Implements `container[key] = value`. Nil removes the item of a map, or the last item of a list.
int WriteItem(ScriptStack stack, const ScriptContainer& container, const ScriptObject& object) {
    if (!container.set || object.ReadOnly()) throw Error("may only be read");

    // A destroyed object isn't a valid key, except for removing its item.
    constexpr int kKey = ScriptContainer::kKey;
    const ScriptObject* key = ObjectAt(stack, kKey);
    const bool isDestroyed = key && !key->Alive();
    const bool removesItem = stack.IsNil(ScriptContainer::kValue);
    if (stack.IsNil(kKey) || (isDestroyed && !removesItem)) ThrowWrongType(stack, kKey, "key");

    container.set(stack, object.Address());
    return 0;
}

/// `__tostring` of handles. Returns a text such as "Door: 0x7f12a4", or "Door (gone)" for a destroyed object.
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

/// The Lua function that `PushNativeFunction` creates. Its upvalues are the handle of an object, and the address of the
/// native function to call with this object.
int CallNativeFunction(lua_State* lua) {
    const auto nameForErrors = [] { return "native function"; };
    return CallNative(lua, nameForErrors, [lua](ScriptStack stack, ScriptState&) {
        using Function = int (*)(ScriptStack, const ScriptObject&);
        const auto call = reinterpret_cast<Function>(lua_touserdata(lua, lua_upvalueindex(2)));
        // Copy the reference, because the call may release the function that contains it.
        const ScriptObject object = Upvalue<ObjectHandle>(lua, 1).object;
        return call(stack, object);
    });
}

/// Adds a function to the table on top of the stack, which stays there. The function can read `upvalue` as its first
/// upvalue.
void SetClosure(lua_State* lua, const char* name, lua_CFunction function, const void* upvalue) {
    lua_pushlightuserdata(lua, const_cast<void*>(upvalue));
    lua_pushcclosure(lua, function, 1);
    lua_setfield(lua, -2, name);
}

/// Keeps scripts from reading or replacing the metatable on top of the stack.
void ProtectMetatable(lua_State* lua) {
    lua_pushboolean(lua, false);
    lua_setfield(lua, -2, "__metatable");
}

/// Replaces the table on top of the stack with its member table of this name. Creates the member if necessary.
void OpenMemberTable(ScriptStack stack, const std::string& name) {
    // The comments show the top of the stack after each call. At first, it is: parent
    stack.GetField(-1, name.c_str());  // parent, member
    if (stack.TypeOf(-1) != ScriptStack::Type::Table) {
        stack.Pop();                       // parent
        stack.NewTable(0, 0);              // parent, member
        stack.PushCopy(-1);                // parent, member, member
        stack.SetField(-3, name.c_str());  // parent, member
    }
    lua_remove(stack.Lua(), -2);  // member
}

}  // namespace

void ScriptState::OpenClasses() {
    for (const ScriptClass& type : ScriptClasses::Get().All()) {
        if (!type.name.empty()) CreateClassTable(type);
    }
    OpenVectorTypes();
    Load(kListScript, "=lists")();
}

void ScriptState::CreateClassTable(const ScriptClass& type) {
    lua_State* lua = mMain;
    // Push the table of all global variables, and replace it with the table of the class: for "Door.Lock", with the
    // member "Door", then with the member "Lock" of that table.
    lua_pushvalue(lua, LUA_GLOBALSINDEX);
    for (const std::string_view part : SplitFields(type.name, '.')) OpenMemberTable(Stack(), std::string(part));

    // Add the members to the table, which stays on top of the stack.
    for (const auto& [name, function] : type.functions) SetClosure(lua, name.c_str(), &CallExported, &function);
    for (const auto& [name, value] : type.constants) {
        lua_pushnumber(lua, value);
        lua_setfield(lua, -2, name.c_str());
    }

    // Properties and inherited members aren't in the table: a metatable finds them when they are used. The first of the
    // `classesToSearch` is `type` itself.
    const bool inheritsMembers = type.classesToSearch.size() > 1;
    if (!type.properties.empty() || inheritsMembers) {
        lua_newtable(lua);
        SetClosure(lua, "__index", &ReadMember, &type);
        SetClosure(lua, "__newindex", &WriteMember, &type);
        ProtectMetatable(lua);
        lua_setmetatable(lua, -2);
    }
    SlotsOf(type).table = PopToRegistry(Stack());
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

void ScriptState::CreateHandleTables(const ScriptClass& type) {
    const ScriptStack stack = Stack();
    lua_State* lua = stack.Lua();

    // The metatable of the handles.
    lua_newtable(lua);
    SetClosure(lua, "__index", type.container ? &OnContainer<ReadItem> : &ReadMember, &type);
    SetClosure(lua, "__newindex", type.container ? &OnContainer<WriteItem> : &WriteMember, &type);
    if (type.container) SetClosure(lua, "__len", &OnContainer<CountItems>, &type);
    SetClosure(lua, "__tostring", &DescribeObject, &type);
    SetClosure(lua, "__gc", &ReleaseObject, this);
    ProtectMetatable(lua);
    SlotsOf(type).metatable = PopToRegistry(stack);

    // The table of existing handles has weak values, so that unused handles can be collected.
    lua_newtable(lua);
    lua_createtable(lua, 0, 1);
    lua_pushliteral(lua, "v");
    lua_setfield(lua, -2, "__mode");
    lua_setmetatable(lua, -2);
    SlotsOf(type).handles = PopToRegistry(stack);
}

// Scripts hold a native object through a handle, which is a small block of the interpreter's memory. This pushes the
// handle of an object, and creates it if necessary.
void ScriptState::PushObject(ScriptStack stack, const ScriptObject& object) {
    lua_State* lua = stack.Lua();
    const ScriptClass& type = ScriptClasses::Get().Of(object.Type());

    // Scripts use some pairs of objects as a single one. For a `RectTransform`, for example, push its `Transform`.
    if (type.twin.replaces) {
        if (const ScriptObject twin = object.Twin(); twin.Alive()) return PushObject(stack, twin);
    }

    if (!SlotsOf(type).metatable) CreateHandleTables(type);
    const ClassSlots slots = SlotsOf(type);

    // Look for an existing handle, so that scripts can compare objects with `==`. The comments show the top of the
    // stack after each call.
    const auto address = static_cast<double>(reinterpret_cast<uintptr_t>(object.Address()));
    lua_rawgeti(lua, LUA_REGISTRYINDEX, slots.handles);  // handles
    lua_pushnumber(lua, address);                        // handles, address
    lua_rawget(lua, -2);                                 // handles, handle or nil

    // Replace a handle that was created for an earlier object at this address, or that gives other access to this one
    // (read-only or not).
    const ScriptObject* existing = ObjectAt(stack, -1);
    const bool canUseExisting = existing && *existing == object;
    if (!canUseExisting) {
        stack.Pop();  // handles
        new (lua_newuserdata(lua, sizeof(ObjectHandle))) ObjectHandle{.object = object};
        lua_rawgeti(lua, LUA_REGISTRYINDEX, slots.metatable);  // handles, handle, metatable
        lua_setmetatable(lua, -2);                             // handles, handle
        lua_pushnumber(lua, address);                          // handles, handle, address
        lua_pushvalue(lua, -2);                                // handles, handle, address, handle
        lua_rawset(lua, -4);                                   // handles, handle
    }
    lua_remove(lua, -2);  // handle
}

void PushObject(ScriptStack stack, const ScriptObject& object) {
    ScriptState::Of(stack.Lua()).PushObject(stack, object);
}

const ScriptObject* ObjectAt(ScriptStack stack, int position) {
    if (stack.TypeOf(position) != ScriptStack::Type::Object) return nullptr;
    // Compare the size first, because the userdata of a library may be too small to contain a `mark`.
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
    lua_getupvalue(stack.Lua(), position, 1);  // Push the handle of the object.
    const ScriptObject* object = ObjectAt(stack, -1);
    stack.Pop();  // The function keeps the handle alive.
    return object;
}

}  // namespace Quillory
