/*
 * Registers exports in one shared list as they are constructed, and fills a ScriptClass with
 * functions and properties when an export runs. Functions with the same name gather as overloads
 * that must differ in signature, while a property name may be used once per class. Duplicates are
 * logged, and the first one stays.
 */
#include "core/lua/ScriptExport.h"

#include "engine/base/Debug.h"

namespace Quillory {

ScriptExport::ScriptExport(const char* name, const std::type_info* type, Describe describe, Runner run)
    : mName(name), mType(type), mDescribe(describe), mRun(run) {
    List().push_back(*this);
}

ScriptExport::ScriptExport(const char* name, void (*describe)(ScriptTableExports&))
    : ScriptExport(name, nullptr, reinterpret_cast<Describe>(describe),
                   [](Describe call, ScriptClasses& classes, ScriptClass& target) {
                       ScriptTableExports exports(classes, target);
                       // The pointer was stored as another function type, and must be cast back to
                       // its own before it is called.
                       reinterpret_cast<void (*)(ScriptTableExports&)>(call)(exports);
                   }) {}

std::vector<ScriptExport>& ScriptExport::List() {
    // Being local, the list is created by the first export that registers, whatever order the .cpp
    // files are initialized in.
    static std::vector<ScriptExport> exports;
    return exports;
}

void ScriptTableExports::Add(std::string_view name, const ScriptOverload& overload) {
    if (name.empty()) return Debug::LogError("{0} exports a function without a name", mClass.name);
    for (ScriptOverloads& function : mClass.functions) {
        if (function.name != name) continue;
        for (const ScriptOverload& known : function.all) {
            if (*known.signature != *overload.signature) continue;
            return Debug::LogError("{0}.{1} is exported to the scripts twice", mClass.name, name);
        }
        function.all.push_back(overload);
        return;
    }
    mClass.functions.push_back({mClass.name + "." + std::string(name), std::string(name), {overload}});
}

void ScriptTableExports::Add(std::string_view name, const ScriptProperty& property) {
    if (!mClass.properties.emplace(name, property).second) {
        Debug::LogError("{0}.{1} is exported to the scripts twice", mClass.name, name);
    }
}

}  // namespace Quillory
