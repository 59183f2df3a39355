#pragma once

#include "ui/hud/common/PooledUIObject.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/phrases/ChatMenu.h"
#include "ui/hud/views/IngameBaseView.h"

namespace Quillory {

/// A cell of the emoji menu.
class BattleEmojiItemView final : public Component {
public:
    /// Parent of the emoji's image.
    Ref<Transform> Trans_EmojiRoot;
    Ref<SceneObject> Btn_Emoji;
    int32_t EmojiId = 0;

    /// Shows an emoji. If its table row is missing, no image is shown, but the emoji can still be sent.
    void InitView(int32_t emojiId);
    void DestroyView();
    void onClickSendEmoji();

    FIELDS(BattleEmojiItemView, Trans_EmojiRoot, Btn_Emoji)
    METHODS(BattleEmojiItemView, onClickSendEmoji)

private:
    PooledUIObject faceObj;
};

/// The emoji menu, and the button that turns auto battle on and off.
class EmojiController final : public UIController<IngameBaseView> {
public:
    void OnDestroy() override;

private:
    static constexpr const char* emojiUIPath = "Prefab/UI/Instance/BattleEmojiItemCell";

    void SetUp() override;
    void Attach() override;
    void Tick() override { mMenu.UpdateCD(); }

    void CreateEmojiItem();
    void _onClickEmoji() { mMenu.Toggle(); }
    void _closeEmojiMenu() { mMenu.Close(); }
    void OnCloseMenus(const Event& event) { mMenu.OnCloseEvent(event); }
    void _onClickAutoBattle();

    ChatMenu mMenu;
    std::vector<PooledView<BattleEmojiItemView>> emojiItemViews;
};

}  // namespace Quillory
