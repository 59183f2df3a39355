#include "battle/match/map/MapMarkers.h"

#include "battle/match/scenery/PVE2BornPointInfo.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Transform.h"

namespace Quillory {

// These markers are only used by the tools that convert the map for the server. Their classes exist so that the game
// can load maps that contain such markers.

class BornPoints final : public Component {
public:
    std::vector<Ref<Transform>> entityBornPoints;

    FIELDS(BornPoints, entityBornPoints)
};

struct EntityBornData {
    int32_t entityId = 0;
    int32_t weight = 1;

    FIELDS(EntityBornData, entityId, weight)
};

enum class EObjectPosType { FixedPoint = 1, PointRandom = 2, MultiPoint = 3, NavMeshRandom = 4 };
enum class EObjectTimeType { IntervalTime = 1, RoundReady = 2, RefreshOnPickUp = 3 };

class EntityBornInfo final : public Component {
public:
    int32_t bornIdx = 0;
    EObjectPosType objectPosType = EObjectPosType::FixedPoint;
    bool inCircle = false;
    EObjectTimeType objectTimeType = EObjectTimeType::IntervalTime;
    std::vector<EntityBornData> entity;
    int32_t startTime = 0, interval = 0, radiusMin = 0, radiusMax = 0, entityLifeTime = 0, maxGenerateCount = 0;
    int32_t preLoadCount = 1, generateCount = 1;
    int32_t delayTime = 0, minDistance = 0;

    FIELDS(EntityBornInfo, bornIdx, objectPosType, inCircle, objectTimeType, entity, startTime, interval, radiusMin,
           radiusMax, entityLifeTime, maxGenerateCount, preLoadCount, generateCount, delayTime, minDistance)
};

class EntityAreaBornPoint final : public Component {
public:
    float length = 0, width = 0;
    int32_t ItemID = 0, maxCount = 0, minCount = 0;
    float maxInterval = 0, minInterval = 0;

    FIELDS(EntityAreaBornPoint, length, width, ItemID, maxCount, minCount, maxInterval, minInterval)
};

class BuffDataInfo final : public Component {
public:
    int32_t _buffId = 0;
    int64_t _buffEndTime = 0;
    int32_t _restTimeSec = 0, _buffLevel = 0;

    FIELDS(BuffDataInfo, _buffId, _buffEndTime, _restTimeSec, _buffLevel)
};

/// Lists all markers of a map. Some types, such as poison circles and landing areas, are listed by their transforms.
class MapEntityOperation final : public Component {
public:
    using Transforms = std::vector<Ref<Transform>>;

    int32_t specialBornPointCount = 0, specialBornsPointCount = 0, bornPointCount = 0, bornPointsCount = 0;
    Transforms specialBornPointTransforms, bornPointTransforms;
    std::vector<Ref<BornPoints>> specialBornPointsTransforms, bornPointTransforms_Camp;
    int32_t PVE2BornAreaCount = 0;
    std::vector<Ref<PVE2BornPointInfo>> pve2BornAreas;
    int32_t poisonCircleObjsCount = 0, selectAreaObjsCount = 0, moveAreaCount = 0;
    Transforms poisonCircleObj, selectAreaObj, moveAreas;
    int32_t entityBornPointCount = 0;
    std::vector<Ref<EntityBornInfo>> entityBornPoints;
    int32_t entityAreaBornPointCount = 0, refreshInterval = 0, startRefreshTime = 0, refreshCount = 0;
    std::vector<Ref<EntityAreaBornPoint>> entityAreaBornPoints;
    int32_t areaCount = 0, energyPointsCount = 0, openShowPosCount = 0, campPlayerCount = 0;
    Transforms areaTransforms, energyTransforms, openShowPoints;
    int32_t gameModeType = 0;

    FIELDS(MapEntityOperation, specialBornPointCount, specialBornPointTransforms, specialBornsPointCount,
           specialBornPointsTransforms, bornPointCount, bornPointTransforms, bornPointsCount, bornPointTransforms_Camp,
           PVE2BornAreaCount, pve2BornAreas, poisonCircleObjsCount, poisonCircleObj, selectAreaObjsCount, selectAreaObj,
           entityBornPointCount, entityBornPoints, moveAreaCount, moveAreas, entityAreaBornPointCount, refreshInterval,
           startRefreshTime, refreshCount, entityAreaBornPoints, areaCount, areaTransforms, energyPointsCount,
           energyTransforms, openShowPosCount, campPlayerCount, openShowPoints, gameModeType)
};

REGISTER_COMPONENT(ManholeCovers)
REGISTER_COMPONENT(BornPoints)
REGISTER_COMPONENT(EntityBornInfo)
REGISTER_COMPONENT(EntityAreaBornPoint)
REGISTER_COMPONENT(BuffDataInfo)
REGISTER_COMPONENT(MapEntityOperation)

}  // namespace Quillory
