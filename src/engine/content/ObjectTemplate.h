#pragma once

#include "engine/content/AssetObject.h"

namespace Quillory {

struct TemplateNode;

/// What a check of a template finds beside its faults.
struct TemplateNeeds {
    /// Those that its fields name.
    std::vector<AssetUse> assets;
    /// What the file lacks: stored references that it leaves out. Many classes do without some; `null` says so.
    std::vector<std::string> emptyReferences;
};

/// A tree of objects with their components as it stands in content: read once, made as often as needed.
class ObjectTemplate {
public:
    static constexpr std::string_view kAssetKind = "template";

    /// None, and an error line, for a broken text. Unknown classes and fields are one line each, and left out.
    static std::shared_ptr<const ObjectTemplate> Parse(std::string_view text, const std::string& file);
    static std::shared_ptr<const ObjectTemplate> Of(const SceneObject& object);

    /// Everything is made, the fields are set and the references resolved before the first creation hook runs. The
    /// copy's name ends in "(Clone)".
    SceneObject& Instantiate(Transform* parent = nullptr) const;
    /// That of the copies.
    int Layer() const;
    std::string Print() const;
    /// What does not fit the form or the classes; empty for a sound template. No creation hook runs.
    std::vector<std::string> Check(TemplateNeeds* needs = nullptr) const;

private:
    std::string mFile;
    std::shared_ptr<const TemplateNode> mRoot;
    /// Those of `Parse`.
    std::vector<std::string> mComplaints;
};

/// A scene: `{"objects": [...]}`, each of them written like an object template.
class SceneTemplate {
public:
    static constexpr std::string_view kAssetKind = "scene";

    static std::shared_ptr<const SceneTemplate> Parse(std::string_view text, const std::string& file);

    /// Replaces the loaded objects that do not stay.
    void Load() const;
    /// Adds its objects, and gives their roots. Hold an `Assembly` to see them ahead of their creation hooks.
    std::vector<Ref<SceneObject>> Instantiate() const;
    std::vector<std::string> Check(TemplateNeeds* needs = nullptr) const;

private:
    std::vector<SceneObject*> Make(FieldContext context) const;

    std::string mFile;
    std::vector<std::shared_ptr<const TemplateNode>> mRoots;
    std::vector<std::string> mComplaints;
};

/// A copy of an object with all below it. References into the tree lead into the copy, the others stay.
SceneObject& Instantiate(const SceneObject& original, Transform* parent = nullptr);

}  // namespace Quillory
