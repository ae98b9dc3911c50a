// Texts and dialogs of the FTP windows. Whoever brings them in another language puts "strings.tsv" and ".dialog" files,
// in the form of resources/, into a folder "Hoistrx" beside the library.
#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <string_view>

#include "platform/desktop/dialogs/dialog_description.h"
#include "platform/desktop/dialogs/message_box.h"
#include "platform/desktop/windows/window.h"
#include "shared/strings.h"

namespace fv {
enum class DialogId : int;
}

namespace fv::ftppublish {

// In force while it lives. What is missing or damaged in the folder the library has itself.
class ResourceLibrary {
 public:
  explicit ResourceLibrary(const std::string& folder);
  ~ResourceLibrary();
  ResourceLibrary(const ResourceLibrary&) = delete;
  ResourceLibrary& operator=(const ResourceLibrary&) = delete;

 private:
  friend std::string_view textOf(StringId id);
  friend DialogDescription dialogOf(DialogId id);

  void readTexts(std::string_view table);

  std::map<int, std::string> texts_;
  std::map<int, DialogDescription> dialogs_;
  ResourceLibrary* previous_;
};

std::string_view textOf(StringId id);
std::string filledText(StringId id, std::initializer_list<TextValue> values);
DialogDescription dialogOf(DialogId id);

// A box of the library, over the window that is in front.
BoxAnswer showBox(std::string_view text, unsigned type);
BoxAnswer showBox(StringId text, unsigned type = BoxOk);

}  // namespace fv::ftppublish
