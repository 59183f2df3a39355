#include "core/lua/binding/ScriptMath.h"

#include <lua.hpp>

#include "core/lua/binding/ScriptExport.h"
#include "core/lua/binding/ScriptState.h"

namespace Quillory {

namespace {

/// Defines the vectors, quaternions and colours of scripts. This is Lua, because calling native code would take longer
/// than the calculations. As in native code, vectors are equal if they are less than 1e-5 apart, and normalizing a
/// vector shorter than 1e-5 returns zero.
constexpr char kVectorScript[] = R"lua(
Vector2 = {}
local V2, V3, V4, Quaternion, Color = Vector2, Vector3, Vector4, Quaternion, Color
local setmetatable, type, tonumber, sqrt = setmetatable, type, tonumber, math.sqrt

function V2.New(x, y) return setmetatable({x = x or 0, y = y or 0}, V2) end
function V3.New(x, y, z) return setmetatable({x = x or 0, y = y or 0, z = z or 0}, V3) end
function V4.New(x, y, z, w) return setmetatable({x = x or 0, y = y or 0, z = z or 0, w = w or 0}, V4) end
function Quaternion.New(x, y, z, w)
    return setmetatable({x = x or 0, y = y or 0, z = z or 0, w = w or 1}, Quaternion)
end
function Color.New(r, g, b, a) return setmetatable({r = r or 0, g = g or 0, b = b or 0, a = a or 1}, Color) end

function V2.__add(a, b) return setmetatable({x = a.x + b.x, y = a.y + b.y}, V2) end
function V2.__sub(a, b) return setmetatable({x = a.x - b.x, y = a.y - b.y}, V2) end
function V2.__div(a, scale) return setmetatable({x = a.x / scale, y = a.y / scale}, V2) end
function V2.__unm(a) return setmetatable({x = -a.x, y = -a.y}, V2) end
function V2.__mul(a, scale)
    if type(a) == "number" then a, scale = scale, a end
    scale = tonumber(scale)
    return setmetatable({x = a.x * scale, y = a.y * scale}, V2)
end
function V2.Dot(a, b) return a.x * b.x + a.y * b.y end
function V2.Length(a) return sqrt(a.x * a.x + a.y * a.y) end
function V2.Distance(a, b)
    local x, y = a.x - b.x, a.y - b.y
    return sqrt(x * x + y * y)
end

function V3.__add(a, b) return setmetatable({x = a.x + b.x, y = a.y + b.y, z = a.z + b.z}, V3) end
function V3.__sub(a, b) return setmetatable({x = a.x - b.x, y = a.y - b.y, z = a.z - b.z}, V3) end
function V3.__div(a, scale) return setmetatable({x = a.x / scale, y = a.y / scale, z = a.z / scale}, V3) end
function V3.__unm(a) return setmetatable({x = -a.x, y = -a.y, z = -a.z}, V3) end
function V3.__mul(a, scale)
    if type(a) == "number" then a, scale = scale, a end
    scale = tonumber(scale)
    return setmetatable({x = a.x * scale, y = a.y * scale, z = a.z * scale}, V3)
end
function V3.Dot(a, b) return a.x * b.x + a.y * b.y + a.z * b.z end
function V3.Length(a) return sqrt(a.x * a.x + a.y * a.y + a.z * a.z) end
function V3.Distance(a, b)
    local x, y, z = a.x - b.x, a.y - b.y, a.z - b.z
    return sqrt(x * x + y * y + z * z)
end
function V3.Cross(a, b) return V3.New(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x) end

for _, V in ipairs({V2, V3}) do
    function V.__eq(a, b) return V.Distance(a, b) < 1e-5 end
    function V.Normalized(a)
        local length = V.Length(a)
        return length > 1e-5 and V.__div(a, length) or V.New()
    end
end
)lua";

/// Returns whether a table was created as this type, for example with `Vector3.New`. It then has the type's metatable.
bool WasCreatedAs(const char* type, ScriptStack stack, int position) {
    lua_State* lua = stack.Lua();
    if (!lua_getmetatable(lua, position)) return false;
    luaL_getmetatable(lua, type);
    const bool isSameType = lua_rawequal(lua, -1, -2);
    stack.Pop(2);
    return isSameType;
}

/// Pushes the field whose name is this letter.
void GetLetter(ScriptStack stack, int position, char letter) {
    const char name[] = {letter, 0};
    stack.GetField(position, name);
}

}  // namespace

void ScriptVectorLayout::Push(ScriptStack stack, const float* values) const {
    stack.NewTable(0, static_cast<int>(std::strlen(letters)));
    for (const char* letter = letters; *letter; ++letter) {
        const char name[] = {*letter, 0};
        stack.PushNumber(*values++);
        stack.SetField(-2, name);
    }
    luaL_getmetatable(stack.Lua(), type);
    lua_setmetatable(stack.Lua(), -2);
}

