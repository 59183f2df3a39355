#include "platform/http/WWWRequest.h"

#include "platform/http/WebRequest.h"

namespace Quillory {

Routine WWWRequest(TextCallback callback, TextCallback errCallback, std::string path) {
    constexpr double kTimeoutSeconds = 2;
    if (path.empty()) {
        errCallback("request error !!, path = " + path);
        co_return;
    }
    const auto request = std::make_shared<WebRequest>(path);
    request->timeout = kTimeoutSeconds;
    co_await UntilDone(WebRequest::Send(request));

    // Null if the server didn't answer.
    const WebResponse* response = request->Response();
    // Also accept an aborted request that had already received a successful response.
    const bool isAccepted =
        request->State() == WebRequestState::Finished || request->State() == WebRequestState::Aborted;
    if (response && response->Succeeded() && isAccepted) {
        // An empty text is neither a result nor an error, so no callback is called.
        if (!response->body.empty()) callback(response->body);
        co_return;
    }

    std::string error = "request error !!,path:" + path;
    if (response) error += std::string(",  State:") + Name(request->State());
    errCallback(error);
}

}  // namespace Quillory
