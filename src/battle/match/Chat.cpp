#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/SyncRounding.h"
#include "battle/events/ChatEvents.h"
#include "battle/match/AnnouncingSystem.h"
#include "battle/match/UsePhraseComponent.h"
#include "core/events/RaiseEvent.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

void UsePhraseComponent::SetData(const PbProtocol::C2BattleUsePhraseReq& phrase) {
    const auto* point = phrase.markPointPosition.Get();
    markPointPosition = point ? FromHundredths(*point) : Vector3();
    phraseTblId = phrase.phraseTblId;
    sendPlayerIndex = phrase.sendPlayerIndex;
    ParamInt1 = phrase.paramInt1;
    ParamInt2 = phrase.paramInt2;
    SetIsNew(true);
}

/// Emojis that have arrived since the last fixed step. Attached to the scene entity.
class EmojiComponent final : public IComponent, public Announceable {
public:
    struct EmojiData {
        int64_t srcPlayerIndex;
        int32_t emojiId;
    };

    std::vector<EmojiData> emojiDatas;

    void SetData(const PbProtocol::C2BattleUseEmojiReq& emoji) {
        emojiDatas.push_back({emoji.playerIndex, emoji.emojiId});
        SetIsNew(true);
    }
};

class UsePhraseNotifyEvent final : public NotifyEvent<UsePhraseNotifyEvent> {
    void Handle(const Message* message) override {
        if (message) GetSceneComponent<UsePhraseComponent>()->SetData(*message);
    }
};

class EmojiNotifyEvent final : public NotifyEvent<EmojiNotifyEvent> {
    void Handle(const Message* message) override {
        if (!message) return;
        for (const auto& emoji : message->emojiDatas) GetSceneComponent<EmojiComponent>()->SetData(emoji);
    }
};

class UsePhraseSystem final : public AnnouncingSystem<UsePhraseComponent> {
    void Announce(UsePhraseComponent& phrase) override {
        RaiseEvent(UsePhraseEvent{.phraseId = phrase.phraseTblId,
                                  .senderIndex = phrase.sendPlayerIndex,
                                  .firstActor = phrase.ParamInt1,
                                  .secondActor = phrase.ParamInt2,
                                  .mark = phrase.markPointPosition});
    }
};

class EmojiSystem final : public AnnouncingSystem<EmojiComponent> {
    void Announce(EmojiComponent& emojis) override {
        const Ref<EmojiComponent> alive = &emojis;
        for (size_t i = 0; alive && i < emojis.emojiDatas.size(); ++i) {
            const EmojiComponent::EmojiData& emoji = emojis.emojiDatas[i];
            RaiseEvent(
                UseEmojiEvent{.emojiId = emoji.emojiId, .senderIndex = static_cast<int32_t>(emoji.srcPlayerIndex)});
        }
        if (alive) emojis.emojiDatas.clear();
    }
};

REGISTER_ENTITY_COMPONENT(UsePhraseComponent)
REGISTER_ENTITY_COMPONENT(EmojiComponent)
REGISTER_NOTIFY_EVENT(UsePhraseNotifyEvent)
REGISTER_NOTIFY_EVENT(EmojiNotifyEvent)
REGISTER_SYSTEM(UsePhraseSystem)
REGISTER_SYSTEM(EmojiSystem)

}  // namespace Quillory
