#include "engine/timeline/TrackPlayer.h"

#include "engine/animation/Animator.h"
#include "engine/base/CallGuarded.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/sound/Voice.h"
#include "engine/timeline/CameraBrain.h"
#include "engine/timeline/TimelineBehaviour.h"

namespace Quillory {

namespace {

/// Plays animations. Shows the first pose before the first clip, and keeps the last pose between and after clips.
class AnimationTrackPlayer final : public TrackPlayer {
public:
    explicit AnimationTrackPlayer(const Context& context) : TrackPlayer(context) {}

    void Bind() override {
        mObject = mDirector.ObjectOf(mTrack);
        mPose = {};
        mClips.clear();
        if (!mObject) return;
        mAnimator = mObject->GetComponent<Animator>();
        for (const TimelineClip& clip : mTrack.clips) mClips.push_back(mPose.Bind(clip.animation.Share(), *mObject));
    }

    void Evaluate(double from, double to, const bool& ended) override {
        if (!mObject || mClips.empty()) return;
        if (mAnimator) mAnimator->YieldThisFrame();
        const size_t current = std::max<size_t>(CountStarted(to), 1) - 1;
        for (size_t i = 0; i <= current; ++i) {
            mEvents.Collect(mClips[i].clip, Inside(i, from), Inside(i, to), Loops(i));
        }
        const float blend = BlendOf(mTrack.clips[current], to);
        // Apply all clips up to the current one, as layers. Otherwise, if a long frame skips the end of a clip, objects
        // that only this clip moves wouldn't reach their final pose.
        for (size_t i = 0; i <= current; ++i) {
            mPose.Add(mClips[i], TimeInClip(Inside(i, to), mClips[i].Length(), Loops(i)), 1);
            mPose.EndLayer(i == current ? blend : 1);
        }
        mPose.Apply(Pose::Unanimated::Restore);
        if (!ended) mEvents.Send(mObject);
    }

private:
    /// An animation only loops if its clip on the timeline is longer than the animation itself.
    bool Loops(size_t i) const {
        return mClips[i].clip && mClips[i].clip->loop && mTrack.clips[i].length > mClips[i].Length();
    }
    double Inside(size_t i, double time) const {
        const TimelineClip& clip = mTrack.clips[i];
        return std::clamp<double>(time - clip.start, 0, clip.length.value_or(mClips[i].Length()));
    }

    Ref<SceneObject> mObject;
    Ref<Animator> mAnimator;
    Pose mPose;
    std::vector<BoundClip> mClips;
    EventQueue mEvents;
};

/// Activates its object during the clips, and deactivates it between them.
class ActivationTrackPlayer final : public TrackPlayer {
public:
    explicit ActivationTrackPlayer(const Context& context) : TrackPlayer(context) {}

    void Bind() override { mObject = mDirector.ObjectOf(mTrack); }

    void Evaluate(double, double to, const bool&) override {
        const bool on =
            std::ranges::any_of(mTrack.clips, [&](const TimelineClip& clip) { return IsPlayingAt(clip, to); });
        if (mObject && mObject->ActiveSelf() != on) mObject->SetActive(on);
    }

private:
    Ref<SceneObject> mObject;
};

/// Activates each clip's object during the clip, and plays the object's particles and timelines. Deactivates the object
/// outside the clip. When playback ends, the object's previous state is restored.
class ControlTrackPlayer final : public TrackPlayer {
public:
    explicit ControlTrackPlayer(const Context& context) : TrackPlayer(context) {}

    void Bind() override {
        End();
        for (const TimelineClip& clip : mTrack.clips) {
            SceneObject* object = mDirector.ObjectOf(mTrack, &clip);
            if (!object || mDirector.GetTransform().IsChildOf(object->GetTransform())) continue;
            auto entry = std::ranges::find_if(mControlled,
                                              [&](const Controlled& candidate) { return candidate.object == object; });
            if (entry == mControlled.end()) entry = mControlled.insert(entry, {object, object->ActiveSelf()});
            entry->clips.push_back(&clip);
        }
    }

