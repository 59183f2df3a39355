#pragma once

#include "engine/ui/Graphic.h"

namespace Quillory {

/// Base class of effects that modify the mesh of the graphic on the same object. If an object has several effects, they
/// run in component order.
class MeshEffect : public UIBehaviour {
public:
    virtual void ModifyMesh(VertexStream& mesh) = 0;

    Graphic* GetGraphic() const { return GetComponent<Graphic>(); }
    void SetVerticesDirty() const {
        if (Graphic* graphic = GetGraphic()) graphic->SetVerticesDirty();
    }

    void OnFieldsWritten() override { SetVerticesDirty(); }

protected:
    void OnEnable() override { SetVerticesDirty(); }
    void OnDisable() override { SetVerticesDirty(); }
};

}  // namespace Quillory
