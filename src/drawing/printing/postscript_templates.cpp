#include "drawing/printing/postscript_templates.h"

#include <charconv>
#include <cmath>
#include <vector>

#include "platform/files/decimals.h"

namespace fv {

namespace {

class Expander {
 public:
  Expander(std::string_view pattern, std::span<const TemplateArgument> arguments)
      : rest_(pattern), arguments_(arguments) {}

  std::optional<std::string> expand() {
    while (!rest_.empty()) {
      const char next = take();
      if (next != '%') {
        text_ += next;
      } else if (!escape()) {
        return std::nullopt;
      }
    }
    return std::move(text_);
  }

 private:
  char take() {
    const char next = rest_.empty() ? '\0' : rest_.front();
    rest_.remove_prefix(rest_.empty() ? 0 : 1);
    return next;
  }

  static bool isDigit(char c) { return c >= '0' && c <= '9'; }

  const TemplateArgument* argument() {  // whose number of one or two digits comes next
    if (rest_.empty() || !isDigit(rest_[0])) return nullptr;
    std::size_t index = std::size_t(take() - '0');
    if (!rest_.empty() && isDigit(rest_[0])) index = index * 10 + std::size_t(take() - '0');
    return index < arguments_.size() ? &arguments_[index] : nullptr;
  }

  bool escape() {
    if (!rest_.empty() && isDigit(rest_[0])) return number();
    switch (take()) {
      case '%':
        text_ += '%';
        return true;
      case 'n':
        text_ += "\r\n";
        return true;
      case 'e':
        text_ += "\r\n\x1A";
        return true;
      case 's': {
        const TemplateArgument* found = argument();
        const std::string_view* text = found ? std::get_if<std::string_view>(found) : nullptr;
        if (text) text_ += *text;
        return text;
      }
      case 'I':
        return take() == 'F' && condition();
      default:
        return false;
    }
  }

  bool number() {
    const TemplateArgument* found = argument();
    const float* number = found ? std::get_if<float>(found) : nullptr;
    if (!number) return false;
    std::string digits;
    appendNumber(digits, *number);
    if (digits == "0" && *number < 0) digits = "-0";
    text_ += digits;
    return true;
  }

  bool skipBehind(char mark) {
    const std::size_t at = rest_.find(mark);
    if (at == rest_.npos) return false;
    rest_.remove_prefix(at + 1);
    return true;
  }

  bool condition() {
    if (!skipBehind('%')) return false;
    const TemplateArgument* found = argument();
    const float* number = found ? std::get_if<float>(found) : nullptr;
    if (!number || !skipBehind('=')) return false;
    rest_.remove_prefix(std::min(rest_.find_first_not_of(' '), rest_.size()));
    int wanted = 0;
    if (std::from_chars(rest_.data(), rest_.data() + rest_.size(), wanted).ec != std::errc()) return false;
    if (!skipBehind('(')) return false;
    const std::string_view body = rest_.substr(0, rest_.find(')'));
    if (!skipBehind(')')) return false;
    if (std::trunc(*number) == float(wanted)) text_ += body;
    return true;
  }

  std::string_view rest_;
  std::span<const TemplateArgument> arguments_;
  std::string text_;
};

}  // namespace

std::optional<std::string> PsExpandTemplate(std::string_view pattern, std::span<const TemplateArgument> arguments) {
  return Expander(pattern, arguments).expand();
}

void sendTemplate(Surface& surface, std::string_view pattern, std::initializer_list<double> numbers) {
  std::vector<TemplateArgument> arguments;
  for (const double number : numbers) arguments.emplace_back(float(number));
  if (const std::optional<std::string> text = PsExpandTemplate(pattern, arguments)) surface.postScript(*text);
}

void PsClipPolygon(Surface& surface, std::span<const Point> points) {
  if (points.empty()) return;
  std::string text = "newpath\n";
  for (const Point& point : points) {
    text += (&point == points.data() ? "" : " ") + std::to_string(point.x) + " " + std::to_string(point.y) +
            (&point == points.data() ? " moveto" : " lineto");
  }
  surface.postScript(text + " closepath clip\n");
}

}  // namespace fv
