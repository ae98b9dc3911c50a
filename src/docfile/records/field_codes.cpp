#include "docfile/records/field_codes.h"

#include <algorithm>
#include <array>

namespace fv {

int FieldCodeFromNumber(int number) {
  if (number <= 0) return number;
  if (number <= DateFormatCount) return fieldCode(FieldKind::Date, number - 1);
  number -= DateFormatCount;
  if (number <= TimeFormatCount) return fieldCode(FieldKind::Time, number - 1);
  return int(FieldKind::Time) + number - TimeFormatCount;
}

// ---- Dates and times

static constexpr std::array<const char*, DateFormatCount> DatePictures{
    "d/M/yy",   "dd MMMM yyyy", "M/d/yy", "dddd, MMMM d, yyyy", "d MMMM, yyyy", "MMMM d, yyyy",
    "d-MMM-yy", "MMMM, yy",     "MMM yy"};
static constexpr std::array<const char*, TimeFormatCount> TimePictures{"HH:mm:ss", "HH:mm", "h:mm AP", "h:mm:ss AP"};

template <std::size_t Count>
static const char* pictureOf(const std::array<const char*, Count>& pictures, int format) {
  return pictures[std::size_t(std::clamp(format, 0, int(Count) - 1))];
}

std::string FormatFieldDate(const LocalTime& time, int format) {
  return formatDate(time, pictureOf(DatePictures, format));
}
std::string FormatFieldTime(const LocalTime& time, int format) {
  return formatTime(time, pictureOf(TimePictures, format));
}

template <class Format>
static std::optional<int> formatThatGives(const std::string& text, int count, Format format) {
  const LocalTime now = localTime();
  for (int i = 0; i < count; ++i) {
    if (format(now, i) == text) return i;
  }
  return std::nullopt;
}

std::optional<int> MatchLocaleDateFormat(DateStyle style) {
  return formatThatGives(formatDate(localTime(), style), DateFormatCount - 1, FormatFieldDate);
}
std::optional<int> MatchLocaleTimeFormat() {
  return formatThatGives(formatTime(localTime(), false), TimeFormatCount - 1, FormatFieldTime);
}

}  // namespace fv
