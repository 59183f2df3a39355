#include "core/lua/binding/ScriptState.h"

#include <lua.hpp>

#include "core/lua/binding/NativeScope.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

struct CurrentScriptState {
    Ref<ScriptState> state;
};

/// Called if a script fails outside of a protected call. This only happens if the binding has a bug.
int Panic(lua_State* lua) {
    const char* text = lua_tostring(lua, -1);
    throw Error(std::string("script error outside of a call: ") + (text ? text : "?"));
}

/// Lua function that returns a table's member, which it looks up like a script would, using the table's metatable.
/// Arguments: the table and the member's name.
int LookUp(lua_State* lua) {
    lua_gettable(lua, 1);
    return 1;
}

}  // namespace

ScriptOwner ScriptState::Create(const ScriptSettings& settings) {
    ScriptOwner state(new ScriptState(settings));
    if (!state->Open()) return nullptr;
    Runtime::State<CurrentScriptState>().state = state.get();
    return state;
}

ScriptState& ScriptState::Of(lua_State* lua) {
    void* state = nullptr;
    lua_getallocf(lua, &state);
    return *static_cast<ScriptState*>(state);
}

ScriptState* ScriptState::Current() {
    return Runtime::Has<CurrentScriptState>() ? Runtime::State<CurrentScriptState>().state.Get() : nullptr;
}

bool ScriptState::Open() {
    mMain = mRunning = luaL_newstate();
    if (!mMain) return false;
    lua_atpanic(mMain, &Panic);

    // Replace the interpreter's allocator with our own, which counts the bytes. `LUA_GCCOUNT` returns the number of KiB
    // that are already in use.
    mAllocate = lua_getallocf(mMain, &mHeap);
    mBytes = int64_t(lua_gc(mMain, LUA_GCCOUNT, 0)) << 10;
    lua_setallocf(mMain, &Allocate, this);

    // Store what native code needs later at fixed positions in the registry.
    lua_pushcfunction(mMain, &AddTrace);
    lua_pushvalue(mMain, -1);
    lua_rawseti(mMain, LUA_REGISTRYINDEX, kTrace);
    // The other copy of `AddTrace` stays at the bottom of the stack, where `ScriptCall` uses it for the outermost
    // calls.

    lua_pushvalue(mMain, LUA_GLOBALSINDEX);
    lua_rawseti(mMain, LUA_REGISTRYINDEX, kGlobals);
    lua_pushcfunction(mMain, &LookUp);
    lua_rawseti(mMain, LUA_REGISTRYINDEX, kLookUp);

    OpenLibraries();
    OpenClasses();
    // The watchdog runs on another thread, so it can't stop a script itself. It makes `Interrupt` the hook that the
    // interpreter calls before each instruction.
    mWatchdog.Start(mSettings.maxCallSeconds, [lua = mMain] { lua_sethook(lua, &Interrupt, LUA_MASKCOUNT, 1); });
    return true;
}

ScriptState::~ScriptState() {
    if (!mMain) return;
    mWatchdog.Stop();
    // Restore the original allocator: the interpreter needs it to free its heap.
    lua_setallocf(mMain, mAllocate, mHeap);
    lua_close(mMain);
    DropReleased();
}

void ScriptStateDeleter::operator()(ScriptState* state) const {
    state->End();
}

void ScriptState::End() {
    EndLife();
    mEnding = true;
    if (mDepth == 0) delete this;
}

void ScriptState::Enter() {
    constexpr int kMaxDepth = 200;
    // This limit leaves enough native stack for recursion that doesn't call `Enter`, such as parsing a deeply nested
    // text.
    constexpr ptrdiff_t kMaxStackBytes = 1 << 20;
    const auto* here = static_cast<const char*>(__builtin_frame_address(0));
    if (mDepth == 0) {
        mStackStart = here;
        mWatchdog.BeginCall();
    } else if (mDepth >= kMaxDepth || mStackStart - here > kMaxStackBytes) {
        throw Error("stack overflow: too many calls between scripts and native code");
    }
    ++mDepth;
}

void ScriptState::ReleaseLater(std::shared_ptr<void> owner) {
    if (owner) mReleased.push_back(std::move(owner));
}

void ScriptState::DropReleased() {
    // Empty the list first: releasing an object can add others to it.
    std::vector<std::shared_ptr<void>> released;
    released.swap(mReleased);
}

void ScriptState::ThrowOutOfMemory() {
    mOutOfMemory = true;
    throw Error("not enough memory");
}

void ScriptState::Leave() {
    // Release objects before the outermost call counts as ended: their destructors may call scripts, and these calls
    // must not delete this state.
    const bool isOutermost = mDepth == 1;
    if (isOutermost && !mReleased.empty()) DropReleased();

    --mDepth;
    if (mDepth > 0) return;
    mWatchdog.EndCall();
    if (mEnding) {
        delete this;
    } else if (mOutOfMemory) {
        mOutOfMemory = false;
        lua_gc(mMain, LUA_GCCOLLECT, 0);
    }
}

