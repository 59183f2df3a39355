#pragma once

#include "battle/actors/skins/ActorSkins.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

class ActorDataComponent;
template <class T>
class RecordList;

/// What an actor wears. His body appears with the fixed step after he was told.
class ChangeSkinComponent final : public IComponent {
public:
    /// Takes the skins of an actor. Once he wears something, later calls change nothing.
    void SetSourceSkinData(const RecordList<PbProtocol::ActorEquipItemData>& data, const ActorDataComponent* actor);
    const SkinList& GetFinalSkinData() const { return finalSkinData; }

    bool IsNewSkin() const { return isNewSkin; }
    void SetIsNewSkin(bool value) { isNewSkin = value; }

private:
    SkinList finalSkinData;
    std::vector<int32_t> sourceSkinData;
    /// Whether skins were taken; also for an actor without any, whose body is built all the same.
    bool mTaken = false;
    bool isNewSkin = false;
};

}  // namespace Quillory
