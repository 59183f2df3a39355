#pragma once

#include <deque>

#include "core/lua/binding/BaseClasses.h"
#include "core/lua/binding/ScriptTableExports.h"

namespace Quillory {

/// One of the native functions behind an exported name.
struct ScriptForm : ScriptCallable {
    /// For the last parameters.
    std::vector<ScriptDefault> defaults;

    /// Drops surplus arguments and fills in missing ones.
    int Call(ScriptStack stack) const;
    /// The sum over the parameters; `Fit::No` or more when one does not suit.
    Fit Fits(ScriptStack stack) const;
};

/// All that scripts reach under one name.
struct ScriptOverloads {
    /// With the class, for messages.
    std::string fullName;
    std::vector<ScriptForm> forms;

    /// Of those that suit, the one that drops the fewest arguments, then the one that suits best, then the first.
    const ScriptForm& Choose(ScriptStack stack) const;
};

/// What scripts can do with a class, or with a table of functions such as `Util`.
struct ScriptClass {
    /// The global name, "StageManager.StageCreateConfig"; empty for a class that was not exported.
    std::string name;
    size_t index = 0;
    /// The class and its bases, the nearest first.
    std::vector<ClassPart> parts;
    ScriptTwin twin;
    /// Those of the parts, and then of the twin's, that are exported: where members are looked up.
    std::vector<const ScriptClass*> exported;
    /// Only for lists and maps.
    const ScriptContainer* container = nullptr;

    std::map<std::string, ScriptOverloads> functions;
    std::map<std::string, ScriptProperty, std::less<>> properties;
    std::map<std::string, double> constants;

    /// For messages: its own name, or that of the nearest exported base.
    std::string_view Title() const;
    /// Without an object, only a property of the class itself counts.
    const ScriptProperty* FindProperty(std::string_view property, const ScriptObject* object) const;
    const ClassPart* FindPart(const std::type_info& type) const;
    bool TwinHas(const std::type_info& type) const;
};

/// Every exported class, and those whose objects scripts have seen.
class ScriptClasses {
public:
    /// Runs all exports.
    ScriptClasses();
    static ScriptClasses& Get();

    ScriptClass& Of(const std::type_info& type);
    /// The one that is exported under a name of the code, "StageManager::StageCreateConfig".
    ScriptClass& Named(std::string_view spelled, const std::type_info* type);
    const std::deque<ScriptClass>& All() const { return mClasses; }

private:
    ScriptClass& Add();
    void FindExported(ScriptClass& type) const;

    std::deque<ScriptClass> mClasses;
    std::unordered_map<const std::type_info*, ScriptClass*> mByType;
    std::map<std::string, ScriptClass*> mByName;
};

}  // namespace Quillory
