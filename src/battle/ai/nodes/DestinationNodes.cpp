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

    /// Sends the bot to `point` and ends the node. `index` is -1 if no area was found.
    void EndWithArea(int32_t index, const Vector3& point) {
        _areaIndex = index;
        Context().navigationType = index < 0 ? NavigationType::None : NavigationType::Area;
        if (index >= 0) Context().destination = point;
        End(index >= 0);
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
    void Execute() override {
        _areaIndex = -1;
        const MoveAreasInfo* areas =
            Context().navigationType == NavigationType::None ? WayPoints().GetAreasInfo() : nullptr;
        if (!areas) return End(false);
        const int32_t index = Choose(*areas);
        Vector3 point;
        const bool found = index >= 0 && areas->_infos[index].PickRandomPoint(point);
        EndWithArea(found ? index : -1, point);
    }

    bool IsSuitable(const MoveAreaNode& area) const {
        const bool allowed =
            area._isPublicAllAI || (Row() && std::ranges::count(area._moveabelAiList, Row()->tblId) > 0);
        return area._areaType == _areaType && allowed && (area._camp == 0 || area._camp == Actor().Camp);
    }

    int32_t Choose(const MoveAreasInfo& areas) const {
        const int32_t current = AIUtilities::GetCurrentAreaIndex(&areas, Position());
        if (current >= 0 && IsSuitable(areas._infos[current])) return current;
        int64_t total = areas._totalWeight;
        for (const MoveAreaNode& area : areas._infos) total -= IsSuitable(area) ? 0 : area._weight;
        int64_t drawn = Random::Range(0, static_cast<int32_t>(std::clamp<int64_t>(total, 0, INT32_MAX)));
        for (size_t i = 0; i < areas._infos.size(); ++i) {
            if (IsSuitable(areas._infos[i]) && (drawn -= areas._infos[i]._weight) < 0) return static_cast<int32_t>(i);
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
        EndWithArea(goal.Finite() ? 0 : -1, goal);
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
        if (!location) return End(false);
        Context().destination = location.position;
        Context().navigationType = NavigationType::Patrol;
        Context().SetActionState(AIActionState::RunAndHit);
        End(true);
    }

    NavLocation PickPosition() const {
        if (MoveRoundSelf_) return Navigation::SamplePosition(Position() + Random::InsideUnitSphere() * _moveCircle, 3);
        const AIContextComponent& context = Context();
        const bool isFighting =
            context.target && context.navigateTarget && context.navigationType == NavigationType::Enemy;
        return isFighting ? AiRandomPosition(*context.target.Get(), ShootDistance()) : AiRandomPosition(Bot(), 3);
    }

    NavLocation AiRandomPosition(const GameEntity& reference, float minDistance) const {
        if (_moveCircle < 0 || !reference.transformComponent()) return {};
        const Vector3 centre = PositionOf(reference);
        if (&reference != &Bot() && DistanceTo(reference) < minDistance)
            return Navigation::SamplePosition(centre + (Position() - centre).Normalized() * minDistance, 2);
        for (int tries = 0; tries < 3; ++tries) {
            const Vector3 drawn = Random::OnUnitSphere() * (_moveCircle + minDistance), offset{drawn.x, 0, drawn.y};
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
