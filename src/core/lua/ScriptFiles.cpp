/*
 * Looks up script texts among the assets, with a built-in base script to fall back on.
 */
#include "core/lua/ScriptFiles.h"

#include "core/CoreServices.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

// Each call of the function given to StartRoutine resumes the body once, and returns whether it
// goes on and what it yielded, such as 2 for WaitForSeconds(2). `count` preserves nil arguments at
// the end.
constexpr char kBaseText[] = R"lua(
-- Coroutines: functions that run over several frames.
function StartCoroutine(body, ...)
    local arguments, count = {...}, select("#", ...)
    local routine = coroutine.create(function() body(unpack(arguments, 1, count)) end)
    return StartRoutine(function()
        local fine, wait = coroutine.resume(routine)
        if not fine then error(debug.traceback(routine, tostring(wait)), 0) end
        return coroutine.status(routine) ~= "dead", wait
    end)
end

-- Inside a coroutine, `coroutine.yield()` waits for the next frame.
function WaitForSeconds(seconds) coroutine.yield(seconds) end
function WaitForEndOfFrame() coroutine.yield("end of frame") end
function WaitUntil(test)
    while not test() do coroutine.yield() end
end
)lua";

}  // namespace

std::optional<std::string> ReadScript(const std::string& name) {
    auto text = Runtime::State<CoreServices>().assetBytes.CallOr(std::nullopt, "TLua/" + name);
    // An empty asset still counts as found, and replaces the built-in text.
    if (!text && name == kBaseScript) return kBaseText;
    return text;
}

}  // namespace Quillory
