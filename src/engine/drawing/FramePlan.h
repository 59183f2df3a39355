#pragma once

#include <optional>
#include <vector>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Rect.h"
#include "engine/render/CommandList.h"

namespace Quillory {

/// Flags that select the shader variant for a draw. The lowest bits are the shader's own keywords, in order. The engine
/// sets the higher bits.
struct VariantBits {
    static constexpr int kBonesShift = 24;
    /// Bits for the number of bones per vertex: 0, 1, 2 or 4.
    static constexpr uint32_t kBones = 7u << kBonesShift;
    static constexpr uint32_t kTextured = 1u << 27, kShadows = 1u << 28, kLamps = 1u << 29, kHighDetail = 1u << 30;
    /// Set if the draw contains several copies of the mesh. Each copy has its own matrix.
    static constexpr uint32_t kCopies = 1u << 31;
};

/// Values shared by all draws of a pass. The layout must match the block of the same name in `Engine.glsl`, which also
/// describes the values.
struct PassValues {
    static constexpr size_t kLamps = 4;

    Matrix4x4 viewProjection, view, projection, worldToShadow;
    Vector4 cameraPosition, targetSize, time;
    Vector4 sunDirection{0, 1, 0, 0}, sunColor, shadow, ambientSky, ambientGround, fogColor, fogRange;
    Vector4 lampPlace[kLamps], lampColor[kLamps], lampCone[kLamps];
};

/// A vertex of geometry that is generated in each frame.
struct FrameVertex {
    Vector3 position;
    Color32 color;
    Vector2 uv[4];
};

/// A range of triangles, drawn with one pass of a shader.
struct PlannedDraw {
    /// If null, the triangles come from the plan's own vertices and indices.
    const Mesh* mesh = nullptr;
    SubMesh range;
    Matrix4x4 matrix;
    /// Index into `FramePlan::boneRows`. Only for variants with bones or copies; the matrices of copies are stored like
    /// those of bones.
    uint32_t firstBoneRow = 0;
    uint32_t copies = 1;

    const Shader* shader = nullptr;
    int pass = 0;
    uint32_t variant = 0;
    const Material* material = nullptr;
    const MaterialPropertyBlock* block = nullptr;
    /// If set, replaces the material's "_MainTex".
    const Texture* texture = nullptr;
    /// Whether `texture` may repeat beyond its edges. The texture's own settings must also allow this.
    bool repeats = false;
    Color tint = Color::White();
    /// Clip rectangle, in pixels of the target.
    std::optional<Rect> clip;
    bool twoSided = false;
    /// The renderer that this draw belongs to, or null. If the draw contains several copies of the mesh, the renderer
    /// of the first copy.
    const Renderer* renderer = nullptr;
};

/// The textures that a pass draws into. At least one is set, except in passes that only execute a command.
struct PassTarget {
    RenderTexture* color = nullptr;
    /// If null, the pass uses the depth buffer of the colour target.
    RenderTexture* depth = nullptr;

    RenderTexture& Any() const { return color ? *color : *depth; }
    bool operator==(const PassTarget&) const = default;
};

/// A series of draws into the same target.
struct PlannedPass {
    const char* name = "";
    /// If set, the pass has no draws, but executes this command (`SetGlobal` or `Dispatch`).
    const Command* command = nullptr;

    PassTarget target;
    std::optional<Color> clearColor;
    /// Whether to clear the depth and the stencil.
    bool clearDepth = false;
    /// If set, this texture's depth is copied to the target first.
    RenderTexture* depthFrom = nullptr;
    /// False if the draws have no depth, as on an overlay canvas.
    bool testsDepth = true;
    /// Whether the pass covers the whole target. Its previous colour and depth then don't have to be loaded.
    bool coversAll = false;
    /// Whether the depth isn't needed after this pass. It then doesn't have to be stored.
    bool endsDepth = false;

    PassValues values;
    RenderTexture* shadowMap = nullptr;
    uint32_t firstDraw = 0, drawCount = 0;
};

/// Everything that the device has to do for a picture, as plain data. Pointers in the plan are only valid until game
/// code runs again. `Clear` keeps the memory for the next plan.
struct FramePlan {
    /// Maximum number of bones in a mesh, and of copies in a draw.
    static constexpr size_t kMaxBones = 256;
    /// The index of a draw's first bone row is a multiple of this.
    static constexpr size_t kBoneAlignment = 16;
    static size_t AlignedRow(size_t row) { return (row + kBoneAlignment - 1) / kBoneAlignment * kBoneAlignment; }

    std::vector<PlannedPass> passes;
    std::vector<PlannedDraw> draws;
    std::vector<FrameVertex> vertices;
    std::vector<uint32_t> indices;
    /// Three per bone or copy: the first three rows of its matrix from mesh space to world space.
    std::vector<Vector4> boneRows;

    std::span<const PlannedDraw> DrawsOf(const PlannedPass& pass) const {
        return std::span(draws).subspan(pass.firstDraw, pass.drawCount);
    }
    void Clear() {
        passes.clear();
        draws.clear();
        vertices.clear();
        indices.clear();
        boneRows.clear();
    }
};

}  // namespace Quillory
