#pragma once

#include "battle/match/Announceable.h"
#include "battle/match/rounds/CampValues.h"
#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Scores of the camps. Attached to the scene entity.
class SceneScoreComponent final : public IComponent, public Announceable {
public:
    void SetData(const PbProtocol::CampScoreInfo& campScoreInfo);
    const CampValues& GetScore() const { return mCampScoreInfos; }
    /// Returns the leading camp. In a tie, this is the camp that the server reported first. Before any report, returns
    /// camp 0 with a score of -1.
    PbProtocol::CampScoreInfo GetFirstScoreInfo() const;
    /// Returns the camp's rank, starting at 1. In a tie, the camp with the lower number comes first. Returns 0 if the
    /// camp has no score.
    int32_t GetRankNumByCamp(int32_t camp) const;

private:
    CampValues mCampScoreInfos;
};

}  // namespace Quillory
