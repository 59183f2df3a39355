#pragma once

#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// One cell of a `MeshCombiner`. While its object is active, the merged meshes are shown instead of the originals.
class CombinedCell final : public Component {
public:
    const Bounds& GetBounds() const { return mBounds; }
    bool IsCombined() const { return Object().ActiveSelf(); }
    /// Switches between the merged meshes and the originals.
    void SetCombined(bool combined);

private:
    friend class MeshCombiner;

    void ShowOriginals(bool shown) const;

    std::vector<Ref<MeshRenderer>> mOriginals;
    Bounds mBounds;
};

/// Merges meshes of a scene that never move. Meshes with the same cell, layer, material and shadow settings become one
/// child of the combiner's object. The originals are kept, but disabled. Renderers that would look different when
/// merged are left alone: those in an `LODGroup`, with property values of their own, or with a transparent material.
class MeshCombiner final : public Component {
public:
    /// The active renderers on and below this object are merged. If null, those on and below the combiner's own object.
    Ref<SceneObject> searchParent;
    uint32_t layerMask = ~0u;
    /// In metres.
    float cellSize = 32;
    /// Position of any corner in the grid of cells.
    Vector3 cellOffset{16, 16, 16};
    /// Renderers larger than this number of cells are left alone.
    float maxBoundsFactor = 1.5f;
    /// Whether to remove the tangents, and all UV sets except the first.
    bool stripVertices = false;
    bool combineOnStart = false;
    /// Called at the end of `Combine`.
    Delegate<void()> onCombined;

    FIELDS(MeshCombiner, searchParent, layerMask, cellSize, cellOffset, maxBoundsFactor, stripVertices, combineOnStart)

    /// Calls `Reset`, then merges the meshes before it returns.
    void Combine();
    /// Destroys the cells and shows the originals.
    void Reset();
    bool IsDone() const { return mDone; }
    /// Encloses all renderers that were found, merged or not.
    const Bounds& GetBounds() const { return mBounds; }

    /// Returns null for a renderer that wasn't merged.
    CombinedCell* CellOf(const Renderer& original) const;
    /// Switches all cells to the originals or back. While the originals are shown, `RestoreCells` does nothing.
    void SetShowsOriginals(bool originals);
    bool ShowsOriginals() const { return mShowsOriginals; }
    /// Shows the merged meshes again in cells that were switched to the originals one by one.
    void RestoreCells();

protected:
    void Start() override;
    void OnDestroy() override;

private:
    std::vector<MeshRenderer*> Search();
    void MakeCell(const std::vector<MeshRenderer*>& originals);

    std::vector<Ref<CombinedCell>> mCells;
    /// The key is the instance ID of the original renderer.
    std::unordered_map<int32_t, Ref<CombinedCell>> mCellOf;
    Bounds mBounds;
    bool mDone = false;
    bool mShowsOriginals = false;
};

}  // namespace Quillory
