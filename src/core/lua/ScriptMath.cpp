/*
 * Passes small float records such as vectors between C++ and Lua as tables, with one number field
 * per letter of a `ScriptRecord`, and exports their functions and operators. `OpenRecords` turns
 * the global table of each type into its metatable and files it in the registry, where `Push` and
 * `Fits` look it up. It must therefore run once the global tables exist and before the first
 * `Push`, or records would get no metatable and so no operators or methods.
 */
#include "core/lua/ScriptMath.h"

#include <lua.hpp>

#include "core/lua/ScriptExport.h"
#include "core/lua/ScriptState.h"

namespace Quillory {

namespace {

/// Pushes the field; nothing for a value that is no table.
void GetLetter(ScriptStack stack, int position, char letter) {
    const char name[] = {letter, 0};
    stack.GetField(position, name);
}

}  // namespace

// `values` must hold one float for each letter, in the same order.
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

// Exact for a table with the metatable of this type, Converts for another one whose first letter
// holds a number. With letters "xy", {x = 1} thus converts here, and only `Read` raises the error
// about y.
Fit ScriptRecord::Fits(ScriptStack stack, int position) const {
    if (stack.KindOf(position) != ScriptStack::Kind::Table) return Fit::No;
    lua_State* lua = stack.Lua();
    // Without a metatable this pushes nothing, so the two values are dropped only inside the
    // branch.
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
            // A missing "a" counts as 1, and another missing field is an error: with letters
            // "rgba", {r = 1, g = 0, b = 0} reads as 1, 0, 0, 1.
            if (*letter != 'a') ThrowWrongKind(stack, position, type);
            value = 1;
        }
        // Dropped before the next letter, so that a `position` counted from the top stays right.
        stack.Drop();
        *values++ = static_cast<float>(value);
    }
}

void ScriptState::OpenRecords() {
    for (const char* type : {"Vector2", "Vector3", "Vector4", "Quaternion", "Color"}) {
        lua_getglobal(mMain, type);
        // The copy makes the table its own `__index`, so that a record finds functions such as
        // `Length` in it. Each `lua_setfield` pops one value, which leaves the stack as it was.
        lua_pushvalue(mMain, -1);
        lua_setfield(mMain, -2, "__index");
        lua_setfield(mMain, LUA_REGISTRYINDEX, type);
    }
}

namespace {

using Part = std::optional<float>;

/// What vectors of every size can do; the names with underscores are operators.
template <class Vector>
void ExportVector(ScriptTableExports& exports) {
    exports.Function<[](const Vector& a, const Vector& b) { return a + b; }>("__add");
    exports.Function<[](const Vector& a, const Vector& b) { return a - b; }>("__sub");
    exports.Function<[](const Vector& a, float scale) { return a * scale; }>("__mul");
    // Lua passes the operands in written order, so 2 * v needs this overload and v * 2 the one
    // above.
    exports.Function<[](float scale, const Vector& a) { return a * scale; }>("__mul");
    exports.Function<[](const Vector& a, float scale) { return a / scale; }>("__div");
    // Lua passes the operand of a unary minus twice, hence the unused second parameter.
    exports.Function<[](const Vector& a, const Vector&) { return -a; }>("__unm");
    exports.Function<[](const Vector& a, const Vector& b) { return a == b; }>("__eq");
    exports.Function<[](const Vector& a) { return a.Length(); }>("Length");
    exports.Function<[](const Vector& a) { return a.Normalized(); }>("Normalized");
    exports.Function<[](const Vector& a, const Vector& b) { return Dot(a, b); }>("Dot");
    exports.Function<[](const Vector& a, const Vector& b) { return Distance(a, b); }>("Distance");
}

}  // namespace

SCRIPT_TABLE(Vector2) {
    exports.Function<[](Part x, Part y) { return Vector2{x.value_or(0), y.value_or(0)}; }>("New");
    ExportVector<Vector2>(exports);
}

SCRIPT_TABLE(Vector3) {
    exports.Function<[](Part x, Part y, Part z) {
        return Vector3{x.value_or(0), y.value_or(0), z.value_or(0)};
    }>("New");
    ExportVector<Vector3>(exports);
    exports.Function<[](const Vector3& a, const Vector3& b) { return Cross(a, b); }>("Cross");
    exports.Function<[](const Vector3& a, const Vector3& b) { return Angle(a, b); }>("Angle");
    exports.Function<[](const Vector3& from, const Vector3& to, float part) { return Lerp(from, to, part); }>("Lerp");
    exports.Function<[](const Vector3& from, const Vector3& to, float step) { return MoveTowards(from, to, step); }>(
        "MoveTowards");
}

// Doesn't use `ExportVector`, so scripts get no arithmetic and no `Length` for this type.
SCRIPT_TABLE(Vector4) {
    exports.Function<[](Part x, Part y, Part z, Part w) {
        return Vector4{x.value_or(0), y.value_or(0), z.value_or(0), w.value_or(0)};
    }>("New");
    exports.Function<[](const Vector4& a, const Vector4& b) { return a == b; }>("__eq");
}

SCRIPT_TABLE(Quaternion) {
    exports.Function<[](Part x, Part y, Part z, Part w) {
        // w defaults to 1, because 0, 0, 0, 1 is the rotation that changes nothing.
        return Quaternion{x.value_or(0), y.value_or(0), z.value_or(0), w.value_or(1)};
    }>("New");
    exports.Function<[](const Quaternion& a, const Quaternion& b) { return a * b; }>("__mul");
    exports.Function<[](const Quaternion& a, const Vector3& v) { return a * v; }>("__mul");
    exports.Function<[](const Quaternion& a, const Quaternion& b) { return a == b; }>("__eq");
    exports.Function<[](const Vector3& angles) { return Quaternion::Euler(angles); }>("Euler");
    // `Euler` is overloaded in C++, so taking its address needs a signature. Scripts can pass one
    // vector or three numbers.
    exports.Function<Overload<Quaternion(float, float, float)>(&Quaternion::Euler)>("Euler");
    exports.Function<&Quaternion::AngleAxis>();
    exports.Function<[](const Vector3& forward) { return Quaternion::LookRotation(forward); }>("LookRotation");
    exports.Function<[](const Quaternion& a) { return a.EulerAngles(); }>("EulerAngles");
    exports.Function<[](const Quaternion& a) { return a.Inverse(); }>("Inverse");
    exports.Function<static_cast<Quaternion (*)(const Quaternion&, const Quaternion&, float)>(&Slerp)>("Slerp");
}

SCRIPT_TABLE(Color) {
    exports.Function<[](Part r, Part g, Part b, Part a) {
        // Alpha defaults to 1, as `Read` assumes for a missing "a".
        return Color{r.value_or(0), g.value_or(0), b.value_or(0), a.value_or(1)};
    }>("New");
    exports.Function<[](const Color& a, const Color& b) { return a == b; }>("__eq");
}

}  // namespace Quillory
