/*
 * Turns the text of an FTP listing into entries with name, size, time and kind. The text is cut
 * into lines, and the first characters of each line decide whether it is read as facts, as a
 * Windows line or as a Unix line. These readers take words off the front of a view and hand
 * numbers, months and hours to small helpers, which report failure through an empty optional or a
 * 0. A line that can't be read costs only itself, and a time that makes no sense becomes 0 while
 * its entry stays.
 */
#include "platform/files/ftp_listing.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <ctime>

#include "platform/files/ascii.h"

namespace fv {

namespace {

constexpr std::int64_t Day = 86'400;

// The whole text has to be the number: "12a", " 12" and an empty text give none. A minus sign
// passes for int, so callers still have to check the range.
template <class Number>
std::optional<Number> numberIn(std::string_view text) {
  Number number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return number;
}

// The next word of a line; the blanks in front of it go, the one behind it stays.
std::string_view takeWord(std::string_view& line) {
  // At the end of the line find_first_not_of gives npos; the min turns that into the length, so an
  // exhausted line yields an empty word and stays empty.
  line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
  const std::string_view word = line.substr(0, line.find(' '));
  line.remove_prefix(word.size());
  return word;
}

struct Moment {
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;
};

// mktime and timegm carry values that are too large over into the next unit instead of refusing
// them, so month 13 would quietly become January. The second may be 61 to leave room for leap
// seconds.
bool isSound(const Moment& at) {
  return at.year >= 1970 && at.year < 3000 && at.month >= 1 && at.month <= 12 && at.day >= 1 && at.day <= 31 &&
         at.hour >= 0 && at.hour < 24 && at.minute >= 0 && at.minute < 60 && at.second >= 0 && at.second < 62;
}

// Facts are in universal time; the other listings name no zone and are taken as local time. 0
// stands for a time that isn't known, as in FtpEntry.
std::int64_t secondsAt(const Moment& at, bool universal) {
  if (!isSound(at)) return 0;
  std::tm parts{};
  parts.tm_year = at.year - 1900;
  parts.tm_mon = at.month - 1;
  parts.tm_mday = at.day;
  parts.tm_hour = at.hour;
  parts.tm_min = at.minute;
  parts.tm_sec = at.second;
  // Lets mktime find out by itself whether daylight saving time held on that day.
  parts.tm_isdst = -1;
  return universal ? timegm(&parts) : mktime(&parts);
}

// "20261231202405", perhaps with a fraction behind it.
std::int64_t factTime(std::string_view digits) {
  if (digits.size() < 14) return 0;
  const auto part = [&](std::size_t from, std::size_t count) {
    // A part that is no number becomes -1, which isSound refuses, so the whole time turns to 0.
    return numberIn<int>(digits.substr(from, count)).value_or(-1);
  };
  return secondsAt({part(0, 4), part(4, 2), part(6, 2), part(8, 2), part(10, 2), part(12, 2)}, true);
}

// "type=file;size=3;modify=20261231202405; name"
std::optional<FtpEntry> readFacts(std::string_view line) {
  const std::size_t end = line.find(' ');
  if (end == line.npos) return std::nullopt;
  FtpEntry entry;
  entry.name = line.substr(end + 1);
  for (std::string_view facts = line.substr(0, end); !facts.empty();) {
    const std::string_view fact = facts.substr(0, facts.find(';'));
    // Takes the ';' too where there is one; the last fact may lack it.
    facts.remove_prefix(std::min(facts.size(), fact.size() + 1));
    const std::size_t equals = std::min(fact.find('='), fact.size());
    const std::string_view name = fact.substr(0, equals);
    // Only the first '=' parts name and value, so "type=OS.unix=slink:/there" keeps
    // "OS.unix=slink:/there" as its value, which the test for links below relies on.
    const std::string_view value = fact.substr(std::min(equals + 1, fact.size()));
    if (sameAscii(name, "size")) entry.size = numberIn<std::uint64_t>(value).value_or(0);
    if (sameAscii(name, "modify")) entry.modified = factTime(value);
    if (!sameAscii(name, "type")) continue;
    // The folder itself and the one above it are no entries.
    if (sameAscii(value, "cdir") || sameAscii(value, "pdir")) return std::nullopt;
    entry.folder = sameAscii(value, "dir");
    entry.link = value.size() >= 8 && sameAscii(value.substr(0, 8), "os.unix=");
  }
  return entry;
}

// "20:24" or "08:24PM"
bool readHour(std::string_view text, Moment& at) {
  const std::size_t colon = text.find(':');
  if (colon == text.npos) return false;
  const auto hour = numberIn<int>(text.substr(0, colon));
  const auto minute = numberIn<int>(text.substr(colon + 1, 2));
  if (!hour || !minute) return false;
  const std::string_view half = text.substr(std::min(colon + 3, text.size()));
  // The remainder puts twelve o'clock right: "12:05AM" is 0:05, "12:05PM" is 12:05 and "08:24PM"
  // is 8 + 12 = 20.
  at.hour = half.empty() ? *hour : *hour % 12 + (lowerAscii(half.front()) == 'p' ? 12 : 0);
  at.minute = *minute;
  return true;
}

// From 1 to 12, whatever the case of the letters; 0 when the word is no month.
int monthOf(std::string_view word) {
  constexpr std::array names = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  const auto found = std::ranges::find_if(names, [&](std::string_view name) { return sameAscii(name, word); });
  return found == names.end() ? 0 : int(found - names.begin()) + 1;
}

// "Dec 31 20:24" is the last such day before tomorrow, "Dec 31  2025" tells its year.
std::optional<std::int64_t> readUnixTime(int month, std::string_view day, std::string_view last, std::int64_t now) {
  const auto number = numberIn<int>(day);
  if (!number) return std::nullopt;
  Moment at{.month = month, .day = *number};
  if (const auto year = numberIn<int>(last)) {
    at.year = *year;
    return secondsAt(at, false);
  }
  if (!readHour(last, at)) return std::nullopt;
  // The server's clock may run ahead of this one by its time zone, so times up to a day from now
  // still count as past. On January 1, 2026, "Dec 31 20:24" is first tried in 2026, lies beyond
  // that day and so falls to 2025.
  const std::time_t from = std::time_t(now + Day);
  std::tm latest{};
  localtime_r(&from, &latest);
  at.year = latest.tm_year + 1900;
  if (secondsAt(at, false) > now + Day) --at.year;
  return secondsAt(at, false);
}

// "-rw-r--r-- 1 owner group 4000 Dec 31 20:24 my file.gif". Owners may be missing or have blanks in their names, so the
// month, with the size before it, is what holds the line.
std::optional<FtpEntry> readUnixLine(std::string_view line, std::int64_t now) {
  FtpEntry entry;
  entry.folder = line.front() == 'd';
  entry.link = line.front() == 'l';
  std::string_view before = takeWord(line);
  // Each word is tried as a month, with the word before it as the size. In "1 may users 4000 Dec
  // 31 20:24 a.gif" the owner "may" follows a number, but "users" is no day, so the search goes on
  // to "Dec" behind 4000.
  for (std::string_view word = takeWord(line); !word.empty(); before = word, word = takeWord(line)) {
    const auto size = numberIn<std::uint64_t>(before);
    const int month = size ? monthOf(word) : 0;
    if (month == 0) continue;
    // Day and time are taken from a copy, so that a false month leaves the line untouched for the
    // next try.
    std::string_view rest = line;
    const std::string_view day = takeWord(rest);
    const auto time = readUnixTime(month, day, takeWord(rest), now);
    if (!time || rest.size() < 2) continue;
    entry.size = *size;
    entry.modified = *time;
    // Just one blank parts time and name; more of them belong to the name.
    entry.name = rest.substr(1);
    // A link is listed as "name -> target", and only the name is kept.
    if (entry.link) entry.name.resize(std::min(entry.name.find(" -> "), entry.name.size()));
    return entry;
  }
  return std::nullopt;
}

// "12-31-26  08:24PM       <DIR>          pics"
std::optional<FtpEntry> readWindowsLine(std::string_view line) {
  const std::string_view date = takeWord(line);
  const std::string_view hour = takeWord(line);
  const std::string_view size = takeWord(line);
  Moment at;
  if (date.size() < 8 || date[2] != '-' || date[5] != '-' || !readHour(hour, at)) return std::nullopt;
  at.month = numberIn<int>(date.substr(0, 2)).value_or(0);
  at.day = numberIn<int>(date.substr(3, 2)).value_or(0);
  at.year = numberIn<int>(date.substr(6)).value_or(0);
  // Years of two digits: 26 is 2026, 69 is 2069, 70 is 1970. Years of four digits stay as they
  // are.
  if (at.year < 100) at.year += at.year < 70 ? 2000 : 1900;
  FtpEntry entry;
  entry.folder = size == "<DIR>";
  const auto bytes = numberIn<std::uint64_t>(size);
  if (!entry.folder && !bytes) return std::nullopt;
  entry.size = bytes.value_or(0);
  entry.modified = secondsAt(at, false);
  line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
  entry.name = line;
  return entry;
}

// An '=' before the first blank marks facts; a blank at the very start means a line of facts
// without any, where only the name follows. A digit begins the date of a Windows line. The rest is
// tried as Unix, where a line such as "total 12" fails for want of a month.
std::optional<FtpEntry> readLine(std::string_view line, std::int64_t now) {
  if (line.empty()) return std::nullopt;
  if (line.find('=') < line.find(' ') || line.front() == ' ') return readFacts(line);
  if (line.front() >= '0' && line.front() <= '9') return readWindowsLine(line);
  return readUnixLine(line, now);
}

// Names come back to the server in commands, and one day may name files here.
bool isPlainName(std::string_view name) {
  return !name.empty() && name != "." && name != ".." && std::ranges::none_of(name, [](char letter) {
    // The cast keeps letters beyond ASCII, which are negative where char is signed, from counting
    // as control characters.
    return (std::uint8_t(letter) < ' ') || letter == '/' || letter == '\\' || letter == 127;
  });
}

}  // namespace

std::optional<std::vector<FtpEntry>> readFtpListing(std::string_view listing, std::int64_t now) {
  std::vector<FtpEntry> entries;
  while (!listing.empty()) {
    std::string_view line = listing.substr(0, listing.find('\n'));
    listing.remove_prefix(std::min(listing.size(), line.size() + 1));
    if (line.ends_with('\r')) line.remove_suffix(1);
    std::optional<FtpEntry> entry = readLine(line, now);
    if (!entry || !isPlainName(entry->name)) continue;
    // Counted only once another usable entry is at hand: exactly MostFtpEntries still pass, and
    // lines left out don't count.
    if (entries.size() == MostFtpEntries) return std::nullopt;
    entries.push_back(std::move(*entry));
  }
  return entries;
}

}  // namespace fv
