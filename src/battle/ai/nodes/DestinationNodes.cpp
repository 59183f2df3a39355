#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/AIWayPointComponent.h"
#include "battle/ai/MoveAreas.h"
#include "battle/ai/nodes/BotTask.h"
#include "battle/movement/TransformComponent.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/DebugDraw.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {
namespace {

/// Base class of nodes that send the bot to an area of the map.
class AreaSearch : public DefaultActionV2 {
protected:
    using DefaultActionV2::DefaultActionV2;

    /// Sends the bot to a point in the area with this index.
    void SucceedWithArea(int32_t index, const Vector3& point) {
        _areaIndex = index;
        Context().navigationType = NavigationType::Area;
        Context().destination = point;
        Succeed();
    }

    void FailWithoutArea() {
        _areaIndex = -1;
        Context().navigationType = NavigationType::None;
        Fail();
    }

    std::string DescribeArea(std::string_view node) const {
        return Format("{0}[Success]Scene[{1}]Area[{2}]Pos[{3}]", node, GetCurrentSceneName(), _areaIndex,
                      TextOf(Context().destination));
    }

    int32_t _areaIndex = -1;
};

/// Sends the bot to an area of the given type. If the bot is already in one, chooses another point there.
class SearchAreaV2 final : public AreaSearch {
public:
    FIELDS(SearchAreaV2, _areaType)

    SearchAreaV2() : AreaSearch("BTree:SearchAreaV2") {}

    std::string Info() const override {
        if (!HasBot()) return "SearchAreaV2";
        if (_areaIndex >= 0) return DescribeArea("SearchAreaV2");
        return Context().navigationType == NavigationType::None ? "SearchAreaV2[Failed]NULL"
                                                                : "SearchAreaV2[Error][已经有寻路目标，跳过区域搜索！]";
    }

private:
    /// Fails if the bot already has a goal, or if the map has no suitable area.
    void Execute() override {
        _areaIndex = -1;
        // Don't replace the bot's current goal. To remove it, a tree uses `ClearNavTarget`.
        if (Context().navigationType != NavigationType::None) return Fail();
        const MoveAreasInfo* areas = WayPoints().GetAreasInfo();
        if (!areas) return Fail();
        const int32_t index = Choose(*areas);
        Vector3 point;
        const bool found = index >= 0 && areas->_infos[index].PickRandomPoint(point);
        if (found) SucceedWithArea(index, point);
        else FailWithoutArea();
    }

    /// Returns whether the area has the right type, and is open to this bot and its camp.
    bool IsSuitable(const MoveAreaNode& area) const {
        const bool isOpenToBot =
            area._isPublicAllAI || (Row() && std::ranges::count(area._moveabelAiList, Row()->tblId) > 0);
        const bool isOpenToCamp = area._camp == 0 || area._camp == Actor().Camp;
        return area._areaType == _areaType && isOpenToBot && isOpenToCamp;
    }

    /// Returns the index of the area in which the bot already is, or of a random suitable area. -1 if there is none.
    int32_t Choose(const MoveAreasInfo& areas) const {
        const int32_t current = AIUtilities::GetCurrentAreaIndex(&areas, Position());
        if (current >= 0 && IsSuitable(areas._infos[current])) return current;

        int64_t suitableWeight = areas._totalWeight;
        for (const MoveAreaNode& area : areas._infos) {
            if (!IsSuitable(area)) suitableWeight -= area._weight;
        }
        // Draw a number below the total weight, and find the area to which it belongs. So the greater the weight of an
        // area, the more often it is chosen.
        int64_t drawn = Random::Range(0, static_cast<int32_t>(std::clamp<int64_t>(suitableWeight, 0, INT32_MAX)));
        for (size_t i = 0; i < areas._infos.size(); ++i) {
            if (!IsSuitable(areas._infos[i])) continue;
            drawn -= areas._infos[i]._weight;
            if (drawn < 0) return static_cast<int32_t>(i);
        }
        return -1;
    }

