#include "core/util/WebRequests.h"

#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/base/Runtime.h"

namespace Quillory {

void Util::StartCoroutine(const TextCallback& callback, const TextCallback& errCallback, const std::string& path) {
    auto* routines = Manager::Get<CoroutineManager>();
    const auto& request = Runtime::State<CoreServices>().webRequest;
    if (routines && request) routines->StartCoroutine(request(callback, errCallback, path));
}

}  // namespace Quillory
