#include "platform/files/ftp_client.h"

#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <utility>

#include "platform/files/clock.h"
#include "platform/files/files.h"

namespace fv {

namespace {

constexpr int Patience = 30'000;  // milliseconds of silence
constexpr int LittlePatience = 2'000;
constexpr int BetweenEvents = 20;
constexpr std::size_t LongestReply = 1'000'000;
constexpr std::size_t LongestListing = 30'000'000;
constexpr std::size_t ShownReply = 2'000;
constexpr int MostLinks = 30;

struct Reply {
  int code = 0;
  std::string text;
  bool refuses() const { return code >= 400; }
};

// Other than percent-encoding of Web addresses, a path that begins at the root has its first "/" encoded too.
std::string addressOf(std::string_view path) {
  std::string address;
  for (const char letter : path) {
    const bool plain = (letter >= '0' && letter <= '9') || (letter >= 'A' && letter <= 'Z') ||
                       (letter >= 'a' && letter <= 'z') || letter == '.' || letter == '-' || letter == '_' ||
                       (letter == '/' && !address.empty());
    constexpr std::string_view digits = "0123456789ABCDEF";
    if (plain) {
      address += letter;
    } else {
      address.append({'%', digits[std::uint8_t(letter) >> 4], digits[std::uint8_t(letter) & 15]});
    }
  }
  return address;
}

bool canBeSent(std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) == text.npos; }

bool isHostName(std::string_view name) {
  return !name.empty() && std::ranges::none_of(name, [](char letter) {
    return std::uint8_t(letter) <= ' ' || std::string_view("/\\@?#%[]<>\"").find(letter) != std::string_view::npos;
  });
}

std::string withoutEndSlash(std::string path) {
  while (path.size() > 1 && path.ends_with('/')) path.pop_back();
  return path;
}

std::string fingerprintOf(const X509* certificate) {
  std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
  unsigned length = 0;
  X509_digest(certificate, EVP_sha256(), digest.data(), &length);
  std::string text;
  for (unsigned i = 0; i < length; ++i) {
    constexpr std::string_view digits = "0123456789abcdef";
    text.append({digits[digest[i] >> 4], digits[digest[i] & 15]});
  }
  return text;
}

int failureOf(CURLcode result) {
  switch (result) {
    case CURLE_OPERATION_TIMEDOUT:
      return FtpSilence;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
      return FtpUnknownServer;
    case CURLE_COULDNT_CONNECT:
      return FtpNotConnected;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_USE_SSL_FAILED:
      return FtpNotTrusted;
    default:
      return FtpConnectionFault;
  }
}

struct Upload {
  File file;
  FileError error = FileError::None;
};

std::size_t readUpload(char* into, std::size_t size, std::size_t count, void* data) {
  auto& upload = *static_cast<Upload*>(data);
  std::size_t got = 0;
  upload.error = readFile(upload.file, {reinterpret_cast<std::uint8_t*>(into), size * count}, got);
  return upload.error == FileError::None ? got : CURL_READFUNC_ABORT;
}

int seekUpload(void* data, curl_off_t place, int) {
  return setFilePosition(static_cast<Upload*>(data)->file, std::uint64_t(place)) ? CURL_SEEKFUNC_OK
                                                                                 : CURL_SEEKFUNC_FAIL;
}

}  // namespace

