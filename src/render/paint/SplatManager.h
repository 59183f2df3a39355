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

/// Manages the ink in a battle's scene. Gameplay only uses the ink grid. After `SetUpGpu`, splats can also be painted
/// into a texture that the scene's shaders show.
class SplatManager final : public Component {
public:
    /// Maximum number of splats per blit.
    static constexpr int32_t kMaxSplats = 10;

    /// The scene's ink grid. The manager paints on a copy, so that each battle starts clean.
    AssetRef<LogicInkGrid> logicGridMap;
    int32_t logicBrushSize = 3;
    /// Ink colour of the local player's camp.
    Color SplatChannel1{0, 150.0f / 255, 1, 1};
    /// Ink colour of all camps except the local player's.
    Color SplatChannel2{225.0f / 255, 125.0f / 255, 30.0f / 255, 1};
    /// Texture with the tiles that splats can use. The alpha channel defines the shapes of the splats.
    AssetRef<Texture> splatTexture;
    int32_t SplatPerFrame = 2;
    Ref<MeshCombiner> MCS_SceneMain;
    /// Meshes of the background, which are hidden at the lowest quality.
    Ref<Transform> SceneBG;

    /// Helper transforms for computing splat matrices. Only exist while `EnableSplat` is true.
    Ref<Transform> SplatDecalTF, SplatDecalTF_Clear;

    static const FieldList& Fields();

    /// Returns the manager of the scene that was loaded last; null if the scene has none.
    static SplatManager* Instance();
    static void DestroySingleton();
    /// If true, ink isn't painted into textures, because `SetUpGpu` does nothing. Set to true for battles in which no
    /// player can paint.
    static bool& ForceDisable();

    PbProtocol::EInkCellState QueryInkCellStatus(const Vector3& position);
    /// Paints a square with sides of 2 * `halfSize` - 1 cells, without its corners.
    void PaintLogicPos(const Vector3& position, int32_t halfSize, PbProtocol::EInkCellState state);
    void PaintLogicPosByBrush(const Vector3& position, const Brush& brush);

    /// Creates the textures, if the device supports them, and unwraps the meshes. Before `Start`, only creates the
    /// textures; `Start` then unwraps the meshes.
    void SetUpGpu(bool withComputeShader = false);
    /// Returns whether ink can be painted into textures. Despite its name, doesn't change anything.
    bool EnableSplat() const { return splatTex != nullptr; }
    /// Shows or hides ink on the materials of `MCS_SceneMain` and its children, depending on `EnableSplat`.
    void UpdateSplatMat();
    void ClearAllPaint();
    void PaintAll() {}
    /// Paints the next `SplatPerFrame` queued splats. `PaintClearCommands` removes splats in the same way.
    void PaintSplatsNormal();
    void PaintClearCommands();
    /// Paints all queued splats with compute shaders. `ClearSplatsCS` removes splats in the same way.
    void PaintSplatsCS();
    void ClearSplatsCS();

    // Debugging tools, which cast a ray onto the layer "Ground". Functions with "Cursor" in their name cast it through
    // the mouse cursor.

    /// Paints on the ink grid and into the texture.
    void PaintLogicCellCursor(Brush& brush);
    /// Paints into the texture.
    void PaintCursor(Brush& brush);
    void PaintRaycast(const Ray& ray, Brush& brush);
    /// Marks the points on the ground below the cursor: walkable ones with a green line, others with a red one.
    void SampleNavMeshCursor();
    static bool TestTextureFormatSupportsRandomWrite(GraphicsFormat format);

protected:
    void Awake() override;
    void Start() override;
    void OnDestroy() override;

private:
    /// Creates the textures. Returns false if the device doesn't support them.
    bool Initialize();
    /// Renders the world position of each point of the ink texture into `worldPosTex`. The shaders use it to find the
    /// points that a splat covers.
    void UnwrapWorld();
    /// Extends the positions in `worldPosTex` beyond the edges of their UV islands, so that there is also ink along the
    /// seams.
    void ExtendWorldPositions();
    /// Returns whether the queued splats can be painted. Discards them if there is no `splatTexture`.
    template <class Command>
    bool HasWork(std::vector<Command>& queue) const;
    /// Paints or clears up to `SplatPerFrame` splats with a material, and removes them from the queue. `name` is that
    /// of the profiler's entry.
    template <class Command>
    void BlitSplats(std::vector<Command>& queue, const std::shared_ptr<Material>& material, int pass, const char* name);
    /// Copies the ink from one texture to the other, and adds or removes the material's splats. From then on, the scene
    /// shows the other texture.
    void BlitToOtherTexture(const std::shared_ptr<Material>& material, int pass);
    /// Paints or clears all splats in the queue with a compute shader.
    template <class Command>
    void ComputeSplats(std::vector<Command>& queue, const std::shared_ptr<Shader>& shader, const char* name);

    std::optional<LogicInkGrid> mGrid;
    bool mHasStarted = false;
    bool useComputeShader = false;
    /// Whether the next blit renders into `splatTex` rather than `splatTexAlt`.
    bool evenFrame = false;
    int rtSize = 1024;
    std::shared_ptr<RenderTexture> worldPosTex;
    /// Textures with the ink. Compute shaders only need `splatTex`, and paint directly into it. A blit can't read the
    /// texture into which it renders. Instead, it copies the ink from one texture to the other, and adds the new
    /// splats.
    std::shared_ptr<RenderTexture> splatTex, splatTexAlt;
    std::shared_ptr<Material> paintBlitMaterial, clearBlitMaterial;
    std::shared_ptr<Shader> splatPaintCS, splatSmoothCS, splatClearCS;
    Ref<Camera> rtCamera;
    size_t mHitBufferSize = 16;
};

}  // namespace Quillory
