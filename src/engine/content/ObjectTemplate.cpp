#include "engine/content/ObjectTemplate.h"

#include "engine/content/TemplateNode.h"
#include "engine/scene/Assembly.h"

namespace Quillory {

std::shared_ptr<const ObjectTemplate> ObjectTemplate::Parse(std::string_view text, const std::string& file) {
    const std::optional<Json> json = ParseContent(text, file);
    if (!json) return nullptr;
    FieldContext context{file};
    std::optional<TemplateNode> root = TemplateNode::Read(*json, context);
    if (!root) return nullptr;
    auto result = std::make_shared<ObjectTemplate>();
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
    const Assembly assembly;
    SceneObject& made = mRoot->Make(parent, mRoot->name + "(Clone)");
    FieldContext context{mFile, &made};
    mRoot->SetFields(made, context);
    return made;
}

int ObjectTemplate::Layer() const {
    return mRoot->LayerNumber();
}

std::string ObjectTemplate::Print() const {
    return mRoot->Write().Print();
}

std::vector<std::string> ObjectTemplate::Check() const {
    std::vector<std::string> complaints;
    const Assembly assembly;
    SceneObject& made = mRoot->Make(nullptr, mRoot->name);
    FieldContext context{mFile, &made, &complaints};
    mRoot->SetFields(made, context);
    made.DestroyImmediate();
    return complaints;
}

std::shared_ptr<const SceneTemplate> SceneTemplate::Parse(std::string_view text, const std::string& file) {
    const std::optional<Json> json = ParseContent(text, file);
    const Json* objects = json ? json->Find("objects") : nullptr;
    if (!objects || !objects->Array()) {
        if (json) FieldContext{file}.Complain("a list of \"objects\" is expected");
        return nullptr;
    }
    auto result = std::make_shared<SceneTemplate>();
    result->mFile = file;
    for (const Json& entry : *objects->Array()) {
        FieldContext context{Format("{0}.objects[{1}]", file, result->mRoots.size())};
        if (auto root = TemplateNode::Read(entry, context)) {
            result->mRoots.push_back(std::make_shared<const TemplateNode>(std::move(*root)));
        }
    }
    return result;
}

/// All objects first, then their fields, which may refer to any of them.
static std::vector<SceneObject*> Make(const std::vector<std::shared_ptr<const TemplateNode>>& roots,
                                      const std::string& file, std::vector<std::string>* complaints = nullptr) {
    std::vector<SceneObject*> made;
    for (const auto& root : roots) made.push_back(&root->Make(nullptr, root->name));
    for (size_t i = 0; i < made.size(); ++i) {
        FieldContext context{Format("{0}.objects[{1}]", file, i), nullptr, complaints};
        roots[i]->SetFields(*made[i], context);
    }
    return made;
}

void SceneTemplate::Load() const {
    SceneObject::UnloadScene();
    const Assembly assembly;
    Make(mRoots, mFile);
}

std::vector<std::string> SceneTemplate::Check() const {
    std::vector<std::string> complaints;
    const Assembly assembly;
    for (SceneObject* object : Make(mRoots, mFile, &complaints)) object->DestroyImmediate();
    return complaints;
}

SceneObject& Instantiate(const SceneObject& original, Transform* parent) {
    return ObjectTemplate::Of(original)->Instantiate(parent);
}

}  // namespace Quillory
