#pragma once

#include <set>

#include "assets/pools/Loan.h"
#include "core/managers/IManager.h"
#include "engine/sound/AudioClip.h"
#include "engine/sound/MusicBank.h"
#include "engine/sound/SoundBank.h"
#include "engine/tween/Tween.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class AudioListener;
class ProfileManager;

/// Plays all sounds and music, by their ids in "Profile/MusicInfo". A play gives a tag, or 0 when it is refused, as all
/// are ahead of the first frame. Each sound belongs to a level: a bus with a volume and a cap.
class AudioManager final : public Component, public IManager {
public:
    static constexpr size_t kMostSounds = 32;
    /// Keys of the player's settings, which the settings window saves.
    static constexpr const char* kSoundVolumeKey = "soundVolume";
    static constexpr const char* kMusicVolumeKey = "musicVolume";

    /// The registered manager; none, and an error line, before the launcher has registered it.
    static AudioManager* sharedInstance();

    bool Init() override;
    void Terminate() override;

    /// On a full level the sound takes the place of the oldest. `bSingle` stops an earlier sound of the same id.
    uint32_t Play2DVoiceByClipID(int32_t clipID, bool bSingle = false, bool isLoop = false);
    /// A sound is refused on a full level and far from the listener. `other` is for what other players make. The two
    /// distances, in metres, count where the clip's row has none.
    uint32_t PlaySoundByClipID(int32_t clipID, const Vector3& position, bool loop = false, bool other = false,
                               float maxdis = 0, float mindis = 0);
    /// Puts a clip into the bank until `ClearAll`; none when it is missing.
    Sound* AddSound(const std::string& clipName, int32_t busId, bool b3D, float maxdis, float mindis, bool other,
                    int32_t rolloff);
    /// The sound with this tag, valid until the next frame or the next call that plays or stops.
    SoundInstance* FindAudioByTag(uint32_t tag) const;
    void StopAudioByTag(uint32_t tag);
    size_t LiveCount() const { return mLive.size(); }
    /// The clip's length in seconds; 0 without row or clip.
    float GetClipLength(int32_t clipId);

    /// Stopping, pausing and resuming all works on the music too.
    void StopAll();
    void PauseAll();
    void ResumeAll();
    /// Stops all and gives the clips back. The tags begin anew, so that an old one may come to name another sound.
    void ClearAll();

    /// The music loops; its tag names no sound. The scene's music is the ambience of the battle's map.
    uint32_t PlayMusicByClipID(int32_t clipID, bool isPlaySceneMusic = false);
    void PlaySceneMusic();
    void StopSceneMusic();
    void StopMusic(bool isStopSceneMusic);
    void RePlayMusic() { Player().Play(); }
    /// For a battle whose scene is loaded: clears all, and starts one of the mode's tracks and the ambience.
    void SceneLoadad();
    /// Only notes which music the battle has.
    void PlayReconectMusicByClipID(int32_t BgmId) { CurrentSceneBGMID = BgmId; }
    /// Gives a battle's music the saved volume again.
    void RestoreBGM();
    void ChangeBgmSpeed(float value);
    /// Fades the music to a part of `MusicVolume`, which stays as it is. The duration is in seconds.
    void TweenMusicVolume(float targetValue, float duration);
    MusicPlayer& Player() { return *musicBank.GetPlayer(musicPlayerId); }

    /// From 0 to 1. Sounds that are playing get the plain value, without their base volume.
    float SoundVolume() const { return _soundVolume; }
    void SetSoundVolume(float volume);
    float MusicVolume() const { return _musicVolume; }
    void SetMusicVolume(float volume);
    /// Mutes sounds and music, or brings each back whose volume is 0.
    void ChangePause();

protected:
    void Awake() override { Player().SetPlaylist(&Tracks()); }
    void Start() override;
    void Update() override;

private:
    struct Level {
        SoundBus* bus = nullptr;
        int32_t cap = 0;
    };

    Playlist& Tracks() { return *musicBank.GetPlaylist(playListID); }
    const PbProtocol::MusicInfoData* RowOf(int32_t clipID);
    const Level* LevelOf(int32_t level) const;
    bool IsFull(int32_t level) const;
    bool IsInEarshot(const Vector3& position, float distance);
    float SavedVolume(const char* key, const char* defaultRow) const;
    uint32_t Enlist(SoundInstance& instance, int32_t level);
    /// Stops the oldest sound that passes the test, if any.
    template <class Test>
    void stopAudio(Test&& test);

    SoundBank soundBank;
    MusicBank musicBank;
    const int32_t playListID = musicBank.AddPlaylist("BGM");
    const int32_t musicPlayerId = musicBank.AddPlayer("LocalPlayer");
    ProfileManager* profileManager = nullptr;
    /// The levels of sounds, counted from 1.
    std::vector<Level> mLevels;
    /// The sounds that play, the oldest first.
    std::vector<SoundInstance*> mLive;
    std::vector<LentAsset<AudioClip>> mClips;
    LentAsset<AudioClip> mMusicClip;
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
