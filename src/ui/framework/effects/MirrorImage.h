#pragma once

#include "engine/ui/MeshEffect.h"

namespace Quillory {

/// Draws a simple or sliced image as the left half of a picture, or its top left quarter, with its mirror images. The
/// mesh is built once: later sizes, colours and sprites are not drawn.
class MirrorImage final : public MeshEffect {
public:
    enum class Type { Double, Quad };

    Type GhostType() const { return m_type; }
    void SetGhostType(Type type);
    /// A setting that is kept for templates; it changes nothing.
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
