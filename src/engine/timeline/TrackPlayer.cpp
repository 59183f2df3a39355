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
        // In this frame, only the timeline moves the objects.
        if (mAnimator) mAnimator->YieldThisFrame();
        // The last clip that has started or, before that, the first one.
        const size_t current = std::max<size_t>(CountStarted(to), 1) - 1;
        for (size_t i = 0; i <= current; ++i) {
            mEvents.Collect(mClips[i].clip, PlayedSeconds(i, from), PlayedSeconds(i, to), Loops(i));
        }
        // Apply all clips up to the current one, each as a layer of its own. Otherwise, if a long frame skips the end
        // of a clip, objects that only this clip moves wouldn't reach their final pose. While the current clip fades
        // in, the layers below it are still visible.
        const float currentOpacity = BlendOf(mTrack.clips[current], to);
        for (size_t i = 0; i <= current; ++i) {
            mPose.Add(mClips[i], TimeInClip(PlayedSeconds(i, to), mClips[i].Length(), Loops(i)), /*weight=*/1);
            mPose.EndLayer(/*weight=*/i == current ? currentOpacity : 1);
        }
        mPose.Apply(Pose::Unanimated::Restore);

        // Send the events last, because their receivers may change or destroy the object.
        if (!ended) mEvents.Send(mObject);
    }

private:
    /// An animation only loops if its clip on the timeline is longer than the animation itself.
    bool Loops(size_t i) const {
        return mClips[i].clip && mClips[i].clip->loop && mTrack.clips[i].length > mClips[i].Length();
    }
    /// Returns how much of a clip has been played at the given time of the timeline, in seconds. 0 before the clip, and
    /// its length after it.
    double PlayedSeconds(size_t i, double time) const {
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
            if (!object) continue;
            // Deactivating the director's own object, or an ancestor of it, would stop the timeline.
            const bool containsDirector = mDirector.GetTransform().IsChildOf(object->GetTransform());
            if (containsDirector) continue;

            // Several clips can control the same object.
            auto entry = std::ranges::find_if(mControlled,
                                              [&](const Controlled& candidate) { return candidate.object == object; });
            if (entry == mControlled.end()) {
                entry = mControlled.insert(entry, {.object = object, .wasActive = object->ActiveSelf()});
            }
            entry->clips.push_back(&clip);
        }
    }

    void Evaluate(double, double to, const bool& ended) override {
        for (Controlled& entry : mControlled) {
            const bool isOn =
                std::ranges::any_of(entry.clips, [&](const TimelineClip* clip) { return IsPlayingAt(*clip, to); });
            if (ended || !entry.object || entry.isOn == isOn) continue;
            entry.isOn = isOn;
            entry.object->SetActive(isOn);

            // Being activated may have destroyed the object.
            if (!isOn || !entry.object) continue;
            for (ParticleSystem* system : entry.object->GetComponentsInChildren<ParticleSystem>())
                system->Play(/*withChildren=*/false);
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
        /// Whether the object was active before the timeline controlled it.
        bool wasActive = false;
        /// Whether one of the clips is playing. Not set before the first frame, which always activates or deactivates
        /// the object.
        std::optional<bool> isOn;
        std::vector<const TimelineClip*> clips;
    };

    std::vector<Controlled> mControlled;
};

/// Makes a `CameraBrain` show the virtual cameras of the clips.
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
        // End the shot of the last frame. There may be no clip now, or another brain.
        End();
        mBrain = mBound ? mBound.Get() : CameraBrain::Current();

        // If clips overlap, the one that started last is shown.
        size_t count = CountStarted(to);
        while (count > 0 && !IsPlayingAt(mTrack.clips[count - 1], to)) --count;
        if (!mBrain || count == 0) return;
        const size_t current = count - 1;
        const TimelineClip& clip = mTrack.clips[current];

        // If the previous clip ends where this one starts, blend from its camera.
        CameraBrain::Shot shot{.director = &mDirector, .to = mCameras[current], .weight = BlendOf(clip, to)};
        if (current > 0 && mTimeline.EndOf(mTrack.clips[current - 1]) + kMaxGap >= clip.start) {
            shot.from = mCameras[current - 1];
        }
        mBrain->SetShot(shot);
    }

    void End() override {
        if (mBrain) mBrain->EndShot(mDirector);
    }

