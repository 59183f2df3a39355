#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Methods.h"
#include "engine/text/RichText.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/pointer/PointerHandlers.h"
#include "engine/ui/scroll/ScrollRect.h"
#include "engine/ui/widgets/Slider.h"
#include "platform/channel/ChannelClientType.h"
#include "platform/store/AppOpener.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

namespace {

/// Opens the address of a link in the `RichText` on the same object when the player clicks the link.
class LinkOpener final : public Component, public IPointerClickHandler {
    void OnPointerClick(PointerEventData& data) override {
        const auto* text = GetComponent<RichText>();
        const auto address = text ? text->LinkAt(data.position, data.pressCamera.Get()) : std::nullopt;
        if (address) AppOpener::Open(*address);
    }
};

/// Gives a slider's fill a different look while the slider's value is 1. The object template must connect the slider's
/// `onValueChanged` event to `OnValueChange`.
class UI_Slider final : public Component {
public:
    FIELDS(UI_Slider, NotFull, Full)
    METHODS(UI_Slider, OnValueChange)

    void OnValueChange(float value) {
        auto* slider = GetComponent<Slider>();
        if (!slider || !Full || !NotFull) return;
        Full->Object().SetActive(value == 1);
        NotFull->Object().SetActive(value != 1);
        slider->SetFillRect(value == 1 ? Full.Get() : NotFull.Get());
    }

private:
    Ref<RectTransform> NotFull, Full;
};

/// Shows a different icon while the slider is at 0.
class AutoSetSliderValueTo final : public Component {
public:
    FIELDS(AutoSetSliderValueTo, m_ZeroIcon, m_NormalIcon)

private:
    void Awake() override {
        slider = GetComponent<Slider>();
        slider->onValueChanged.AddListener(Bind<&AutoSetSliderValueTo::Show>(this));
    }
    void Start() override { Show(slider->Value()); }
    void Show(float value) {
        const bool zero = std::abs(value) < 1e-7f;
        SetActiveExt(m_ZeroIcon.Get(), zero);
        SetActiveExt(m_NormalIcon.Get(), !zero);
    }

    Ref<SceneObject> m_ZeroIcon, m_NormalIcon;
    Ref<Slider> slider;
};

/// When enabled, shows this object if `activeSelf` is true, and otherwise hides it. Does the opposite if `tP_Channel`
/// isn't `Guest`. Ignores the channel that the game actually uses.
class ActiveInChannel final : public Component {
public:
    FIELDS(ActiveInChannel, tP_Channel, activeSelf)

private:
    void OnEnable() override { Object().SetActive((tP_Channel == ChannelClientType::Guest) == activeSelf); }

    ChannelClientType tP_Channel = ChannelClientType::Guest;
    bool activeSelf = false;
};

// Components without behaviour: markers, and data for tools that edit templates.

class CustomImage final : public Image {};
class ResetBattleEmojiAtlasParams final : public Component {};
class ResetBillboardAtlasParams final : public Component {};

class AtlasSwitch final : public Component {
public:
    std::vector<AssetRef<Sprite>> newSprites;
    AssetRef<Material> material;

    FIELDS(AtlasSwitch, newSprites, material)
};

enum class UIComponentType {
    SceneObject,
    Transform,
    RectTransform,
    Animation,
    Image,
    Button,
    ScrollRect,
    Scrollbar,
    GridLayout,
    RowLayout,
    LayoutElement,
    Text,
    InputField,
    Dropdown,
    LuaTableViewController,
    Common_CommonTable,
    TagStateOperation,
    ButtonAnimation,
    AnimationOperation,
    CurrencyCollectAnim,
    Progress,
    LuaTableViewChatController,
    AnimationHelper,
    SingleTouchScrollRect,
    ButtonPress,
    LongPressButton,
    Slider,
    TimelineOperation
};

struct SpawnUIViewItem {
    Ref<SceneObject> obj;
    UIComponentType type = UIComponentType::SceneObject;
    std::string name;

    FIELDS(SpawnUIViewItem, obj, type, name)
};

class SpawnUI final : public Component {
public:
    std::vector<SpawnUIViewItem> itemList;
    std::vector<std::string> savePath;

    FIELDS(SpawnUI, itemList, savePath)
};

}  // namespace

REGISTER_COMPONENT(LinkOpener)
REGISTER_COMPONENT(UI_Slider)
REGISTER_COMPONENT(AutoSetSliderValueTo)
REGISTER_COMPONENT(ActiveInChannel)
REGISTER_COMPONENT(CustomImage)
REGISTER_COMPONENT(ResetBattleEmojiAtlasParams)
REGISTER_COMPONENT(ResetBillboardAtlasParams)
REGISTER_COMPONENT(AtlasSwitch)
REGISTER_COMPONENT(SpawnUI)

}  // namespace Quillory
