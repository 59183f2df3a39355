#include <numeric>

#include "battle/ActorHelpers.h"
#include "battle/SceneHelpers.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/ai/nodes/BotTask.h"
#include "battle/movement/TransformComponent.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "render/audio/AudioManager.h"

namespace Quillory {
namespace {
using namespace PbProtocol;

/// Shows all players a random emoji from the bot's table row.
class UseEmoji final : public DefaultActionV2 {
public:
    FIELDS(UseEmoji, proportionList)

private:
    /// Asks the server to show one of the actor's emojis, which is chosen at random.
    void Execute() override {
        // In auto battle, `Bot()` is the local player, who chooses their own emojis.
        if (!Bot().isAI()) return Succeed();
        const size_t drawn = PickEmoji();
        const ActorInfosData* row = Tables().GetActorInfosDataByID(Actor().actorTblId);
        // Without a row, the node deliberately doesn't end. It runs until a parent node stops it.
        if (!row) return;
        const auto faces = ValuesOf(row->faceList);
        if (!faces.empty()) {
            // The actor may have fewer emojis than `proportionList` has weights.
            const int32_t face = drawn < faces.size() ? faces[drawn] : faces.back();
            Send(C2BattleUseEmojiReq{.emojiId = face, .playerIndex = ActorIndex(Bot())});
        }
        Succeed();
    }

    /// Picks a random index, with the probabilities in `proportionList`. Index 0 is slightly more likely than the
    /// others, as if its weight were higher by 1.
    size_t PickEmoji() const {
        const int64_t total = std::accumulate(proportionList.begin(), proportionList.end(), int64_t{0});
        int64_t drawn = Random::Range(0, static_cast<int32_t>(std::clamp<int64_t>(total, 0, INT32_MAX)));
        for (size_t i = 0; i < proportionList.size(); ++i) {
            if (proportionList[i] >= drawn) return i;
            drawn -= proportionList[i];
        }
        return 0;
    }

    /// Weights of the emojis.
    std::vector<int32_t> proportionList{0};
};

/// Plays a sound at the bot's position. Runs until interrupted.
class PlaySoundActionV2 final : public DefaultActionV2 {
public:
    FIELDS(PlaySoundActionV2, clipId, offset, loop, follow, maxDistance, b2D)

    PlaySoundActionV2() : DefaultActionV2("BTree2:PlaySoundAction") {}

private:
    /// Starts the sound. The node doesn't end here: it runs until a parent node stops it.
    void Execute() override {
        constexpr float kFullVolumeWithin = 5;
        auto* audio = Manager::Get<AudioManager>();
        if (!audio) return;
        const Vector3 position = Position() + GetRealOffset(Bot().transformComponent()->GetRoot(), offset);
        if (b2D) {
            _tag = audio->Play2DVoiceByClipID(clipId, /*bSingle=*/true, loop);
        } else {
            const bool isOtherPlayer = !Bot().isLocalPlayer();
            _tag = audio->PlaySoundByClipID(clipId, position, loop, isOtherPlayer, maxDistance, kFullVolumeWithin);
        }
    }

    void Update() override {
        // Sounds without a position (`b2D`) can't follow the bot.
        if (!follow || b2D) return;
        const auto* audio = Manager::Get<AudioManager>();
        SoundInstance* sound = audio ? audio->FindAudioByTag(_tag) : nullptr;
        if (sound) sound->MoveTo(Position());
    }

    void OnStop() override {
        if (auto* audio = Manager::Get<AudioManager>(); audio && loop) audio->StopAudioByTag(_tag);
        _tag = 0;
    }

    int32_t clipId = 0;
    Vector3 offset;
    bool loop = false, follow = false, b2D = false;
    float maxDistance = 0;

    /// Identifies the playing sound; 0 if there is none.
    uint32_t _tag = 0;
};

}  // namespace

REGISTER_NODE(UseEmoji)
REGISTER_NODE(PlaySoundActionV2)

}  // namespace Quillory
