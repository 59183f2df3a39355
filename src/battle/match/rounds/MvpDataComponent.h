#pragma once

#include "battle/match/Announceable.h"
#include "battle/match/rounds/CampValues.h"
#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The best player of each camp. Attached to the scene entity.
class MvpDataComponent final : public IComponent, public Announceable {
public:
    void AddMvpsData(const PbProtocol::MVPsData& mvpsData);
    /// Returns the actor index of the camp's best player, or 0.
    int32_t GetMvpsIndexByCamp(int32_t camp) const { return mMvpDictionary.Of(camp); }
    const CampValues& GetMvpDic() const { return mMvpDictionary; }

private:
    CampValues mMvpDictionary;
};

}  // namespace Quillory
