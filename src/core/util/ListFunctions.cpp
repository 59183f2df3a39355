#include "core/util/ListFunctions.h"

namespace Quillory {

void Util::ListAdd(std::vector<int64_t>& list, int64_t value) {
    list.push_back(value);
}

void Util::ListAdd(std::vector<std::string>& list, std::string_view value) {
    list.emplace_back(value);
}

void Util::ListRemove(std::vector<int64_t>& list, int64_t value) {
    RemoveFirst(list, value);
}

void Util::ListRemove(std::vector<std::string>& list, std::string_view value) {
    // A null string (nil in a script) equals no element, not even an empty one.
    if (value.data()) RemoveFirst(list, value);
}

}  // namespace Quillory
