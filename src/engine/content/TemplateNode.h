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

    /// Complains, and goes on without what does not fit. None when the value is no object.
    static std::optional<TemplateNode> Read(const Json& json, FieldContext& context);
    static TemplateNode Of(const SceneObject& object, const FieldContext& context);
    Json Write() const;

    /// 0 for a layer that does not exist.
    int LayerNumber() const;
    /// The objects and components, still without their fields.
    SceneObject& Make(Transform* parent, std::string ownName) const;
    void SetFields(SceneObject& made, FieldContext& context) const;
    /// Adds the stored references of the made objects that lead nowhere.
    void ListEmpty(SceneObject& made, const std::string& place, std::vector<std::string>& fields) const;
};

}  // namespace Quillory
