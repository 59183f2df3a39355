#pragma once

#include "battle/actors/skins/ActorSkins.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

class ActorDataComponent;
template <class T>
class RecordList;

/// The skins that an actor wears. The actor's body is created in the first fixed step after the skins were set.
class ChangeSkinComponent final : public IComponent {
public:
    /// Sets the skins. Does nothing if the actor already has skins.
    void SetSourceSkinData(const RecordList<PbProtocol::ActorEquipItemData>& data, const ActorDataComponent* actor);
    const SkinList& GetFinalSkinData() const { return finalSkinData; }

    bool IsNewSkin() const { return isNewSkin; }
    void SetIsNewSkin(bool value) { isNewSkin = value; }

private:
    SkinList finalSkinData;
    std::vector<int32_t> sourceSkinData;
    /// Whether the server has sent the actor's skins. Also true if it sent an empty list: the actor then still needs a
    /// body.
    bool mAreSkinsSet = false;
    bool isNewSkin = false;
};

}  // namespace Quillory