// The toolkit of the transfers, told what three kinds of servers need, in the clear and encrypted.
struct FtpClient::State {
  explicit State(std::function<bool()> meanwhile) : meanwhile(std::move(meanwhile)) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_ALL);
    static_cast<void>(ready);
  }
  ~State() { drop(); }

  bool fail(int code, std::string text = {}) {
    error = code;
    errorText = std::move(text);
    return false;
  }

  // "~/" is where the login led to; "~name" is an ordinary name.
  std::string whole(std::string_view path) const {
    if (path == "~/") return {};
    return path.starts_with('/') || path.starts_with("~/") ? std::string(path) : folder + std::string(path);
  }

  void open() {
    easy = curl_easy_init();
    multi = curl_multi_init();
  }

  void drop() {
    // At the end "QUIT" goes out; nobody waits for the answer of a server that may be silent.
    for (const curl_socket_t socket : sockets) shutdown(socket, SHUT_RD);
    curl_easy_cleanup(std::exchange(easy, nullptr));
    curl_multi_cleanup(std::exchange(multi, nullptr));
    sockets.clear();
  }

  template <class Value>
  void set(CURLoption option, Value value) {
    curl_easy_setopt(easy, option, value);
  }

  // Everything is told anew for each step; connection and TLS session stay.
  void prepare(std::string_view path);
  void prepareEncryption();
  CURLcode run();
  bool waitALittle();
  bool isSilent();

  bool logIn();
  bool ready();  // connects again where the server has hung up meanwhile
  bool judge(CURLcode result);
  bool command(std::initializer_list<std::string> lines);
  std::optional<std::string> listing(const char* how);
  bool isFolder(std::string_view path);

  static curl_socket_t openSocket(void* data, curlsocktype, curl_sockaddr* address);
  static int closeSocket(void* data, curl_socket_t socket);
  static std::size_t hear(char* line, std::size_t size, std::size_t count, void* data);
  static std::size_t receive(char* part, std::size_t size, std::size_t count, void* data);
  static CURLcode watchCertificates(CURL*, void* context, void* data);
  static int checkCertificate(int sound, X509_STORE_CTX* check);
  void hold(curl_socket_t socket);
  void release();

  std::function<bool()> meanwhile;
  FtpSite site;
  CURL* easy = nullptr;
  CURLM* multi = nullptr;
  std::vector<curl_socket_t> sockets;
  curl_socket_t data = CURL_SOCKET_BAD;  // of the transfer that goes on
  curl_socket_t held = CURL_SOCKET_BAD;

  std::vector<Reply> replies;  // of this step
  bool replyGoesOn = false;
  std::size_t heard = 0;
  std::string received;

  std::int64_t lastSign = 0;  // of life from the server
  std::int64_t lastEvents = 0;
  curl_off_t moved = 0;
  bool patient = true;

  std::string folder;   // ends with "/"; empty: where the login led to, which the server doesn't tell
  std::string strange;  // fingerprint of a certificate that nobody has accepted
  bool encrypted = false;
  bool mustEncrypt = false;  // stays for the life of a connection: another value would open a second one
  bool knowsFacts = true;    // MLSD
  int error = 0;
  std::string errorText;
};

// ---- Sockets

curl_socket_t FtpClient::State::openSocket(void* data, curlsocktype, curl_sockaddr* address) {
  auto& state = *static_cast<State*>(data);
  const int made = socket(address->family, address->socktype | SOCK_CLOEXEC, address->protocol);
  if (made < 0) return CURL_SOCKET_BAD;
  state.sockets.push_back(made);
  const int before = state.replies.empty() ? 0 : state.replies.back().code;
  if (before == 227 || before == 229) {
    state.data = made;
    if (state.site.proxy.empty()) state.hold(made);
  }
  return made;
}

int FtpClient::State::closeSocket(void* data, curl_socket_t socket) {
  auto& state = *static_cast<State*>(data);
  std::erase(state.sockets, socket);
  const bool wasData = state.data == socket;
  if (wasData) state.data = CURL_SOCKET_BAD;
  if (state.held == socket) state.held = CURL_SOCKET_BAD;
  if (!state.sockets.empty() || wasData) return ::close(socket);
  // Where the server ends a transfer, the toolkit closes both connections and never reads why.
  std::array<char, ShownReply> words;
  pollfd last{socket, POLLIN, 0};
  if (!state.encrypted && poll(&last, 1, 100) == 1) {
    const ssize_t length = recv(socket, words.data(), words.size(), MSG_DONTWAIT);
    if (length > 0) hear(words.data(), 1, std::size_t(length), data);
  }
  return ::close(socket);
}

