#pragma once

#include <deque>

#include "core/lua/binding/BaseClasses.h"
#include "core/lua/binding/ScriptTableExports.h"

namespace Quillory {

/// One of the native functions behind an exported name.
struct ScriptForm : ScriptCallable {
    /// What stands in for the last parameters when a script leaves them out.
    std::vector<ScriptDefault> defaults;

    /// Calls the function; drops surplus arguments and fills in missing ones.
    int Call(ScriptStack stack) const;
    /// How well the arguments suit: the sum over the parameters, `Fit::No` or more when one does not.
    Fit Fits(ScriptStack stack) const;
};

/// All that scripts reach under one name.
struct ScriptOverloads {
    /// The name with that of the class, for messages.
    std::string fullName;
    std::vector<ScriptForm> forms;

    /// Of the forms that suit, the one that drops the fewest arguments, then the one that suits best, then the first.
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
    /// The exported classes among the parts, and then among the twin's: where members are looked up.
    std::vector<const ScriptClass*> exported;
    /// What scripts do with a list or map; none for other classes.
    const ScriptContainer* container = nullptr;

    std::map<std::string, ScriptOverloads> functions;
    std::map<std::string, ScriptProperty, std::less<>> properties;
    std::map<std::string, double> constants;

    /// What messages call the class: its own name, or that of the nearest exported base.
    std::string_view Title() const;
    /// The property of that name. Without an object, only one of the class itself counts.
    const ScriptProperty* FindProperty(std::string_view property, const ScriptObject* object) const;
    const ClassPart* FindPart(const std::type_info& type) const;
    bool TwinHas(const std::type_info& type) const;
};

/// Every exported class, and those whose objects scripts have seen.
class ScriptClasses {
public:
    /// Makes the classes by running all exports.
    ScriptClasses();
    static ScriptClasses& Get();

    ScriptClass& Of(const std::type_info& type);
    /// The class that is exported under a name of the code, "StageManager::StageCreateConfig".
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
