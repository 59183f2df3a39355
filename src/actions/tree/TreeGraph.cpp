#include "actions/tree/TreeGraph.h"

#include "actions/tree/BasicNodes.h"
#include "actions/tree/SubTree.h"

namespace Quillory {

namespace {

/// Takes ownership of the part if it is a `T`. Otherwise, returns null and leaves `part` unchanged.
template <class T>
std::unique_ptr<T> TakeAs(std::unique_ptr<TreePart>& part) {
    return std::unique_ptr<T>(dynamic_cast<T*>(part.get()) ? static_cast<T*>(part.release()) : nullptr);
}

/// Appends a step, such as "children[2]", to the position that is shown in error messages. The destructor removes it
/// again.
class ErrorPathScope {
public:
    ErrorPathScope(FieldContext& context, const std::string& step)
        : mContext(context), mOuterPath(std::exchange(context.location, context.location + "." + step)) {}
    ~ErrorPathScope() { mContext.location = std::move(mOuterPath); }

private:
    FieldContext& mContext;
    std::string mOuterPath;
};

struct GraphSettings {
    FIELDS(GraphSettings, repeat)
    bool repeat = false;
};

}  // namespace

bool TreeGraph::Read(const Json& json, FieldContext& context) {
    GraphSettings settings;
    if (!GraphSettings::Fields().Read(json, &settings, context, {"root"})) return false;
    mRepeat = settings.repeat;
    const Json* root = json.Find("root");
    mRoot = root ? ReadNode(*root, context, "root") : nullptr;
    return true;
}

// Creates a node or task of the class that `json` names, and reads its fields. Doesn't read a node's children.
std::unique_ptr<TreePart> TreeGraph::ReadPart(const Json& json, FieldContext& context) {
    const Json* name = json.Find("class");
    if (!name || !name->Text()) {
        context.ReportError("a class is expected");
        return nullptr;
    }
    const NodeClass* type = NodeClass::Find(*name->Text());
    if (!type) {
        context.ReportError(Format("unknown class {0}", *name->Text()));
        return nullptr;
    }

    // Read the part's fields. The listed members aren't fields: "class" was read above, and `ReadConditionAndChildren`
    // reads the others.
    auto part = type->Create();
    void* const fields = type->Address(*part);
    if (dynamic_cast<TreeNode*>(part.get())) {
        type->Fields().Read(json, fields, context, {"class", "children", "condition"});
    } else {
        type->Fields().Read(json, fields, context, {"class"});
    }

    // Report the file of a nested tree, so that the content check can look for it.
    if (const auto* nested = dynamic_cast<SubTree*>(part.get())) nested->ReportAsset(context);
    return part;
}

std::unique_ptr<TreeNode> TreeGraph::ReadNode(const Json& json, FieldContext& context, const std::string& pathStep) {
    const ErrorPathScope inner(context, pathStep);
    auto part = ReadPart(json, context);
    if (auto task = TakeAs<Task>(part)) return MakeLeaf(std::move(task));
    auto node = TakeAs<TreeNode>(part);
    if (node && ReadConditionAndChildren(*node, json, context)) return node;
    return std::make_unique<FailingLeaf>();
}

// Reads what a node has in addition to its fields. Returns false if this isn't what its class requires.
bool TreeGraph::ReadConditionAndChildren(TreeNode& node, const Json& json, FieldContext& context) {
    // The shape says how many children the node must have, and whether it needs a condition.
    const TreeNode::Shape shape = node.GetShape();
    const Json* children = json.Find("children");
    const int count = children && children->Array() ? static_cast<int>(children->Array()->size()) : 0;
    if (count < shape.minChildren || count > shape.maxChildren || (children && !children->Array())) {
        context.ReportError(Format("wrong number of children for {0}", node.ClassName()));
        return false;
    }

    const Json* condition = json.Find("condition");
    if (shape.hasCondition) {
        const ErrorPathScope inner(context, "condition");
        auto part = ReadPart(condition ? *condition : Json(), context);
        // If the part has another class, `part` keeps it.
        node.mTask = TakeAs<ConditionTask>(part);
        if (part) context.ReportError(Format("{0} isn't a condition", part->ClassName()));
        if (!node.mTask) return false;
    } else if (condition) {
        context.ReportError(Format("{0} can't have a condition", node.ClassName()));
    }

    for (int i = 0; i < count; ++i) {
        node.mChildren.push_back(ReadNode((*children->Array())[i], context, Format("children[{0}]", i)));
    }
    return true;
}

std::unique_ptr<TreeNode> TreeGraph::MakeLeaf(std::unique_ptr<Task> task) {
    std::unique_ptr<TreeNode> leaf;
    if (dynamic_cast<ActionTask*>(task.get())) leaf = std::make_unique<ActionLeaf>();
    else leaf = std::make_unique<ConditionLeaf>();
    leaf->mTask = std::move(task);
    return leaf;
}

std::unique_ptr<TreeNode> TreeGraph::MakeNodes() const {
    return mRoot ? CopyNode(*mRoot) : nullptr;
}

// Copies a node and everything below it.
std::unique_ptr<TreeNode> TreeGraph::CopyNode(const TreeNode& original) {
    std::unique_ptr<TreePart> part = original.mTask ? original.mTask->mClass->Copy(*original.mTask) : nullptr;
    auto task = TakeAs<Task>(part);

    // Leaves have no class of their own: they only contain a task or, if the file is malformed, nothing.
    const bool isLeaf = !original.mClass;
    if (isLeaf) return task ? MakeLeaf(std::move(task)) : std::make_unique<FailingLeaf>();

    // Other nodes can have children. If they have a task, it is their condition.
    part = original.mClass->Copy(original);
    auto node = TakeAs<TreeNode>(part);
    node->mTask = std::move(task);
    node->mChildren.reserve(original.mChildren.size());
    for (const auto& child : original.mChildren) node->mChildren.push_back(CopyNode(*child));
    return node;
}

Json TreeGraph::Write(const FieldContext& context) const {
    Json::Members members;
    if (mRepeat) members.emplace_back("repeat", true);
    if (mRoot) members.emplace_back("root", WriteNode(*mRoot, context));
    return members;
}

Json::Members TreeGraph::WritePart(const TreePart& part, const FieldContext& context) {
    const NodeClass& type = *part.mClass;
    Json::Members members = type.Fields().Write(type.Address(part), context, type.Address(*type.Create()));
    members.emplace(members.begin(), "class", std::string(type.Name()));
    return members;
}

Json TreeGraph::WriteNode(const TreeNode& node, const FieldContext& context) {
    const bool isLeaf = !node.mClass;
    if (isLeaf) return node.mTask ? Json(WritePart(*node.mTask, context)) : Json();

    Json::Members members = WritePart(node, context);
    if (node.mTask) members.emplace_back("condition", WritePart(*node.mTask, context));
    Json::List children;
    for (const auto& child : node.mChildren) children.push_back(WriteNode(*child, context));
    if (!children.empty()) members.emplace_back("children", std::move(children));
    return members;
}

}  // namespace Quillory