    AreaType _areaType = AreaType::Normal;
};

/// Sends the bot to the enemy's goal.
class SearchGoalV2 final : public AreaSearch {
public:
    SearchGoalV2() : AreaSearch("BTree2:SearchGoal") {}

    std::string Info() const override {
        if (!HasBot()) return "SearchGoal";
        return _areaIndex >= 0 ? DescribeArea("SearchGoal") : "SearchGoal[Failed][目标区域不在寻路片上]";
    }

private:
    void Execute() override {
        const Vector3 goal = WayPoints().GetEnemyGoalPosition(Actor().Camp);
        const bool hasGoal = goal.Finite();
        // The index is only shown in debug texts. It isn't that of the goal's area.
        if (hasGoal) SucceedWithArea(/*index=*/0, goal);
        else FailWithoutArea();
    }
};

/// Sends the bot to a random position: around the bot itself, or around its enemy but outside the bot's firing range.
class Move2RandomPosV2 final : public DefaultActionV2 {
public:
    FIELDS(Move2RandomPosV2, _moveCircle, MoveRoundSelf_)

    Move2RandomPosV2() : DefaultActionV2("BTree2:Move2RandomPos") {}

    void DrawDebug() override {
        if (!HasBot()) return;
        DebugDraw::Sphere(Context().destination, 0.5f, {0, 1, 0, 1});
        DebugDraw::Line(Position(), Context().destination, {0, 1, 0, 1});
    }

private:
    void Execute() override {
        const NavLocation location = PickPosition();
        if (!location) return Fail();
        Context().destination = location.position;
        Context().navigationType = NavigationType::Patrol;
        Context().SetActionState(AIActionState::RunAndHit);
        Succeed();
    }

    /// Returns a random position on the navigation mesh. Empty if no position was found.
    NavLocation PickPosition() const {
        constexpr float kMaxDistanceToMesh = 3, kMinWalk = 3;
        if (MoveRoundSelf_)
            return Navigation::SamplePosition(Position() + Random::InsideUnitSphere() * _moveCircle,
                                              kMaxDistanceToMesh);
        const AIContextComponent& context = Context();
        const bool isFighting =
            context.target && context.navigateTarget && context.navigationType == NavigationType::Enemy;
        return isFighting ? AiRandomPosition(*context.target.Get(), /*minDistance=*/ShootDistance())
                          : AiRandomPosition(Bot(), /*minDistance=*/kMinWalk);
    }

    /// Returns a random position that is about `minDistance` to `minDistance + _moveCircle` metres away from
    /// `reference`, which is the bot itself or its enemy. If the bot is too close to the enemy, returns a position
    /// further back. Empty if no position was found.
    NavLocation AiRandomPosition(const GameEntity& reference, float minDistance) const {
        constexpr int kMaxTries = 3;
        constexpr float kMaxDistanceToMesh = 2;
        if (_moveCircle < 0 || !reference.transformComponent()) return {};
        const Vector3 centre = PositionOf(reference);

        const bool isTooClose = &reference != &Bot() && DistanceTo(reference) < minDistance;
        if (isTooClose) {
            const Vector3 furtherBack = centre + (Position() - centre).Normalized() * minDistance;
            return Navigation::SamplePosition(furtherBack, kMaxDistanceToMesh);
        }

        for (int tries = 0; tries < kMaxTries; ++tries) {
            // Only two coordinates of a point on a sphere are used. So the offset can be any length up to the sphere's
            // radius, and is sometimes too short.
            const Vector3 drawn = Random::OnUnitSphere() * (_moveCircle + minDistance);
            const Vector3 offset{drawn.x, 0, drawn.y};
            if (offset.Length() < minDistance) continue;
            if (const NavLocation location = Navigation::SamplePosition(centre + offset, _moveCircle)) return location;
        }
        return {};
    }

    float _moveCircle = 0;
    bool MoveRoundSelf_ = false;
};

}  // namespace

REGISTER_NODE(SearchAreaV2)
REGISTER_NODE(SearchGoalV2)
REGISTER_NODE(Move2RandomPosV2)

}  // namespace Quillory
