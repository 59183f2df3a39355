#include "devtools/testtools/GridBase.h"

#include "devtools/testtools/PickAt.h"
#include "engine/base/Runtime.h"
#include "engine/input/Mouse.h"
#include "engine/math/Random.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory::AStarFind {

namespace {

constexpr Color kExpanded{1, 0, 0}, kOnPath{0, 1, 0}, kStart{0, 0, 1}, kEnd{1, 0.92f, 0.016f};

struct Newest {
    Ref<GridBase> grid;
    Ref<PathfindMaster> master;
};

void MakeWalkable(Node* node, const Color& color) {
    if (node) node->isWalkable = true;
    GridBase::SetNodeColor(node, color);
}

void MakeObstacle(Node& node) {
    node.isWalkable = false;
    GridBase::SetNodeColor(&node, Color::Black());
}

}  // namespace

GridBase* GridBase::GetInstance() {
    return Runtime::State<Newest>().grid.Get();
}

void GridBase::Awake() {
    Runtime::State<Newest>().grid = this;
}

// Creates the objects of all tiles.
void GridBase::Start() {
    grid.assign(std::clamp(maxX, 0, kMaxTilesPerSide), std::vector<Node>(std::clamp(maxZ, 0, kMaxTilesPerSide)));
    for (int32_t x = 0; x < std::ssize(grid); ++x) {
        for (int32_t z = 0; z < std::ssize(grid[x]); ++z) {
            SceneObject& tile = gridFloorPrefab->Instantiate(&GetTransform());
            tile.SetName(Format("{0} {1}", x, z));
            tile.GetTransform().SetPositionAndRotation({offsetX * x, 0, offsetZ * z}, {});
            grid[x][z] = {.IndexX = x, .IndexZ = z, .worldObject = &tile};
            need(tile.GetComponentInChildren<NodeBind>(), "NodeBind of a tile").node = &grid[x][z];
            SetNodeColor(&grid[x][z], Color::White());
        }
    }
    RandomPoint();  // Chooses a start and an end.
}

Node* GridBase::GetNode(int32_t x, int32_t z) {
    return x >= 0 && x < std::ssize(grid) && z >= 0 && z < std::ssize(grid[x]) ? &grid[x][z] : nullptr;
}

Node* GridBase::GetNodeFromVector3(const Vector3& position) {
    return GetNode(RoundToInt(position.x), RoundToInt(position.z));
}

void GridBase::SetNodeColor(const Node* node, const Color& color) {
    auto* renderer = node && node->worldObject ? node->worldObject->GetComponentInChildren<MeshRenderer>() : nullptr;
    if (Material* material = renderer ? renderer->GetMaterial() : nullptr) material->SetColor("_BaseColor", color);
}

void GridBase::ShowPath(const Path& path) {
    for (const Node* node : path) SetNodeColor(node, kOnPath);
}

void GridBase::RandomPoint() {
    SetNodeColor(startNode, Color::White());
    SetNodeColor(end, Color::White());
    const int32_t startX = Random::Range(0, maxX - 1), endX = Random::Range(0, maxX - 1);
    startNode = GetNode(startX, Random::Range(0, maxZ - 1));
    end = GetNode(endX, Random::Range(0, maxZ - 1));
    MakeWalkable(startNode, kStart);
    MakeWalkable(end, kEnd);
}

void GridBase::Update() {
    if (!Mouse::IsDown(MouseButton::Left)) return;
    const auto hit = TestTools::PickAt(Mouse::Position());
    const NodeBind* tile = hit ? hit->Object()->GetComponentInChildren<NodeBind>() : nullptr;
    if (!tile || !tile->GetTransform().IsChildOf(GetTransform())) return;
    if (tile->node && tile->node != startNode && tile->node != end) Paint(*tile->node);
}

void GridBase::Paint(Node& node) {
    switch (Selection) {
        case ClearObstacle: return MakeWalkable(&node, Color::White());
        case Obstacle: return MakeObstacle(node);
        case StartPoint:
            MakeWalkable(&node, kStart);
            SetNodeColor(startNode, Color::White());
            startNode = &node;
            return;
        case EndPoint:
            MakeWalkable(&node, kEnd);
            SetNodeColor(end, Color::White());
            end = &node;
            return;
    }
}

