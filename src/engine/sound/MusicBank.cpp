#include "engine/sound/MusicBank.h"

#include "engine/base/Debug.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

void MusicPlayer::SetPlaylist(const Playlist* playlist) {
    if (playlist == mPlaylist) return;
    mPlaylist = playlist;
    Stop();
}

void MusicPlayer::Play() {
    if (mStarted) return mVoice.Resume();
    StartTrack(0);
}

void MusicPlayer::Stop() {
    mStarted = false;
    mVoice.Stop();
}

void MusicPlayer::SetLoop(bool loop) {
    mLoop = loop;
    mVoice.SetLooped(LoopsSeamlessly());
}

void MusicPlayer::SetVolume(float volume) {
    mVolume = volume;
    mVoice.volume = mVolume * mTrackVolume;
}

void MusicPlayer::ChangeSpeed() {
    if (mStarted && mTrack < mPlaylist->tracks.size()) mVoice.SetPitch(mPlaylist->tracks[mTrack].pitch);
}

void MusicPlayer::Step() {
    if (!mStarted) return;
    const auto& tracks = mPlaylist->tracks;
    // The playlist may have changed since the last frame.
    if (mVoice.Looped() != LoopsSeamlessly()) mVoice.SetLooped(LoopsSeamlessly());

    // The voice only loops if the playlist has a single track. It then never ends, so if that track has been replaced,
    // switch to the new one now.
    const bool isInPlaylist = mTrack < tracks.size() && tracks[mTrack].clip == mVoice.Clip();
    if (mVoice.Looped() && !isInPlaylist && !mVoice.Paused()) return StartTrack(0);

    const bool isPlayingOrPaused = mVoice.IsPlaying();
    if (isPlayingOrPaused) return;
    // After the last track, `StartTrack` stops the music, unless it starts again with the first track.
    const size_t next = mTrack + 1;
    const bool startsAgain = mLoop && next >= tracks.size();
    StartTrack(startsAgain ? 0 : next);
}

void MusicPlayer::StartTrack(size_t index) {
    if (!mPlaylist || index >= mPlaylist->tracks.size()) return Stop();
    const MusicTrack& track = mPlaylist->tracks[index];
    mStarted = true;
    mTrack = index;
    mTrackVolume = track.volume;
    mVoice.Play(track.clip);
    mVoice.SetLooped(LoopsSeamlessly());
    mVoice.SetPitch(track.pitch);
    SetVolume(mVolume);
}

MusicBank::MusicBank() {
    FrameLoop::Add(FrameStage::Timelines, Bind<void(), &MusicBank::Step>(this));
}

int32_t MusicBank::AddPlaylist(std::string name) {
    mPlaylists.push_back({std::move(name), {}});
    return static_cast<int32_t>(mPlaylists.size());
}

int32_t MusicBank::AddPlayer(std::string name) {
    mPlayers.emplace_back(std::move(name));
    return static_cast<int32_t>(mPlayers.size());
}

Playlist* MusicBank::GetPlaylist(int32_t id) {
    return id >= 1 && id <= std::ssize(mPlaylists) ? &mPlaylists[id - 1] : nullptr;
}

MusicPlayer* MusicBank::GetPlayer(int32_t id) {
    return id >= 1 && id <= std::ssize(mPlayers) ? &mPlayers[id - 1] : nullptr;
}

void MusicBank::ChangeSpeed(int32_t playerId) {
    if (MusicPlayer* player = GetPlayer(playerId)) return player->ChangeSpeed();
    Debug::LogWarning("There is no music player {0}", playerId);
}

void MusicBank::Step() {
    for (MusicPlayer& player : mPlayers) player.Step();
}

}  // namespace Quillory
