#pragma once

#include <unordered_map>

#include "core/lua/binding/ScriptFunction.h"
#include "core/lua/binding/ScriptOwner.h"
#include "core/lua/binding/ScriptSettings.h"
#include "core/lua/binding/ScriptWatch.h"

struct lua_Debug;

namespace Quillory {

struct ScriptClass;

/// The interpreter, with everything exported to it. Scripts are texts; they reach what is listed for them and no more.
class ScriptState : public Tracked {
public:
    /// Makes a script state; none when there is no memory for one.
    static ScriptOwner Create(const ScriptSettings& settings = {});
    static ScriptState& Of(lua_State* lua);
    /// The newest state; none once it has ended.
    static ScriptState* Current();

    const ScriptSettings& Settings() const { return mSettings; }
    /// The stack of the routine that runs.
    ScriptStack Stack() const { return ScriptStack(mRunning); }

    /// Makes a function of a script's text. Throws `Error` when the text is no script.
    ScriptFunction Load(std::string_view text, const std::string& name);
    /// A global function by its name, "StageManager.OnAction"; none when there is no such function.
    ScriptFunction Find(const std::string& name);

    std::shared_ptr<ScriptReference> Keep(ScriptStack stack, int position);
    void PushObject(ScriptStack stack, const ScriptObject& object);
    /// Pushes the table that scripts reach under the class's name; false for a class without one.
    bool PushTable(ScriptStack stack, const ScriptClass& type) const;
    /// The collector runs at any time, also while native code uses what a handle kept alive. That ends at a safe place.
    void ReleaseLater(std::shared_ptr<void> owner);
    /// Whether the running call has used up its time.
    bool Overdue() const { return mWatch.Overdue(); }

private:
    friend class NativeScope;
    friend class ScriptCall;
    friend struct ScriptEnder;
    friend class ScriptNesting;
    friend class ScriptReference;

    /// What the state holds for a class, as places in its registry; 0 for what was not needed yet.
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
    void OpenRecords();
    void OpenTable(const ScriptClass& type);
    /// Makes what the handles of a class's objects need.
    void OpenHandles(const ScriptClass& type);
    ClassSlots& SlotsOf(const ScriptClass& type);

    void Enter();
    void Leave();
    void End();
    void DropReleased();
    /// Throws for too much memory. Native code may always push its values, so calls of it check the limit too.
    [[noreturn]] void Starve();

    /// Places in the registry of what every state keeps.
    enum Slot { kTrace = 1, kGlobals, kIndex };

    /// Takes the value on top and gives its place.
    int Store(ScriptStack stack);
    /// Replaces the table on top with its field, as scripts see it; false when there is none.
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
    bool mStarved = false;
    /// How many calls between scripts and native code are inside each other.
    int mDepth = 0;
    /// How many of these calls go from a script to native code.
    int mNativeCalls = 0;
    /// Where the native stack stood at the outermost call.
    const char* mStackStart = nullptr;
    bool mEnding = false;
    std::vector<std::shared_ptr<void>> mReleased;

    int mSlots = 0;
    std::vector<int> mFreeSlots;
    std::unordered_map<const void*, std::weak_ptr<ScriptReference>> mReferences;
    std::vector<ClassSlots> mClasses;
    ScriptWatch mWatch;
};

}  // namespace Quillory
