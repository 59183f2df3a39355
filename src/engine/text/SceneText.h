#pragma once

#include "engine/text/RichText.h"

namespace Quillory {

class Mesh;
class MeshRenderer;

/// A label in the 3D scene, read when looking along its forward direction. It needs no canvas: it fills the mesh
/// renderer of its object, and adds a missing one.
class SceneText : public RichText {
public:
    MeshRenderer& GetRenderer();

    FIELDS_AND_BASE(SceneText, RichText, mMetresPerUnit)

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFinishMesh(VertexStream& mesh) override;

private:
    /// Of its rectangle and its font size.
    float mMetresPerUnit = 0.01f;
    std::shared_ptr<Mesh> mSceneMesh;
};

}  // namespace Quillory
