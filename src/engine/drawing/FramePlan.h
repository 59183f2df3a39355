#pragma once

#include <optional>
#include <vector>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Rect.h"
#include "engine/render/CommandList.h"

namespace Quillory {

/// The shader variant that a draw needs. The lowest bits are the shader's own keywords, in order. The engine sets the
/// higher bits.
struct VariantBits {
    static constexpr int kBonesShift = 24;
    /// Bits for the number of bones per vertex: 0, 1, 2 or 4.
    static constexpr uint32_t kBones = 7u << kBonesShift;
    static constexpr uint32_t kTextured = 1u << 27, kShadows = 1u << 28, kLamps = 1u << 29, kHighDetail = 1u << 30;
    /// Set if the draw contains several copies of the mesh, each with its own matrix.
    static constexpr uint32_t kCopies = 1u << 31;
};

/// Values that all draws of a pass share. The layout must match the block of the same name in `Engine.glsl`, where the
/// values are described.
struct PassValues {
    static constexpr size_t kLamps = 4;

    Matrix4x4 viewProjection, view, projection, worldToShadow;
    Vector4 cameraPosition, targetSize, time;
    Vector4 sunDirection{0, 1, 0, 0}, sunColor, shadow, ambientSky, ambientGround, fogColor, fogRange;
    Vector4 lampPlace[kLamps], lampColor[kLamps], lampCone[kLamps];
};

/// A vertex of the triangles that are created for each frame.
struct FrameVertex {
    Vector3 position;
    Color32 color;
    Vector2 uv[4];
};

/// Triangles that are drawn with one pass of a shader.
struct PlannedDraw {
    /// Null for the plan's own vertices and indices.
    const Mesh* mesh = nullptr;
    SubMesh range;
    Matrix4x4 matrix;
    /// For variants with bones or copies: index into `FramePlan::boneRows`. The matrices of copies are stored like
    /// those of bones.
    uint32_t firstBoneRow = 0;
    uint32_t copies = 1;

    const Shader* shader = nullptr;
    int pass = 0;
    uint32_t variant = 0;
    const Material* material = nullptr;
    const MaterialPropertyBlock* block = nullptr;
    /// If set, used instead of "_MainTex".
    const Texture* texture = nullptr;
    /// Whether `texture` repeats beyond its edges, provided that its own settings allow it.
    bool repeats = false;
    Color tint = Color::White();
    /// Clip rectangle in pixels of the target.
    std::optional<Rect> clip;
    bool twoSided = false;
    /// The renderer that is drawn, if any. For copies, the first one.
    const Renderer* renderer = nullptr;
};

/// The textures that a pass draws into. At least one is set, except in a pass for a command.
struct PassTarget {
    RenderTexture* color = nullptr;
    /// If null, the colour target's own depth is used.
    RenderTexture* depth = nullptr;

    RenderTexture& Any() const { return color ? *color : *depth; }
    bool operator==(const PassTarget&) const = default;
};

/// A series of draws into the same target.
struct PlannedPass {
    const char* name = "";
    /// A `SetGlobal` or `Dispatch` command. A pass with a command has no draws.
    const Command* command = nullptr;

    PassTarget target;
    std::optional<Color> clearColor;
    /// Also clears the stencil.
    bool clearDepth = false;
    /// If set, the depth of this texture is copied to the target first.
    RenderTexture* depthFrom = nullptr;
    /// False if nothing has a depth, as on an overlay canvas.
    bool testsDepth = true;
    /// Whether the pass covers the whole target, so that its old content, including the depth, needn't be loaded.
    bool coversAll = false;
    /// Whether the depth isn't needed afterwards, and needn't be stored.
    bool endsDepth = false;

    PassValues values;
    RenderTexture* shadowMap = nullptr;
    uint32_t firstDraw = 0, drawCount = 0;
};

/// Everything that the device has to do for a picture, as plain data. Its pointers are only valid until the game's code
/// runs again. `Clear` keeps the memory for the next plan.
struct FramePlan {
    /// Maximum number of bones in a mesh, and of copies in a draw.
    static constexpr size_t kMaxBones = 256;
    /// The first bone row of a draw is a multiple of this.
    static constexpr size_t kBoneAlignment = 16;
    static size_t AlignedRow(size_t row) { return (row + kBoneAlignment - 1) / kBoneAlignment * kBoneAlignment; }

    std::vector<PlannedPass> passes;
    std::vector<PlannedDraw> draws;
    std::vector<FrameVertex> vertices;
    std::vector<uint32_t> indices;
    /// Three per bone or copy: the rows of the matrix from the mesh's space to the world's.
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
