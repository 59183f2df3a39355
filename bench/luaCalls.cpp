#include <benchmark/benchmark.h>

#include <chrono>
#include <lua.hpp>

#include "core/lua/binding/ScriptExport.h"
#include "core/lua/binding/ScriptState.h"

namespace Quillory {

namespace {

constexpr char kScript[] = R"lua(
function Add(a, b) return a + b end
function AddNative(a, b) return NativeAdd(a, b) end
)lua";

double NativeAdd(double a, double b) {
    return a + b;
}

int BareAdd(lua_State* lua) {
    lua_pushnumber(lua, luaL_checknumber(lua, 1) + luaL_checknumber(lua, 2));
    return 1;
}

SCRIPT_TABLE(_G) {
    exports.Function<&NativeAdd>();
}

/// Calls a script function with as little overhead as is safe: through a handle to the function, in a protected call.
double CallBare(lua_State* lua, int function, double a, double b) {
    lua_rawgeti(lua, LUA_REGISTRYINDEX, function);
    lua_pushnumber(lua, a);
    lua_pushnumber(lua, b);
    if (lua_pcall(lua, 2, 1, 0)) std::abort();
    const double result = lua_tonumber(lua, -1);
    lua_pop(lua, 1);
    return result;
}

/// Returns how many seconds 20,000 calls take.
template <class Call>
double Seconds(Call&& call) {
    const auto start = std::chrono::steady_clock::now();
    double sum = 0;
    for (int i = 0; i < 20'000; ++i) sum = call(sum, i);
    benchmark::DoNotOptimize(sum);
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Compares calling a function of `kScript` through our script layer to calling it with `CallBare`.
void Compare(benchmark::State& state, const char* function) {
    // Load the script a second time, directly with the interpreter's API.
    lua_State* lua = luaL_newstate();
    luaopen_base(lua);
    lua_register(lua, "NativeAdd", &BareAdd);
    if (luaL_dostring(lua, kScript)) std::abort();
    lua_getglobal(lua, function);
    const int bare = luaL_ref(lua, LUA_REGISTRYINDEX);

    const ScriptOwner scripts = ScriptState::Create();
    scripts->Load(kScript, "=bench")();
    const ScriptFunction ours = scripts->Find(function);

    for (auto _ : state) {
        double bareTime = 0, ourTime = 0;
        for (int i = 0; i < 100; ++i) {
            bareTime += Seconds([&](double a, double b) { return CallBare(lua, bare, a, b); });
            ourTime += Seconds([&](double a, double b) { return ours.Call<double>(a, b); });
        }
        state.counters["ratio"] = ourTime / bareTime;
    }
    lua_close(lua);
}

}  // namespace

/// Compares calling a script function from native code to a minimal protected call. Target: at most twice as long.
static void ScriptCallAndReturn(benchmark::State& state) {
    Compare(state, "Add");
}
BENCHMARK(ScriptCallAndReturn)->Iterations(3)->Unit(benchmark::kMillisecond);

/// Measures a call from native code to a script function that itself calls a native function. Compares it to the same
/// calls made directly with the interpreter's API. Target: at most twice as long.
static void ScriptCallToNativeAndReturn(benchmark::State& state) {
    Compare(state, "AddNative");
}
BENCHMARK(ScriptCallToNativeAndReturn)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
