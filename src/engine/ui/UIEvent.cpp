/*
 * Numbers listeners, and forwards event values to methods that are found by name.
 */
#include "engine/ui/UIEvent.h"

#include "engine/content/ReadMethodArgument.h"

namespace Quillory {

ListenerHandle ListenerHandle::New() {
    static uint64_t count = 0;
    // The first id is 1, because 0 marks the empty handle.
    return {++count};
}

void StoredListener::Call(const MethodArgument& value) const {
    // Without an object, nothing is called or logged.
    if (object && !object->SendMessage(method, with.IsNull() ? value : ReadMethodArgument(with))) {
        Debug::LogError("No component of {0} has a method {1}", object->Name(), method);
    }
}

}  // namespace Quillory
