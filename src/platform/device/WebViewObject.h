#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

struct WebViewOptions {
    bool transparent = false;
    bool zoom = true;
    std::string userAgent;
    int androidForceDarkMode = 0;
    // The following options only affect iOS.
    bool modernView = true;
    int contentMode = 0;
    bool allowsLinkPreview = true;
    bool separated = false;
};

struct WebViewState {
    WebViewOptions options;
    bool scrollbars = false;
    /// Text size in percent.
    int textZoom = 100;
    bool visible = false;
    /// Margins in pixels: left, top, right, bottom.
    std::array<int, 4> margins{};
    std::string url;
};

/// Displays web pages. Use `Service<WebViews>()` to get the current implementation. The default displays nothing.
class WebViews {
public:
    virtual ~WebViews() = default;
    /// Called after every change of the `WebViewObject` with the instance ID `view`.
    virtual void Apply(int32_t /*view*/, const WebViewState&) {}
};

/// A web page on top of the game.
class WebViewObject final : public Component {
public:
    void Init(const WebViewOptions& options) { Set(mState.options, options); }
    void SetScrollbarsVisibility(bool visible) { Set(mState.scrollbars, visible); }
    void SetTextZoom(int percent) { Set(mState.textZoom, percent); }
    void SetVisibility(bool visible) { Set(mState.visible, visible); }
    void SetMargins(int left, int top, int right, int bottom) { Set(mState.margins, {left, top, right, bottom}); }
    void LoadURL(const std::string& url) { Set(mState.url, url); }

    const WebViewState& State() const { return mState; }

protected:
    void OnDestroy() override { SetVisibility(false); }

private:
    template <class T>
    void Set(T& member, const T& value) {
        member = value;
        Apply();
    }
    void Apply() const;

    WebViewState mState;
};

}  // namespace Quillory
