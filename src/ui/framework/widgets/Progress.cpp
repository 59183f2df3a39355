/*
 * Lets scripts drive a progress bar whose parts are found in two ways. The images and transforms
 * come from fields, while the two numbers are looked up by child name on each call. A number can
 * be a label or a proxy, so writing and hiding go through `Number`, which uses whichever is there.
 * The names exported at the end are the ones scripts call.
 */
#include "core/lua/binding/ScriptExport.h"
#include "engine/animation/Animation.h"
#include "engine/scene/ComponentClass.h"
#include "engine/text/RichText.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/framework/texts/TMPTextProxy.h"

namespace Quillory {

/// A progress bar with two numbers, shown by its children "CurrentNum" and "TotalNum". Controlled by scripts.
class Progress final : public Component {
public:
    // Null if the child is missing, but also if its proxy has no label yet. Only the first case
    // logs an error.
    Label* CurrentNum() const { return Find("CurrentNum").label; }
    Label* TotalNum() const { return Find("TotalNum").label; }

    void SetCurrentValue(int currentNum, const std::string& totalNum) const {
        Find("CurrentNum").Write(std::to_string(currentNum));
        Find("TotalNum").Write(totalNum);
    }
    void IsShowNum(bool visible) const {
        Find("CurrentNum").Show(visible);
        Find("TotalNum").Show(visible);
    }
    void SetSliderFgFillAmount(float percentage) const { SliderFg->SetFillAmount(percentage); }
    // The size is set as a pair, so the current height is read and passed back unchanged.
    void SetSliderFgWidth(float width) const { SliderFgRectTF->SetSizeDelta({width, SliderFgRectTF->SizeDelta().y}); }
    void IsShowHaveBoxImage(bool visible) const { BattleChest_HaveBox->Object().SetActive(visible); }
    /// Does nothing. Kept because existing scripts call it.
    void PlayProgressAnimation() const {}
    void SetIconBg(const std::string& path) const {
        // The icon is optional: without it, the call does nothing and logs nothing.
        if (!ImgBgIcon) return;
        SetImage(ImgBgIcon.Get(), path);
        ImgBgIcon->SetNativeSize();
    }

    Ref<Animation> ProgressAnimation;
    Ref<Transform> BattleChest_HaveBox;
    Ref<Image> SliderFg, ImgBgIcon;
    Ref<RectTransform> SliderFgRectTF;

    FIELDS(Progress, ProgressAnimation, BattleChest_HaveBox, SliderFg, SliderFgRectTF, ImgBgIcon)

private:
    /// A label, or the proxy of a label that may not exist yet.
    struct Number {
        void Write(const std::string& text) const {
            // The label goes first. The proxy only receives the text while there is no label, and
            // an empty `Number` ignores the call.
            if (label) label->SetText(text);
            else if (proxy) proxy->SetText(text);
        }
        void Show(bool visible) const {
            if (label) label->Object().SetActive(visible);
            else if (proxy) proxy->Object().SetActive(visible);
        }

        Label* label = nullptr;
        TMPTextProxy* proxy = nullptr;
    };

    // Searches anew on each call, so a label that a proxy gains later is picked up. On failure it
    // logs an error and returns an empty `Number`, which callers can use without a check.
    Number Find(const char* name) const {
        if (const Transform* child = GetTransform().Find(name)) {
            if (auto* label = child->Object().GetComponent<Label>()) return {label};
            if (auto* proxy = child->Object().GetComponent<TMPTextProxy>()) return {proxy->GetDynamicText(), proxy};
        }
        Debug::LogError("{0}: the text component for \"{1}\" is missing", Object().Name(), name);
        return {};
    }
};

REGISTER_COMPONENT(Progress)

SCRIPT_CLASS(Progress) {
    exports.Function<&Progress::SetCurrentValue>();
    exports.Function<&Progress::IsShowNum>();
    exports.Function<&Progress::SetSliderFgFillAmount>();
    exports.Function<&Progress::SetSliderFgWidth>();
    exports.Function<&Progress::IsShowHaveBoxImage>();
    exports.Function<&Progress::PlayProgressAnimation>();
    exports.Function<&Progress::SetIconBg>();
    exports.Property<&Progress::SliderFg>();
    exports.Property<&Progress::CurrentNum>();
    exports.Property<&Progress::TotalNum>();
}

}  // namespace Quillory
