#pragma once

#include "engine/text/RichText.h"

namespace Quillory {

class Mesh;
class MeshRenderer;

/// A label in the 3D scene, readable when looking along its forward direction. Doesn't need a canvas, but draws with
/// the `MeshRenderer` on its object, which is added if necessary.
class SceneText : public RichText {
public:
    MeshRenderer& GetRenderer();

    FIELDS_AND_BASE(SceneText, RichText, mMetresPerUnit)

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFinishMesh(VertexStream& mesh) override;

private:
    /// Scale of the label: one unit of the rectangle or font size corresponds to this many metres.
    float mMetresPerUnit = 0.01f;
    std::shared_ptr<Mesh> mSceneMesh;
};

}  // namespace Quillory
