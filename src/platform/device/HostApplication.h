#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/Error.h"

namespace Quillory {

/// An object inside the host application, by a name that the host has given it.
struct HostObject {
    std::string handle;
};

using HostValue = std::variant<std::monostate, bool, int32_t, std::string, HostObject>;
using HostArguments = std::vector<HostValue>;

/// The phone's application that the game runs in: `Service<HostApplication>()`. What fails throws `Error`; without a
/// host everything does.
class HostApplication {
public:
    virtual ~HostApplication() = default;

    virtual HostValue CallStatic(const std::string& className, const std::string& method, const HostArguments& = {});
    virtual HostValue GetStatic(const std::string& className, const std::string& field);
    virtual HostValue Call(const HostObject& object, const std::string& method, const HostArguments& = {});
    virtual HostValue Get(const HostObject& object, const std::string& field);
    /// The phone's activity: the field "currentActivity" of the player's class.
    virtual HostObject CurrentActivity();

    virtual bool HasPermission(const std::string&) { return false; }
    /// Asks the player for a permission. Does not wait for his answer.
    virtual void RequestPermission(const std::string&) {}

    /// How the host answers: with one text to a method of a scene object. An overlong one is an error line.
    static void Answer(const std::string& objectName, const std::string& method, const std::string& text);
};

/// What the host gave, as a T. Throws `Error` when it gave something else.
template <class T>
T HostResult(const HostValue& value) {
    return need(std::get_if<T>(&value), "result of the host");
}

}  // namespace Quillory