    void Evaluate(double, double to, const bool& ended) override {
        for (Controlled& entry : mControlled) {
            const bool on =
                std::ranges::any_of(entry.clips, [&](const TimelineClip* clip) { return IsPlayingAt(*clip, to); });
            if (ended || !entry.object || std::exchange(entry.on, on) == on) continue;
            entry.object->SetActive(on);
            if (!on || !entry.object) continue;
            for (ParticleSystem* system : entry.object->GetComponentsInChildren<ParticleSystem>()) system->Play(false);
            for (PlayableDirector* inner : entry.object->GetComponentsInChildren<PlayableDirector>()) inner->Play();
        }
    }

    void End() override {
        for (const Controlled& entry : std::exchange(mControlled, {})) {
            if (entry.object) entry.object->SetActive(entry.wasActive);
        }
    }

private:
    struct Controlled {
        Ref<SceneObject> object;
        bool wasActive = false;
        std::optional<bool> on;
        std::vector<const TimelineClip*> clips;
    };

    std::vector<Controlled> mControlled;
};

class CameraTrackPlayer final : public TrackPlayer {
public:
    explicit CameraTrackPlayer(const Context& context) : TrackPlayer(context) {}

    void Bind() override {
        End();
        const SceneObject* object = mDirector.ObjectOf(mTrack);
        mBound = object ? object->GetComponent<CameraBrain>() : nullptr;
        mCameras.clear();
        for (const TimelineClip& clip : mTrack.clips) {
            const SceneObject* camera = mDirector.ObjectOf(mTrack, &clip);
            mCameras.emplace_back(camera ? camera->GetComponent<VirtualCamera>() : nullptr);
        }
    }

    void Evaluate(double, double to, const bool&) override {
        End();
        mBrain = mBound ? mBound.Get() : CameraBrain::Current();
        size_t begun = CountStarted(to);
        while (begun > 0 && !IsPlayingAt(mTrack.clips[begun - 1], to)) --begun;
        if (!mBrain || begun == 0) return;
        const TimelineClip& clip = mTrack.clips[begun - 1];
        const bool follows = begun > 1 && mTimeline.EndOf(mTrack.clips[begun - 2]) + kNoGap >= clip.start;
        mBrain->SetShot({&mDirector, follows ? mCameras[begun - 2] : nullptr, mCameras[begun - 1], BlendOf(clip, to)});
    }

    void End() override {
        if (mBrain) mBrain->EndShot(mDirector);
    }

private:
    static constexpr double kNoGap = 0.001;

    Ref<CameraBrain> mBound, mBrain;
    std::vector<Ref<VirtualCamera>> mCameras;
};

/// Plays 2D sounds, which are equally loud everywhere.
class SoundTrackPlayer final : public TrackPlayer {
public:
    explicit SoundTrackPlayer(const Context& context) : TrackPlayer(context), mSounds(mTrack.clips.size()) {}

    void Evaluate(double from, double to, const bool&) override {
        for (size_t i = 0; i < mSounds.size(); ++i) {
            const TimelineClip& clip = mTrack.clips[i];
            Playing& entry = mSounds[i];
            const bool on = IsPlayingAt(clip, to);
            // Only stop the sound if the clip has a set length. Otherwise, let it play to its end, which may be
            // slightly late because the sound also started late.
            if (!on && clip.length) entry.voice.Stop();
            const bool passed = !clip.length && from <= clip.start && clip.start < to;
            if (std::exchange(entry.on, on) || !(on || passed)) continue;
            entry.voice.volume = clip.volume;
            entry.voice.usesSceneVolume = true;
            entry.voice.Play(clip.sound.Share());
            if (from > clip.start) entry.voice.SetPosition(static_cast<float>(to - clip.start));
        }
    }

    void Jump() override { Pause(); }
    void End() override { Pause(); }
    void Pause() override {
        for (Playing& entry : mSounds) {
            entry.voice.Stop();
            entry.on = false;
        }
    }

private:
    struct Playing {
        Voice voice;
        bool on = false;
    };

    std::vector<Playing> mSounds;
};

class SignalTrackPlayer final : public TrackPlayer {
public:
    explicit SignalTrackPlayer(const Context& context) : TrackPlayer(context) {}

