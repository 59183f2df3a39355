// Markers that scene authors place for the battle server. The client doesn't use them.
#include "engine/content/FieldList.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

/// One stage of the poison circle, with the possible positions of its centre.
class PoisonCircle final : public Component {
public:
    std::vector<Ref<Transform>> centerPoints;
    int32_t startShrinkTime = 0, costShrinkTime = 0, apearTipTime = 0, circleRadius = 0;

    FIELDS(PoisonCircle, centerPoints, startShrinkTime, costShrinkTime, apearTipTime, circleRadius)
};

/// The grid of landing areas. The map's `SelectAreaInfo` is generated from it.
class SelectArea final : public Component {
public:
    Ref<Transform> centerPoint;
    int32_t rowNum = 0, gridLength = 0, offDis = 0, teamLimit = 0;
    int32_t height = 0, updateInterval = 0, landFallSeed = 0, landActionId = 0;

    FIELDS(SelectArea, centerPoint, rowNum, gridLength, offDis, teamLimit, height, updateInterval, landFallSeed,
           landActionId)
};

REGISTER_COMPONENT(PoisonCircle)
REGISTER_COMPONENT(SelectArea)

}  // namespace Quillory
