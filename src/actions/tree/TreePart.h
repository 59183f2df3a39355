#pragma once

#include <memory>
#include <string>

#include "engine/content/FieldList.h"

namespace Quillory {

class NodeClass;

/// What a node answers. For a parent, Resting counts as Running and Error as Failure; nobody answers Optional.
enum class NodeStatus : uint8_t { Failure, Success, Running, Resting, Error, Optional };

constexpr bool HasEnded(NodeStatus status) {
    return status != NodeStatus::Running && status != NodeStatus::Resting;
}

/// What a tree's file names by its class: a node or a task.
class TreePart : public Tracked {
public:
    TreePart(const TreePart&) = delete;
    virtual ~TreePart() = default;

    FIELDS(TreePart)

    /// The name of the class; empty for the leaves that the reader puts around tasks.
    std::string_view ClassName() const;
    /// The caption for developers.
    virtual std::string Info() const { return std::string(ClassName()); }

protected:
    TreePart() = default;

    /// Sets the stored fields to the class's own defaults, before the file's are read. Copies get only stored fields.
    virtual void OnCreate() {}

private:
    friend class NodeClass;
    friend class TreeGraph;

    const NodeClass* mClass = nullptr;
};

/// A class of nodes or tasks that files name.
class NodeClass {
public:
    /// The class of that name; none for an unknown name.
    static const NodeClass* Find(std::string_view name);

    std::string_view Name() const { return mName; }
    /// Makes a part with the class's defaults.
    std::unique_ptr<TreePart> Create() const;
    /// Makes a part with the stored fields of the original, and nothing of its run.
    std::unique_ptr<TreePart> Copy(const TreePart& original) const;

    const FieldList& Fields() const { return mFields(); }
    /// The address of the part that the class's field list takes as the owner.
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

/// Ends the .cpp of a node or task class that trees name.
#define REGISTER_NODE(Class) static const auto Class##Registration = ::Quillory::NodeClass::Of<Class>(#Class);
