#include "platform/http/WWWRequest.h"

#include "platform/http/WebRequest.h"

namespace Quillory {

Routine WWWRequest(TextCallback callback, TextCallback errCallback, std::string path) {
    if (path.empty()) {
        errCallback("request error !!, path = " + path);
        co_return;
    }
    const auto request = std::make_shared<WebRequest>(path);
    request->timeout = 2;
    co_await UntilDone(WebRequest::Send(request));
    const WebResponse* response = request->Response();
    // Also accept an aborted request that had already received a successful response.
    const bool ended = request->State() == WebRequestState::Finished || request->State() == WebRequestState::Aborted;
    if (response && response->Succeeded() && ended) {
        if (!response->body.empty()) callback(response->body);
    } else {
        const std::string text = "request error !!,path:" + path;
        errCallback(response ? text + ",  State:" + Name(request->State()) : text);
    }
}

}  // namespace Quillory
