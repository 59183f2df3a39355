#pragma once

#include <set>

#include "assets/pools/PoolHandle.h"
#include "core/managers/IManager.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/MusicBank.h"
#include "engine/sound/SoundBank.h"
#include "engine/tween/Tween.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class AudioListener;
class ProfileManager;

/// Plays sounds and music by their IDs in "Profile/MusicInfo". Functions that play a sound return its tag, or 0 if the
/// sound is not played. No sound is played before the first frame. Each sound belongs to a group (a row of
/// SoundbusInfos), which has a volume and a maximum number of simultaneous sounds.
class AudioManager final : public Component, public IManager {
public:
    static constexpr size_t kMaxSounds = 32;
    /// Preferences in which the settings window saves the player's volumes.
    static constexpr const char* kSoundVolumeKey = "soundVolume";
    static constexpr const char* kMusicVolumeKey = "musicVolume";

    /// Returns the registered manager. Logs an error and returns null if the launcher hasn't registered it yet.
    static AudioManager* sharedInstance();

    bool Init() override;
    void Terminate() override;

    /// Plays a 2D sound. If the sound's group is already playing its maximum number of sounds, the new sound replaces
    /// the oldest one of the group. If `bSingle` is true, it also replaces an earlier sound with the same ID.
    uint32_t Play2DVoiceByClipID(int32_t clipID, bool bSingle = false, bool isLoop = false);
    /// Plays a 3D sound, unless the listener is too far away, or the sound's group is already playing its maximum
    /// number of sounds. Set `byOther` for sounds that other players make. `maxdis` and `mindis`, in metres, are only
    /// used if the clip's row in MusicInfo has no distances.
    uint32_t PlaySoundByClipID(int32_t clipID, const Vector3& position, bool loop = false, bool byOther = false,
                               float maxdis = 0, float mindis = 0);
    /// Adds a clip to the sound bank, where it stays until `ClearAll`. Returns null if the clip is missing.
    Sound* AddSound(const std::string& clipName, int32_t busId, bool b3D, float maxdis, float mindis, bool byOther,
                    int32_t rolloff);
    /// Returns the sound with this tag. Valid until the next frame, or the next call that plays or stops a sound.
    SoundInstance* FindAudioByTag(uint32_t tag) const;
    void StopAudioByTag(uint32_t tag);
    size_t LiveCount() const { return mLive.size(); }
    /// Returns the clip's length in seconds; 0 if the clip is missing, or has no row in MusicInfo.
    float GetClipLength(int32_t clipId);

    /// Stops all sounds and the music. `PauseAll` and `ResumeAll` also affect both.
    void StopAll();
    void PauseAll();
    void ResumeAll();
    /// Stops everything and releases the clips. Tags start again at 1, so an old tag may refer to a new sound.
    void ClearAll();

    /// Plays music in a loop. The returned tag can't be used to find or stop the music. If `isPlaySceneMusic` is true,
    /// also starts the map's ambience.
    uint32_t PlayMusicByClipID(int32_t clipID, bool isPlaySceneMusic = false);
    void PlaySceneMusic();
    void StopSceneMusic();
    void StopMusic(bool isStopSceneMusic);
    void RePlayMusic() { Player().Play(); }
    /// Must be called when a battle's scene has loaded. Stops all sounds, then plays one of the mode's music tracks and
    /// the scene's ambience.
    void SceneLoadad();
    /// Sets the ID of the battle's music without playing it.
    void PlayReconectMusicByClipID(int32_t BgmId) { CurrentSceneBGMID = BgmId; }
    /// Restores the music volume to the player's saved setting. Does nothing if the battle has no music.
    void RestoreBGM();
    void ChangeBgmSpeed(float value);
    /// Fades the music to a fraction of `MusicVolume`, in `duration` seconds. `MusicVolume` itself doesn't change.
    void TweenMusicVolume(float targetValue, float duration);
    MusicPlayer& Player() { return *musicBank.GetPlayer(musicPlayerId); }

    /// From 0 to 1. Changing it sets all sounds that are playing to exactly this volume, and ignores their base volume.
    float SoundVolume() const { return _soundVolume; }
    void SetSoundVolume(float volume);
    float MusicVolume() const { return _musicVolume; }
    void SetMusicVolume(float volume);
    /// Mutes the sounds, or restores their previous volume if they are muted. Does the same for the music.
    void ChangePause();

protected:
    void Awake() override { Player().SetPlaylist(&Tracks()); }
    void Start() override;
    void Update() override;

private:
    struct Group {
        SoundBus* bus = nullptr;
        /// Maximum number of simultaneous sounds.
        int32_t cap = 0;
    };

    Playlist& Tracks() { return *musicBank.GetPlaylist(playListID); }
    const PbProtocol::MusicInfoData* RowOf(int32_t clipID);
    /// Returns null if there is no such group, or if it never plays any sounds.
    const Group* GroupOf(int32_t group) const;
    /// Returns whether the group can't play another sound.
    bool IsFull(int32_t group) const;
    bool IsInEarshot(const Vector3& position, float distance);
    float SavedVolume(const char* key, const char* defaultRow) const;
    /// Adds a sound that has started to the list of playing sounds. Returns its new tag.
    uint32_t Register(SoundInstance& instance, int32_t group);
    /// Stops the oldest sound for which `test` returns true, if there is one.
    template <class Test>
    void stopAudio(Test&& test);

    SoundBank soundBank;
    MusicBank musicBank;
    const int32_t playListID = musicBank.AddPlaylist("BGM");
    const int32_t musicPlayerId = musicBank.AddPlayer("LocalPlayer");
    ProfileManager* profileManager = nullptr;
    /// The groups of sounds. Group 1 is at index 0.
    std::vector<Group> mGroups;
    /// Sounds that are playing, oldest first.
    std::vector<SoundInstance*> mLive;
    std::vector<PooledAsset<AudioClip>> mClips;
    PooledAsset<AudioClip> mMusicClip;
    std::set<int32_t> mMissingRows;
    std::string ms_kBufferString;
    Ref<AudioListener> audioListener;
    Tween MusicVolumeTween;

    uint32_t _index = 0;
    uint32_t sceneMusic = 0;
    int32_t CurrentSceneBGMID = 0;
    bool isPVESinglePlayer = false;
    float _soundVolume = 1, _musicVolume = 1;
    float _soundVolumeTMP = 1, _musicVolumeTMP = 1;
};

}  // namespace Quillory
