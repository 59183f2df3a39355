#include "actions/nodes/base/ActionNode.h"
#include "actions/nodes/base/NodeEffects.h"
#include "battle/SceneHelpers.h"
#include "battle/match/loading/ActionPreload.h"
#include "battle/movement/TransformComponent.h"
#include "core/managers/Manager.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Runtime.h"
#include "platform/device/Haptics.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct SoundNodeAttribute : ActionNodeAttribute {
    int32_t clipId = 0;
    /// Offset of the sound's position, in the actor's local space.
    Vector3 offset;
    bool loop = false;
    bool follow = false;
    float maxDistance = 0;
    /// Whether to play the sound only in the local player's actions.
    bool isLocal = false;
    /// Whether to stop the sound when the node ends. Looped sounds are always stopped.
    bool forceStopAudio = false;
    bool b2D = false;
    bool isPlayEndSound = false;
    int32_t endClipId = 0;
    /// Whether to play the sound each time another node sets the blackboard variable "PVE2PlaySkillSound", instead of
    /// at the start.
    bool repeatPlaySkillSound = false;
    FIELDS(SoundNodeAttribute, clipId, offset, loop, follow, maxDistance, isLocal, forceStopAudio, b2D, isPlayEndSound,
           endClipId, repeatPlaySkillSound)
};

/// Plays a sound. The node ends in its first tick, unless the sound follows the actor, is repeated or has an end sound.
class SoundNode final : public ActionNode<EActionNodeType_SoundNode, SoundNodeAttribute>, public IPreloadable {
    void Preload(ActionPreload& load) const override { load.Sound(attribute().clipId); }

    void OnInit() override { GetBlackboard().Add(skillSoundPlayToggle.name, false); }

    void OnStart(GameEntity& actor) override {
        mSilent = attribute().isLocal && !actor.isLocalPlayer();
        if (!mSilent && !attribute().repeatPlaySkillSound) Play(actor);
    }

    /// Moves and repeats the sound if the node's settings require it. Otherwise ends the node.
    void OnTick(GameEntity& actor) override {
        const auto& record = attribute();
        if (record.follow && !record.b2D) Follow(actor);

        if (record.repeatPlaySkillSound) {
            // The node keeps running. Skill nodes set this variable each time they fire.
            const bool isRequested = skillSoundPlayToggle.Get();
            if (!isRequested) return;
            if (!mSilent) Play(actor);
            skillSoundPlayToggle.Set(false);
        } else {
            // `OnStart` has played the sound. Only keep running if there is still something to do.
            const bool isNeeded = !mSilent && (record.follow || record.isPlayEndSound);
            if (!isNeeded) Succeed();
        }
    }

    void OnStop() override {
        const uint32_t tag = std::exchange(_tag, 0);
        auto* audio = Manager::Get<AudioManager>();
        if (mSilent || !audio) return;
        if (attribute().loop || attribute().forceStopAudio) audio->StopAudioByTag(tag);
        if (attribute().isPlayEndSound) PlayNodeSound2D(attribute().endClipId, /*single=*/false);
    }

    void Play(const GameEntity& actor) {
        const auto& record = attribute();
        const auto* transform = actor.transformComponent();
        const Vector3 offset = GetRealOffset(transform ? transform->GetRoot() : nullptr, record.offset);
        if (record.b2D) {
            _tag = PlayNodeSound2D(record.clipId, /*single=*/true, record.loop);
        } else {
            _tag = PlayNodeSound(record.clipId, PositionOf(actor) + offset, /*byOtherPlayer=*/!actor.isLocalPlayer(),
                                 record.maxDistance, record.loop);
        }
    }

    void Follow(const GameEntity& actor) const {
        const auto* audio = Manager::Get<AudioManager>();
        SoundInstance* sound = audio && _tag != 0 ? audio->FindAudioByTag(_tag) : nullptr;
        if (sound && actor.transformComponent()) sound->MoveTo(PositionOf(actor));
    }

    BoundParameter<bool> skillSoundPlayToggle{this, "PVE2PlaySkillSound"};
    /// Tag of the last sound that was played, or 0.
    uint32_t _tag = 0;
    /// Whether the node plays nothing, because `isLocal` is set and the actor isn't the local player.
    bool mSilent = false;
};

enum class HapticFeedbackType { HFT_Preset, HFT_Constant, HFT_Clip };

struct ClientFeedbackNodeAttribute : ActionNodeAttribute {
    HapticFeedbackType eType = HapticFeedbackType::HFT_Preset;
    HapticPreset presetType = HapticPreset::Selection;
    /// Duration of a constant vibration in seconds. Independent of the node's duration.
    float durationTime = 0;
    float hapticAmplitude = 0, hapticFrequency = 0;
    FIELDS(ClientFeedbackNodeAttribute, eType, presetType, durationTime, hapticAmplitude, hapticFrequency)
};

/// Makes the device vibrate.
class ClientFeedbackNode final : public ActionNode<EActionNodeType_SensitivityNode, ClientFeedbackNodeAttribute> {
    void OnStart(GameEntity&) override {
        const auto& record = attribute();
        const Haptics& motor = Runtime::State<Haptics>();
        if (record.eType == HapticFeedbackType::HFT_Preset) motor.playPreset(record.presetType);
        if (record.eType == HapticFeedbackType::HFT_Constant) {
            const auto profiler = ProfilerFactory::GetAndStartProfiler("Haptic.PlayConstant");
            motor.playConstant(record.hapticAmplitude, record.hapticFrequency, record.durationTime);
        }
    }
};

}  // namespace

REGISTER_NODE(SoundNode)
REGISTER_NODE(ClientFeedbackNode)

}  // namespace Quillory
