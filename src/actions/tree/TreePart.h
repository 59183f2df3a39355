#pragma once

#include <memory>
#include <string>

#include "engine/content/FieldList.h"

namespace Quillory {

class NodeClass;

/// Status of a node. Parents treat Resting like Running, and Error like Failure. No node returns Optional.
enum class NodeStatus : uint8_t { Failure, Success, Running, Resting, Error, Optional };

constexpr bool HasEnded(NodeStatus status) {
    return status != NodeStatus::Running && status != NodeStatus::Resting;
}

/// Base class of nodes and tasks. Tree files refer to them by class name.
class TreePart : public Tracked {
public:
    TreePart(const TreePart&) = delete;
    virtual ~TreePart() = default;

    FIELDS(TreePart)

    /// Returns the class name. Empty for leaf nodes, because tree files only contain the leaves' tasks.
    std::string_view ClassName() const;
    /// Returns a short description of the node for developers.
    virtual std::string Info() const { return std::string(ClassName()); }

protected:
    TreePart() = default;

    /// Called before the fields are read from a file. Override it to set default values for the class. Not called for
    /// copies, which only receive the stored fields.
    virtual void OnCreate() {}

private:
    friend class NodeClass;
    friend class TreeGraph;

    const NodeClass* mClass = nullptr;
};

/// A class of nodes or tasks. Tree files refer to it by name.
class NodeClass {
public:
    /// Returns the class with this name. Null if there is none, or more than one.
    static const NodeClass* Find(std::string_view name);

    std::string_view Name() const { return mName; }
    /// Creates a part with the default values of its class.
    std::unique_ptr<TreePart> Create() const;
    /// Creates a part with the stored fields of the original, but without its runtime state.
    std::unique_ptr<TreePart> Copy(const TreePart& original) const;

    const FieldList& Fields() const { return mFields(); }
    /// Returns the address of the object that contains the part's fields. Pass it to the functions of `Fields()`.
    void* Address(const TreePart& part) const { return mAddress(const_cast<TreePart&>(part)); }

    template <class T>
    static NodeClass Of(const char* name) {
        return NodeClass(
            name, []() -> TreePart* { return new T(); }, &T::Fields,
            [](TreePart& part) -> void* { return static_cast<T*>(&part); });
    }

private:
    NodeClass(const char* name, TreePart* (*make)(), const FieldList& (*fields)(), void* (*address)(TreePart&));

    std::unique_ptr<TreePart> Make() const;

    const char* mName;
    TreePart* (*mMake)();
    const FieldList& (*mFields)();
    void* (*mAddress)(TreePart&);
};

}  // namespace Quillory

/// Registers a class of nodes or tasks, so that tree files can refer to it. Use it at the end of the class's .cpp file.
#define REGISTER_NODE(Class) static const auto Class##Registration = ::Quillory::NodeClass::Of<Class>(#Class);
