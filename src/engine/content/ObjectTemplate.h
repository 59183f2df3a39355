#pragma once

#include "engine/scene/SceneObject.h"

namespace Quillory {

struct TemplateNode;

/// A tree of objects with their components as it stands in content: read once, made as often as needed.
class ObjectTemplate {
public:
    /// None, and an error line, for a broken text. Unknown classes and fields are one line each, and left out.
    static std::shared_ptr<const ObjectTemplate> Parse(std::string_view text, const std::string& file);
    static std::shared_ptr<const ObjectTemplate> Of(const SceneObject& object);

    /// Everything is made, the fields are set and the references resolved before the first creation hook runs. The
    /// copy's name ends in "(Clone)".
    SceneObject& Instantiate(Transform* parent = nullptr) const;
    /// That of the copies.
    int Layer() const;
    std::string Print() const;
    /// What does not fit the classes; empty for a sound template.
    std::vector<std::string> Check() const;

private:
    friend class SceneTemplate;

    std::string mFile;
    std::shared_ptr<const TemplateNode> mRoot;
};

/// A scene: `{"objects": [...]}`, each of them written like an object template.
class SceneTemplate {
public:
    static std::shared_ptr<const SceneTemplate> Parse(std::string_view text, const std::string& file);

    /// Replaces the loaded objects that do not stay.
    void Load() const;
    std::vector<std::string> Check() const;

private:
    std::string mFile;
    std::vector<std::shared_ptr<const TemplateNode>> mRoots;
};

/// A copy of an object with all below it.
SceneObject& Instantiate(const SceneObject& original, Transform* parent = nullptr);

}  // namespace Quillory