    void Bind() override { mReceiver = mDirector.ObjectOf(mTrack); }

    void Evaluate(double from, double to, const bool& ended) override {
        // Also send signals at the very end, but only once if the director stays on the last frame.
        const bool atEnd = to >= mTimeline.Duration(), arrives = atEnd && !mAtEnd;
        mAtEnd = atEnd;
        for (const AnimationEvent& signal : mTrack.signals) {
            const bool due = from <= signal.time && (signal.time < to || (arrives && signal.time == to));
            if (due && mReceiver && !ended) mReceiver->SendMessage(signal.call, signal.argument);
        }
    }

private:
    Ref<SceneObject> mReceiver;
    bool mAtEnd = false;
};

class ScriptTrackPlayer final : public TrackPlayer {
public:
    explicit ScriptTrackPlayer(const Context& context) : TrackPlayer(context) {}

    void Bind() override {
        if (std::exchange(mCreated, true)) return;
        for (const TimelineClip& clip : mTrack.clips) {
            const TimelineClipClass::Factory make = TimelineClipClass::Find(clip.script);
            if (!make) Debug::LogError("{0}: there is no clip class \"{1}\"", mTimeline.name, clip.script);
            if (auto behaviour = make ? make(mDirector) : nullptr) mScripts.push_back({&clip, std::move(behaviour)});
        }
        for (const Script& script : mScripts) Call(script, &TimelineBehaviour::OnGraphStart);
    }

    void Evaluate(double, double to, const bool& ended) override {
        for (Script& script : mScripts) {
            if (ended) return;
            const bool on = IsPlayingAt(*script.clip, to);
            if (std::exchange(script.on, on) != on) {
                Call(script, on ? &TimelineBehaviour::OnBehaviourPlay : &TimelineBehaviour::OnBehaviourPause);
            }
            if (on && !ended)
                Call(script, &TimelineBehaviour::PrepareFrame, static_cast<float>(to - script.clip->start));
        }
    }

    void End() override {
        for (const Script& script : mScripts) {
            if (script.on) Call(script, &TimelineBehaviour::OnBehaviourPause);
            Call(script, &TimelineBehaviour::OnGraphStop);
        }
    }

private:
    struct Script {
        const TimelineClip* clip;
        std::unique_ptr<TimelineBehaviour> behaviour;
        bool on = false;
    };

    static void Call(const Script& script, auto method, auto... arguments) {
        TimelineBehaviour& behaviour = *script.behaviour;
        CallGuarded(typeid(behaviour), "clip callback", [&] { (behaviour.*method)(arguments...); });
    }

    std::vector<Script> mScripts;
    bool mCreated = false;
};

}  // namespace

std::unique_ptr<TrackPlayer> TrackPlayer::Make(const Context& context) {
    switch (context.track.kind) {
        case TrackKind::Activation: return std::make_unique<ActivationTrackPlayer>(context);
        case TrackKind::Control: return std::make_unique<ControlTrackPlayer>(context);
        case TrackKind::Camera: return std::make_unique<CameraTrackPlayer>(context);
        case TrackKind::Sound: return std::make_unique<SoundTrackPlayer>(context);
        case TrackKind::Signal: return std::make_unique<SignalTrackPlayer>(context);
        case TrackKind::Script: return std::make_unique<ScriptTrackPlayer>(context);
        default: return std::make_unique<AnimationTrackPlayer>(context);
    }
}

bool TrackPlayer::IsPlayingAt(const TimelineClip& clip, double time) const {
    const double end = mTimeline.EndOf(clip);
    return clip.start <= time && (time < end || end >= mTimeline.Duration());
}

size_t TrackPlayer::CountStarted(double time) const {
    return std::ranges::upper_bound(mTrack.clips, time, {}, &TimelineClip::start) - mTrack.clips.begin();
}

float TrackPlayer::BlendOf(const TimelineClip& clip, double time) {
    return clip.blend > 0 ? Clamp01(static_cast<float>((time - clip.start) / clip.blend)) : 1;
}

}  // namespace Quillory
