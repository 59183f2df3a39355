#pragma once

#include <vector>

#include "battle/PauseFlag.h"
#include "core/managers/MonoSingletion.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class CollectableItemProxy;

/// Sends the dropped items near the local player to him, and claims their experience from the server.
class CollectableItemManager final : public MonoSingletion<CollectableItemManager> {
public:
    /// These two come at the start and the end of every battle. What is not claimed by then is lost.
    void Init();
    void Clear();

    /// The id of the item that shows so much experience.
    int32_t GetDynamicDropItemId(int32_t exp) const;
    /// What an elite or a boss of that row drops; may be none.
    static const PbProtocol::DynamicDropData* GetDynamicDropDataFromRoleId(int32_t roleId);

    void AddItem(CollectableItemProxy& item);
    void RemoveItem(const CollectableItemProxy& item);
    size_t LyingCount() const { return m_kSceneDropItemList.size() + m_kEliteDropItemList.size(); }
    /// Collects the items nearer than that, seen from above; the whole map from more than 50 metres on.
    void BatchCollectItemRequest(float distance);

    /// Collects the items of the jobs: the next answer of `GetPickUpdateDistance` is a distance that takes all of them.
    void SetFullMapPick() { m_bFullMapPickup = true; }
    float GetPickUpdateDistance();

    /// Claims an item that has arrived. Experience waits for the next batch; an item without any is told at once.
    void Claim(int32_t dropActorId, int32_t exp);

protected:
    void FixedUpdate() override;

private:
    struct ExpItemData {
        int32_t itemId, min, max;
    };
    struct PendingOrbs {
        int32_t exp, count;
    };
    using Items = std::vector<Ref<CollectableItemProxy>>;

    void ReadExpItems();
    void OnUpdateProperty(const Event& event);
    void CollectWholeMap(const Vector3& player);
    void AddPendingItem(int32_t exp);
    void ProcessPendingItem();
    static void SendAddExpMsg(int32_t dropActorId);
    static void SendBatchAddExpMsg(int32_t exp, int32_t count);
    void OnPickUpItem() const;

    Items m_kSceneDropItemList, m_kEliteDropItemList;
    /// The experience that waits to be claimed, in the order in which the values first came.
    std::vector<PendingOrbs> m_kPendingExpDict;
    std::vector<ExpItemData> expItemIdMap;
    float m_fPlayerPickupDistance = 2, m_fBasePickupDistance = 2;
    int32_t m_nPickUpActionId = 0;
    double m_fLastBatchSendTime = 0;
    bool m_bFullMapPickup = false;
    PauseFlag m_bGamePause;
    Subscriptions mEvents;
};

}  // namespace Quillory
