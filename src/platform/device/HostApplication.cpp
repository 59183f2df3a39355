#include "platform/device/HostApplication.h"

#include "engine/base/Debug.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

constexpr size_t kMaxReplySize = 64 << 10;

[[noreturn]] void ThrowNoHost(const std::string& member) {
    throw Error("no host application has " + member);
}

}  // namespace

HostValue HostApplication::CallStatic(const std::string&, const std::string& method, const HostArguments&) {
    ThrowNoHost(method);
}

HostValue HostApplication::GetStatic(const std::string&, const std::string& field) {
    ThrowNoHost(field);
}

HostValue HostApplication::Call(const HostObject&, const std::string& method, const HostArguments&) {
    ThrowNoHost(method);
}

HostValue HostApplication::Get(const HostObject&, const std::string& field) {
    ThrowNoHost(field);
}

HostObject HostApplication::CurrentActivity() {
    ThrowNoHost("currentActivity");
}

void HostApplication::Reply(const std::string& objectName, const std::string& method, const std::string& text) {
    if (text.size() > kMaxReplySize) return Debug::LogError("The host's answer to {0} is too long", method);
    SceneObject* object = SceneObject::Find(objectName);
    if (!object || !object->SendMessage(method, {.text = text})) {
        Debug::LogError("Nothing takes the host's answer to {0}.{1}", objectName, method);
    }
}

}  // namespace Quillory
