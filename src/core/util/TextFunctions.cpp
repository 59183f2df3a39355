/*
 * Splits, replaces and formats strings, and looks up localized ones through a callback in
 * `CoreServices`.
 */
#include "core/util/TextFunctions.h"

#include <cstdio>

#include "core/CoreServices.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Format.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

// Seven significant digits hide the rounding error of a float: 0.1f gives "0.1". Even
// "-1.234567E+38" fits easily into the buffer.
std::string FormatFloat(float value) {
    char text[32];
    // Adding 0 turns -0 into 0, so that it is shown without a sign.
    std::snprintf(text, sizeof text, "%.7G", value + 0.0f);
    return text;
}

}  // namespace

std::optional<std::vector<std::string>> Util::GetSplit(std::string_view desc, std::string_view splitchar) {
    // Only a view without data counts as null; "" has a data pointer and is split.
    if (!desc.data()) return std::nullopt;
    return SplitText(desc, splitchar);
}

std::string Util::Uid(const std::string& uid) {
    // Without "_", `npos + 1` wraps to 0 and the whole ID is returned; "a_b_7" gives "7".
    return uid.substr(uid.rfind('_') + 1);
}

std::string Util::ReplaceStr(const std::string& str) {
    return ReplaceAll(ReplaceAll(str, "\\n", "\n"), "/n", "\n");
}

std::string Util::Vector3ToString(const Vector3& vec) {
    return Format("({0},{1},{2})", FormatFloat(vec.x), FormatFloat(vec.y), FormatFloat(vec.z));
}

std::string Util::Vector2ToString(Vector2 vec) {
    return Format("({0},{1})", FormatFloat(vec.x), FormatFloat(vec.y));
}

std::string Util::GetText(const std::string& str) {
    return GetText(str, "Common");
}

std::string Util::GetText(const std::string& str, const std::string& xmlName) {
    return Runtime::State<CoreServices>().localText.CallOr(str, str, xmlName);
}

}  // namespace Quillory
