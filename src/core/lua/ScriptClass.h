#pragma once

#include <deque>

#include "core/lua/ScriptObject.h"
#include "core/lua/ScriptStack.h"

namespace Quillory {

/// One of the native functions behind an exported name.
struct ScriptOverload {
    int (*call)(ScriptStack stack);
    /// How many arguments suit only after a conversion; below 0 when one does not suit at all.
    int (*rate)(ScriptStack stack);
    const std::type_info* signature;
};

/// All that scripts reach under one name. Chosen by number and kind of the arguments; among equals the first exported.
struct ScriptOverloads {
    /// With the class, for messages.
    std::string fullName;
    std::string name;
    std::vector<ScriptOverload> all;

    const ScriptOverload& Choose(ScriptStack stack) const;
};

/// A value that scripts read and write like a field. Without a setter it can only be read.
struct ScriptProperty {
    /// Pushes the value. The object is none for a property of the class itself.
    void (*get)(ScriptStack stack, const ScriptObject* object);
    void (*set)(ScriptStack stack, const ScriptObject* object, int position) = nullptr;
    bool ofClass = false;
};

/// What scripts can do with a class, or with a table of functions such as `Util`.
struct ScriptClass {
    struct Base {
        const ScriptClass* type;
        /// From the object to its part of the base class.
        ptrdiff_t shift;
        /// The whole from its part; none when the part belongs to another class.
        const void* (*whole)(const void* part);
    };

    /// The global name, "StageManager.StageCreateConfig"; empty for a class that was not exported.
    std::string name;
    size_t index = 0;
    std::vector<Base> bases;
    std::deque<ScriptOverloads> functions;
    std::map<std::string, ScriptProperty, std::less<>> properties;
    std::map<std::string, double> constants;

    /// For messages: its own, or that of the exported class that it comes from.
    std::string_view Title() const;
    const ScriptProperty* FindProperty(std::string_view property) const;
    /// Where an object's part of the class lies.
    std::optional<ptrdiff_t> ShiftTo(const ScriptClass& base) const;
    /// This class, then those that it comes from.
    template <class Visitor>
    bool Visit(Visitor&& visit) const {
        if (visit(*this)) return true;
        for (const Base& base : bases) {
            if (base.type->Visit(visit)) return true;
        }
        return false;
    }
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

    /// The object is of class `type`, which was not exported as such, and `part` is its part of class `base`.
    void Learn(const std::type_info& type, const void* whole, const std::type_info& base, const void* part);

private:
    ScriptClass& Add();
    /// The exported class one step nearer to the object's own, with the part that belongs to it.
    const ScriptClass* Derived(const ScriptClass& base, const void*& part) const;

    std::deque<ScriptClass> mClasses;
    std::unordered_map<const std::type_info*, ScriptClass*> mByType;
    std::map<std::string, ScriptClass*> mByName;
};

}  // namespace Quillory
