#pragma once

#include <deque>

#include "core/lua/binding/BaseClasses.h"
#include "core/lua/binding/ScriptTableExports.h"

namespace Quillory {

/// One overload of an exported function.
struct ScriptOverload : ScriptCallable {
    /// Default values of the last parameters.
    std::vector<ScriptDefault> defaults;

    /// Calls the function with the arguments on the stack. Drops surplus arguments, and uses default values for missing
    /// ones. Returns the number of results that it has pushed.
    int Call(ScriptStack stack) const;
    /// Returns the sum of the ratings of all arguments. The sum is `Fit::No` or more if an argument doesn't fit.
    Fit Fits(ScriptStack stack) const;
};

/// An exported function with all its overloads.
struct ScriptOverloads {
    /// Name of the class and the function, for error messages.
    std::string fullName;
    std::vector<ScriptOverload> overloads;

    /// Chooses among the overloads that fit: the one that drops the fewest arguments, then the best fit, then the
    /// first. Throws `Error` if none fits.
    const ScriptOverload& Choose(ScriptStack stack) const;
};

/// The members of a class, or of a function table such as `Util`, that scripts can access.
struct ScriptClass {
    /// The name in scripts, such as "StageManager.StageCreateConfig"; empty if the class is not exported.
    std::string name;
    size_t index = 0;
    /// The class and its base classes, nearest first.
    std::vector<BaseClass> selfAndBaseClasses;
    ScriptTwin twin;
    /// When a script accesses a member of an object of this class, these exported classes are searched for the member,
    /// in this order: the class and its base classes, then those of its twin.
    std::vector<const ScriptClass*> classesToSearch;
    /// The operations on a list or map; null for other classes.
    const ScriptContainer* container = nullptr;

    std::map<std::string, ScriptOverloads> functions;
    std::map<std::string, ScriptProperty, std::less<>> properties;
    std::map<std::string, double> constants;

    /// Returns the name for error messages: that of the class itself or of its nearest exported base class.
    std::string_view Title() const;
    /// Returns the property of this name, or null. If `object` is null, only finds static properties.
    const ScriptProperty* FindProperty(std::string_view property, const ScriptObject* object) const;
    const BaseClass* FindBaseClass(const std::type_info& type) const;
    bool IsTwinA(const std::type_info& type) const;
};

/// All exported classes, and all other classes whose objects have been passed to scripts.
class ScriptClasses {
public:
    /// Creates all classes and function tables that are exported to scripts.
    ScriptClasses();
    static ScriptClasses& Get();

    ScriptClass& Of(const std::type_info& type);
    /// Returns the class that is exported under a C++ name, such as "StageManager::StageCreateConfig". Creates it on
    /// the first call. `type` is null for a function table.
    ScriptClass& FindOrAdd(std::string_view cppName, const std::type_info* type);
    const std::deque<ScriptClass>& All() const { return mClasses; }

private:
    ScriptClass& Add();
    /// Sets `type.classesToSearch`.
    void ListClassesToSearch(ScriptClass& type) const;

    std::deque<ScriptClass> mClasses;
    std::unordered_map<const std::type_info*, ScriptClass*> mByType;
    std::map<std::string, ScriptClass*> mByName;
};

}  // namespace Quillory
