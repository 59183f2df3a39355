#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

struct TemplateComponent {
    std::string className;
    bool enabled = true;
    Json fields = Json::Members();
};

/// One object of a template.
struct TemplateNode {
    std::string name;
    std::string layer;
    std::string tag;
    bool active = true;
    Vector3 position;
    /// Pitch, yaw, roll in degrees.
    Vector3 rotation;
    Vector3 scale = Vector3::One();
    std::vector<TemplateComponent> components;
    std::vector<TemplateNode> children;

    FIELDS(TemplateNode, name, layer, tag, active, position, rotation, scale)

    /// Reads an object with its components and children. Invalid parts are reported and skipped. Returns nothing if
    /// `json` isn't a JSON object.
    static std::optional<TemplateNode> Read(const Json& json, FieldContext& context);
    /// Describes an existing object, so that copies of it can be created later.
    static TemplateNode Of(const SceneObject& object, const FieldContext& context);
    /// Converts the template to the format that `Read` accepts. Leaves out default values.
    Json Write() const;

    /// Returns 0 if the layer doesn't exist.
    int LayerNumber() const;
    /// Creates the objects and components, without setting their fields.
    SceneObject& Make(Transform* parent, std::string ownName) const;
    /// Sets the fields of the components that `Make` has created for `object` and its descendants. Call this after all
    /// objects exist, because fields may refer to them.
    void SetFields(SceneObject& object, FieldContext& context) const;
    /// Finds references that the file doesn't set, and that are null in the created objects. Appends their names to
    /// `fields`.
    void ListNullReferences(SceneObject& object, const std::string& location, std::vector<std::string>& fields) const;
};

}  // namespace Quillory
