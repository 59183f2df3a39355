#pragma once

#include "engine/content/AssetRef.h"
#include "engine/content/FieldList.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/gui/Overlay.h"

namespace Quillory::AStarFind {

/// One tile.
struct Node {
    int32_t IndexX = 0, IndexZ = 0;
    /// Of the last search that reached it.
    float gCost = 0, hCost = 0;
    Node* parentNode = nullptr;
    bool isWalkable = true;
    Ref<SceneObject> worldObject;

    float fCost() const { return gCost + hCost; }
};
using Path = std::vector<Node*>;

/// On the template of a tile.
class NodeBind final : public Component {
public:
    /// Of the grid that the tile lies below.
    Node* node = nullptr;
};

/// A floor of tiles on which a developer paints walls with the mouse, and has a path searched.
class GridBase final : public Component, public Overlay {
public:
    enum Brush { ClearObstacle, Obstacle, StartPoint, EndPoint };
    static constexpr int32_t kLongestSide = 256;

    GridBase() : Overlay(this) {}
    /// The one that was made last.
    static GridBase* GetInstance();

    int32_t maxX = 10, maxZ = 10;
    /// From tile to tile, in metres.
    float offsetX = 1, offsetZ = 1;
    /// With a `NodeBind`, a collider, and a renderer whose material has "_BaseColor".
    AssetRef<ObjectTemplate> gridFloorPrefab;
    int32_t Selection = Obstacle;
    FIELDS(GridBase, maxX, maxZ, offsetX, offsetZ, gridFloorPrefab, Selection)

    Node* startNode = nullptr;
    Node* end = nullptr;

    /// None outside the grid.
    Node* GetNode(int32_t x, int32_t z);
    /// As if the tiles lay a metre apart.
    Node* GetNodeFromVector3(const Vector3& position);
    static void SetNodeColor(const Node* node, const Color& color);
    static void ShowPath(const Path& path);
    void RandomPoint();

    void OnOverlay(Gui& gui) override;

protected:
    void Awake() override;
    void Start() override;
    void Update() override;

private:
    void Paint(Node& node);

    /// A row for each x.
    std::vector<std::vector<Node>> grid;
};

/// One search over the grid. It paints red what it expands.
class AStar {
public:
    using Complete = Delegate<void(const Path&)>;

    AStar(Node& start, Node& target, const Complete& callback);
    /// From the first step to the end; empty when there is no way.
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
    /// Calls back before it returns.
    void RequestPathfind(Node& start, Node& target, const AStar::Complete& callback);

protected:
    void Awake() override;
};

}  // namespace Quillory::AStarFind
