// Tells how far work on the server is, and takes Cancel.
#pragma once

#include <memory>
#include <string_view>

namespace fv::ftppublish {

class CopyProgressDialog {
 public:
  explicit CopyProgressDialog(std::string_view caption);
  ~CopyProgressDialog();
  CopyProgressDialog(const CopyProgressDialog&) = delete;
  CopyProgressDialog& operator=(const CopyProgressDialog&) = delete;

  void setCaption(std::string_view caption);
  void showStatus(std::string_view status, std::string_view detail);
  void setPosition(int percent);
  bool isCancelled() const;  // from the click on, as long as the window lives

 private:
  struct Listener;
  std::shared_ptr<Listener> listener_;
};

}  // namespace fv::ftppublish