// Rates how well a script's value fits this type, to choose between overloads of a function. Accepts any table that has
// all fields of the type. For {x = 1, y = 2, z = 3}, Vector3 is a better fit than Vector2, which would ignore `z`.
Fit ScriptVectorLayout::Fits(ScriptStack stack, int position) const {
    if (stack.TypeOf(position) != ScriptStack::Type::Table) return Fit::No;

    if (WasCreatedAs(type, stack, position)) return Fit::Exact;

    // Colours don't need the field "a": without it, they are opaque.
    const bool isColor = letters[0] == 'r';
    const std::string_view possibleFields = isColor ? "rgb" : "xyzw";
    int ignoredFields = 0;
    for (const char field : possibleFields) {
        GetLetter(stack, position, field);
        const bool isNumber = stack.TypeOf(-1) == ScriptStack::Type::Number;
        stack.Pop();
        const bool isRequired = std::strchr(letters, field) != nullptr;
        if (isRequired && !isNumber) return Fit::No;
        if (isNumber && !isRequired) ++ignoredFields;
    }
    return Worsen(Fit::Converts, ignoredFields);
}

void ScriptVectorLayout::Read(ScriptStack stack, int position, float* values) const {
    if (stack.TypeOf(position) != ScriptStack::Type::Table) ThrowWrongType(stack, position, type);
    for (const char* letter = letters; *letter; ++letter) {
        double value;
        GetLetter(stack, position, *letter);
        if (!stack.Number(-1, value)) {
            // Colours without an alpha value are opaque.
            if (*letter != 'a') ThrowWrongType(stack, position, type);
            value = 1;
        }
        stack.Pop();
        *values++ = static_cast<float>(value);
    }
}

void ScriptState::OpenVectorTypes() {
    Load(kVectorScript, "=vectors")();
    // The table of each type, such as `Vector3`, is also the metatable of its values. Therefore, its member `__index`
    // must be the table itself, so that `v:Length()` calls `Vector3.Length`. `ScriptVectorLayout` finds the metatable
    // under the type's name in the registry.
    for (const char* type : {"Vector2", "Vector3", "Vector4", "Quaternion", "Color"}) {
        lua_getglobal(mMain, type);                    // Push the table.
        lua_pushvalue(mMain, -1);                      // Push it again.
        lua_setfield(mMain, -2, "__index");            // Pops one of the two.
        lua_setfield(mMain, LUA_REGISTRYINDEX, type);  // Pops the other one.
    }
}

// Functions of the script tables `Vector3`, `Quaternion` and `Color`. Where a C++ function is overloaded, a lambda or
// `Overload` selects one version. Methods and operators always need a lambda: scripts pass vectors as tables, and a
// method can only be called on an object.

SCRIPT_TABLE(Vector3) {
    exports.Function<[](const Vector3& a, const Vector3& b) { return Angle(a, b); }>("Angle");
    exports.Function<[](const Vector3& from, const Vector3& to, float part) { return Lerp(from, to, part); }>("Lerp");
    exports.Function<[](const Vector3& from, const Vector3& to, float step) { return MoveTowards(from, to, step); }>(
        "MoveTowards");
}

SCRIPT_TABLE(Vector4) {
    exports.Function<[](const Vector4& a, const Vector4& b) { return a == b; }>("__eq");
}

// Functions whose names begin with "__" are operators: the interpreter calls "__mul" for `a * b`. If there are several
// with the same name, it calls the one that fits the types of the operands.
SCRIPT_TABLE(Quaternion) {
    exports.Function<[](const Quaternion& a, const Quaternion& b) { return a * b; }>("__mul");
    exports.Function<[](const Quaternion& a, const Vector3& v) { return a * v; }>("__mul");
    exports.Function<[](const Quaternion& a, const Quaternion& b) { return a == b; }>("__eq");
    exports.Function<[](const Vector3& angles) { return Quaternion::Euler(angles); }>("Euler");
    exports.Function<Overload<Quaternion(float, float, float)>(&Quaternion::Euler)>("Euler");
    exports.Function<&Quaternion::AngleAxis>();
    exports.Function<[](const Vector3& forward) { return Quaternion::LookRotation(forward); }>("LookRotation");
    exports.Function<[](const Quaternion& a) { return a.EulerAngles(); }>("EulerAngles");
    exports.Function<[](const Quaternion& a) { return a.Inverse(); }>("Inverse");
    exports.Function<Overload<Quaternion(const Quaternion&, const Quaternion&, float)>(&Slerp)>("Slerp");
}

SCRIPT_TABLE(Color) {
    exports.Function<[](const Color& a, const Color& b) { return a == b; }>("__eq");
}

}  // namespace Quillory
