#pragma once

#include "engine/text/RichText.h"

namespace Quillory {

class Mesh;
class MeshRenderer;

/// A label in the 3D scene, which doesn't need a canvas. It is readable for a camera that looks in the label's forward
/// direction. The text is drawn by a `MeshRenderer` on the same object. If there is none, the label adds one.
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
