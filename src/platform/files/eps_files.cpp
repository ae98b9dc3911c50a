#include "platform/files/eps_files.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <functional>

#include "platform/files/files.h"

namespace fv {

namespace {

constexpr std::uint32_t HeaderMark = 0xC6D3D0C5;
constexpr std::size_t CommentsEnd = 1 << 16;  // no file has more in front of its first command

bool isPrintable(std::uint8_t byte) { return byte >= 32 && byte < 127; }

// Line ends and the like may stand in front.
std::optional<std::size_t> postScriptStart(Bytes text) {
  const auto first = std::ranges::find_if(text, isPrintable);
  const auto at = std::size_t(first - text.begin());
  if (text.size() - at < 2 || text[at] != '%' || text[at + 1] != '!') return std::nullopt;
  return at;
}

// A file ends with a line end or the mark of an end, which a printer would take for its own.
std::uint64_t lengthWithoutMark(std::uint64_t length, std::uint8_t last) {
  const bool mark = last == '\n' || last == '\r' || last == 4 || last == 26;
  return length > 0 && mark ? length - 1 : length;
}

std::optional<EpsFile::Box> parseBox(std::string_view numbers) {
  std::array<int, 4> box;
  for (int& side : box) {
    const std::size_t start = std::min(numbers.find_first_of("-0123456789"), numbers.size());
    numbers.remove_prefix(start);
    const auto read = std::from_chars(numbers.data(), numbers.data() + numbers.size(), side);
    if (read.ec != std::errc()) return std::nullopt;
    numbers.remove_prefix(std::size_t(read.ptr - numbers.data()));
    const std::size_t fraction = std::min(numbers.find_first_not_of(".0123456789"), numbers.size());
    numbers.remove_prefix(fraction);
  }
  constexpr int Largest = 100'000;  // points
  const bool sound = std::ranges::all_of(box, [](int side) { return std::abs(std::int64_t(side)) <= Largest; });
  if (!sound || box[2] <= box[0] || box[3] <= box[1]) return std::nullopt;
  return EpsFile::Box{box[0], box[1], box[2], box[3]};
}

// It stands among the comments that begin the file.
std::optional<EpsFile::Box> findBox(std::string_view text) {
  constexpr std::string_view Name = "%%BoundingBox:";
  constexpr std::size_t LongestLine = 256;
  while (text.starts_with('%')) {
    const std::size_t end = text.find_first_of("\r\n");
    const std::string_view line = text.substr(0, end);
    if (line.starts_with(Name)) return parseBox(line.substr(Name.size()));
    if (end == text.npos || end > LongestLine) break;
    text.remove_prefix(end);
    text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
  }
  return std::nullopt;
}

// Reads as much of the file as is asked for; less at its end.
using Part = std::function<std::vector<std::uint8_t>(std::uint64_t place, std::size_t count)>;

std::optional<EpsFile> read(std::uint64_t size, const Part& part) {
  EpsFile eps;
  const std::vector<std::uint8_t> first = part(0, 30);
  ByteReader header(first);
  eps.header = header.u32() == HeaderMark && first.size() == 30;
  eps.length = size;
  if (eps.header) {
    eps.start = header.u32(), eps.length = header.u32();
    const std::uint64_t metafile = header.u32(), metafileLength = header.u32();
    const std::uint64_t tiff = header.u32(), tiffLength = header.u32();
    eps.metafilePreview = metafile && metafileLength;
    eps.previewStart = eps.metafilePreview ? metafile : tiff;
    eps.previewLength = eps.metafilePreview ? metafileLength : tiffLength;
    if (eps.start + eps.length > size || eps.previewStart + eps.previewLength > size) return std::nullopt;
  }
  const std::vector<std::uint8_t> text = part(eps.start, std::size_t(std::min<std::uint64_t>(eps.length, CommentsEnd)));
  const std::optional<std::size_t> at = postScriptStart(text);
  if (!at) return std::nullopt;
  const std::optional<EpsFile::Box> box = findBox(asText(text).substr(*at));
  if (!box) return std::nullopt;
  eps.box = *box;
  eps.start += *at, eps.length -= *at;
  const std::vector<std::uint8_t> last = part(eps.start + eps.length - 1, 1);
  if (!last.empty()) eps.length = lengthWithoutMark(eps.length, last[0]);
  return eps;
}

}  // namespace

bool beginsPostScript(Bytes start) { return postScriptStart(start).has_value(); }

std::optional<EpsFile> readEpsFile(Bytes file) {
  return read(file.size(), [file](std::uint64_t place, std::size_t count) {
    const Bytes part = file.subspan(std::min<std::uint64_t>(place, file.size()));
    return std::vector<std::uint8_t>(part.begin(), part.begin() + std::ptrdiff_t(std::min(count, part.size())));
  });
}

std::optional<EpsFile> readEpsFile(const std::string& path) {
  File file;
  if (openFile(path, FileAccess::Read, file) != FileError::None) return std::nullopt;
  return read(fileSize(file), [&file](std::uint64_t place, std::size_t count) {
    std::vector<std::uint8_t> part(count);
    std::size_t got = 0;
    if (readFileAt(file, place, part, got) != FileError::None) got = 0;
    part.resize(got);
    return part;
  });
}

}  // namespace fv
