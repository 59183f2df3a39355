#pragma once

#include <deque>

#include "engine/sound/Voice.h"

namespace Quillory {

struct MusicTrack {
    std::shared_ptr<const AudioClip> clip;
    float volume = 1;
    /// Read when the track starts, and by `MusicPlayer::ChangeSpeed`.
    float pitch = 1;
};

struct Playlist {
    std::string name;
    std::vector<MusicTrack> tracks;
};

/// Plays the tracks of a playlist one after another.
class MusicPlayer : public Tracked {
public:
    explicit MusicPlayer(std::string name) : mName(std::move(name)) {}

    /// Another one than it has stops the player. The playlist has to outlast it.
    void SetPlaylist(const Playlist* playlist);

    /// Goes on after a pause, starts with the first track after a stop, and changes nothing while it plays.
    void Play();
    void Stop();
    void Pause() { mVoice.Pause(); }
    /// Seconds into the track.
    void SetPosition(float seconds) { mVoice.SetPosition(seconds); }
    /// A paused one counts as playing.
    bool IsPlaying() const { return mStarted; }

    /// After the last track comes the first.
    void SetLoop(bool loop);
    float Volume() const { return mVolume; }
    void SetVolume(float volume);
    /// Gives the playing track the pitch that stands in the playlist now.
    void ChangeSpeed();

    const Voice& GetVoice() const { return mVoice; }

private:
    friend class MusicBank;

    void Step();
    void StartTrack(size_t index);
    /// A single track loops without a gap.
    bool Seamless() const { return mLoop && mPlaylist && mPlaylist->tracks.size() == 1; }

    std::string mName;
    const Playlist* mPlaylist = nullptr;
    Voice mVoice;
    size_t mTrack = 0;
    float mTrackVolume = 1;
    float mVolume = 1;
    bool mLoop = false;
    bool mStarted = false;
};

/// Playlists and music players, by ids that count from 1.
class MusicBank : public Tracked {
public:
    MusicBank();
    MusicBank(const MusicBank&) = delete;

    int32_t AddPlaylist(std::string name);
    int32_t AddPlayer(std::string name);
    /// None for an unknown id.
    Playlist* GetPlaylist(int32_t id);
    MusicPlayer* GetPlayer(int32_t id);
    /// That of the player; a warning for an unknown id.
    void ChangeSpeed(int32_t playerId);

private:
    void Step();

    std::deque<Playlist> mPlaylists;
    std::deque<MusicPlayer> mPlayers;
};

}  // namespace Quillory
