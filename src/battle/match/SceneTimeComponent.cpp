#include "battle/match/SceneTimeComponent.h"

namespace Quillory {

void SceneTimeComponent::OnPause(int64_t curServerTimeMs, bool pause) {
    if (pause) {
        mPauseTime = curServerTimeMs;
    } else if (mPauseTime >= 1) {
        mTotalPauseTime += curServerTimeMs - mPauseTime;
        mPauseTime = 0;
    }
}

REGISTER_ENTITY_COMPONENT(SceneTimeComponent)

}  // namespace Quillory