// The toolkit greets on an encrypted data connection before the server knows what it is for, and some servers then
// close it. So the greeting is kept back until the server has said that the transfer begins.
void FtpClient::State::hold(curl_socket_t socket) {
  if (!encrypted) return;
  const int on = 1;
  setsockopt(socket, IPPROTO_TCP, TCP_CORK, &on, sizeof on);
  held = socket;
}

void FtpClient::State::release() {
  const int off = 0;
  if (held != CURL_SOCKET_BAD) setsockopt(held, IPPROTO_TCP, TCP_CORK, &off, sizeof off);
  held = CURL_SOCKET_BAD;
}

// ---- What the server says

std::size_t FtpClient::State::hear(char* text, std::size_t size, std::size_t count, void* data) {
  auto& state = *static_cast<State*>(data);
  const std::size_t length = size * count;
  state.heard += length;
  if (state.heard > LongestReply) return 0;
  state.lastSign = systemClock().milliseconds();

  std::string_view line(text, length);
  while (!line.empty() && std::uint8_t(line.back()) <= ' ') line.remove_suffix(1);
  if (line.starts_with("HTTP/") && state.data != CURL_SOCKET_BAD) state.hold(state.data);
  const bool numbered = line.size() >= 3 &&
                        std::ranges::all_of(line.substr(0, 3), [](char digit) { return digit >= '0' && digit <= '9'; });
  if (!state.replyGoesOn && !numbered) return length;  // of a proxy

  if (!state.replyGoesOn) state.replies.push_back({std::stoi(std::string(line.substr(0, 3))), {}});
  Reply& reply = state.replies.back();
  if (reply.text.size() + line.size() < ShownReply) reply.text.append(reply.text.empty() ? "" : "\n").append(line);
  const bool goesOn = state.replyGoesOn || line.substr(3).starts_with('-');
  state.replyGoesOn = goesOn && !(numbered && (line.size() == 3 || line[3] == ' '));
  if (reply.code < 200) state.release();
  if (reply.code == 234) state.encrypted = true;
  return length;
}

std::size_t FtpClient::State::receive(char* part, std::size_t size, std::size_t count, void* data) {
  auto& state = *static_cast<State*>(data);
  if (state.received.size() + size * count > LongestListing) return 0;
  state.received.append(part, size * count);
  return size * count;
}

// ---- Whom it talks to

int FtpClient::State::checkCertificate(int sound, X509_STORE_CTX* check) {
  const auto* session = static_cast<SSL*>(X509_STORE_CTX_get_ex_data(check, SSL_get_ex_data_X509_STORE_CTX_idx()));
  auto& state = *static_cast<State*>(SSL_CTX_get_app_data(SSL_get_SSL_CTX(session)));
  if (sound) return 1;
  const std::string seen = fingerprintOf(X509_STORE_CTX_get0_cert(check));
  if (seen != state.site.certificate) {
    state.strange = seen;
    return 0;
  }
  X509_STORE_CTX_set_error(check, X509_V_OK);
  return 1;
}

CURLcode FtpClient::State::watchCertificates(CURL*, void* context, void* data) {
  auto* settings = static_cast<SSL_CTX*>(context);
  const std::string& server = static_cast<State*>(data)->site.server;
  // The name is checked with the rest, so that one answer of the user covers a wrong name too.
  X509_VERIFY_PARAM* rules = SSL_CTX_get0_param(settings);
  X509_VERIFY_PARAM_set_hostflags(rules, X509_CHECK_FLAG_NO_PARTIAL_WILDCARDS);
  if (X509_VERIFY_PARAM_set1_ip_asc(rules, server.c_str()) != 1 &&
      X509_VERIFY_PARAM_set1_host(rules, server.data(), server.size()) != 1) {
    return CURLE_SSL_CERTPROBLEM;
  }
  SSL_CTX_set_app_data(settings, data);
  SSL_CTX_set_verify(settings, SSL_VERIFY_PEER, checkCertificate);
  return CURLE_OK;
}

// ---- Steps

