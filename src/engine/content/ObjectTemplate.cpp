#include "engine/content/ObjectTemplate.h"

#include "engine/base/Debug.h"
#include "engine/content/TemplateNode.h"
#include "engine/scene/PostponeAwake.h"

namespace Quillory {

std::shared_ptr<const ObjectTemplate> ObjectTemplate::Parse(std::string_view text, const std::string& file) {
    const std::optional<Json> json = ParseContent(text, file);
    if (!json) return nullptr;
    auto result = std::make_shared<ObjectTemplate>();
    FieldContext context{.location = file, .errors = &result->mErrors};
    std::optional<TemplateNode> root = TemplateNode::Read(*json, context);
    for (const std::string& error : result->mErrors) Debug::LogError(error);
    if (!root) return nullptr;
    result->mFile = file;
    result->mRoot = std::make_shared<const TemplateNode>(std::move(*root));
    return result;
}

std::shared_ptr<const ObjectTemplate> ObjectTemplate::Of(const SceneObject& object) {
    auto result = std::make_shared<ObjectTemplate>();
    result->mFile = object.Name();
    const FieldContext context{.location = object.Name(), .root = const_cast<SceneObject*>(&object)};
    result->mRoot = std::make_shared<const TemplateNode>(TemplateNode::Of(object, context));
    return result;
}

SceneObject& ObjectTemplate::Instantiate(Transform* parent) const {
    const PostponeAwake untilScopeEnds;
    SceneObject& root = mRoot->Make(parent, mRoot->name + "(Clone)");
    FieldContext context{.location = mFile, .root = &root};
    mRoot->SetFields(root, context);
    return root;
}

int ObjectTemplate::Layer() const {
    return mRoot->LayerNumber();
}

std::string ObjectTemplate::Print() const {
    return mRoot->Write().Print();
}

std::vector<std::string> ObjectTemplate::Check(TemplateReferences* references) const {
    std::vector<std::string> errors = mErrors;
    const PostponeAwake untilScopeEnds;
    SceneObject& root = mRoot->Make(nullptr, mRoot->name);
    FieldContext context{
        .location = mFile, .root = &root, .errors = &errors, .assets = references ? &references->assets : nullptr};
    mRoot->SetFields(root, context);
    if (references) mRoot->ListNullReferences(root, mFile, references->emptyReferences);
    root.DestroyImmediate();
    return errors;
}

std::shared_ptr<const SceneTemplate> SceneTemplate::Parse(std::string_view text, const std::string& file) {
    const std::optional<Json> json = ParseContent(text, file);
    const Json* objects = json ? json->Find("objects") : nullptr;
    if (!objects || !objects->Array()) {
        if (json) FieldContext{file}.ReportError("must contain a list called \"objects\"");
        return nullptr;
    }
    auto result = std::make_shared<SceneTemplate>();
    result->mFile = file;
    for (const Json& entry : *objects->Array()) {
        FieldContext context{.location = Format("{0}.objects[{1}]", file, result->mRoots.size()),
                             .errors = &result->mErrors};
        if (auto root = TemplateNode::Read(entry, context)) {
            result->mRoots.push_back(std::make_shared<const TemplateNode>(std::move(*root)));
        }
    }
    for (const std::string& error : result->mErrors) Debug::LogError(error);
    return result;
}

/// Creates all objects before setting any fields, because a field may refer to any object.
std::vector<SceneObject*> SceneTemplate::Make(FieldContext context) const {
    std::vector<SceneObject*> objects;
    for (const auto& root : mRoots) objects.push_back(&root->Make(nullptr, root->name));
    context.newRoots = objects;
    for (size_t i = 0; i < objects.size(); ++i) {
        context.location = Format("{0}.objects[{1}]", mFile, i);
        mRoots[i]->SetFields(*objects[i], context);
    }
    return objects;
}

void SceneTemplate::Load() const {
    SceneObject::UnloadScene();
    Instantiate();
}

std::vector<Ref<SceneObject>> SceneTemplate::Instantiate() const {
    const PostponeAwake untilScopeEnds;
    const std::vector<SceneObject*> objects = Make({});
    return {objects.begin(), objects.end()};
}

std::vector<std::string> SceneTemplate::Check(TemplateReferences* references) const {
    std::vector<std::string> errors = mErrors;
    const PostponeAwake untilScopeEnds;
    const auto objects = Make({.errors = &errors, .assets = references ? &references->assets : nullptr});
    for (size_t i = 0; references && i < objects.size(); ++i) {
        mRoots[i]->ListNullReferences(*objects[i], Format("{0}.objects[{1}]", mFile, i), references->emptyReferences);
    }
    for (SceneObject* object : objects) object->DestroyImmediate();
    return errors;
}

namespace {

/// Copies a tree of existing objects.
struct TreeCopy {
    /// Copies an object with its components and all its descendants.
    SceneObject& Make(const SceneObject& original, Transform* parent);
    /// Adds a copy of the component to `object`.
    void CopyComponent(Component& original, SceneObject& object);
    /// Makes references to objects of the original tree point to their copies. Call this after the whole tree was
    /// copied.
    void RemapReferences();

