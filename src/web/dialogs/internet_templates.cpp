#include "web/dialogs/internet_templates.h"

#include <algorithm>
#include <map>

#include "docfile/preferences.h"
#include "platform/files/files.h"
#include "platform/files/implode.h"
#include "shared/busy_cursor.h"
#include "shared/file_header.h"
#include "shared/paths.h"
#include "shared/progress_meter.h"
#include "shared/session.h"
#include "shared/settings.h"
#include "shared/string_ids.h"
#include "shared/strings.h"
#include "shared/system_services.h"
#include "web/dialogs/internet_access.h"

namespace fv {

namespace {

struct TemplateServer {
  bool hasSession = false, isConnected = false;
  std::string folder;
  std::map<std::string, std::string> fetched;  // by the path on the server
};
TemplateServer& server() { return session().part<TemplateServer>(); }

}  // namespace

// ---- The connection

bool ConnectTemplateServer() {
  TemplateServer& state = server();
  state.folder = ReadSetting(LoadStringRes(StringId::KeyDirectories), LoadStringRes(StringId::KeyInternetDir));
  const BusyScope busy;
  const auto succeeds = [](int error, StringId failure) {
    if (error != NoInternetError) ShowInternetError(failure, error);
    return error == NoInternetError;
  };
  if (!state.hasSession) state.hasSession = succeeds(OpenInternetSession(), StringId::FailedInitializeInternetSystem);
  if (state.hasSession && !state.isConnected)
    state.isConnected = succeeds(ConnectInternetServer(state.folder), StringId::FailedConnectServer);
  return state.isConnected;
}

void CloseTemplateServer() {
  TemplateServer state = std::exchange(server(), {});
  for (const auto& [remote, local] : state.fetched) removeFile(local);
  const auto close = [](bool open, int (*end)(), StringId failure) {
    if (const int error = open ? end() : int(NoInternetError)) ShowInternetError(failure, error);
  };
  close(state.isConnected, CloseInternetConnection, StringId::OperationTimedOut);
  close(state.hasSession, CloseInternetSession, StringId::FailedCloseInternetSystem);
}

// ---- What it has

static std::string onServer(std::string category) {
  std::ranges::replace(category, ' ', '_');
  return joinPath(server().folder, category);
}

static std::string endingOf(TemplateFile file) {
  if (file == TemplateFile::Whole) return "." + programOptions().extensions[std::size_t(StoredFile::Template)];
  return "." +
         ReadSetting(LoadStringRes(StringId::KeyExtensions), LoadStringRes(StringId::KeyTemplatePreviewFileExtension));
}

std::vector<std::string> ListInternetCategories() {
  static constexpr std::size_t Most = 10;
  const ProgressScope progress(StringId::GettingCategoryNames);
  std::vector<std::string> names;
  for (const FileInfo& file : FindInternetFiles(joinPath(server().folder, "*"))) {
    if (!file.folder || names.size() == Most) continue;
    std::ranges::replace(names.emplace_back(file.name), '_', ' ');
  }
  return names;
}

std::vector<std::string> ListInternetTemplates(const std::string& category) {
  const ProgressScope progress(StringId::GettingTemplateNames);
  const std::string ending = endingOf(TemplateFile::Preview);
  std::vector<std::string> names;
  for (const FileInfo& file : FindInternetFiles(joinPath(onServer(category), "*" + ending))) {
    if (!file.folder) names.push_back(file.name.substr(0, file.name.size() - ending.size()));
  }
  return names;
}

// ---- Its files

// False: it is damaged. A file that came as it is stays so.
static bool DecompressDownloadedFile(const std::string& path) {
  static constexpr std::size_t MostBytes = 64 << 20;
  std::vector<std::uint8_t> file;
  if (readWholeFile(path, file) != FileError::None) return false;
  FileInfoHeader header;
  const bool packed =
      fileInfoHeaderLayout.read(file, header) && header.magic == FileMagic && header.state == FileState::Packed;
  if (!packed) return true;
  const ProgressScope progress(StringId::UncompressingFile);
  const auto whole = explode(Bytes(file).subspan(fileInfoHeaderLayout.size), MostBytes);
  return whole && writeTemporaryFile(path, *whole) == FileError::None;
}

std::string FetchInternetTemplateFile(const InternetTemplate& wanted, TemplateFile file) {
  const std::string remote = joinPath(onServer(wanted.category), wanted.name + endingOf(file));
  if (const auto known = server().fetched.find(remote); known != server().fetched.end()) return known->second;
  const std::string local = MakeTempFileName().path;
  const BusyScope busy;
  if (local.empty()) return {};
  if (!GetInternetFile(remote, local) || !DecompressDownloadedFile(local)) {
    removeFile(local);
    return {};
  }
  return server().fetched[remote] = local;
}

}  // namespace fv
