/*
 * Turns an actor's equipped items into its final skin list and raises the flag that
 * `ChangeSkinSystem` polls.
 */
#include "battle/actors/skins/ChangeSkinComponent.h"

#include "battle/actors/state/ActorDataComponent.h"
#include "protocol/messages/Common.h"

namespace Quillory {

void ChangeSkinComponent::SetSourceSkinData(const RecordList<PbProtocol::ActorEquipItemData>& data,
                                            const ActorDataComponent* actor) {
    if (!finalSkinData.empty() || !actor || !actor->profileData) return;
    sourceSkinData.clear();
    for (const auto& item : data) sourceSkinData.push_back(item.itemId);
    Quillory::GetFinalSkinData(finalSkinData, sourceSkinData, *actor->profileData, true);
    // An empty result lets a later call pass the check above, but only the first one may request a
    // body.
    if (!std::exchange(mAreSkinsSet, true)) isNewSkin = true;
}

REGISTER_ENTITY_COMPONENT(ChangeSkinComponent)

}  // namespace Quillory