    struct CopiedFields {
        const FieldList* fields;
        /// The new component, as `FieldList` expects it.
        void* owner;
    };

    /// Maps each object, transform and component to its copy.
    CopyMap copies;
    std::vector<CopiedFields> copiedFields;
};

SceneObject& TreeCopy::Make(const SceneObject& original, Transform* parent) {
    SceneObject& object = SceneObject::Create(original.Name(), parent);
    object.SetLayer(original.Layer());
    object.SetTag(original.Tag());
    object.SetActive(original.ActiveSelf());
    const Transform& from = original.GetTransform();
    Transform& transform = object.GetTransform();
    transform.SetLocalPose(from.LocalPosition(), from.LocalRotation(), from.LocalScale());
    copies[&original] = &object;
    copies[&from] = &transform;
    for (const auto& component : original.Components()) {
        if (component->Alive()) CopyComponent(*component, object);
    }
    for (const Transform* child : from.Children()) Make(child->Object(), &transform);
    return object;
}

void TreeCopy::CopyComponent(Component& original, SceneObject& object) {
    const std::string& name = TypeName(typeid(original));
    const ComponentClass* type = ComponentClass::Find(name);
    if (!type) return Debug::LogWarning("{0}: no copy of {1}, which is not registered", object.Name(), name);
    Component& copy = object.AddComponent(type->Make());
    copy.SetEnabled(original.Enabled());
    copies[&original] = &copy;

    if (!type->Fields()) return;
    type->Fields()->Copy(type->Address(copy), type->Address(original));
    // The copied fields still refer to the original objects. Remember them for `RemapReferences`.
    copiedFields.push_back({.fields = type->Fields(), .owner = type->Address(copy)});
}

void TreeCopy::RemapReferences() {
    for (const auto& [fields, owner] : copiedFields) fields->Remap(owner, copies);
}

}  // namespace

SceneObject& Instantiate(const SceneObject& original, Transform* parent) {
    const PostponeAwake untilScopeEnds;
    TreeCopy tree;
    // Set the parent later: it may be part of the original, which is still being copied.
    SceneObject& copy = tree.Make(original, nullptr);
    tree.RemapReferences();
    copy.SetName(original.Name() + "(Clone)");

    // This logs an error if the parent is being destroyed, or if the tree would become too deep. In this case, destroy
    // the copy. This only happens later in the frame, so the caller can still use the returned reference.
    copy.GetTransform().SetParent(parent, /*keepWorld=*/false);
    const bool hasParent = copy.GetTransform().Parent() == parent;
    if (!hasParent) copy.Destroy();
    return copy;
}

REGISTER_ASSET(ObjectTemplate)
REGISTER_ASSET(SceneTemplate)

}  // namespace Quillory
