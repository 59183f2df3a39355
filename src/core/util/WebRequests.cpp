/*
 * Gets a routine from the web request service and lets the `CoroutineManager` run it. Without a
 * service, `CallOr` returns an empty routine; that or a missing manager means that nothing is
 * started.
 */
#include "core/util/WebRequests.h"

#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/base/Runtime.h"

namespace Quillory {

void Util::StartCoroutine(const TextCallback& callback, const TextCallback& errCallback, const std::string& path) {
    auto* routines = Manager::Get<CoroutineManager>();
    Routine request = Runtime::State<CoreServices>().webRequest.CallOr(Routine(nullptr), callback, errCallback, path);
    if (routines && request) routines->StartCoroutine(std::move(request));
}

}  // namespace Quillory
