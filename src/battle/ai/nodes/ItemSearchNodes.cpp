#include "battle/ActorHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/AIUtilities.h"
#include "battle/ai/nodes/SearchHelpers.h"
#include "battle/match/TagSceneItemTypeComponent.h"
#include "engine/render/DebugDraw.h"

namespace Quillory {
namespace {
using namespace StringConstant;

/// Searches for any item that can be picked up.
class SearchPropV2 final : public DefaultActionV2 {
public:
    FIELDS(SearchPropV2, _searchAngle, _searchRange, eType)

    SearchPropV2() : DefaultActionV2("BTree2:SearchProp") {}

    std::string Info() const override {
        if (!m_Target || !m_Target->actorDataComponent()) return "SearchProp {NULL}";
        return Format("SearchProp:[{0}][{1}]", RemarkOf(*m_Target.Get()), m_Target->actorDataComponent()->actorItemId);
    }

    void DrawDebug() override {
        if (!m_Target || !HasBot()) return;
        DebugDraw::Sphere(PositionOf(*m_Target.Get()), 0.5f, {1, 1, 0, 1});
        DebugDraw::Line(Position(), PositionOf(*m_Target.Get()), {1, 1, 0, 1});
    }

private:
    void Init() override {
        if (eType != SearchMethodType::NEAREST) return;
        targetBB.name = BBNAME_FRONTTARGET;
        mSearch.Create(*this);
    }

    void Execute() override {
        m_Target = Find();
        if (m_Target) Context().NavigateTo(m_Target.Get(), NavigationType::Prop);
        targetBB.Set(m_Target);
        End(static_cast<bool>(m_Target));
    }

    /// Returns an item, or null if there is none. A search for the nearest item takes several ticks. Until it has
    /// finished, returns null, so the tree must run this node repeatedly.
    GameEntity* Find() {
        if (eType != SearchMethodType::NEAREST) {
            const auto isCandidate = [](const GameEntity& item) {
                return HasActorRow(item) && !AIUtilities::IsAppearing(item);
            };
            return PickRandom(ItemsOfBattle(), isCandidate);
        }
        const bool hasFinishedSearch = mSearch.Collect();
        if (hasFinishedSearch) return mSearch.Helper()->GetNeareastEntity();
        if (!mSearch.IsPending())
            mSearch.Start(*this, ItemsOfBattle(), _searchAngle, _searchRange, SearchType::SceneItem);
        return nullptr;
    }

    int32_t _searchAngle = 0, _searchRange = 0;
    SearchMethodType eType = SearchMethodType::RANDOM;

    ActorParameter targetBB{this, BBNAME_RAND_PROPTARGET};
    NearestSearch mSearch;
    EntityRef m_Target;
};

/// Base class of searches for one kind of item. With the search type `NEAREST`, a node searches only once and keeps the
/// result.
class KindSearch : public DefaultActionV2 {
public:
    FIELDS(KindSearch, eSearchType, iSearchAngle, iSearchRange)

protected:
    KindSearch(const char* profiler, std::string_view variable, SearchType search, NavigationType navigation)
        : DefaultActionV2(profiler), bBParameter(this, variable), mType(search), mNavigation(navigation) {}

    virtual bool IsOfKind(const GameEntity& item) const = 0;
    /// Returns the item that the search has found. Null if the search is still running, or if the nearest item is of
    /// another kind.
    virtual GameEntity* ResultOf(const AIJobHelperCheckEnemy& search) const = 0;

    EntityRef target;

private:
    void Execute() override {
        target = Find();
        if (!target) return Fail();
        bBParameter.Set(target);
        Context().NavigateTo(target.Get(), mNavigation);
        Succeed();
    }

    GameEntity* Find() {
        if (eSearchType != SearchMethodType::NEAREST)
            return PickRandom(ItemsOfBattle(), [&](const GameEntity& item) { return IsOfKind(item); });
        // The first run starts the search. All later runs return its result.
        const bool hasStarted = mSearch.Helper() != nullptr;
        if (hasStarted) return ResultOf(*mSearch.Helper());
        mSearch.Create(*this);
        mSearch.Start(*this, ItemsOfBattle(), iSearchAngle, iSearchRange, mType);
        return nullptr;
    }

    SearchMethodType eSearchType = SearchMethodType::RANDOM;
    int32_t iSearchAngle = 0, iSearchRange = 0;

    ActorParameter bBParameter;
    SearchType mType;
    NavigationType mNavigation;
    NearestSearch mSearch;
};

class SearchWeapon final : public KindSearch {
public:
    FIELDS_AND_BASE(SearchWeapon, KindSearch)

    SearchWeapon()
        : KindSearch("BTree2:SearchWeapon", BBNAME_TARGET_WEAPON, SearchType::Weapon, NavigationType::Weapon) {}

    std::string Info() const override { return target ? "找到武器" : "搜寻武器中..."; }

private:
    bool IsOfKind(const GameEntity& item) const override { return item.tagSceneItemTypeComponent()->IsWeapon(); }
    GameEntity* ResultOf(const AIJobHelperCheckEnemy& search) const override { return search.GetNeareastEntity(); }
};

class SearchEnergyV2 final : public KindSearch {
public:
    FIELDS_AND_BASE(SearchEnergyV2, KindSearch, actorId)

    SearchEnergyV2()
        : KindSearch("BTree2:SearchEnergyV2", BBNAME_TARGET, SearchType::SceneItem, NavigationType::Energy) {}

    std::string Info() const override {
        return target ? Format("搜寻能量块-目标{0},武器id：{1}", RemarkOf(*target.Get()), actorId) : "搜寻能量块";
    }

private:
    bool IsOfKind(const GameEntity& item) const override { return AIUtilities::IsOfRow(item, actorId); }
    GameEntity* ResultOf(const AIJobHelperCheckEnemy& search) const override {
        return search.GetNeareastEntity(actorId);
    }

    int32_t actorId = 9;
};

}  // namespace

REGISTER_NODE(SearchPropV2)
REGISTER_NODE(SearchWeapon)
REGISTER_NODE(SearchEnergyV2)

}  // namespace Quillory
