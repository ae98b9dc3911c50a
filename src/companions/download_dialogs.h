// The questions and the progress of pictures that are fetched from the Internet.
#pragma once

#include <memory>
#include <optional>
#include <string>

namespace fv::companions {

struct DownloadChoice {
  bool wholeCategory = false;
  std::string folder;  // it is there, and can be written to
};
std::optional<DownloadChoice> askDownload();  // none: the user gave up

// Open as long as it lives.
class DownloadProgress {
 public:
  DownloadProgress();
  ~DownloadProgress();

  void setText(const std::string& text);  // of the next picture; the bar begins anew
  void setPosition(int percent);
  bool goesOn();  // lets windows paint and the user press Abort

 private:
  struct Window;
  std::unique_ptr<Window> window_;
};

}  // namespace fv::companions
