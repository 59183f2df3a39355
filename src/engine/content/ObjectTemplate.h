#pragma once

#include "engine/content/AssetObject.h"

namespace Quillory {

struct TemplateNode;

/// References that `Check` finds in a template.
struct TemplateReferences {
    /// Assets that the template's fields refer to.
    std::vector<AssetUse> assets;
    /// References that are null because the file doesn't set them. This may be a mistake, but many classes work without
    /// some of their references. Write `null` in the file to mark a reference as intentionally empty.
    std::vector<std::string> emptyReferences;
};

/// A tree of objects and components, read from a content file. Can be instantiated any number of times.
class ObjectTemplate {
public:
    static constexpr std::string_view kAssetKind = "template";

    /// Returns null and logs an error if the text is malformed. Unknown classes and fields are logged and skipped.
    static std::shared_ptr<const ObjectTemplate> Parse(std::string_view text, const std::string& file);
    static std::shared_ptr<const ObjectTemplate> Of(const SceneObject& object);

    /// Creates the objects. `Awake` is only called after all objects exist and their fields and references are set. The
    /// root's name gets the suffix "(Clone)".
    SceneObject& Instantiate(Transform* parent = nullptr) const;
    /// Returns the layer of the root object.
    int Layer() const;
    std::string Print() const;
    /// Returns the template's errors; empty if it is valid. If `references` isn't null, adds the template's references
    /// to it. Doesn't call `Awake`.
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
    /// Adds the scene's objects and returns its root objects. To access them before `Awake` is called, create an
    /// `PostponeAwake` first.
    std::vector<Ref<SceneObject>> Instantiate() const;
    std::vector<std::string> Check(TemplateReferences* references = nullptr) const;

private:
    std::vector<SceneObject*> Make(FieldContext context) const;

    std::string mFile;
    std::vector<std::shared_ptr<const TemplateNode>> mRoots;
    std::vector<std::string> mErrors;
};

/// Copies an object and its descendants. References to objects within this tree point to their copies; other references
/// don't change.
SceneObject& Instantiate(const SceneObject& original, Transform* parent = nullptr);

}  // namespace Quillory
