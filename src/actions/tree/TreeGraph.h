#pragma once

#include "actions/tree/TreeNode.h"

namespace Quillory {

/// A tree as stored in a file. Its nodes and tasks never run, and are shared by all copies of the graph.
class TreeGraph {
public:
    /// Returns the root, or null if there is none.
    const TreeNode* Root() const { return mRoot.get(); }
    bool Repeats() const { return mRepeat; }

    /// Creates runnable copies of the nodes and tasks.
    std::unique_ptr<TreeNode> MakeNodes() const;

    /// Reads a graph. Malformed nodes are reported and replaced by leaves that always fail. Returns false if `json`
    /// isn't an object.
    bool Read(const Json& json, FieldContext& context);
    Json Write(const FieldContext& context) const;

private:
    static std::unique_ptr<TreePart> ReadPart(const Json& json, FieldContext& context);
    static std::unique_ptr<TreeNode> ReadNode(const Json& json, FieldContext& context, const std::string& pathStep);
    static bool ReadConditionAndChildren(TreeNode& node, const Json& json, FieldContext& context);
    static Json::Members WritePart(const TreePart& part, const FieldContext& context);
    static Json WriteNode(const TreeNode& node, const FieldContext& context);
    static std::unique_ptr<TreeNode> MakeLeaf(std::unique_ptr<Task> task);
    static std::unique_ptr<TreeNode> CopyNode(const TreeNode& original);

    std::shared_ptr<const TreeNode> mRoot;
    bool mRepeat = false;
};

template <>
struct FieldValue<TreeGraph> {
    static bool Read(const Json& json, TreeGraph& graph, FieldContext& context) { return graph.Read(json, context); }
    static Json Write(const TreeGraph& graph, const FieldContext& context) { return graph.Write(context); }
};

}  // namespace Quillory
