#include "platform/files/secrets.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <unistd.h>

#include <array>
#include <memory>
#include <vector>

#include "platform/files/files.h"
#include "platform/files/folders.h"

namespace fv {

namespace {

constexpr std::string_view Form = "v1:";
constexpr std::size_t NonceSize = 12, TagSize = 16;
using Key = std::array<std::uint8_t, 32>;
using Coder = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

std::optional<Key> readKey(const std::string& path) {
  std::vector<std::uint8_t> bytes;
  // Another program may be writing it right now.
  for (int attempt = 0; attempt < 100 && readWholeFile(path, bytes) == FileError::InUse; ++attempt) usleep(2000);
  Key key;
  if (bytes.size() != key.size()) return std::nullopt;
  std::ranges::copy(bytes, key.begin());
  return key;
}

std::optional<Key> keyOfUser(bool make) {
  const std::string folder = configFolder() + "/folvanta", path = folder + "/secrets-key";
  if (const std::optional<Key> key = readKey(path)) return key;
  Key key;
  if (!make || makeFolder(folder) != FileError::None || RAND_bytes(key.data(), int(key.size())) != 1)
    return std::nullopt;
  File file;
  FileError error = createPrivateFile(path, file);
  if (error == FileError::None) {
    error = writeFile(file, key);
    if (error == FileError::None) error = syncFile(file);
    file.close();
  } else if (error == FileError::Exists) {
    if (const std::optional<Key> other = readKey(path)) return other;
    std::vector<std::uint8_t> bytes;
    if (readWholeFile(path, bytes) != FileError::None) return std::nullopt;  // it may be sound, and passwords need it
    error = replaceWholeFile(path, key);                                     // what is there is no key
  }
  return error == FileError::None ? std::optional(key) : std::nullopt;
}

std::string base64(Bytes bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the toolkit ends it with a zero
  text.resize(
      std::size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(), int(bytes.size()))));
  return text;
}

std::vector<std::uint8_t> bytesOfBase64(std::string_view text) {
  std::vector<std::uint8_t> bytes(text.size() / 4 * 3);
  const int size =
      text.size() % 4 || text.empty()
          ? -1
          : EVP_DecodeBlock(bytes.data(), reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
  const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
  bytes.resize(size < int(padding) ? 0 : std::size_t(size) - padding);
  return bytes;
}

}  // namespace

std::string protect(std::string_view secret) {
  const std::optional<Key> key = keyOfUser(true);
  std::vector<std::uint8_t> sealed(NonceSize + secret.size() + TagSize);
  if (!key || RAND_bytes(sealed.data(), NonceSize) != 1) return {};
  const Coder coder(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  std::uint8_t* text = sealed.data() + NonceSize;
  int size = 0;
  const bool done =
      EVP_EncryptInit_ex(coder.get(), EVP_chacha20_poly1305(), nullptr, key->data(), sealed.data()) == 1 &&
      EVP_EncryptUpdate(coder.get(), text, &size, reinterpret_cast<const unsigned char*>(secret.data()),
                        int(secret.size())) == 1 &&
      EVP_EncryptFinal_ex(coder.get(), text + size, &size) == 1 &&
      EVP_CIPHER_CTX_ctrl(coder.get(), EVP_CTRL_AEAD_GET_TAG, TagSize, text + secret.size()) == 1;
  return done ? std::string(Form) + base64(sealed) : std::string();
}

std::optional<std::string> unprotect(std::string_view stored) {
  if (!stored.starts_with(Form)) return std::nullopt;
  std::vector<std::uint8_t> sealed = bytesOfBase64(stored.substr(Form.size()));
  // The last letter has bits that say nothing; another letter there is damage too.
  if (sealed.size() < NonceSize + TagSize || base64(sealed) != stored.substr(Form.size())) return std::nullopt;
  const std::optional<Key> key = keyOfUser(false);
  if (!key) return std::nullopt;
  std::string secret(sealed.size() - NonceSize - TagSize, '\0');
  auto* text = reinterpret_cast<unsigned char*>(secret.data());
  const Coder coder(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  int size = 0;
  const bool done =
      EVP_DecryptInit_ex(coder.get(), EVP_chacha20_poly1305(), nullptr, key->data(), sealed.data()) == 1 &&
      EVP_DecryptUpdate(coder.get(), text, &size, sealed.data() + NonceSize, int(secret.size())) == 1 &&
      EVP_CIPHER_CTX_ctrl(coder.get(), EVP_CTRL_AEAD_SET_TAG, TagSize, sealed.data() + sealed.size() - TagSize) == 1 &&
      EVP_DecryptFinal_ex(coder.get(), text + size, &size) == 1;
  return done ? std::optional(secret) : std::nullopt;
}

}  // namespace fv