void FtpClient::State::prepare(std::string_view path) {
  curl_easy_reset(easy);
  const std::string host = site.server.find(':') == site.server.npos ? site.server : "[" + site.server + "]";
  set(CURLOPT_URL, ("ftp://" + host + "/" + addressOf(path)).c_str());
  set(CURLOPT_PORT, long(site.port));
  set(CURLOPT_PROTOCOLS_STR, "ftp");
  set(CURLOPT_PATH_AS_IS, 1L);
  if (!site.user.empty()) {
    set(CURLOPT_USERNAME, site.user.c_str());
    set(CURLOPT_PASSWORD, site.password.c_str());
  }
  set(CURLOPT_FTP_FILEMETHOD, long(CURLFTPMETHOD_SINGLECWD));
  set(CURLOPT_FTP_SKIP_PASV_IP, 1L);
  if (!site.proxy.empty()) set(CURLOPT_PROXY, site.proxy.c_str());
  set(CURLOPT_HTTPPROXYTUNNEL, 1L);
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_QUICK_EXIT, 1L);
  set(CURLOPT_MAXAGE_CONN, 86'400L);  // ready() finds out whether it is still there

  set(CURLOPT_HEADERFUNCTION, hear);
  set(CURLOPT_HEADERDATA, this);
  set(CURLOPT_WRITEFUNCTION, receive);
  set(CURLOPT_WRITEDATA, this);
  set(CURLOPT_OPENSOCKETFUNCTION, openSocket);
  set(CURLOPT_OPENSOCKETDATA, this);
  set(CURLOPT_CLOSESOCKETFUNCTION, closeSocket);
  set(CURLOPT_CLOSESOCKETDATA, this);
  prepareEncryption();

  replies.clear();
  replyGoesOn = false;
  heard = 0;
  received.clear();
}

void FtpClient::State::prepareEncryption() {
  set(CURLOPT_USE_SSL, long(mustEncrypt ? CURLUSESSL_ALL : CURLUSESSL_TRY));
  set(CURLOPT_FTPSSLAUTH, long(CURLFTPAUTH_TLS));
  // With 1.3 many a file fails at servers that want the session of the control connection for the data too.
  set(CURLOPT_SSLVERSION, long(CURL_SSLVERSION_MAX_TLSv1_2));
  set(CURLOPT_CAPATH, static_cast<char*>(nullptr));  // the one file of all certificates is read once, not for each file
  set(CURLOPT_SSL_VERIFYHOST, 0L);                   // watchCertificates does
  set(CURLOPT_SSL_CTX_FUNCTION, watchCertificates);
  set(CURLOPT_SSL_CTX_DATA, this);
}

bool FtpClient::State::isSilent() {
  curl_off_t up = 0, down = 0;
  curl_easy_getinfo(easy, CURLINFO_SIZE_UPLOAD_T, &up);
  curl_easy_getinfo(easy, CURLINFO_SIZE_DOWNLOAD_T, &down);
  if (std::exchange(moved, up + down) != up + down) lastSign = systemClock().milliseconds();
  return systemClock().milliseconds() - lastSign > (patient ? Patience : LittlePatience);
}

// False: the server has been silent for too long. The toolkit alone overlooks answers, hence all sockets and 10 ms.
bool FtpClient::State::waitALittle() {
  if (systemClock().milliseconds() - lastEvents >= BetweenEvents) {
    if (isSilent()) return false;
    if (!meanwhile() && std::exchange(patient, false)) lastSign = systemClock().milliseconds();
    lastEvents = systemClock().milliseconds();
  }
  std::vector<curl_waitfd> also;
  for (const curl_socket_t socket : sockets) also.push_back({socket, CURL_WAIT_POLLIN, 0});
  curl_multi_poll(multi, also.data(), unsigned(also.size()), 10, nullptr);
  return true;
}

CURLcode FtpClient::State::run() {
  CURLcode result = CURLE_OPERATION_TIMEDOUT;
  lastSign = lastEvents = systemClock().milliseconds();
  moved = 0;
  patient = true;
  curl_multi_add_handle(multi, easy);
  for (int going = 1; going != 0;) {
    if (curl_multi_perform(multi, &going) != CURLM_OK) break;
    if (going != 0 && !waitALittle()) break;
  }
  int left = 0;
  if (const CURLMsg* message = curl_multi_info_read(multi, &left)) result = message->data.result;
  curl_multi_remove_handle(multi, easy);
  return result;
}

