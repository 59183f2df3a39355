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

    /// Returns a reference that keeps a script's table, function or coroutine alive.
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
        /// The table that represents the class in scripts, such as `Door`.
        int table = 0;
        /// Metatable of the handles to objects of this class.
        int metatable = 0;
        /// Maps the addresses of objects to their existing handles.
        int handles = 0;
    };

    explicit ScriptState(const ScriptSettings& settings) : mSettings(settings) {}
    ~ScriptState();

    bool Open();
    void OpenLibraries();
    void OpenClasses();
    void OpenVectorTypes();
    /// Creates the table that represents the class in scripts.
    void CreateClassTable(const ScriptClass& type);
    /// Creates the metatable for handles to objects of this class, and the table that lists the existing handles.
    void CreateHandleTables(const ScriptClass& type);
    ClassSlots& SlotsOf(const ScriptClass& type);

    /// `Enter` is called before each call from native code to scripts, and `Leave` after it. `Enter` throws `Error` if
    /// the calls are nested too deeply.
    void Enter();
    /// If this was the outermost call and `End` has been called in the meantime, deletes this state.
    void Leave();
    /// Ends the state. Deletes it now, or in `Leave` if a script is running.
    void End();
    /// Releases the objects that were passed to `ReleaseLater`.
    void DropReleased();
    /// Throws an `Error` saying that the memory limit was exceeded. Native code is allowed to exceed the limit, so the
    /// memory is checked again when a script calls native code.
    [[noreturn]] void ThrowOutOfMemory();

    /// Indices in the Lua registry that are the same in every script state.
    enum Slot {
        /// The function `AddTrace`.
        kTrace = 1,
        /// The table of all global variables.
        kGlobals,
        /// The function `LookUp`.
        kLookUp,
    };

    /// Pops a value and stores it in the Lua registry. Returns its index there.
    int PopToRegistry(ScriptStack stack);
    /// Replaces the table on top of the stack with its member `name`, using metatables like a script would. Returns
    /// false if there is no such member.
    bool GetMember(ScriptStack stack, const std::string& name);
    void Release(int slot, const void* identity);

    /// The interpreter's allocator, which enforces the memory limit.
    static void* Allocate(void* state, void* block, size_t oldSize, size_t newSize);
    /// Stops a script that has run for too long.
    static void Interrupt(lua_State* lua, lua_Debug*);

    const ScriptSettings mSettings;
    lua_State* mMain = nullptr;
    /// The running coroutine, or `mMain`.
    lua_State* mRunning = nullptr;
    /// The interpreter's original allocator, and the argument for it. `Allocate` calls it.
    void* (*mAllocate)(void*, void*, size_t, size_t) = nullptr;
    void* mHeap = nullptr;
    /// Memory that the interpreter uses.
    int64_t mBytes = 0;
    /// Whether the running call has exceeded the memory limit.
    bool mOutOfMemory = false;
    /// Current number of nested calls between scripts and native code.
    int mDepth = 0;
    /// Current number of nested calls from scripts to native code.
    int mNativeCalls = 0;
    /// Address of the native stack frame of the outermost call.
    const char* mStackStart = nullptr;
    bool mEnding = false;
    std::vector<std::shared_ptr<void>> mReleased;

    /// The highest index of the Lua registry that `PopToRegistry` has used so far. The indices up to `kLookUp` are
    /// reserved.
    int mLastSlot = kLookUp;
    /// Indices that can be used again.
    std::vector<int> mFreeSlots;
    std::unordered_map<const void*, std::weak_ptr<ScriptReference>> mReferences;
    std::vector<ClassSlots> mClasses;
    ScriptWatchdog mWatchdog;
};

}  // namespace Quillory
