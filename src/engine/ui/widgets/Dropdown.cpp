#include "engine/ui/widgets/Dropdown.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/pointer/GraphicRaycaster.h"
#include "engine/ui/widgets/Button.h"

namespace Quillory {

namespace {

/// Sorting order of the list while it is open. It is higher than that of any window.
constexpr int kDropdownOrder = 30000;

void SortAboveWindows(SceneObject& object, int order) {
    const Canvas* around = Canvas::Nearest(object.GetTransform());
    Canvas* canvas = object.GetComponent<Canvas>();
    if (!canvas) canvas = &object.AddComponent<Canvas>();
    if (!object.GetComponent<GraphicRaycaster>()) object.AddComponent<GraphicRaycaster>();
    if (around) canvas->SetSortingLayer(around->SortingLayer());
    canvas->SetOverrideSorting(true);
    canvas->SetSortingOrder(order);
}

}  // namespace

void Dropdown::Awake() {
    Selectable::Awake();
    if (mList) mList->SetActive(false);
    if (mItem) mItem->Object().SetActive(false);
    RefreshShownValue();
}

void Dropdown::OnDisable() {
    Hide();
    Selectable::OnDisable();
}

void Dropdown::Choose(int value, bool notify) {
    if (mOptions.empty()) return;
    value = std::clamp(value, 0, int(mOptions.size()) - 1);
    if (std::exchange(mValue, value) == value) return;
    RefreshShownValue();
    if (notify) onValueChanged.Invoke(value);
}

void Dropdown::SetOptions(std::vector<std::string> options) {
    Hide();
    mOptions = std::move(options);
    RefreshShownValue();
}

void Dropdown::AddOption(std::string option) {
    Hide();
    mOptions.push_back(std::move(option));
    RefreshShownValue();
}

void Dropdown::RefreshShownValue() {
    mValue = std::clamp(mValue, 0, std::max(int(mOptions.size()) - 1, 0));
    if (mCaption) mCaption->SetText(mOptions.empty() ? std::string_view() : mOptions[mValue]);
}

void Dropdown::OnPointerClick(PointerEventData& data) {
    // Ignore clicks on the background of the open list. They arrive here because the list is a child of the dropdown.
    const bool onList = mList && data.currentHit && data.currentHit->GetTransform().IsChildOf(mList->GetTransform());
    if (ReactsTo(data) && !onList) Show();
}

// Opens the list of options.
void Dropdown::Show() {
    if (IsExpanded() || !IsActiveAndEnabled() || mOptions.empty()) return;
    if (!mList || !mItem) return Debug::LogError("The drop-down {0} needs a \"list\" and an \"item\"", Object().Name());

    // Behind the list, an invisible button covers everything else. A click outside the list therefore closes it.
    SceneObject& blocker = SceneObject::Create("Blocker", &GetTransform());
    mBlocker = &blocker;
    blocker.SetLayer(Object().Layer());
    blocker.AddComponent<LayoutElement>().SetIgnoreLayout(true);
    blocker.AddComponent<TouchCatcher>().Rectangle().SetSizeDelta({1e5f, 1e5f});
    blocker.AddComponent<Button>().onClick.AddListener(Bind<&Dropdown::Hide>(this));
    SortAboveWindows(blocker, kDropdownOrder - 1);

    SortAboveWindows(*mList, kDropdownOrder);
    for (int option = 0; option < int(mOptions.size()); ++option) AddItem(option);
    mList->SetActive(true);
}

// Adds a copy of the item's template to the list, for the option with this index.
void Dropdown::AddItem(int option) {
    SceneObject& item = Instantiate(mItem->Object(), mItem->GetTransform().Parent());
    mItems.emplace_back(&item);
    item.SetName(Format("Item {0}", option));
    item.SetActive(true);
    if (auto* label = item.GetComponentInChildren<Label>(/*withInactive=*/true)) label->SetText(mOptions[option]);
    Toggle& toggle = need(item.GetComponent<Toggle>(), "toggle of an item");
    // In a toggle group, a click on the current option might have no effect. Here, it closes the list.
    toggle.SetGroup(nullptr);
    toggle.SetIsOnWithoutNotify(option == mValue);
    toggle.onValueChanged.AddListener({this, [this, option](bool) {
                                           Hide();
                                           SetValue(option);
                                       }});
}

void Dropdown::Hide() {
    if (!mBlocker) return;
    mItems.push_back(std::exchange(mBlocker, nullptr));
    if (mList) mList->SetActive(false);
    for (const Ref<SceneObject>& created : std::exchange(mItems, {})) {
        if (created) created->DestroyImmediate();
    }
}

REGISTER_COMPONENT(Dropdown)

}  // namespace Quillory
