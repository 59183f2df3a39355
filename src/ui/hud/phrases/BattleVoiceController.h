#pragma once

#include <map>

#include "ui/hud/common/PooledUIObject.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

/// Cell for a member of the voice room.
class IngameVoiceItemView final : public Component {
public:
    Ref<Button> mutebtn;
    Ref<Label> nameText;
    Ref<SceneObject> muteIcon, speakingIcon;

    FIELDS(IngameVoiceItemView, mutebtn, nameText, muteIcon, speakingIcon)

    void Init(const std::string& name, int32_t id);
    void SetActive(bool active);
    void SetMuteUI(bool mute);
    void SetSpeaker(bool speaks);

private:
    void _onClickMute();

    int32_t uerId = 0;
    bool curMute = false;
    WidgetListeners mWidgets;
};

/// A member of the voice room.
struct VoicePlayerData {
    std::string playerName;
    /// The player's ID; negative for bots.
    int32_t playerId = 0;
    /// Whether the player is in the room.
    bool isJohin = false;
    PooledView<IngameVoiceItemView> voiceItemView;

    void InitData() const;
    void UpdateUI() const;
};

/// The controls of the team's voice room. Stores the player's choices, and shows what the voice service reports.
class BattleVoiceController final : public UIController<IngameBaseView> {
public:
    /// Shows the voice room's buttons, or hides them if `voiceMode` is false.
    void SetInit(bool voiceMode, int32_t rankScore);
    void CloseView() override;

    void DrawVocieMicState(bool mute);
    void DrawRoomListBtnState(bool mute);
    void SetOtherVocieOn(int32_t playerId, bool mute);
    void OtherPlayerVoiceOn(int32_t playerId, bool speaks);
    /// Returns a member's data, creating it on the first call. Null for ID 0 and for the local player.
    VoicePlayerData* GetVoiceData(int32_t playerId);

private:
    static constexpr const char* voiceItemUIPath = "Prefab/UI/Ingame/battleVoiceItem";
    enum class Panel { None, Room, Microphone };

    void SetUp() override;
    void Attach() override;

    /// Adds all teammates to `roomPlayerDic`, and creates their cells.
    void AddAllInfoToDc();
    /// Opens a panel, and closes the other one. `Panel::None` closes both.
    void Open(Panel panel);
    /// Opens a panel, or closes it if it is open.
    void Toggle(Panel panel);
    // Called when the player has chosen whether to mute the room or the microphone. The choice is only stored. The
    // buttons change when the voice service reports its new state.
    void ChooseRoomMute(bool mute);
    void ChooseMicMute(bool mute);
    void StoreChoice(const char* key, bool mute) const;
    void _onHandCloseSpeakerPanel() { Open(Panel::None); }
    void DrawRoomListUI();

    /// Everybody who can be in the voice room, by ID. `isJohin` tells who is in it.
    std::map<int32_t, VoicePlayerData> roomPlayerDic;
    /// Whether the microphone and the room are muted, as last reported by the voice service.
    bool curMicMute = false, curSpeakerMute = false;
    Panel mOpen = Panel::None;
    int64_t localPlayerId = 0;
};

}  // namespace Quillory
