#pragma once

#include <map>
#include <optional>

#include "core/collections/OrderedMap.h"
#include "core/managers/IManager.h"
#include "engine/scene/Component.h"
#include "platform/notice/NoticeData.h"

namespace Quillory {

class WebRequest;

/// Fetches the announcements outside of battles: type 1 until it has an answer, then type 2 every five minutes.
class NoticeManager final : public Component, public IManager {
public:
    static constexpr const char* mLocalEnvName = "cehua";
    /// Bytes.
    static constexpr size_t kLongestReply = 1 << 20;

    static NoticeManager* Instance();

    bool Init() override;
    void Terminate() override { mNoticeInfos.clear(); }

    void RequestNotice(int32_t type);
    /// "{0}" in the address becomes the type. Without an address the setting "notice-url" counts.
    void DoRequestNotice(const std::string& envName, const std::string& urlPattern, int32_t type);
    /// As JSON texts, the weightiest first; none while nothing is known.
    std::optional<std::vector<std::string>> GetNotices(const std::string& envName, int32_t type) const;

    /// The signed form of a request.
    OrderedMap<std::string> SetFormData(int32_t appId, int32_t type, int32_t platformId, int32_t serverId) const;
    /// HMAC-SHA1.
    static std::string ToBase64hmac(std::string_view data, std::string_view key);

    /// The game's number in the service.
    int32_t mAppId = 74;

protected:
    void Update() override;

private:
    /// By type.
    using NoticeInfoMap = std::map<int32_t, std::vector<NoticeData>>;

    Routine Fetch(std::shared_ptr<WebRequest> request, std::string envName, int32_t type);
    void Store(const std::string& reply, const std::string& envName, int32_t type);

    std::map<std::string, NoticeInfoMap> mNoticeInfos;
    /// The last one that was sent, until any has ended.
    std::shared_ptr<WebRequest> mRequest;
    double mLaseFreshTime = 0;
    bool mUploadOnce = false;
    bool mToldOfScheme = false;
};

}  // namespace Quillory