void GridBase::OnOverlay(Gui& gui) {
    // The brushes remove an obstacle, create one, or choose the start or the end, in the order of `Brush`.
    static constexpr std::string_view kBrushes[] = {"清除阻碍", "阻碍", "起始点", "结束点"};
    Selection = gui.ChoiceGrid({0, 100, 200, 200}, Selection, kBrushes, 1);
    if (gui.Button({0, 300, 200, 50}, "StartPathFind") && startNode && end) {
        need(PathfindMaster::GetInstance(), "PathfindMaster").RequestPathfind(*startNode, *end, &ShowPath);
    }
    // Remove all obstacles, and choose a random start and end.
    if (!gui.Button({0, 400, 200, 50}, "ReSet")) return;
    for (auto& row : grid) {
        for (Node& node : row) MakeWalkable(&node, Color::White());
    }
    RandomPoint();
}

AStar::AStar(Node& start, Node& target, const Complete& callback)
    : gridBase(need(GridBase::GetInstance(), "grid")), startNode(start), endNode(target), completeCallback(callback) {}

void AStar::FindPath() {
    foundPath.clear();
    // The cost of the start may still be that of an earlier search. This adds the same amount to the cost of all tiles.
    Path open{&startNode};
    std::unordered_set<const Node*> closed;
    while (!open.empty()) {
        const auto best =
            std::ranges::min_element(open, {}, [](Node* node) { return std::pair(node->fCost(), node->hCost); });
        Node& current = **best;
        open.erase(best);
        closed.insert(&current);
        GridBase::SetNodeColor(&current, kExpanded);
        if (&current == &endNode) {
            foundPath = Retrace();
            return;
        }
        for (Node* next : Neighbours(current)) {
            if (closed.contains(next)) continue;
            // A diagonal step costs 2, all others cost 1.
            const float cost = current.gCost + (next->IndexX != current.IndexX) + (next->IndexZ != current.IndexZ);
            const bool isOpen = std::ranges::find(open, next) != open.end();
            if (isOpen && cost >= next->gCost) continue;
            next->gCost = cost;
            // A rough estimate of the remaining cost, as an integer: it is 0 close to the end.
            next->hCost = (std::abs(next->IndexX - endNode.IndexX) + std::abs(next->IndexZ - endNode.IndexZ)) / 10;
            next->parentNode = &current;
            if (!isOpen) open.push_back(next);
        }
    }
}

/// Returns the tiles that can be reached in one step. A diagonal step may pass one wall's corner, but can't squeeze
/// between two walls.
Path AStar::Neighbours(const Node& node) const {
    const auto walkable = [&](int dx, int dz) {
        Node* other = gridBase.GetNode(node.IndexX + dx, node.IndexZ + dz);
        return other && other->isWalkable ? other : nullptr;
    };
    Path neighbours;
    for (const int dx : {-1, 0, 1}) {
        for (const int dz : {-1, 0, 1}) {
            const bool isOwnTile = !dx && !dz;
            if (isOwnTile || !walkable(dx, dz)) continue;
            const bool isDiagonal = dx && dz;
            if (isDiagonal && !walkable(dx, 0) && !walkable(0, dz)) continue;
            neighbours.push_back(walkable(dx, dz));
        }
    }
    return neighbours;
}

Path AStar::Retrace() const {
    Path path;
    for (Node* node = &endNode; node != &startNode; node = node->parentNode) path.push_back(node);
    std::ranges::reverse(path);
    return path;
}

void AStar::NotifyComplete() const {
    completeCallback(foundPath);
}

PathfindMaster* PathfindMaster::GetInstance() {
    return Runtime::State<Newest>().master.Get();
}

void PathfindMaster::Awake() {
    Runtime::State<Newest>().master = this;
}

void PathfindMaster::RequestPathfind(Node& start, Node& target, const AStar::Complete& callback) {
    AStar search(start, target, callback);
    search.FindPath();
    search.NotifyComplete();
}

REGISTER_COMPONENT(NodeBind)
REGISTER_COMPONENT(GridBase)
REGISTER_COMPONENT(PathfindMaster)

}  // namespace Quillory::AStarFind
