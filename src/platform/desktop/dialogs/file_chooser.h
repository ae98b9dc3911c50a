// Where files are picked: a dialog like any other, with a list of a folder's files. Its listener also hears of another
// folder, selection and type, and can refuse the choice.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/desktop/dialogs/dialog.h"
#include "platform/desktop/dialogs/message_box.h"

namespace fv {

struct FileType {
  std::string name;
  std::string pattern;  // "*.bmp;*.dib"
};
bool matchesAny(std::string_view name, std::string_view patterns);

// The controls that a chooser looks after. A dialog of the program's own may have only some of them.
enum FileChooserItem : int {
  ChooserSelectAll = 101,  // of a request for several files
  ChooserReadOnly = 1040,  // hidden until the program gives it a text
  ChooserTypeLabel = 1089,
  ChooserPlaceLabel = 1091,
  ChooserFiles = 1120,  // with the folders, unless there is a list for these
  ChooserFolders = 1121,
  ChooserType = 1136,
  ChooserPlaces = 1137,  // the folder, those above it and the usual places
  ChooserName = 1152,
  ChooserParent = 1153,
  ChooserNewFolder = 600,
};

struct FileRequest {
  bool saving = false;
  bool mustExist = true;     // an opened file
  bool askOverwrite = true;  // a saved one
  bool pickFolder = false;   // the answer is the folder marked in the list, else the one on show
  bool several = false;      // files to open, chosen with Control, Shift or all at once
  std::string folder;
  std::string name;
  std::string extension;  // given to a name that has none
  std::vector<FileType> types;
  int type = 0;
  // A part joins the usual dialog, what it paints at the side; a whole dialog takes its place.
  DialogDescription dialog;
  std::function<void()> help;  // on F1
};

class FileChooser;

class FileListener : public DialogListener {
 public:
  virtual void folderChanged(FileChooser&) {}
  virtual void selectionChanged(FileChooser&) {}
  virtual void typeChanged(FileChooser&) {}
  // The file that is written under a chosen name; the user is asked before it takes the place of an older one.
  virtual std::string written(const std::string& path) { return path; }
  // The choice has passed the chooser's own checks. False keeps the dialog open.
  virtual bool accepts(FileChooser&) { return true; }

  FileChooser* chooser = nullptr;  // while the dialog is there
};

class FileChooser : private DialogListener {
 public:
  FileChooser(const FileRequest& request, FileListener& listener);
  ~FileChooser() override;

  // The chosen path, empty when the user gave up.
  std::string run(const Window& owner);
  const std::vector<std::string>& chosen() const { return chosen_; }  // all of them, after run

  const std::string& folder() const { return folder_; }  // without a "/" at its end
  bool setFolder(const std::string& folder);             // false when it can't be read
  void refresh();                                        // the folder has changed

  std::string selected() const;  // path of the entry in the list; empty without one
  std::string path() const;      // what would be chosen now, from the name typed
  std::vector<std::string> paths() const;

  int type() const { return type_; }
  void setType(int type);
  const std::string& extension() const { return extension_; }
  void setExtension(std::string_view extension);  // also of the name typed
  void setPattern(std::string_view pattern);      // in place of that of the type

 private:
  struct Entry {
    std::string name;
    std::uint64_t size = 0;
    std::int64_t modified = 0;
    bool folder = false;
  };
  struct Place {
    std::string path;
    std::string name;
    std::string icon;
    int depth = 0;
  };

  bool opening(Dialog dialog) override;
  void command(Dialog dialog, int id, int notification) override;
  int page(Dialog dialog, int notification) override { return listener_.page(dialog, notification); }
  bool step(Dialog dialog, int id, int steps) override { return listener_.step(dialog, id, steps); }
  void scroll(Dialog dialog, int id, ScrollStep step, int position) override {
    listener_.scroll(dialog, id, step, position);
  }
  void paint(Dialog dialog, int id, Surface& surface) override { listener_.paint(dialog, id, surface); }
  bool mouse(Dialog dialog, const MouseEvent& event) override { return listener_.mouse(dialog, event); }
  void timer(Dialog dialog, int number) override { listener_.timer(dialog, number); }
  void closed(Dialog dialog) override;

  // Names from the list need not be text that a field can hold.
  struct TakenNames {
    std::vector<std::string> names;
    std::string shown;  // in the field
  };
  void takeSelected();
  std::string typedPath(std::string name) const;

  bool ownDialog() const { return request_.dialog.kind == DialogKind::Dialog && request_.dialog.id != 0; }
  void showPlaces();
  void showFiles();
  void paintEntry(Surface& surface, const EntryPaint& place, const Entry& entry) const;
  void paintPlace(Surface& surface, const EntryPaint& place) const;
  void openSelected();
  void makeFolderHere();
  void accept();
  bool checkPath(const std::string& chosen);
  BoxAnswer tell(const std::string& text, unsigned type);
  void keepOpen(const std::string& message, const std::string& name);

  FileRequest request_;
  FileListener& listener_;
  Dialog dialog_;
  std::string folder_;
  std::string extension_;
  std::string pattern_;
  int type_ = 0;
  std::vector<Entry> files_;    // of the list of files
  std::vector<Entry> folders_;  // of a list of their own
  std::vector<Place> places_;
  TakenNames taken_;
  std::vector<std::string> chosen_;
};

// With the usual dialog and nothing else to ask.
std::string chooseFile(const Window& owner, const FileRequest& request);
std::vector<std::string> chooseFiles(const Window& owner, FileRequest request);

}  // namespace fv
