/*
 * Forwards stack operations to the Lua C API on the `lua_State` that the object holds, so copies
 * of a `ScriptStack` work on the same stack. Table access is raw and bypasses metatables. The push
 * functions don't check for room, so callers need `Reserve` before pushing many values.
 */
#include "core/lua/binding/ScriptStack.h"

#include <lua.hpp>

#include "engine/base/Error.h"

namespace Quillory {

int ScriptStack::Count() const {
    return lua_gettop(mLua);
}

void ScriptStack::Pop(int count) const {
    lua_pop(mLua, count);
}

void ScriptStack::SetCount(int count) const {
    lua_settop(mLua, count);
}

void ScriptStack::Reserve(int count) const {
    if (!lua_checkstack(mLua, count)) throw Error("too many values for a script call");
}

ScriptStack::Type ScriptStack::TypeOf(int position) const {
    // The cast relies on the enumerators matching Lua's type codes, from `LUA_TNONE` (-1) to
    // `LUA_TTHREAD` (8).
    return static_cast<Type>(lua_type(mLua, position));
}

const char* ScriptStack::TypeName(int position) const {
    return IsNil(position) ? "nil" : lua_typename(mLua, lua_type(mLua, position));
}

bool ScriptStack::Bool(int position) const {
    return lua_toboolean(mLua, position);
}

bool ScriptStack::Number(int position, double& value) const {
    value = lua_tonumber(mLua, position);
    // `lua_tonumber` also returns 0 on failure, so a zero needs the second check to tell "0" from
    // "abc".
    return value != 0 || lua_isnumber(mLua, position);
}

bool ScriptStack::String(int position, std::string_view& value) const {
    size_t length = 0;
    // This turns a number on the stack into a string in place, which would confuse `NextPair` if
    // the number is its key.
    const char* text = lua_tolstring(mLua, position, &length);
    value = {text, length};
    return text;
}

void ScriptStack::PushNil() const {
    lua_pushnil(mLua);
}

void ScriptStack::PushBool(bool value) const {
    lua_pushboolean(mLua, value);
}

void ScriptStack::PushNumber(double value) const {
    lua_pushnumber(mLua, value);
}

void ScriptStack::PushString(std::string_view value) const {
    lua_pushlstring(mLua, value.data(), value.size());
}

void ScriptStack::PushCopy(int position) const {
    lua_pushvalue(mLua, position);
}

void ScriptStack::NewTable(int items, int fields) const {
    lua_createtable(mLua, items, fields);
}

int ScriptStack::Length(int table) const {
    return static_cast<int>(lua_objlen(mLua, table));
}

void ScriptStack::GetItem(int table, int index) const {
    lua_rawgeti(mLua, table, index);
}

void ScriptStack::GetField(int table, const char* name) const {
    // Pushing the name moves a table at -1 to -2, while positions from the bottom stay valid.
    const int position = table < 0 ? table - 1 : table;
    lua_pushstring(mLua, name);
    lua_rawget(mLua, position);
}

void ScriptStack::SetItem(int table, int index) const {
    lua_rawseti(mLua, table, index);
}

void ScriptStack::SetField(int table, const char* name) const {
    const int position = table < 0 ? table - 1 : table;
    lua_pushstring(mLua, name);
    // `lua_rawset` expects the key below the value.
    lua_insert(mLua, -2);
    lua_rawset(mLua, position);
}

void ScriptStack::SetPair(int table) const {
    // A negative position counts the key and value too: -3 is the table directly below them.
    lua_rawset(mLua, table);
}

bool ScriptStack::NextPair(int table) const {
    return lua_next(mLua, table);
}

}  // namespace Quillory
