#pragma once

#include "engine/base/Ref.h"
#include "engine/math/Color.h"

namespace Quillory {

class Transform;
class VectorGraphOperation;

/// The range of an aura: a disc on the ground that goes with its owner. Metres.
class PVE2AOERangeDrawer {
public:
    void InitSolidRing(float radius, float yOffset, const Color& rangeColorStart, const Color& rangeColorEnd,
                       Transform* owner);
    /// These two do nothing without a ring.
    void UpdateRadius(float radius);
    void UnInit();

private:
    Ref<VectorGraphOperation> aoeRangeDrawer;
};

}  // namespace Quillory
