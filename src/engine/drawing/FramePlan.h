#pragma once

#include <optional>
#include <vector>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Rect.h"
#include "engine/render/CommandList.h"

namespace Quillory {

/// The form of a shader that a draw needs: a bit for each of its keywords, and above them what the engine decides.
struct VariantBits {
    static constexpr int kBonesShift = 24;
    /// 0, 1, 2 or 4 bones a vertex.
    static constexpr uint32_t kBones = 7u << kBonesShift;
    static constexpr uint32_t kTextured = 1u << 27, kShadows = 1u << 28, kLamps = 1u << 29, kFine = 1u << 30;
    /// Several at once, each with a matrix of its own.
    static constexpr uint32_t kCopies = 1u << 31;
};

/// What all draws of a pass share; laid out like the block of that name in `Engine.glsl`, which says what they are.
struct PassValues {
    static constexpr size_t kLamps = 4;

    Matrix4x4 viewProjection, view, projection, worldToShadow;
    Vector4 cameraPosition, targetSize, time;
    Vector4 sunDirection{0, 1, 0, 0}, sunColor, shadow, ambientSky, ambientGround, fogColor, fogRange;
    Vector4 lampPlace[kLamps], lampColor[kLamps], lampCone[kLamps];
};

/// A corner of the triangles that are made anew in every frame.
struct FrameVertex {
    Vector3 position;
    Color32 color;
    Vector2 uv[4];
};

/// Triangles through one pass of a shader.
struct PlannedDraw {
    /// None for the plan's own vertices and indices.
    const Mesh* mesh = nullptr;
    SubMesh range;
    Matrix4x4 matrix;
    /// Into `FramePlan::boneRows`, where the variant has bones or copies: each copy is placed like a bone.
    uint32_t firstBoneRow = 0;
    uint32_t copies = 1;

    const Shader* shader = nullptr;
    int pass = 0;
    uint32_t variant = 0;
    const Material* material = nullptr;
    const MaterialPropertyBlock* block = nullptr;
    /// Stands in for "_MainTex".
    const Texture* texture = nullptr;
    /// That texture goes on beyond its edges, if it is one that does.
    bool repeats = false;
    Color tint = Color::White();
    /// In pixels of the target.
    std::optional<Rect> clip;
    bool twoSided = false;
    /// Whose draw it is, if anybody's; of copies, the first one's.
    const Renderer* renderer = nullptr;
};

/// Where a pass draws: one or both.
struct PassTarget {
    RenderTexture* color = nullptr;
    /// None for the colour target's own.
    RenderTexture* depth = nullptr;

    RenderTexture& Any() const { return color ? *color : *depth; }
    bool operator==(const PassTarget&) const = default;
};

/// A run of draws into one target.
struct PlannedPass {
    const char* name = "";
    /// A `SetGlobal` or a `Dispatch`; such a pass has nothing else.
    const Command* command = nullptr;

    PassTarget target;
    std::optional<Color> clearColor;
    /// With the stencil.
    bool clearDepth = false;
    /// Its depth is copied in first.
    RenderTexture* depthFrom = nullptr;
    /// False where nothing has a depth, as on an overlay canvas.
    bool testsDepth = true;
    /// It covers the whole target, so that what was there, depth too, need not be fetched.
    bool coversAll = false;
    /// Nobody reads the depth any more, so that it need not be stored.
    bool endsDepth = false;

    PassValues values;
    RenderTexture* shadowMap = nullptr;
    uint32_t firstDraw = 0, drawCount = 0;
};

/// All that a device has to do for a picture, as plain data. Its pointers hold until the game's code runs again.
/// Clearing keeps its memory.
struct FramePlan {
    /// Of one mesh, and the most copies of one draw.
    static constexpr size_t kMostBones = 256;
    /// The bones of a draw begin at a multiple of this row.
    static constexpr size_t kBoneAlignment = 16;
    static size_t AlignedRow(size_t row) { return (row + kBoneAlignment - 1) / kBoneAlignment * kBoneAlignment; }

    std::vector<PlannedPass> passes;
    std::vector<PlannedDraw> draws;
    std::vector<FrameVertex> vertices;
    std::vector<uint32_t> indices;
    /// Three a bone or copy: the rows of its matrix from the mesh into the world.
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
