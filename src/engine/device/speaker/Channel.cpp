#include "engine/device/speaker/Channel.h"

#include <AL/al.h>

#include "engine/math/Numbers.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/Voice.h"

namespace Quillory {

namespace {

/// Seconds.
constexpr int kLongestWhole = 6;
constexpr int kPiecesASecond = 4;

/// Changes the samples.
void FillBuffer(ALuint buffer, std::span<int16_t> samples, const SoundStream& stream, bool mono) {
    if (mono && stream.Channels() == 2) {
        for (size_t i = 0; i < samples.size() / 2; ++i) samples[i] = int16_t((samples[2 * i] + samples[2 * i + 1]) / 2);
        samples = samples.first(samples.size() / 2);
    }
    const ALenum format = mono || stream.Channels() == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16;
    alBufferData(buffer, format, samples.data(), ALsizei(samples.size_bytes()), stream.Rate());
}

ALint SourceValue(ALuint source, ALenum what) {
    ALint value = 0;
    alGetSourcei(source, what, &value);
    return value;
}

}  // namespace

ClipSamples::ClipSamples(const AudioClip& clip, bool mono) : mono(mono) {
    const auto stream = SoundStream::Open(clip.File());
    if (stream->Frames() > int64_t(kLongestWhole) * stream->Rate()) return;
    std::vector<int16_t> samples(size_t(stream->Frames()) * stream->Channels());
    samples.resize(stream->Read(samples));
    alGenBuffers(1, &buffer);
    FillBuffer(buffer, samples, *stream, mono);
}

ClipSamples::~ClipSamples() {
    if (buffer) alDeleteBuffers(1, &buffer);
}

Channel::Channel(const Voice& voice, std::shared_ptr<const ClipSamples> samples)
    : mClip(voice.Clip()), mSamples(std::move(samples)) {
    alGenSources(1, &mSource);
    if (!mSource) return;
    // The voice knows its own gain; the mixer is only told the direction.
    alSourcei(mSource, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcef(mSource, AL_ROLLOFF_FACTOR, 0);
    if (mSamples->buffer) {
        alSourcei(mSource, AL_BUFFER, ALint(mSamples->buffer));
        alSourcef(mSource, AL_SEC_OFFSET, voice.Position());
        return;
    }
    mStream = SoundStream::Open(mClip->File());
    mStream->Seek(ToLong(double(voice.Position()) * mStream->Rate()));
    mPiece.resize(size_t(mStream->Rate() / kPiecesASecond) * mStream->Channels());
    alGenBuffers(ALsizei(mBuffers.size()), mBuffers.data());
    mIdle.assign(mBuffers.begin(), mBuffers.end());
}

Channel::~Channel() {
    if (mSource) alDeleteSources(1, &mSource);
    if (mStream) alDeleteBuffers(ALsizei(mBuffers.size()), mBuffers.data());
}

void Channel::Follow(const Voice& voice) {
    if (!mSource) return;
    Place(voice);
    alSourcef(mSource, AL_GAIN, voice.Gain());
    alSourcef(mSource, AL_PITCH, voice.Pitch());
    const ALint state = SourceValue(mSource, AL_SOURCE_STATE);
    if (mStream) {
        Refill(voice.Looped());
    } else {
        alSourcei(mSource, AL_LOOPING, voice.Looped());
    }

    const bool ended = state == AL_STOPPED && (!mStream || mIdle.size() == mBuffers.size());
    if (voice.Paused() || voice.Pitch() == 0) {
        if (state == AL_PLAYING) alSourcePause(mSource);
    } else if (state != AL_PLAYING && !ended) {
        alSourcePlay(mSource);
    }
}

void Channel::Place(const Voice& voice) const {
    Vector3 way = Vector3::Forward();
    if (const AudioListener* listener = AudioListener::Current()) {
        const Transform& ears = listener->GetTransform();
        const Vector3 to = ears.InverseTransformDirection(voice.Place() - ears.Position());
        // What is nearer than a metre comes from all around, so that one's own steps do not jump from ear to ear.
        way = Lerp(way, to.Normalized(), voice.spatial.blend * Clamp01(to.Length()));
    }
    alSource3f(mSource, AL_POSITION, way.x, way.y, -way.z);
}

void Channel::Refill(bool looped) {
    for (ALint done = SourceValue(mSource, AL_BUFFERS_PROCESSED); done > 0; --done) {
        alSourceUnqueueBuffers(mSource, 1, &mIdle.emplace_back());
    }
    while (!mIdle.empty()) {
        size_t count = mStream->Read(mPiece);
        if (count < mPiece.size() && looped) {
            mStream->Seek(0);
            count += mStream->Read(std::span(mPiece).subspan(count));
        }
        if (count == 0) return;
        FillBuffer(mIdle.back(), std::span(mPiece).first(count), *mStream, mSamples->mono);
        alSourceQueueBuffers(mSource, 1, &mIdle.back());
        mIdle.pop_back();
    }
}

}  // namespace Quillory
