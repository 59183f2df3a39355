#pragma once

#include <string_view>

struct lua_State;

namespace Quillory {

/// The stack for passing values between scripts and native code. Positions count up from 1 at the bottom, or down from
/// -1 at the top. None of these functions runs script code.
class ScriptStack {
public:
    enum class Type { Missing = -1, Nil, Bool, Pointer, Number, String, Table, Function, Object, Routine };

    explicit ScriptStack(lua_State* lua) : mLua(lua) {}
    lua_State* Lua() const { return mLua; }

    int Count() const;
    void Pop(int count = 1) const;
    /// Sets the number of values on the stack. Drops values from the top, or adds nils.
    void SetCount(int count) const;
    /// Makes room for `count` more values on the stack. At the start of a call, there is already room for about a
    /// dozen.
    void Reserve(int count) const;

    Type TypeOf(int position) const;
    /// Whether the value is nil or missing.
    bool IsNil(int position) const { return TypeOf(position) <= Type::Nil; }
    /// Returns the name of the value's type for error messages.
    const char* TypeName(int position) const;

    bool Bool(int position) const;
    /// Reads a number, or a string that contains one. Returns false for other values.
    bool Number(int position, double& value) const;
    /// Reads a string or a number. Returns false for other values. The text is valid as long as the value exists.
    bool String(int position, std::string_view& value) const;

    void PushNil() const;
    void PushBool(bool value) const;
    void PushNumber(double value) const;
    void PushString(std::string_view value) const;
    void PushCopy(int position) const;

    void NewTable(int items, int fields) const;
    int Length(int table) const;
    /// `GetItem` and `GetField` push a value from the table, or nil if there is none.
    void GetItem(int table, int index) const;
    void GetField(int table, const char* name) const;
    /// `SetItem` and `SetField` pop a value and store it in the table.
    void SetItem(int table, int index) const;
    void SetField(int table, const char* name) const;
    /// Pops a value and the key below it, and stores them in the table.
    void SetPair(int table) const;
    /// Iterates over a table: pops the previous key (nil for the first call), and pushes the next key and its value. At
    /// the end of the table, returns false and pushes nothing.
    bool NextPair(int table) const;

private:
    lua_State* mLua;
};

}  // namespace Quillory
