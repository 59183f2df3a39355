#pragma once

#include <optional>
#include <vector>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Rect.h"
#include "engine/render/CommandList.h"

namespace Quillory {

/// Flags that select the shader variant for a draw call. The lowest bits are the shader's own keywords, in order. The
/// engine sets the higher bits.
struct VariantBits {
    static constexpr int kBonesShift = 24;
    /// Bits for the number of bones per vertex: 0, 1, 2 or 4.
    static constexpr uint32_t kBones = 7u << kBonesShift;
    static constexpr uint32_t BonesPerVertex(uint32_t count) { return count << kBonesShift; }
    static constexpr uint32_t kTextured = 1u << 27, kShadows = 1u << 28, kLamps = 1u << 29, kHighDetail = 1u << 30;
    /// Set if the draw call draws several instances of the mesh. Each instance has its own matrix.
    static constexpr uint32_t kInstanced = 1u << 31;
};

/// Values shared by all draw calls of a pass. The layout must match the block of the same name in `Engine.glsl`, which
/// also describes the values.
struct PassValues {
    static constexpr size_t kLamps = 4;

    Matrix4x4 viewProjection, view, projection, worldToShadow;
    Vector4 cameraPosition, targetSize, time;
    Vector4 sunDirection{0, 1, 0, 0}, sunColor, shadow, ambientSky, ambientGround, fogColor, fogRange;
    Vector4 lampPosition[kLamps], lampColor[kLamps], lampCone[kLamps];
};

/// A vertex of geometry that is generated in each frame.
struct FrameVertex {
    Vector3 position;
    Color32 color;
    Vector2 uv[4];
};

/// A draw call: a range of triangles, drawn with one pass of a shader.
struct PlannedDraw {
    /// If null, the triangles are in `FramePlan::vertices` and `FramePlan::indices`.
    const Mesh* mesh = nullptr;
    SubMesh range;
    Matrix4x4 matrix;
    /// Index in `FramePlan::matrixRows` at which the matrices for this draw call start. Only used for meshes with
    /// bones, and for instancing.
    uint32_t firstMatrixRow = 0;
    uint32_t instanceCount = 1;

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
    /// The renderer that is drawn, or null. With several instances, the renderer of the first one.
    const Renderer* renderer = nullptr;
};

/// The textures that a pass draws into. At least one is set, except in passes that only execute a command.
struct PassTarget {
    RenderTexture* color = nullptr;
    /// If null, the pass uses the depth buffer of the colour target.
    RenderTexture* depth = nullptr;

    RenderTexture& Any() const { return color ? *color : *depth; }
    /// Returns the render texture whose depth buffer the pass uses.
    RenderTexture* DepthTexture() const { return depth ? depth : color; }
    bool operator==(const PassTarget&) const = default;
};

/// A series of draw calls with the same target.
struct PlannedPass {
    const char* name = "";
    /// If set, the pass has no draw calls, but executes this command (`SetGlobal` or `Dispatch`).
    const Command* command = nullptr;

    PassTarget target;
    std::optional<Color> clearColor;
    /// Whether to clear the depth and the stencil.
    bool clearDepth = false;
    /// If set, this texture's depth is copied to the target first.
    RenderTexture* depthFrom = nullptr;
    /// Whether to use the depth buffer. False for overlay canvases, for example.
    bool testsDepth = true;
    /// Whether the pass covers the whole target. Its previous colour and depth then don't have to be loaded.
    bool coversAll = false;
    /// Whether the depth isn't needed after this pass. It then doesn't have to be stored.
    bool discardsDepth = false;

    PassValues values;
    RenderTexture* shadowMap = nullptr;
    uint32_t firstDraw = 0, drawCount = 0;
};

/// Lists everything that the device has to do to draw an image, as plain data. The pointers are only valid until game
/// code runs again. `Clear` keeps the memory for the next plan.
struct FramePlan {
    /// Maximum number of bones in a mesh. Also the maximum number of instances in a draw call, because `matrixRows`
    /// contains their matrices, too.
    static constexpr size_t kMaxMatrices = 256;
    /// `PlannedDraw::firstMatrixRow` must be a multiple of this.
    static constexpr size_t kRowAlignment = 16;
    static size_t AlignedRow(size_t row) { return (row + kRowAlignment - 1) / kRowAlignment * kRowAlignment; }

    std::vector<PlannedPass> passes;
    std::vector<PlannedDraw> draws;
    std::vector<FrameVertex> vertices;
    std::vector<uint32_t> indices;
    /// The matrices of all bones and instances, from mesh space to world space. Only the first three rows of each
    /// matrix are stored.
    std::vector<Vector4> matrixRows;

    std::span<const PlannedDraw> DrawsOf(const PlannedPass& pass) const {
        return std::span(draws).subspan(pass.firstDraw, pass.drawCount);
    }
    void Clear() {
        passes.clear();
        draws.clear();
        vertices.clear();
        indices.clear();
        matrixRows.clear();
    }
};

}  // namespace Quillory
