#pragma once

#include "engine/content/AssetObject.h"

namespace Quillory {

struct TemplateNode;

/// What `Check` finds in a template, apart from errors.
struct TemplateReferences {
    /// Assets that the template's fields refer to.
    std::vector<AssetUse> assets;
    /// References that are null because the file doesn't set them. This may be a mistake, but many classes work without
    /// some of their references. To leave a reference empty on purpose, write `null` in the file.
    std::vector<std::string> emptyReferences;
};

/// A tree of objects and components from a content file. Read once, and instantiated as often as needed.
class ObjectTemplate {
public:
    static constexpr std::string_view kAssetKind = "template";

    /// Returns null and logs an error if the text is malformed. Unknown classes and fields are logged and skipped.
    static std::shared_ptr<const ObjectTemplate> Parse(std::string_view text, const std::string& file);
    static std::shared_ptr<const ObjectTemplate> Of(const SceneObject& object);

    /// Creates the objects. `Awake` is only called when all of them exist and their fields and references are set.
    /// Appends "(Clone)" to the name of the root.
    SceneObject& Instantiate(Transform* parent = nullptr) const;
    /// Returns the layer of the root object.
    int Layer() const;
    std::string Print() const;
    /// Returns the template's errors; empty if it is valid. Doesn't call `Awake`.
    std::vector<std::string> Check(TemplateReferences* references = nullptr) const;

private:
    std::string mFile;
    std::shared_ptr<const TemplateNode> mRoot;
    /// Errors found by `Parse`.
    std::vector<std::string> mErrors;
};

/// A scene file: `{"objects": [...]}`, with each object written like an object template.
class SceneTemplate {
public:
    static constexpr std::string_view kAssetKind = "scene";

    static std::shared_ptr<const SceneTemplate> Parse(std::string_view text, const std::string& file);

    /// Replaces all loaded objects, except those with `DontDestroyOnLoad`.
    void Load() const;
    /// Adds the scene's objects and returns the roots. Create an `Assembly` first to access them before `Awake` is
    /// called.
    std::vector<Ref<SceneObject>> Instantiate() const;
    std::vector<std::string> Check(TemplateReferences* references = nullptr) const;

private:
    std::vector<SceneObject*> Make(FieldContext context) const;

    std::string mFile;
    std::vector<std::shared_ptr<const TemplateNode>> mRoots;
    std::vector<std::string> mErrors;
};

/// Copies an object and everything below it. In the copy, references into the tree point to the copied objects; others
/// don't change.
SceneObject& Instantiate(const SceneObject& original, Transform* parent = nullptr);

}  // namespace Quillory
