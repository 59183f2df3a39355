#include "engine/content/ObjectTemplate.h"

#include "engine/base/Debug.h"
#include "engine/content/TemplateNode.h"
#include "engine/scene/AwakeDeferral.h"

namespace Quillory {

std::shared_ptr<const ObjectTemplate> ObjectTemplate::Parse(std::string_view text, const std::string& file) {
    const std::optional<Json> json = ParseContent(text, file);
    if (!json) return nullptr;
    auto result = std::make_shared<ObjectTemplate>();
    FieldContext context{file, nullptr, &result->mErrors};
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
    const FieldContext context{object.Name(), const_cast<SceneObject*>(&object)};
    result->mRoot = std::make_shared<const TemplateNode>(TemplateNode::Of(object, context));
    return result;
}

SceneObject& ObjectTemplate::Instantiate(Transform* parent) const {
    const AwakeDeferral deferral;
    SceneObject& root = mRoot->Make(parent, mRoot->name + "(Clone)");
    FieldContext context{mFile, &root};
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
    const AwakeDeferral deferral;
    SceneObject& root = mRoot->Make(nullptr, mRoot->name);
    FieldContext context{mFile, &root, &errors, references ? &references->assets : nullptr};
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
        FieldContext context{Format("{0}.objects[{1}]", file, result->mRoots.size()), nullptr, &result->mErrors};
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
    context.roots = objects;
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
    const AwakeDeferral deferral;
    const std::vector<SceneObject*> objects = Make({});
    return {objects.begin(), objects.end()};
}

std::vector<std::string> SceneTemplate::Check(TemplateReferences* references) const {
    std::vector<std::string> errors = mErrors;
    const AwakeDeferral deferral;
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
    SceneObject& Make(const SceneObject& original, Transform* parent);
    void CopyComponent(Component& original, SceneObject& object);

    CopyMap copies;
    std::vector<std::pair<const FieldList*, void*>> owners;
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
    owners.emplace_back(type->Fields(), type->Address(copy));
}

}  // namespace

SceneObject& Instantiate(const SceneObject& original, Transform* parent) {
    const AwakeDeferral deferral;
    TreeCopy tree;
    // Set the parent later: it may be part of the original, which is still being copied.
    SceneObject& copy = tree.Make(original, nullptr);
    for (const auto& [fields, owner] : tree.owners) fields->Remap(owner, tree.copies);
    copy.SetName(original.Name() + "(Clone)");
    copy.GetTransform().SetParent(parent, false);
    if (copy.GetTransform().Parent() != parent) copy.Destroy();
    return copy;
}

REGISTER_ASSET(ObjectTemplate)
REGISTER_ASSET(SceneTemplate)

}  // namespace Quillory
