#pragma once

#include <string_view>

struct lua_State;

namespace Quillory {

/// The values that a call passes between scripts and native code. Positions count from 1, or back from -1, the top.
/// Nothing here runs script code.
class ScriptStack {
public:
    enum class Kind { Missing = -1, Nothing, Bool, Pointer, Number, Text, Table, Function, Object, Routine };

    explicit ScriptStack(lua_State* lua) : mLua(lua) {}
    lua_State* Lua() const { return mLua; }

    int Count() const;
    void Drop(int count = 1) const;
    /// Sets how many values there are: drops some, or fills up with nothing.
    void SetCount(int count) const;
    /// Makes room for more values than the dozen that a call may always push.
    void Reserve(int count) const;

    Kind KindOf(int position) const;
    /// Whether the value is nothing, or the position lies past the last argument.
    bool IsNothing(int position) const { return KindOf(position) <= Kind::Nothing; }
    /// What the message for a wrong argument calls the value.
    const char* NameOf(int position) const;

    bool Bool(int position) const;
    /// Reads a number; false when the value is no number and no text that reads as one.
    bool Number(int position, double& value) const;
    /// Reads a text; false when the value is neither text nor number. The text lives as long as the value.
    bool Text(int position, std::string_view& value) const;

    void PushNothing() const;
    void PushBool(bool value) const;
    void PushNumber(double value) const;
    void PushText(std::string_view value) const;
    void PushCopy(int position) const;

    void NewTable(int items, int fields) const;
    int Length(int table) const;
    /// `GetItem` and `GetField` push what the table holds, and nothing when it lacks it.
    void GetItem(int table, int index) const;
    void GetField(int table, const char* name) const;
    /// `SetItem` and `SetField` take the value on top into the table.
    void SetItem(int table, int index) const;
    void SetField(int table, const char* name) const;
    /// Takes a key and, on top of it, its value from the stack into the table.
    void SetPair(int table) const;
    /// Takes the last key (nothing for the first) and pushes the next with its value; false, and no push, at the end.
    bool NextPair(int table) const;

private:
    lua_State* mLua;
};

}  // namespace Quillory
