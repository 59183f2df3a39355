#include "core/lua/ScriptMath.h"

#include <lua.hpp>

namespace Quillory {

namespace {

/// Pushes the field; nothing for a value that is no table.
void GetLetter(ScriptStack stack, int position, char letter) {
    const char name[] = {letter, 0};
    stack.GetField(position, name);
}

}  // namespace

void ScriptRecord::Push(ScriptStack stack, const float* values) const {
    stack.NewTable(0, static_cast<int>(std::strlen(letters)));
    for (const char* letter = letters; *letter; ++letter) {
        const char name[] = {*letter, 0};
        stack.PushNumber(*values++);
        stack.SetField(-2, name);
    }
    luaL_getmetatable(stack.Lua(), type);
    lua_setmetatable(stack.Lua(), -2);
}

Fit ScriptRecord::Fits(ScriptStack stack, int position) const {
    if (stack.KindOf(position) != ScriptStack::Kind::Table) return Fit::No;
    lua_State* lua = stack.Lua();
    if (lua_getmetatable(lua, position)) {
        luaL_getmetatable(lua, type);
        const bool same = lua_rawequal(lua, -1, -2);
        stack.Drop(2);
        if (same) return Fit::Exact;
    }
    GetLetter(stack, position, letters[0]);
    const bool similar = stack.KindOf(-1) == ScriptStack::Kind::Number;
    stack.Drop();
    return similar ? Fit::Converts : Fit::No;
}

void ScriptRecord::Read(ScriptStack stack, int position, float* values) const {
    if (stack.KindOf(position) != ScriptStack::Kind::Table) ThrowWrongKind(stack, position, type);
    for (const char* letter = letters; *letter; ++letter) {
        double value;
        GetLetter(stack, position, *letter);
        if (!stack.Number(-1, value)) {
            if (*letter != 'a') ThrowWrongKind(stack, position, type);
            value = 1;
        }
        stack.Drop();
        *values++ = static_cast<float>(value);
    }
}

}  // namespace Quillory