// The interpreter calls this before each instruction once a call has exceeded its time limit. The error is therefore
// raised again and again until the call has ended, even if the script catches it.
void ScriptState::Interrupt(lua_State* lua, lua_Debug*) {
    if (!Of(lua).mWatchdog.HasTimedOut()) {
        // The call has ended, and this is a later one. Remove the hook.
        lua_sethook(lua, nullptr, 0, 0);
        return;
    }
    luaL_where(lua, 0);
    lua_pushliteral(lua, "the script ran for too long");
    lua_concat(lua, 2);
    lua_error(lua);
}

void* ScriptState::Allocate(void* data, void* block, size_t oldSize, size_t newSize) {
    auto& state = *static_cast<ScriptState*>(data);
    // `oldSize` is 0 for a new block, and `newSize` is 0 if the block is to be freed.
    const int64_t bytes = state.mBytes + int64_t(newSize) - int64_t(oldSize);
    // Only fail while a script is running. Native code must always be able to push its values.
    if (newSize > oldSize && bytes > state.mSettings.maxMemory && state.mWatchdog.InScript()) {
        state.mOutOfMemory = true;
        return nullptr;
    }
    void* result = state.mAllocate(state.mHeap, block, oldSize, newSize);
    if (result || newSize == 0) state.mBytes = bytes;
    return result;
}

ScriptFunction ScriptState::Load(std::string_view text, const std::string& name) {
    const ScriptStack stack = Stack();
    const int status = luaL_loadbufferx(mRunning, text.data(), text.size(), name.c_str(), "t");
    if (status) {
        const std::string message = lua_tostring(mRunning, -1);
        stack.Pop();
        throw Error(message);
    }
    const ScriptFunction function(Keep(stack, -1));
    stack.Pop();
    return function;
}

bool ScriptState::GetMember(ScriptStack stack, const std::string& name) {
    // The comments show the top of the stack after each call.
    if (stack.TypeOf(-1) != ScriptStack::Type::Table) return false;
    stack.GetField(-1, name.c_str());  // table, member
    if (stack.IsNil(-1) && lua_getmetatable(mRunning, -2)) {
        // The member isn't in the table itself, but its metatable may know it. Use `LookUp`, because the metatable can
        // run script code, which needs a protected call.
        stack.Pop(2);                                       // table
        lua_rawgeti(mRunning, LUA_REGISTRYINDEX, kLookUp);  // table, LookUp
        lua_insert(mRunning, -2);                           // LookUp, table
        stack.PushString(name);                             // LookUp, table, name
        const bool inScript = mWatchdog.SetInScript(true);
        const int status = lua_pcall(mRunning, /*nargs=*/2, /*nresults=*/1, /*errfunc=*/0);  // member or error message
        mWatchdog.SetInScript(inScript);
        return status == 0 && !stack.IsNil(-1);
    }
    lua_remove(mRunning, -2);  // member
    return !stack.IsNil(-1);
}

ScriptFunction ScriptState::Find(const std::string& name) {
    const ScriptNesting nesting(*this);  // `GetMember` may call scripts.
    const ScriptStack stack = Stack();
    const int before = stack.Count();
    // Start with the table of all global variables, and replace it with one member after another.
    lua_rawgeti(mRunning, LUA_REGISTRYINDEX, kGlobals);
    const bool found = std::ranges::all_of(SplitFields(name, '.'),
                                           [&](std::string_view part) { return GetMember(stack, std::string(part)); });
    ScriptFunction function;
    if (found && stack.TypeOf(-1) == ScriptStack::Type::Function) function = ScriptFunction(Keep(stack, -1));
    lua_settop(mRunning, before);
    return function;
}

int ScriptState::PopToRegistry(ScriptStack stack) {
    int slot;
    if (mFreeSlots.empty()) {
        slot = ++mLastSlot;
    } else {
        slot = mFreeSlots.back();
        mFreeSlots.pop_back();
    }
    lua_rawseti(stack.Lua(), LUA_REGISTRYINDEX, slot);
    return slot;
}

std::shared_ptr<ScriptReference> ScriptState::Keep(ScriptStack stack, int position) {
    // Native users of the same value share one reference, which is found by the value's address.
    const void* identity = lua_topointer(stack.Lua(), position);
    std::weak_ptr<ScriptReference>& entry = mReferences[identity];
    if (auto reference = entry.lock()) return reference;
    stack.PushCopy(position);
    const auto reference = std::make_shared<ScriptReference>(*this, PopToRegistry(stack), identity);
    entry = reference;
    return reference;
}

void ScriptState::Release(int slot, const void* identity) {
    lua_pushnil(mRunning);
    lua_rawseti(mRunning, LUA_REGISTRYINDEX, slot);
    mFreeSlots.push_back(slot);
    mReferences.erase(identity);
}

ScriptReference::ScriptReference(ScriptState& state, int slot, const void* identity)
    : mState(&state), mSlot(slot), mIdentity(identity) {}

ScriptReference::~ScriptReference() {
    if (ScriptState* state = mState.Get()) state->Release(mSlot, mIdentity);
}

void ScriptReference::Push(ScriptStack stack) const {
    lua_rawgeti(stack.Lua(), LUA_REGISTRYINDEX, mSlot);
}

std::shared_ptr<ScriptReference> ScriptReference::Read(ScriptStack stack, int position) {
    return ScriptState::Of(stack.Lua()).Keep(stack, position);
}

}  // namespace Quillory
