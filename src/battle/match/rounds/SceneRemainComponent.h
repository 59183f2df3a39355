#pragma once

#include "battle/match/Announced.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

/// How many players or teams are still in the match; on the scene entity.
class SceneRemainComponent final : public IComponent, public Announced {
public:
    void SetData(int32_t num) {
        mRemainNum = num;
        SetIsNew(true);
    }
    int32_t GetRemainNum() const { return mRemainNum; }

private:
    int32_t mRemainNum = 0;
};

}  // namespace Quillory
