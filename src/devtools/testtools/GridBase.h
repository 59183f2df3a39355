#pragma once

#include "engine/content/AssetRef.h"
#include "engine/content/FieldList.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/gui/Overlay.h"

namespace Quillory::AStarFind {

/// A tile of the grid.
struct Node {
    int32_t IndexX = 0, IndexZ = 0;
    /// Costs of the path through this tile. Set by the last search that reached it.
    float gCost = 0, hCost = 0;
    Node* parentNode = nullptr;
    bool isWalkable = true;
    Ref<SceneObject> worldObject;

    float fCost() const { return gCost + hCost; }
};
using Path = std::vector<Node*>;

/// Attached to each tile's object, to identify the tile that was clicked.
class NodeBind final : public Component {
public:
    /// The tile that this object represents. Owned by the grid.
    Node* node = nullptr;
};

/// Tests pathfinding on a grid of tiles. The developer paints walls with the mouse, and starts the search with a
/// button.
class GridBase final : public Component, public Overlay {
public:
    enum Brush { ClearObstacle, Obstacle, StartPoint, EndPoint };
    static constexpr int32_t kMaxTilesPerSide = 256;

    GridBase() : Overlay(this) {}
    /// Returns the most recently created grid.
    static GridBase* GetInstance();

    int32_t maxX = 10, maxZ = 10;
    /// Distance between neighbouring tiles in metres.
    float offsetX = 1, offsetZ = 1;
    /// Template of a tile. It needs a `NodeBind`, a collider, and a renderer whose material has "_BaseColor".
    AssetRef<ObjectTemplate> gridFloorPrefab;
    int32_t Selection = Obstacle;
    FIELDS(GridBase, maxX, maxZ, offsetX, offsetZ, gridFloorPrefab, Selection)

    Node* startNode = nullptr;
    Node* end = nullptr;

    /// Returns the tile with these indices, or null outside the grid.
    Node* GetNode(int32_t x, int32_t z);
    /// Returns the tile at a position. Assumes that neighbouring tiles are one metre apart.
    Node* GetNodeFromVector3(const Vector3& position);
    static void SetNodeColor(const Node* node, const Color& color);
    static void ShowPath(const Path& path);
    /// Chooses a random start and end.
    void RandomPoint();

    void OnOverlay(Gui& gui) override;

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void Paint(Node& node);

    /// The tiles, indexed by x, then by z.
    std::vector<std::vector<Node>> grid;
};

/// An A* search on the grid. All visited tiles turn red.
class AStar {
public:
    using Complete = Delegate<void(const Path&)>;

    AStar(Node& start, Node& target, const Complete& callback);
    /// Finds the path to the end, excluding the start tile. If there is no path, the result stays empty.
    void FindPath();
    void NotifyComplete() const;

private:
    Path Neighbours(const Node& node) const;
    Path Retrace() const;

    GridBase& gridBase;
    Node& startNode;
    Node& endNode;
    Complete completeCallback;
    Path foundPath;
};

class PathfindMaster final : public Component {
public:
    static PathfindMaster* GetInstance();
    /// Searches synchronously: `callback` is called before this function returns.
    void RequestPathfind(Node& start, Node& target, const AStar::Complete& callback);

protected:
    void Awake() override;
};

}  // namespace Quillory::AStarFind
