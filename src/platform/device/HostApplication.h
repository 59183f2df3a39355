#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/Error.h"

namespace Quillory {

/// Refers to an object in the host application. The host chooses the handle.
struct HostObject {
    std::string handle;
};

using HostValue = std::variant<std::monostate, bool, int32_t, std::string, HostObject>;
using HostArguments = std::vector<HostValue>;

/// The phone application that runs the game. Use `Service<HostApplication>()` to get the current implementation. Failed
/// calls throw `Error`. By default, there is no host application, so all calls fail.
class HostApplication {
public:
    virtual ~HostApplication() = default;

    virtual HostValue CallStatic(const std::string& className, const std::string& method, const HostArguments& = {});
    virtual HostValue GetStatic(const std::string& className, const std::string& field);
    virtual HostValue Call(const HostObject& object, const std::string& method, const HostArguments& = {});
    virtual HostValue Get(const HostObject& object, const std::string& field);
    /// Returns the current Android activity: the field "currentActivity" of the host's player class.
    virtual HostObject CurrentActivity();

    virtual bool HasPermission(const std::string&) { return false; }
    /// Asks the player for a permission. Doesn't wait for the answer.
    virtual void RequestPermission(const std::string&) {}

    /// Called by the host to reply: passes `text` to a method of a scene object. Logs an error if the text is too long.
    static void Reply(const std::string& objectName, const std::string& method, const std::string& text);
};

/// Converts a value from the host to `T`. Throws `Error` if the value has another type.
template <class T>
T HostResult(const HostValue& value) {
    return need(std::get_if<T>(&value), "result of the host");
}

}  // namespace Quillory
