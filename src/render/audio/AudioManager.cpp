/*
 * Plays the sounds and music that the MusicInfo table describes. A play call finds the row by clip
 * ID, checks the limits, grabs an instance from the sound bank and registers it in mLive under a
 * new tag, by which callers can stop it later. Update releases instances that have ended.
 * Background music takes another path, through a single music player, while scene music is a
 * looped sound whose tag is remembered. Start must run before sounds can play, because it fetches
 * the tables and creates the groups, and SceneLoadad resets everything for a new scene.
 */
#include "render/audio/AudioManager.h"

#include "core/managers/Manager.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/files/Preferences.h"
#include "engine/math/Random.h"
#include "engine/render/Camera.h"
#include "engine/sound/AudioListener.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/ProfileManager.h"
#include "render/RenderServices.h"

namespace Quillory {

namespace {

constexpr const char* _filePath = "Audio/";
// A sound is tied to its bus when it is added to the bank, so the same clip needs a second name to
// play on the bus for other players.
constexpr const char* kOtherSuffix = "_other";

// The table holds percent: 80 becomes 0.8.
float BaseVolumeOf(const PbProtocol::MusicInfoData& row) {
    return static_cast<float>(row.BaseVolume) / 100;
}

AudioListener* MainListener() {
    const Camera* camera = Camera::Main();
    return camera ? camera->GetComponent<AudioListener>() : nullptr;
}

/// Makes a sound quieter with increasing distance from the listener.
void SetDistances(Sound& sound, float maxdis, float mindis, int32_t rolloff) {
    sound.spatial.blend = 1;
    sound.spatial.rolloff = rolloff == 1 ? AudioRolloff::Linear : AudioRolloff::Logarithmic;
    sound.spatial.minDistance = mindis;
    // A distance of 0 or less means no limit.
    sound.spatial.maxDistance = maxdis > 0 ? maxdis : std::numeric_limits<float>::max();
}

PooledAsset<AudioClip> LendClip(const std::string& name) {
    return PooledAsset<AudioClip>(_filePath + name);
}

/// Returns the bus on which a sound is played. The sounds of other players have a bus of their own: by default, the
/// previous one.
int32_t BusOf(const PbProtocol::MusicInfoData& row, bool byOther) {
    if (!byOther) return row.hierarchy;
    // Bus 3 without an explicit other bus gives 2. Bus 1 gives 0, which is no bus;
    // PlaySoundByClipID handles that case.
    return row.other_hierarchy != 0 ? row.other_hierarchy : row.hierarchy - 1;
}

}  // namespace

AudioManager* AudioManager::sharedInstance() {
    auto* manager = Manager::Get<AudioManager>();
    if (!manager) Debug::LogError("AudioManager  instance == null ");
    return manager;
}

bool AudioManager::Init() {
    _index = 0;
    return true;
}

void AudioManager::Terminate() {
    ClearAll();
    // The tween is bound to the music player, so it must not run on after this.
    MusicVolumeTween.Kill();
    audioListener = nullptr;
    profileManager = nullptr;
}

// Sets the volumes, and creates the groups of sounds.
void AudioManager::Start() {
    // Must come first, since SavedVolume reads its defaults from these tables.
    profileManager = Manager::Get<ProfileManager>();
    // Use the player's saved volumes. If there are none, use the defaults from these rows of the game config.
    SetSoundVolume(SavedVolume(kSoundVolumeKey, "SoundEffect_volume"));
    SetMusicVolume(SavedVolume(kMusicVolumeKey, "Music_volume"));
    Debug::Log("SoundVolume = {0},MusicVolume = {1}", _soundVolume, _musicVolume);
    if (!profileManager) return;

    // Create a group of sounds for each row of the table SoundbusInfos. Their IDs should be 1, 2, 3 and so on.
    const size_t groupCount = profileManager->GetSoundbusInfosInfos().size();
    mGroups.resize(groupCount);
    for (int32_t id = 1; id <= std::ssize(mGroups); ++id) {
        const auto* row = profileManager->GetSoundbusInfosDataByID(id);
        if (!row) {
            // The group stays empty, so its sounds aren't played.
            Debug::LogError("Profile/SoundbusInfos has no row {0}", id);
            continue;
        }
        // Include the ID: bus names must be unique, but row names aren't.
        const std::string busName = Format("{0} {1}", id, row->name);
        SoundBus& bus = soundBank.AddBus({busName, row->bus_volume, row->bus_polyphony});
        mGroups[id - 1] = {.bus = &bus, .cap = row->bus_polyphony};
    }
}

void AudioManager::Update() {
    // Until an ended sound is removed here, it still counts towards the cap of its group and
    // towards kMaxSounds.
    std::erase_if(mLive, [&](SoundInstance* instance) {
        if (instance->IsPlaying()) return false;
        soundBank.Release(*instance);
        return true;
    });
}

float AudioManager::SavedVolume(const char* key, const char* defaultRow) const {
    // The default is in percent, so 70 becomes 0.7. Without a row it is full volume.
    const auto* row = profileManager ? profileManager->GetGameConfigDataByName(defaultRow) : nullptr;
    return Preferences::GetFloat(key, row ? static_cast<float>(row->valueInt) / 100 : 1);
}

const PbProtocol::MusicInfoData* AudioManager::RowOf(int32_t clipID) {
    if (!profileManager) return nullptr;
    const auto* row = profileManager->GetMusicInfoDataByID(clipID);
    // The insertion succeeds only once per ID, so a missing row is reported once and not at each
    // attempt to play it. IDs of 0 or less mean no sound and aren't reported.
    if (!row && clipID > 0 && mMissingRows.insert(clipID).second)
        Debug::LogWarning("Profile/MusicInfo has no row {0}", clipID);
    return row;
}

// Group IDs start at 1 and index the vector at ID - 1. A group with a cap below 1 is treated as
// missing, which silences it.
const AudioManager::Group* AudioManager::GroupOf(int32_t group) const {
    if (group < 1 || group > std::ssize(mGroups)) return nullptr;
    const Group& found = mGroups[group - 1];
    return found.cap >= 1 ? &found : nullptr;
}

// A missing group counts as full, so that nothing is played in it.
bool AudioManager::IsFull(int32_t group) const {
    const Group* found = GroupOf(group);
    return !found || std::ranges::count(mLive, group, &SoundInstance::group) >= found->cap;
}

bool AudioManager::IsInEarshot(const Vector3& position, float distance) {
    // Looked up again only while there is none. Without a listener, every position counts as
    // within earshot.
    if (!audioListener) audioListener = MainListener();
    return !audioListener ||
           (audioListener->GetTransform().Position() - position).SquaredLength() <= distance * distance;
}

// Register appends to mLive, so the first match is the oldest. The instance is released before the
// erasure, which invalidates the iterator.
template <class Test>
void AudioManager::stopAudio(Test&& test) {
    const auto found = std::ranges::find_if(mLive, [&](const SoundInstance* instance) { return test(*instance); });
    if (found == mLive.end()) return;
    soundBank.Release(**found);
    mLive.erase(found);
}

uint32_t AudioManager::Register(SoundInstance& instance, int32_t group) {
    instance.group = group;
    // Incremented before use, so the first tag is 1 and 0 can mean that nothing was played.
    instance.tag = ++_index;
    mLive.push_back(&instance);
    return instance.tag;
}

uint32_t AudioManager::Play2DVoiceByClipID(int32_t clipID, bool bSingle, bool isLoop) {
    if (mLive.size() >= kMaxSounds) return 0;
    const auto* row = RowOf(clipID);
    if (!row || !GroupOf(row->hierarchy)) return 0;

    const Sound* sound = soundBank.FindSound(row->name);
    if (!sound) {
        sound = AddSound(row->name, row->hierarchy, /*b3D=*/false, /*maxdis=*/0, /*mindis=*/0, /*byOther=*/false,
                         row->rolloff);
    }
    // Grabbed before other sounds are stopped: if no instance is available, those keep playing.
    SoundInstance* instance = soundBank.Grab(sound);
    if (!instance) return 0;

    // `stopAudio` stops at most one sound: the oldest that matches.
    if (bSingle) stopAudio([&](const SoundInstance& live) { return live.clipId == clipID; });
    // Runs after the check for bSingle, which may already have made room. In a group with a cap of
    // 2 and two live sounds, the older one gives way to the new one.
    if (IsFull(row->hierarchy)) stopAudio([&](const SoundInstance& live) { return live.group == row->hierarchy; });

    instance->clipId = clipID;
    instance->SetLooped(isLoop);
    // A base volume of 50 percent and a sound volume of 0.8 give 0.4.
    instance->Play(BaseVolumeOf(*row) * _soundVolume);
    return Register(*instance, row->hierarchy);
}

uint32_t AudioManager::PlaySoundByClipID(int32_t clipID, const Vector3& position, bool loop, bool byOther, float maxdis,
                                         float mindis) {
    // Unlike Play2DVoiceByClipID, this drops the new sound when its group is full, rather than
    // stopping an older one.
    if (mLive.size() >= kMaxSounds) return 0;
    const auto* row = RowOf(clipID);
    if (!row || !position.Finite() || !IsInEarshot(position, static_cast<float>(row->limit_dis)) ||
        IsFull(row->hierarchy))
        return 0;

    // In single-player PVE, sounds marked as from others are treated as the player's own.
    byOther &= !isPVESinglePlayer;
    const int32_t busId = BusOf(*row, byOther);
    // Group 1 has no previous group, so its sounds from other players also count towards group 1. However, they have no
    // bus, so the group's volume doesn't affect them.
    const int32_t group = busId == 0 ? 1 : busId;
    if (!GroupOf(group)) return 0;

    // Distances in the row take precedence; the arguments apply only where the row has 0.
    const float maxDistance = row->maxdis != 0 ? float(row->maxdis) : maxdis;
    const float minDistance = row->mindis != 0 ? float(row->mindis) : mindis;
    // Builds the name in a shared string, to reuse its memory from call to call.
    Sound* sound = soundBank.FindSound(ms_kBufferString.assign(row->name).append(byOther ? kOtherSuffix : ""));
    if (sound) {
        // The sound may have been added without a position, or by another row with other distances.
        SetDistances(*sound, maxDistance, minDistance, row->rolloff);
    } else {
        sound = AddSound(row->name, busId, /*b3D=*/true, maxDistance, minDistance, byOther, row->rolloff);
    }
    SoundInstance* instance = soundBank.Grab(sound);
    if (!instance) return 0;
    instance->SetLooped(loop);
    instance->PlayAt(position, BaseVolumeOf(*row) * _soundVolume);
    return Register(*instance, group);
}

// Returns null if the clip can't be loaded. A bus ID without a group, such as 0, yields a sound
// without a bus.
Sound* AudioManager::AddSound(const std::string& clipName, int32_t busId, bool b3D, float maxdis, float mindis,
                              bool byOther, int32_t rolloff) {
    PooledAsset<AudioClip> clip = LendClip(clipName);
    if (!clip.Get()) return nullptr;
    const Group* group = GroupOf(busId);
    Sound& sound = soundBank.AddSound(byOther ? clipName + kOtherSuffix : clipName,
                                      AssetRef<AudioClip>(clip.Get()).Share(), group ? group->bus : nullptr);
    // Keeps the clip borrowed for as long as the bank has the sound. ClearAll gives both up.
    mClips.push_back(std::move(clip));
    if (b3D) SetDistances(sound, maxdis, mindis, rolloff);
    return &sound;
}

// Returns null once the sound was stopped, or has ended and Update has removed it.
SoundInstance* AudioManager::FindAudioByTag(uint32_t tag) const {
    const auto found = std::ranges::find(mLive, tag, &SoundInstance::tag);
    return found == mLive.end() ? nullptr : *found;
}

void AudioManager::StopAudioByTag(uint32_t tag) {
    // Tag 0 matches nothing, so the result of a play call that failed can be passed on unchecked.
    stopAudio([&](const SoundInstance& live) { return live.tag == tag; });
}

float AudioManager::GetClipLength(int32_t clipId) {
    const auto* row = RowOf(clipId);
    if (!row) return 0;
    // The clip is borrowed only for the duration of this call.
    const PooledAsset<AudioClip> clip = LendClip(row->name);
    return clip.Get() ? clip->Length() : 0;
}

void AudioManager::StopAll() {
    for (SoundInstance* instance : mLive) soundBank.Release(*instance);
    mLive.clear();
    Player().Stop();
}

void AudioManager::PauseAll() {
    for (SoundInstance* instance : mLive) instance->Pause();
    Player().Pause();
}

void AudioManager::ResumeAll() {
    for (SoundInstance* instance : mLive) instance->Resume();
    Player().Play();
}

void AudioManager::ClearAll() {
    StopAll();
    // Tags start again from 1, so a remembered scene music tag could otherwise match an unrelated
    // new sound.
    _index = sceneMusic = 0;
    while (!soundBank.Sounds().empty()) soundBank.RemoveSound(soundBank.Sounds().back()->name);
    // Clips are given back only after the instances were released and the sounds that use them
    // were removed.
    mClips.clear();
    Tracks().tracks.clear();
    mMusicClip = {};
}

uint32_t AudioManager::PlayMusicByClipID(int32_t clipID, bool isPlaySceneMusic) {
    if (isPlaySceneMusic) PlaySceneMusic();
    const auto* row = RowOf(clipID);
    if (!row) return 0;
    PooledAsset<AudioClip> clip = LendClip(row->name);
    // If the row or clip is missing, the music that is already playing goes on.
    if (!clip.Get()) return 0;
    Player().Stop();
    Tracks().tracks = {{AssetRef<AudioClip>(clip.Get()).Share(), BaseVolumeOf(*row)}};
    mMusicClip = std::move(clip);  // Keeps the clip borrowed from its pool while the music plays.
    Player().SetLoop(true);
    Player().Play();
    // The music isn't in mLive, so StopAudioByTag doesn't find this tag. StopMusic ends it.
    return ++_index;
}

void AudioManager::PlaySceneMusic() {
    StopSceneMusic();
    const auto* scene = Runtime::State<RenderServices>().scene.CallOr(nullptr);
    if (scene) sceneMusic = Play2DVoiceByClipID(scene->scene_music, /*bSingle=*/true, /*isLoop=*/true);
}

void AudioManager::StopSceneMusic() {
    // Forgets the tag at once, so a second call does nothing.
    StopAudioByTag(std::exchange(sceneMusic, 0));
}

void AudioManager::StopMusic(bool isStopSceneMusic) {
    Player().Stop();
    if (isStopSceneMusic) StopSceneMusic();
}

void AudioManager::SceneLoadad() {
    audioListener = MainListener();
    ClearAll();
    const auto* mode = Runtime::State<RenderServices>().mode.CallOr(nullptr);
    // Kept for PlaySoundByClipID, which then ignores byOther.
    isPVESinglePlayer = mode && mode->tblId == PbProtocol::EGameModeType_PVE;
    if (!mode || !mode->musicID || mode->musicID->values.empty()) return;
    const auto& tracks = mode->musicID->values;
    const int32_t pick = tracks[Random::Range(0, static_cast<int32_t>(tracks.size()))];
    // An entry of 0 in the list stands for no music, so a list of 0 and 5 plays either nothing or
    // clip 5.
    const bool hasSound = pick != 0;
    if (!hasSound) return;
    PlayMusicByClipID(pick, /*isPlaySceneMusic=*/true);
    CurrentSceneBGMID = pick;
}

void AudioManager::RestoreBGM() {
    if (CurrentSceneBGMID <= 0) return;
    SetMusicVolume(SavedVolume(kMusicVolumeKey, "Music_volume"));
    // Needed because SetMusicVolume skips a volume equal to the stored one, whereas
    // TweenMusicVolume changes only the player's volume.
    Player().SetVolume(_musicVolume);
}

void AudioManager::ChangeBgmSpeed(float value) {
    if (Tracks().tracks.empty()) return;
    Tracks().tracks.front().pitch = value;
    musicBank.ChangeSpeed(musicPlayerId);
}

// The target is a fraction of the music volume: 0.5 at a volume of 0.8 fades to 0.4. The stored
// volume stays as it is, so RestoreBGM can return to it.
void AudioManager::TweenMusicVolume(float targetValue, float duration) {
    const float target = _musicVolume * targetValue;
    // Two tweens at once would both write the player's volume.
    MusicVolumeTween.Kill();
    // Written as a negation so that NaN also sets the volume at once.
    if (!(duration > 0)) return Player().SetVolume(target);
    MusicVolumeTween = Tween::Float(Player().Volume(), target, duration, Bind<&MusicPlayer::SetVolume>(&Player()));
}

void AudioManager::SetSoundVolume(float volume) {
    Voice::SetSceneVolume(volume);
    if (std::exchange(_soundVolume, volume) == volume) return;
    for (SoundInstance* instance : mLive) instance->SetVolume(volume);
}

void AudioManager::SetMusicVolume(float volume) {
    // An unchanged volume doesn't reach the player, so it doesn't disturb a fade.
    if (std::exchange(_musicVolume, volume) != volume) Player().SetVolume(volume);
}

// Mutes or restores music and sounds, each on its own. A volume of 0.7 is remembered and becomes
// 0; the next call finds 0 and returns 0.7.
void AudioManager::ChangePause() {
    const auto toggled = [](float volume, float& remembered) {
        if (volume == 0) return remembered;
        remembered = volume;
        return 0.0f;
    };
    SetMusicVolume(toggled(_musicVolume, _musicVolumeTMP));
    SetSoundVolume(toggled(_soundVolume, _soundVolumeTMP));
}

}  // namespace Quillory
