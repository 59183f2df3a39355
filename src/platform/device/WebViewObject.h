#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

struct WebViewOptions {
    bool transparent = false;
    bool zoom = true;
    std::string userAgent;
    int androidForceDarkMode = 0;
    // For iOS.
    bool modernView = true;
    int contentMode = 0;
    bool allowsLinkPreview = true;
    bool separated = false;
};

struct WebViewState {
    WebViewOptions options;
    bool scrollbars = false;
    /// The size of the page's text, in percent.
    int textZoom = 100;
    bool visible = false;
    /// The margins in pixels, from the left, top, right and bottom of the screen.
    std::array<int, 4> margins{};
    std::string url;
};

/// What draws pages: `Service<WebViews>()`. The default draws none.
class WebViews {
public:
    virtual ~WebViews() = default;
    /// Called after each change of the view with this instance id.
    virtual void Apply(int32_t /*view*/, const WebViewState&) {}
};

/// A page of the web above the game.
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
