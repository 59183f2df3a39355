#pragma once

#include "battle/match/Announced.h"
#include "battle/match/rounds/CampValues.h"
#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The camps' scores; on the scene entity.
class SceneScoreComponent final : public IComponent, public Announced {
public:
    void SetData(const PbProtocol::CampScoreInfo& campScoreInfo);
    const CampValues& GetScore() const { return mCampScoreInfos; }
    /// The leading camp, of equal ones the first; camp 0 with a score of -1 before any score.
    PbProtocol::CampScoreInfo GetFirstScoreInfo() const;
    /// The camp's rank, counted from 1, of equal ones the lower camp first; 0 for a camp without a score.
    int32_t GetRankNumByCamp(int32_t camp) const;

private:
    CampValues mCampScoreInfos;
};

}  // namespace Quillory
