#pragma once

#include "engine/ui/MeshEffect.h"

namespace Quillory {

/// Completes a symmetrical image. The graphic on this object only contains the left half (`Double`) or the top left
/// quarter (`Quad`); this effect adds the mirrored parts. The image must be simple or sliced. The mesh is only built
/// once, so later changes of type, size, colour or sprite have no effect.
class MirrorImage final : public MeshEffect {
public:
    enum class Type { Double, Quad };

    Type GhostType() const { return m_type; }
    void SetGhostType(Type type);
    /// Has no effect. Only exists because object templates may set it.
    bool useGraphicAlpha() const { return m_UseGraphicAlpha; }
    void SetUseGraphicAlpha(bool use);

    void ModifyMesh(VertexStream& mesh) override;

    FIELDS(MirrorImage, m_type, m_UseGraphicAlpha)

private:
    void Mirror(bool sliced);

    Type m_type = Type::Double;
    bool m_UseGraphicAlpha = true;
    std::vector<UIVertex> m_kVtxCache;
};

}  // namespace Quillory
