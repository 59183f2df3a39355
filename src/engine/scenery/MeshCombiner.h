#pragma once

#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// The merged meshes of one grid cell of a `MeshCombiner`. While its object is active, they are shown instead of the
/// originals.
class CombinedCell final : public Component {
public:
    const Bounds& GetBounds() const { return mBounds; }
    bool IsCombined() const { return Object().ActiveSelf(); }
    /// Switches between the merged meshes and the originals.
    void SetCombined(bool combined);

private:
    friend class MeshCombiner;

    void ShowOriginals(bool visible) const;

    std::vector<Ref<MeshRenderer>> mOriginals;
    Bounds mBounds;
};

/// Merges static meshes, which must never move. A grid divides the scene into cells. Meshes with the same cell, layer,
/// material and shadow settings become one child of the combiner's object. The originals are kept, but disabled. Skips
/// renderers that would look different when merged, because they are in an `LODGroup`, have their own property values,
/// or have a transparent material.
class MeshCombiner final : public Component {
public:
    /// The active renderers on this object and its descendants are merged. If null, the combiner's own object is used.
    Ref<SceneObject> searchParent;
    uint32_t layerMask = ~0u;
    /// Size of a cell, in metres.
    float cellSize = 32;
    /// Moves the grid of cells, so that one of its corners is at this position.
    Vector3 cellOffset{16, 16, 16};
    /// Renderers larger than `cellSize` times this factor aren't merged.
    float maxBoundsFactor = 1.5f;
    /// Whether to remove the tangents, and all UV sets except the first.
    bool stripVertices = false;
    bool combineOnStart = false;
    /// Called at the end of `Combine`.
    Delegate<void()> onCombined;

    FIELDS(MeshCombiner, searchParent, layerMask, cellSize, cellOffset, maxBoundsFactor, stripVertices, combineOnStart)

    /// Calls `Reset`, then merges the meshes. Everything is merged when the call returns.
    void Combine();
    /// Destroys the merged meshes, and shows the original ones again.
    void Reset();
    bool IsDone() const { return mDone; }
    /// Returns the bounds of all renderers that `Combine` found, including those that it didn't merge.
    const Bounds& GetBounds() const { return mBounds; }

    /// Returns null for a renderer that wasn't merged.
    CombinedCell* CellOf(const Renderer& original) const;
    /// Shows the original meshes in all cells, or the merged ones again. While the originals are shown, `RestoreCells`
    /// does nothing.
    void SetShowsOriginals(bool originals);
    bool ShowsOriginals() const { return mShowsOriginals; }
    /// Shows the merged meshes again in all cells that `CombinedCell::SetCombined` has switched to the originals.
    void RestoreCells();

protected:
    void Start() override;
    void OnDestroy() override;

private:
    std::vector<MeshRenderer*> Search();
    void MakeCell(const std::vector<MeshRenderer*>& originals);

    std::vector<Ref<CombinedCell>> mCells;
    /// Cell of each merged renderer. The key is the renderer's instance ID.
    std::unordered_map<int32_t, Ref<CombinedCell>> mCellOf;
    Bounds mBounds;
    bool mDone = false;
    bool mShowsOriginals = false;
};

}  // namespace Quillory