bool FtpClient::State::judge(CURLcode result) {
  if (result == CURLE_OK) return true;
  const auto refusal = std::ranges::find_if(replies.rbegin(), replies.rend(), &Reply::refuses);
  if (refusal != replies.rend() && result != CURLE_OPERATION_TIMEDOUT) return fail(refusal->code, refusal->text);
  const int failure = failureOf(result);
  return fail(failure, failure == FtpConnectionFault ? curl_easy_strerror(result) : "");
}

bool FtpClient::State::logIn() {
  drop();
  open();
  strange.clear();
  encrypted = false;
  mustEncrypt = site.encrypted;
  prepare("");
  set(CURLOPT_NOBODY, 1L);
  const CURLcode result = run();
  if (result != CURLE_OK) {
    judge(result);
    if (!strange.empty() || result == CURLE_USE_SSL_FAILED) error = FtpNotTrusted;
    return false;
  }
  // A server may encrypt its commands and refuse to do so with the files; it is asked anew each time.
  const auto tls = std::ranges::find(replies, 234, &Reply::code);
  site.encrypted = encrypted && std::none_of(tls, replies.end(), [](const Reply& reply) { return reply.refuses(); });
  return true;
}

bool FtpClient::State::ready() {
  if (!easy) return fail(FtpNotConnected);
  // Between two steps a server only speaks to say good-bye.
  pollfd control{sockets.empty() ? -1 : sockets.front(), POLLIN, 0};
  return (!sockets.empty() && poll(&control, 1, 0) == 0) || logIn();
}

bool FtpClient::State::command(std::initializer_list<std::string> lines) {
  if (!std::ranges::all_of(lines, canBeSent)) return fail(FtpBadName);
  if (!ready()) return false;
  prepare(folder);
  set(CURLOPT_NOBODY, 1L);
  // "*" keeps the connection where a command is refused.
  curl_slist* list = nullptr;
  for (const std::string& line : lines) list = curl_slist_append(list, ("*" + line).c_str());
  set(CURLOPT_QUOTE, list);
  const CURLcode result = run();
  curl_slist_free_all(list);
  const std::size_t answered = std::min(replies.size(), lines.size());
  for (const Reply& reply : std::span(replies).first(answered))
    if (reply.refuses()) return fail(reply.code, reply.text);
  return answered == lines.size() || judge(result == CURLE_OK ? CURLE_WEIRD_SERVER_REPLY : result);
}

std::optional<std::string> FtpClient::State::listing(const char* how) {
  if (!ready()) return std::nullopt;
  prepare(folder);
  set(CURLOPT_CUSTOMREQUEST, how);
  if (!judge(run())) return std::nullopt;
  return std::move(received);
}

bool FtpClient::State::isFolder(std::string_view path) {
  if (!ready()) return false;
  prepare(std::string(path) + "/");
  set(CURLOPT_NOBODY, 1L);
  return run() == CURLE_OK;
}

// ---- The client

FtpClient::FtpClient(std::function<bool()> meanwhile) : state_(std::make_unique<State>(std::move(meanwhile))) {}
FtpClient::~FtpClient() = default;

bool FtpClient::connect(const FtpSite& site) {
  State& state = *state_;
  state.site = site;
  state.folder.clear();
  state.knowsFacts = true;
  if (!isHostName(site.server)) return state.fail(FtpUnknownServer);
  if (!canBeSent(site.user) || !canBeSent(site.password)) return state.fail(FtpBadName);
  while (!state.logIn()) {
    if (state.error != FtpNotTrusted || !trust || !trust(state.strange)) {
      state.drop();
      return false;
    }
    if (state.strange.empty()) {
      state.site.encrypted = false;
    } else {
      state.site.certificate = state.strange;
    }
  }
  const char* start = nullptr;
  curl_easy_getinfo(state.easy, CURLINFO_FTP_ENTRY_PATH, &start);
  if (start && *start == '/') state.folder = withoutEndSlash(start) + (start == std::string_view("/") ? "" : "/");
  return true;
}

