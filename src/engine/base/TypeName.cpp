#include "engine/base/TypeName.h"

#include <cxxabi.h>
#include <mutex>
#include <typeindex>

namespace Quillory {

namespace {

std::string Demangle(const char* name) {
    int status = 0;
    char* readable = abi::__cxa_demangle(name, nullptr, nullptr, &status);
    std::string result = readable ? readable : name;
    std::free(readable);
    // Remove the namespaces of the class itself, but not those of its template arguments.
    const size_t end = result.find('<');
    const size_t colons = result.rfind("::", end);
    return colons == result.npos ? result : result.substr(colons + 2);
}

}  // namespace

const std::string& TypeName(const std::type_info& type) {
    static std::mutex lock;
    static auto* names = new std::unordered_map<std::type_index, std::string>();
    std::lock_guard guard(lock);
    auto [entry, isNew] = names->try_emplace(type);
    if (isNew) entry->second = Demangle(type.name());
    return entry->second;
}

}  // namespace Quillory
