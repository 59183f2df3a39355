#include "battle/ai/MoveAreas.h"

#include "battle/ai/AIUtilities.h"
#include "engine/math/Random.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

bool MoveAreaNode::PickRandomPoint(Vector3& point) const {
    const float radius = std::min(_size.x, _size.z) * 0.5f;
    const Vector2 offset = Random::InsideUnitCircle() * radius;
    return AIUtilities::SamplePostionInNavMesh(_pos + Vector3{offset.x, 0, offset.y}, radius, point) ||
           AIUtilities::SamplePostionInNavMesh(_pos, 2, point);
}

namespace {

/// Lets map authors mark an area in a scene. The game itself only reads the `MoveAreasInfo` asset.
class MoveArea final : public Component {
public:
    FIELDS(MoveArea, _size, _areaType, _weight, _moveabelAiList, _camp, _isGoal, _isPublicAllAI)

private:
    Vector3 _size = Vector3::One();
    AreaType _areaType = AreaType::Normal;
    int32_t _weight = 0;
    std::vector<int32_t> _moveabelAiList;
    int32_t _camp = 0;
    bool _isGoal = false;
    bool _isPublicAllAI = true;
};

}  // namespace

REGISTER_COMPONENT(MoveArea)

}  // namespace Quillory
