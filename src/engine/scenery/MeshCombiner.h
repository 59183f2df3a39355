#pragma once

#include "engine/render/MeshRenderer.h"

namespace Quillory {

/// One cell of a `MeshCombiner`: its object shows the merged meshes in place of the originals.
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

/// Merges the meshes of a scene that never move, by cell, layer, material and shadows, into children of its object. The
/// originals stay, switched off. What would look different when merged is left alone: renderers in a detail group, with
/// values of their own or a transparent material.
class MeshCombiner final : public Component {
public:
    /// The active renderers at and below it are taken; those of its own object without one.
    Ref<SceneObject> searchParent;
    uint32_t layerMask = ~0u;
    /// Metres. The borders lie at the offset and whole cells from it.
    float cellSize = 32;
    Vector3 cellOffset{16, 16, 16};
    /// What is larger than so many cells is left alone.
    float maxBoundsFactor = 1.5f;
    /// Drops the tangents and all UV sets but the first.
    bool stripVertices = false;
    bool combineOnStart = false;
    /// Called at the end of `Combine`.
    Delegate<void()> onCombined;

    FIELDS(MeshCombiner, searchParent, layerMask, cellSize, cellOffset, maxBoundsFactor, stripVertices, combineOnStart)

    /// Done when it returns; begins with a `Reset`.
    void Combine();
    /// Destroys the cells and shows the originals.
    void Reset();
    bool IsDone() const { return mDone; }
    /// Around all that it found, merged or not.
    const Bounds& GetBounds() const { return mBounds; }

    /// None for a renderer that was not merged.
    CombinedCell* CellOf(const Renderer& original) const;
    /// Switches all cells; while the originals are shown, `RestoreCells` does nothing.
    void SetShowsOriginals(bool originals);
    bool ShowsOriginals() const { return mShowsOriginals; }
    /// Lets the cells that were switched back show their merged meshes again.
    void RestoreCells();

protected:
    void Start() override;
    void OnDestroy() override;

private:
    std::vector<MeshRenderer*> Search();
    void MakeCell(const std::vector<MeshRenderer*>& originals);

    std::vector<Ref<CombinedCell>> mCells;
    /// By the instance id of the original.
    std::unordered_map<int32_t, Ref<CombinedCell>> mCellOf;
    Bounds mBounds;
    bool mDone = false;
    bool mShowsOriginals = false;
};

}  // namespace Quillory