bool FtpClient::isEncrypted() const { return state_->site.encrypted; }

void FtpClient::close() { state_->drop(); }

std::optional<std::string> FtpClient::folder() const {
  return state_->folder.empty() ? std::nullopt : std::optional(state_->folder);
}

bool FtpClient::enterFolder(std::string_view path) {
  State& state = *state_;
  if (!canBeSent(path)) return state.fail(FtpBadName);
  std::string wanted = state.whole(path);
  if (!wanted.empty() && !wanted.ends_with('/')) wanted += '/';
  if (!state.ready()) return false;
  state.prepare(wanted);
  state.set(CURLOPT_NOBODY, 1L);
  if (!state.judge(state.run())) return false;
  state.folder = std::move(wanted);
  return true;
}

bool FtpClient::makeFolder(std::string_view path) {
  return state_->command({"MKD " + withoutEndSlash(state_->whole(path))});
}

bool FtpClient::removeFolder(std::string_view path) {
  return state_->command({"RMD " + withoutEndSlash(state_->whole(path))});
}

bool FtpClient::removeFile(std::string_view path) { return state_->command({"DELE " + state_->whole(path)}); }

bool FtpClient::rename(std::string_view from, std::string_view to) {
  return state_->command({"RNFR " + state_->whole(from), "RNTO " + state_->whole(to)});
}

bool FtpClient::put(const std::string& file, std::string_view path) {
  State& state = *state_;
  if (!canBeSent(path)) return state.fail(FtpBadName);
  Upload upload;
  const FileError error = openFile(file, FileAccess::Read, FileLock::None, upload.file);
  if (error != FileError::None) return state.fail(int(error));
  bool sent = state.ready();
  if (sent) {
    state.prepare(state.whole(path));
    state.set(CURLOPT_UPLOAD, 1L);
    state.set(CURLOPT_UPLOAD_BUFFERSIZE, 256L * 1024);
    state.set(CURLOPT_READFUNCTION, readUpload);
    state.set(CURLOPT_READDATA, &upload);
    state.set(CURLOPT_SEEKFUNCTION, seekUpload);
    state.set(CURLOPT_SEEKDATA, &upload);
    sent = state.judge(state.run());
  }
  upload.file.close();
  return upload.error == FileError::None ? sent : state.fail(int(upload.error));
}

std::optional<std::vector<FtpEntry>> FtpClient::list() {
  State& state = *state_;
  std::optional<std::string> text;
  if (state.knowsFacts) {
    text = state.listing("MLSD");
    if (!text && (state.error < 500 || state.error > 504)) return std::nullopt;
    state.knowsFacts = text.has_value();
  }
  // Without "-a" some servers hide files, and a folder with hidden files can't be removed. Those that don't know "-a"
  // look for a file of that name.
  if (!text) text = state.listing("LIST -a");
  if (!text || text->empty()) text = state.listing("LIST");
  if (!text) return std::nullopt;
  std::optional<std::vector<FtpEntry>> entries = readFtpListing(*text, clock().seconds());
  if (!entries) {
    state.fail(FtpConnectionFault);
    return std::nullopt;
  }
  // Where a link leads only the server knows; nobody waits for the answers to thousands.
  int asked = 0;
  for (FtpEntry& entry : *entries)
    if (entry.link && ++asked <= MostLinks) entry.folder = state.isFolder(state.folder + entry.name);
  return entries;
}

std::set<std::string> FtpClient::links() {
  std::set<std::string> names;
  const std::optional<std::string> text = state_->knowsFacts ? state_->listing("LIST") : std::nullopt;
  const auto entries = readFtpListing(text.value_or(""), clock().seconds());
  for (const FtpEntry& entry : entries.value_or(std::vector<FtpEntry>()))
    if (entry.link) names.insert(entry.name);
  return names;
}

int FtpClient::lastError() const { return state_->error; }
const std::string& FtpClient::lastText() const { return state_->errorText; }

}  // namespace fv
