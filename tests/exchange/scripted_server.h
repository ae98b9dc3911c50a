// An embedded object whose other side is the test: it saves and closes it, in a window of its own or in its place.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "frame/page/embedded_server.h"
#include "shared/storages.h"

namespace fv {

class ScriptedObject final : public EmbeddedObject {
 public:
  static constexpr std::string_view ClassId = "Test.Script", Words = "Words";

  explicit ScriptedObject(EmbeddedSite& site) : site(site) { open = this; }
  ~ScriptedObject() override {
    if (open == this) open = nullptr;
  }
  bool load(const Storage& from) override { return readWholeStream(from, Words, words) == FileError::None; }
  FileError save(Storage& to) override { return writeWholeStream(to, Words, words); }
  bool run(int) override {
    if (inPlace) canvas = site.editInPlace(std::exchange(inPlace, {}).value());
    return true;
  }
  EmbeddedChange lookForChange(EmbeddedLook) override { return std::exchange(change, EmbeddedChange::None); }
  PictureSource picture() override { return {{}, Image(20, 10, 32)}; }
  Size size() override { return {}; }
  void setSize(Size size) override { write(std::to_string(size.width)); }
  bool setData(const DataObject& data) override { return write(data.text()), true; }

  void write(std::string_view text) { words.assign(text.begin(), text.end()); }

  EmbeddedSite& site;
  std::vector<std::uint8_t> words;
  EmbeddedChange change = EmbeddedChange::None;
  Canvas canvas;  // while it is edited in its place

  static inline ScriptedObject* open = nullptr;             // the last one that was made
  static inline std::optional<InPlaceObject> inPlace = {};  // what the next one that runs brings along
};

inline void registerScriptedObjects() {
  registerEmbeddedClass(
      {.id = std::string(ScriptedObject::ClassId), .name = "Script", .hasWindow = true, .make = [](EmbeddedSite& site) {
         return std::make_unique<ScriptedObject>(site);
       }});
}

}  // namespace fv
