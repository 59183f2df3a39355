#pragma once

#include "assets/update/VersionData.h"
#include "engine/base/Ref.h"
#include "engine/scene/Routine.h"

namespace Quillory {

class ResUpdateManager;
class WebRequest;

/// Data for updating the game: the versions on the device and on the server, and the paths and addresses of the files.
struct VersionUpdateUtil {
    static constexpr const char* VersionFilename = "Version.xml";
    static constexpr const char* GameInfoFilename = "OSS_GameInfo.xml";
    static constexpr const char* DlcZipMd5Files = "DlcZipsMd5.txt";
    static constexpr const char* CDNServiceinfoType = "CDN";

    static VersionUpdateUtil& Get();

    Ref<ResUpdateManager> resUpdateManager;
    /// The version that was installed with the program.
    VersionData StreamingVersionData;
    /// The version of the files on the device: the installed version, or the version of the last update.
    VersionData PersistentData;
    VersionData ServerVersionData;
    /// The server lists from the game-info file, by type.
    std::map<std::string, ServerListData> TotalServerTypeMap;
    /// Name of the archive with the next update for this device, such as "1.0.0.5_1.0.0.6.zip".
    std::string DlcFileName;
    /// Checksum of the archive `DlcFileName`.
    std::string DlcMd5;
    /// Log message of the last error.
    std::string Error;
    /// Key of the text that tells the player about the last error.
    std::string ErrorTips;
    /// Whether the game ignores all downloaded files in this run, because it couldn't start with them. Reset by
    /// `CompleteFirstLoad`.
    bool droppedDownloads = false;

    /// The folder of the version file, such as "Version/Android".
    static std::string VersionFolder();
    static std::string VersionFilePersistentPath();
    static std::string VersionFileStreamingPath();
    static std::string VersionFileDebugPath();
    /// Returns the path where the archive `DlcFileName` is stored until it is unpacked.
    std::string ArchivePath() const;
    /// Returns the address of the update server: the setting "update-server" or, if it is empty, the address in `data`.
    static std::string SourceUrl(const VersionData& data);
    /// Returns the address of the server's version file for the application version in `data`.
    static std::string VersionFileUrl(const VersionData& data);
    /// Returns the address of a file on the server for the resource version in `data`.
    static std::string ResourceUrl(const VersionData& data, const std::string& file);
    /// Returns the log message if the request failed or the server sent an empty response. Returns an empty string if
    /// the request succeeded.
    static std::string DescribeFailure(const WebRequest& request, std::string_view state, std::string_view name);

    /// Reads the version file on the device. Returns false if it is missing or malformed.
    bool ReadPersistentData();
    static bool WriteVersionData(const VersionData& data, const std::string& path);
    /// Reads the installed version file.
    static Routine ReadStreamingVersion();
    /// Returns the installed version. Reads the version file on the first call.
    static const VersionData& InstalledVersion();
    /// Returns a field from the server's version file. If the field is empty there, returns it from the file on the
    /// device or, failing that, from the installed file.
    static std::string CurrentValue(std::string VersionData::*field);
    /// Copies an installed file. Sets `copied` to whether that succeeded.
    static Routine CopyStreamFile2Persist(std::string source, std::string target, std::shared_ptr<bool> copied);

    /// Whether this is the first start since the application or its installed resources have changed, or since
    /// `ForgetFirstLoads`.
    bool CheckFirstLoad() const;
    /// Records that the downloads belong to this installation only.
    bool CompleteFirstLoad();
    /// Forgets which installation the downloads belong to. The next version check then deletes them and starts over.
    static bool ForgetFirstLoads();
    /// Deletes the downloaded archives. If `keepWanted` is true, keeps the archive `DlcFileName`.
    void RemoveOldArchives(bool keepWanted) const;
    /// Deletes every folder in the data folder, but not the files directly in it. Returns false if something couldn't
    /// be deleted.
    static bool CleanDevice();

private:
    std::string FirstLoadMarker() const;

    bool mHasReadInstalled = false;
};

}  // namespace Quillory
