#pragma once

#include <deque>

#include "engine/sound/Voice.h"

namespace Quillory {

struct MusicTrack {
    std::shared_ptr<const AudioClip> clip;
    float volume = 1;
    /// Pitch and playback speed; 1 is the original. Changes take effect when the track starts, or when
    /// `MusicPlayer::ChangeSpeed` is called.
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

    /// Sets the playlist, which must outlive the player. Switching to a different playlist stops the music.
    void SetPlaylist(const Playlist* playlist);

    /// Resumes after a pause. After a stop, starts with the first track. Does nothing while music is playing.
    void Play();
    void Stop();
    void Pause() { mVoice.Pause(); }
    /// Sets the position in the current track, in seconds.
    void SetPosition(float seconds) { mVoice.SetPosition(seconds); }
    /// Returns whether music is playing or paused.
    bool IsPlaying() const { return mStarted; }

    /// Sets whether to continue with the first track after the last one.
    void SetLoop(bool loop);
    float Volume() const { return mVolume; }
    void SetVolume(float volume);
    /// Updates the pitch of the current track, in case it has been changed in the playlist.
    void ChangeSpeed();

    const Voice& GetVoice() const { return mVoice; }

private:
    friend class MusicBank;

    /// Starts the next track when the current one has ended. Called every frame.
    void Step();
    /// Starts a track of the playlist. If the playlist has no track with this index, stops the music.
    void StartTrack(size_t index);
    /// Returns whether the player repeats a single track. If so, the voice loops the track, so that there is no gap.
    bool LoopsSeamlessly() const { return mLoop && mPlaylist && mPlaylist->tracks.size() == 1; }

    std::string mName;
    const Playlist* mPlaylist = nullptr;
    Voice mVoice;
    size_t mTrack = 0;
    float mTrackVolume = 1;
    float mVolume = 1;
    bool mLoop = false;
    bool mStarted = false;
};

/// Playlists and music players. Their IDs start at 1.
class MusicBank : public Tracked {
public:
    MusicBank();
    MusicBank(const MusicBank&) = delete;

    int32_t AddPlaylist(std::string name);
    int32_t AddPlayer(std::string name);
    /// `GetPlaylist` and `GetPlayer` return null if the ID is unknown.
    Playlist* GetPlaylist(int32_t id);
    MusicPlayer* GetPlayer(int32_t id);
    /// Updates the pitch of a player's current track, in case it has been changed in the playlist. Logs a warning if
    /// the ID is unknown.
    void ChangeSpeed(int32_t playerId);

private:
    void Step();

    std::deque<Playlist> mPlaylists;
    std::deque<MusicPlayer> mPlayers;
};

}  // namespace Quillory
