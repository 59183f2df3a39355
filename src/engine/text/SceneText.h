#pragma once

#include "engine/text/RichText.h"

namespace Quillory {

class Mesh;
class MeshRenderer;

/// A label in the 3D scene, readable when looking along its forward direction. It needs no canvas: it uses the mesh
/// renderer of its object, and adds one if necessary.
class SceneText : public RichText {
public:
    MeshRenderer& GetRenderer();

    FIELDS_AND_BASE(SceneText, RichText, mMetresPerUnit)

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFinishMesh(VertexStream& mesh) override;

private:
    /// Scale of the rectangle and the font size in the scene.
    float mMetresPerUnit = 0.01f;
    std::shared_ptr<Mesh> mSceneMesh;
};

}  // namespace Quillory