private:
    /// Maximum distance between two clips that follow each other directly, in seconds.
    static constexpr double kMaxGap = 0.001;

    /// The brain that the track specifies. If there is none, the current one is used.
    Ref<CameraBrain> mBound;
    /// The brain for which the last shot was set.
    Ref<CameraBrain> mBrain;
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
            const bool wasOn = entry.isOn, isOn = IsPlayingAt(clip, to);
            entry.isOn = isOn;

            // Only stop the sound if the clip has a set length. Otherwise, the clip is as long as the sound. Let the
            // sound play to its end, which may be slightly late because it also started late.
            if (!isOn && clip.length) entry.voice.Stop();

            // A sound can be shorter than a frame. If it starts and ends within this one, play it nevertheless.
            const bool isWithinFrame = !isOn && !clip.length && from <= clip.start && clip.start < to;
            const bool starts = !wasOn && (isOn || isWithinFrame);
            if (!starts) continue;
            entry.voice.volume = clip.volume;
            // Apply the volume that the player has chosen in the settings.
            entry.voice.usesSceneVolume = true;
            entry.voice.Play(clip.sound.Share());
            // If the clip had already started before this frame, playback starts or resumes in the middle of it.
            // Otherwise, play the sound from its beginning.
            const bool isInMiddle = from > clip.start;
            if (isInMiddle) entry.voice.SetPosition(static_cast<float>(to - clip.start));
        }
    }

    void Jump() override { Pause(); }
    void End() override { Pause(); }
    void Pause() override {
        for (Playing& entry : mSounds) {
            entry.voice.Stop();
            entry.isOn = false;
        }
    }

private:
    struct Playing {
        Voice voice;
        bool isOn = false;
    };

    std::vector<Playing> mSounds;
};

/// Calls methods of the track's object at the times of the signals.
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

/// Runs the `TimelineBehaviour` of each clip.
class ScriptTrackPlayer final : public TrackPlayer {
public:
    explicit ScriptTrackPlayer(const Context& context) : TrackPlayer(context) {}

    void Bind() override {
        // This is called again when a binding changes. The scripts aren't bound to an object, so keep them.
        if (mCreated) return;
        mCreated = true;

        for (const TimelineClip& clip : mTrack.clips) {
            const TimelineClipClass::Factory make = TimelineClipClass::Find(clip.script);
            if (!make) {
                Debug::LogError("{0}: there is no clip class \"{1}\"", mTimeline.name, clip.script);
                continue;
            }
            std::unique_ptr<TimelineBehaviour> behaviour = make(mDirector);
            if (behaviour) mScripts.push_back({.clip = &clip, .behaviour = std::move(behaviour)});
        }
        for (const Script& script : mScripts) Call(script, &TimelineBehaviour::OnGraphStart);
    }

    void Evaluate(double, double to, const bool& ended) override {
        for (Script& script : mScripts) {
            if (ended) return;
            const bool isOn = IsPlayingAt(*script.clip, to);
            if (isOn != script.isOn) {
                script.isOn = isOn;
                Call(script, isOn ? &TimelineBehaviour::OnBehaviourPlay : &TimelineBehaviour::OnBehaviourPause);
            }
            // The callback may have ended the playback.
            if (isOn && !ended) {
                Call(script, &TimelineBehaviour::PrepareFrame, static_cast<float>(to - script.clip->start));
            }
        }
    }

    void End() override {
        for (const Script& script : mScripts) {
            if (script.isOn) Call(script, &TimelineBehaviour::OnBehaviourPause);
            Call(script, &TimelineBehaviour::OnGraphStop);
        }
    }

private:
    struct Script {
        const TimelineClip* clip;
        std::unique_ptr<TimelineBehaviour> behaviour;
        bool isOn = false;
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
