/*
 * Converts a JSON value to the argument of a method call, choosing by the value's type.
 */
#include "engine/content/ReadMethodArgument.h"

#include "engine/base/Error.h"
#include "engine/content/Json.h"
#include "engine/math/Numbers.h"

namespace Quillory {

MethodArgument ReadMethodArgument(const Json& with) {
    MethodArgument argument;
    if (const std::optional<double> number = with.Number()) {
        argument.number = ToInt(*number);
        argument.real = static_cast<float>(*number);
    } else if (with.Text()) {
        argument.text = *with.Text();
    } else if (!with.IsNull()) {
        // Booleans, lists and objects end up here.
        throw Error("\"with\": must be a number, a text or null");
    }
    // For null, nothing was set, so the argument keeps its defaults.
    return argument;
}

}  // namespace Quillory
