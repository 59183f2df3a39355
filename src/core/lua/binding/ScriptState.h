#pragma once

#include <unordered_map>

#include "core/lua/binding/ScriptFunction.h"
#include "core/lua/binding/ScriptOwner.h"
#include "core/lua/binding/ScriptSettings.h"
#include "core/lua/binding/ScriptWatchdog.h"

struct lua_Debug;

namespace Quillory {

struct ScriptClass;

/// A Lua interpreter with all exported classes and functions. It only accepts scripts as source text, and scripts can
/// only access what is exported.
class ScriptState : public Tracked {
public:
    /// Creates a script state. Returns null if there is not enough memory.
    static ScriptOwner Create(const ScriptSettings& settings = {});
    static ScriptState& Of(lua_State* lua);
    /// Returns the script state that was created last, or null if it has ended.
    static ScriptState* Current();

    const ScriptSettings& Settings() const { return mSettings; }
    /// Returns the stack of the running coroutine.
    ScriptStack Stack() const { return ScriptStack(mRunning); }

    /// Compiles a script. Throws `Error` if that fails.
    ScriptFunction Load(std::string_view text, const std::string& name);
    /// Returns the global function of this name, such as "StageManager.OnAction"; empty if there is none.
    ScriptFunction Find(const std::string& name);

    std::shared_ptr<ScriptReference> Keep(ScriptStack stack, int position);
    void PushObject(ScriptStack stack, const ScriptObject& object);
    /// Pushes the table that represents the class in scripts. Returns false if it has none.
    bool PushTable(ScriptStack stack, const ScriptClass& type) const;
    /// Releases an object at the next safe moment. Used by the garbage collector, which may run while native code still
    /// uses the object.
    void ReleaseLater(std::shared_ptr<void> owner);
    /// Whether the running call has exceeded its time limit.
    bool HasTimedOut() const { return mWatchdog.HasTimedOut(); }

private:
    friend class NativeScope;
    friend class ScriptCall;
    friend struct ScriptStateDeleter;
    friend class ScriptNesting;
    friend class ScriptReference;

    /// Indices of a class's tables in the Lua registry. 0 if a table hasn't been created yet.
    struct ClassSlots {
        int table = 0;
        int metatable = 0;
        int objects = 0;
    };

    explicit ScriptState(const ScriptSettings& settings) : mSettings(settings) {}
    ~ScriptState();

    bool Open();
    void OpenLibraries();
    void OpenClasses();
    void OpenVectorTypes();
    void OpenTable(const ScriptClass& type);
    /// Creates the metatable for handles to objects of this class, and the table that lists the existing handles.
    void OpenHandles(const ScriptClass& type);
    ClassSlots& SlotsOf(const ScriptClass& type);

    void Enter();
    void Leave();
    void End();
    void DropReleased();
    /// Throws an `Error` saying that the memory limit was exceeded. Native code is allowed to exceed the limit, so the
    /// memory is checked again when a script calls native code.
    [[noreturn]] void ThrowOutOfMemory();

    /// Indices in the Lua registry that are the same in every script state.
    enum Slot { kTrace = 1, kGlobals, kIndex };

    /// Pops a value and stores it in the Lua registry. Returns its index there.
    int Store(ScriptStack stack);
    /// Replaces the table on top of the stack with its member `name`, using metatables like a script would. Returns
    /// false if there is no such member.
    bool GetMember(ScriptStack stack, const std::string& name);
    void Release(int slot, const void* identity);

    static void* Allocate(void* state, void* block, size_t oldSize, size_t newSize);
    static void Interrupt(lua_State* lua, lua_Debug*);

    const ScriptSettings mSettings;
    lua_State* mMain = nullptr;
    lua_State* mRunning = nullptr;
    void* (*mAllocate)(void*, void*, size_t, size_t) = nullptr;
    void* mHeap = nullptr;
    int64_t mBytes = 0;
    bool mOutOfMemory = false;
    /// Current number of nested calls between scripts and native code.
    int mDepth = 0;
    /// Current number of nested calls from scripts to native code.
    int mNativeCalls = 0;
    /// Address of the native stack frame of the outermost call.
    const char* mStackStart = nullptr;
    bool mEnding = false;
    std::vector<std::shared_ptr<void>> mReleased;

    int mSlots = 0;
    std::vector<int> mFreeSlots;
    std::unordered_map<const void*, std::weak_ptr<ScriptReference>> mReferences;
    std::vector<ClassSlots> mClasses;
    ScriptWatchdog mWatchdog;
};

}  // namespace Quillory
