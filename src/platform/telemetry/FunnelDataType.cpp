/*
 * Keeps a list of the telemetry events in one macro and expands it twice: into an array to iterate
 * over and into a switch that finds an event's name. Each use defines `ENTRY` for its own purpose
 * and undefines it afterwards, so that the next one can define it differently. The script exports
 * combine both functions to publish the events as constants.
 */
#include "platform/telemetry/FunnelDataType.h"

namespace Quillory {

// A new enumerator must be added here as well as in the header. The compiler doesn't enforce this:
// without an entry, `AllFunnelDataTypes` leaves the event out and `Name` returns its number.
#define ALL_TYPES                                                                                                     \
    ENTRY(FDT_GAME_START)                                                                                             \
    ENTRY(FDT_GAME_INIT_FINISHED) ENTRY(FDT_CONNECT_GAME_SERVER) ENTRY(ERROR_REPORT) ENTRY(FDT_ERROR_CODE) ENTRY(     \
        FDT_CONNECTING_LOST) ENTRY(FDT_UploadRange) ENTRY(FDT_DOWNLOAD_ASSET_PACKS) ENTRY(FDT_LAUNCHER_CDN_START)     \
        ENTRY(FDT_DOWNLOAD_INITIALIZATION) ENTRY(FDT_DOWNLOAD_HOT_FIX_LIST) ENTRY(FDT_DOWNLOAD_HOT_FIX_BUNDLE)        \
            ENTRY(FDT_LAUNCHER_CDN_TOTAL_TIME) ENTRY(FDT_INIT_BUNDLE) ENTRY(FDT_INIT_LUA_MANAGER_END)                 \
                ENTRY(FDT_INIT_DB_MANAGER_END) ENTRY(FDT_ProgressStep_LoginLobby) ENTRY(FDT_PLAY_CG_START)            \
                    ENTRY(FDT_PLAY_SKIP_CG) ENTRY(FDT_PLAY_CG_END) ENTRY(FDT_USERAGREEMENT)                           \
                        ENTRY(FDT_AGREE_USERAGREEMENT) ENTRY(FDT_DISAGREE_USERAGREEMENT)                              \
                            ENTRY(FDT_SDK_AUTHORIZED_TIME) ENTRY(FDT_CONNECT_LOGIN_SERVER) ENTRY(FDT_ENTER_MAIN_CITY) \
                                ENTRY(FDT_PLAY_TIMELINE) ENTRY(FDT_SKIP_TIMELINE) ENTRY(FDT_TIMELINE_END)             \
                                    ENTRY(FDT_OnInitGameManager) ENTRY(FDT_FPS) ENTRY(FDT_CUR_FPS) ENTRY(FDT_PING)    \
                                        ENTRY(FDT_INTERFACE_LATENCY) ENTRY(FDT_DNS_RESULT) ENTRY(INSERT_AD_LOAD)      \
                                            ENTRY(INSERT_AD_LOAD_SUCCESS) ENTRY(INSERT_AD_LOAD_FAIL)                  \
                                                ENTRY(INSERT_AD_SHOW_SUCCESS) ENTRY(INSERT_AD_SHOW_FAIL)              \
                                                    ENTRY(INSERT_AD_CLOSE) ENTRY(REWARD_AD_LOAD_SUCCESS)              \
                                                        ENTRY(REWARD_AD_LOAD_FAIL) ENTRY(REWARD_AD_SHOW_SUCCESS)      \
                                                            ENTRY(REWARD_AD_SHOW_FAIL) ENTRY(REWARD_AD_GETREWARD)

std::span<const FunnelDataType> AllFunnelDataTypes() {
#define ENTRY(member) member,
    // Static storage keeps the returned span valid after the function ends.
    static constexpr FunnelDataType kAll[] = {ALL_TYPES};
#undef ENTRY
    return kAll;
}

std::string Name(FunnelDataType type) {
    switch (type) {
#define ENTRY(member) \
    case member: return #member;
        ALL_TYPES
#undef ENTRY
    }
    // Reached for values outside the list, which can occur because scripts may post any number:
    // 10001 gives "10001", while 10002 gives "FDT_DOWNLOAD_ASSET_PACKS".
    return std::to_string(type);
}

}  // namespace Quillory
