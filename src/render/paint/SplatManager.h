#pragma once

#include "engine/math/Ray.h"
#include "engine/render/materials/Material.h"
#include "engine/render/materials/RenderTexture.h"
#include "render/paint/LogicInkGrid.h"

namespace Quillory {

class Camera;
class MeshCombiner;
struct Brush;
struct RaycastHit;

/// The ink of a battle's scene. A grid says which ink lies where; that is all the game uses. After `SetUpGpu` it can
/// also paint splats into a texture that the scene's shaders show.
class SplatManager final : public Component {
public:
    /// The most splats that one blit takes.
    static constexpr int32_t kMostSplats = 10;

    /// The scene's ink grid. The manager paints on a copy, so that each battle starts clean.
    AssetRef<LogicInkGrid> logicGridMap;
    int32_t logicBrushSize = 3;
    /// The ink of the local player's camp, and that of all others.
    Color SplatChannel1{0, 150.0f / 255, 1, 1};
    Color SplatChannel2{225.0f / 255, 125.0f / 255, 30.0f / 255, 1};
    /// The sheet of splats; its alpha is their shape.
    AssetRef<Texture> splatTexture;
    int32_t SplatPerFrame = 2;
    Ref<MeshCombiner> MCS_SceneMain;
    /// The meshes of the background, which the lowest quality does without.
    Ref<Transform> SceneBG;

    /// Markers that turn a hit into a matrix; there while `EnableSplat`.
    Ref<Transform> SplatDecalTF, SplatDecalTF_Clear;

    static const FieldList& Fields();

    /// The manager of the scene that was loaded last; none where the scene has none.
    static SplatManager* Instance();
    static void DestroySingleton();
    /// Set when nobody in the room can paint.
    static bool& ForceDisable();

    PbProtocol::EInkCellState QueryInkCellStatus(const Vector3& position);
    /// Paints a square of 2 * `halfSize` - 1 cells a side, without its corners.
    void PaintLogicPos(const Vector3& position, int32_t halfSize, PbProtocol::EInkCellState state);
    void PaintLogicPosByBrush(const Vector3& position, const Brush& brush);

    /// Makes the textures, if the device can. The meshes are unwrapped with the first frame, or at once after that.
    void SetUpGpu(bool withComputeShader = false);
    bool EnableSplat() const { return splatTex != nullptr; }
    /// Switches the materials below `MCS_SceneMain` between painted and plain.
    void UpdateSplatMat();
    void ClearAllPaint();
    void PaintAll() {}
    /// These four take queued commands of the `SplatDataPool`: the first two `SplatPerFrame` of them, the others all.
    void PaintSplatsNormal();
    void PaintClearCommands();
    void PaintSplatsCS();
    void ClearSplatsCS();

    // For developers; the cursor is that of the mouse, and all aim at the layer "Ground".
    void PaintLogicCellCursor(Brush& brush);
    void PaintCursor(Brush& brush);
    void PaintRaycast(const Ray& ray, Brush& brush);
    void SampleNavMeshCursor();
    static bool TestTextureFormatSupportsRandomWrite(GraphicsFormat format);

protected:
    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    bool Initialize();
    void UnwrapWorld();
    template <class Command>
    bool HasWork(std::vector<Command>& queue) const;
    template <class Command>
    void BlitSplats(std::vector<Command>& queue, const std::shared_ptr<Material>& material, int pass, const char* name);
    template <class Command>
    void ComputeSplats(std::vector<Command>& queue, const std::shared_ptr<Shader>& shader, const char* name);

    std::optional<LogicInkGrid> mGrid;
    bool mHasStarted = false;
    bool useComputeShader = false;
    /// Whether the next blit writes `splatTex`.
    bool evenFrame = false;
    int rtSize = 1024;
    std::shared_ptr<RenderTexture> worldPosTex, splatTex, splatTexAlt;
    std::shared_ptr<Material> paintBlitMaterial, clearBlitMaterial;
    std::shared_ptr<Shader> splatPaintCS, splatSmoothCS, splatClearCS;
    Ref<Camera> rtCamera;
    size_t mHitBufferSize = 16;
};

}  // namespace Quillory
