#include "tours.h"

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "bars/bar.h"
#include "drawing.h"
#include "drawing/view/view_mapping.h"
#include "frame/page/frame_buttons.h"
#include "frame/program/new_publication.h"
#include "frame/window/main_window.h"
#include "frame/window/status_line.h"
#include "model/doors.h"
#include "model/objects/object_lists.h"
#include "pages.h"
#include "platform/desktop/dialogs/file_chooser.h"
#include "platform/desktop/look/theme.h"
#include "platform/desktop/windows/event_loop.h"
#include "platform/files/folders.h"
#include "platform/graphics/image_surface.h"
#include "platform/testing/answers.h"
#include "platform/testing/dialog_user.h"
#include "platform/testing/player.h"
#include "shared/command_ids.h"
#include "shared/paths.h"
#include "shared/program_hub.h"
#include "shared/program_state.h"
#include "web_page.h"

namespace fv::samples {

namespace {

// Nobody sees the pointer of a player. On a button it stands beside what it presses.
void drawPointer(Image& picture, Point at, bool onButton) {
  const std::unique_ptr<Surface> surface = makeImageSurface(picture);
  const PointF middle{double(at.x), double(at.y)};
  if (onButton) stroke(*surface, disc(middle, 21, 21), theme()[Role::Accent], 2.5);
  const double beside = onButton ? 9 : 0;
  const Placed there(*surface, {middle.x + beside, middle.y + beside}, 1.4, 1.4);
  const Path arrow = outline("M0 0L0 16.5L3.8 13L6.3 18.8L9 17.6L6.5 12L11.6 12Z");
  stroke(*surface, arrow, White, 2.2);
  fill(*surface, arrow, Black);
}

enum Item {
  Arrow = 100,
  TextTool = 103,
  FrameTool = 107,
  FrameLink = 164,
  Bold = 250,
  Justify = 293,
  Swatch = 508,
  PointSize = 600,
  IrregularWrap = 958,
  ThreeColumns = 962,
};

struct Pointer {
  Point place;  // in the window
  bool onButton = false;
};

class Tour {
 public:
  explicit Tour(std::string path) : path_(std::move(path)) {
    window().show(ShowState::Normal);
    window().setPlace({0, 0, 1000, 640});
    ResetToUntitledPublication(UnsavedChanges::Drop);
    DispatchMenuCommand(CommandId::PageSizeA5);
    DispatchMenuCommand(CommandId::PageWide);
  }

  // On the page, in points from its corner.
  void click(PointF at) {
    player_.click(view(), seen(at)).run();
    pointAt(view(), seen(at), false);
  }
  void drag(PointF from, PointF to) {
    player_.drag(view(), seen(from), seen(to)).run();
    pointAt(view(), seen(to), false);
  }

  void press(BarSlot slot, int type, int place = 0) {
    const BarItem& item = this->item(slot, type, place);
    const Point middle{(item.rect.left + item.rect.right) / 2, (item.rect.top + item.rect.bottom) / 2};
    const Canvas bar = barOf(slot)->canvas;
    player_.click(bar, middle).run();
    pointAt(bar, middle, true);
  }
  // Below the selected frame, where its text is led on.
  void pressFrameLink() {
    const std::string tip = GetBarItemText(FrameLink, ItemText::Tooltip);
    const Rect all = view().area();
    Rect button;
    for (Point at; at.y < all.bottom; at.y += 10) {
      for (at.x = 0; at.x < all.right; at.x += 10) {
        if (frameButtonTip(at, button) != tip) continue;
        const Point middle{(button.left + button.right) / 2, (button.top + button.bottom) / 2};
        player_.click(view(), middle).run();
        return pointAt(view(), middle, true);
      }
    }
  }
  // In a field of a bar.
  void enter(BarSlot slot, int type, std::string_view value) {
    const BarItem& item = this->item(slot, type);
    item.control.focus();
    item.control.selectText();
    pointAt(barOf(slot)->canvas, {item.rect.right - 12, (item.rect.top + item.rect.bottom) / 2}, true);
    player_.type(value).key(Key::Enter).run();
  }
  void type(std::string_view text) {
    player_.atOnce().type(text).run();
    if (pointer_ && !pointer_->onButton) pointer_.reset();  // it goes while somebody types
  }
  void key(Key key, Modifiers modifiers = {}) { player_.key(key, modifiers).run(); }

  // What was done, and what is seen now for those who can't see it.
  void show(std::string_view heading, std::string_view text, std::string_view seen) {
    player_.wait(2000).run();  // the caret blinks, prompts have gone
    Image picture = pictureOf(window());
    if (pointer_) drawPointer(picture, pointer_->place, pointer_->onButton);
    pointer_.reset();
    const std::string file = path_ + "-" + std::to_string(++steps_) + ".png";
    good_ = good_ && savePicture(picture, file);
    body_ += "<li>\n<h2>" + escaped(heading) + "</h2>\n<p>" + htmlOf(text, HelpFolder) + "</p>\n<img src=\"" +
             GetPathFileName(file) + "\" width=\"" + std::to_string(picture.width()) + "\" height=\"" +
             std::to_string(picture.height()) + "\" alt=\"" + escaped(seen) + "\">\n</li>\n";
  }

  bool write(std::string_view title, std::string_view lead, std::string_view end) const {
    return good_ && writePage(path_ + ".html", {.title = std::string(title),
                                                .body = "<p class=\"lead\">" + htmlOf(lead, HelpFolder) +
                                                        "</p>\n<ol class=\"steps\">\n" + body_ + "</ol>\n<p>" +
                                                        htmlOf(end, HelpFolder) + "</p>\n",
                                                .folder = HelpFolder});
  }

 private:
  static constexpr const char* HelpFolder = "../help/";

  static const Window& window() { return mainWindowParts().window; }
  static Canvas view() { return programState().pageView; }
  static Point seen(PointF onPage) {
    const Point corner = GetListDefaults(shownList()).topLeft;
    return DocToScreenPoint({corner.x + twips(onPage.x), corner.y + twips(onPage.y)});
  }
  void pointAt(const Canvas& canvas, Point point, bool onButton) {
    const Point screen = canvas.toScreen(point);
    const Rect place = window().place();
    pointer_ = {{screen.x - place.left, screen.y - place.top}, onButton};
  }
  static const BarItem& item(BarSlot slot, int type, int place = 0) {
    for (const BarItem& item : barOf(slot)->items()) {
      if (item.type == type && place-- == 0) return item;
    }
    std::fprintf(stderr, "There is no item %d.\n", type);
    std::abort();
  }

  std::string path_, body_;
  Player player_;
  std::optional<Pointer> pointer_;
  int steps_ = 0;
  bool good_ = true;
};

void chooseFile(CommandId command, const std::string& path) {
  Answers answers;
  answers.dialog([&path](Dialog dialog) {
    dialog.item(ChooserName).setText(path);
    clickItem(dialog, DialogOk);
  });
  DispatchMenuCommand(command);
}

bool makeFirstPage(const std::string& folder, const std::string& boat) {
  Tour tour(joinPath(folder, "your-first-page"));
  tour.show("Choose the paper",
            "A new publication is one empty page. Page Size and Orientation in the Page menu give it another shape: "
            "here it is A5, wide. The pink lines show the margins.",
            "The window with an empty page, tools at its left and colors at its right.");

  tour.press(BarSlot::Tools, TextTool);
  tour.click({60, 62});
  tour.press(BarSlot::Context, Bold);
  tour.enter(BarSlot::Context, PointSize, "64");
  tour.type("Harbor Fair");
  tour.show("Type a headline",
            "Press /l103 at the left, then click on the page. Choose a size and /l250 on the bar above the page, and "
            "type.",
            "The words Harbor Fair in large letters at the top of the page. The pointer is at the field for the size.");

  DispatchMenuCommand(CommandId::SelectAll);
  tour.press(BarSlot::Colors, Swatch, 9);
  tour.show("Give it a color",
            "Ctrl+A selects all that you have typed. A color at the right edge changes it. The shades below make the "
            "color lighter.",
            "The headline is blue. The pointer is at the blue swatch.");

  tour.press(BarSlot::Tools, FrameTool);
  tour.drag({60, 150}, {535, 362});
  tour.show("Draw a frame",
            "Longer texts stand in frames. Press /l107 and drag from one corner to the other. If a wizard offers its "
            "help, press Cancel: the frame is there already.",
            "An empty frame below the headline, from margin to margin.");

  tour.press(BarSlot::Tools, TextTool);
  tour.click({200, 250});
  tour.enter(BarSlot::Context, PointSize, "20");
  tour.type(
      "On Saturday, 12 June, the harbor is open to all from ten to six. Walk on board of the old ketches, taste fresh "
      "fish on the quay, and learn to tie a bowline.");
  tour.key(Key::Enter);
  tour.type("The band plays at four. Everybody is welcome, and so are dogs.");
  tour.show("Write in it", "Press /l103 again, click in the frame, and type.",
            "The frame holds two paragraphs about the fair.");

  chooseFile(CommandId::ImportPicture, boat);
  tour.drag({385, 165}, {535, 345});
  tour.show("Bring in a picture",
            "/l900 asks for a file. If a wizard comes first, press Next until it is done. Then drag on the page where "
            "the picture is to stand. This boat came from the Varlo Clipart Browser, which the wizard offers, too.",
            "A sailing boat lies over the right half of the text.");

  tour.press(BarSlot::Context, IrregularWrap);
  tour.show("Let the text run around it", "As long as the picture is selected, /l958 makes the text follow its shape.",
            "The lines of the text end where the sails begin.");

  DispatchMenuCommand(CommandId::PrintPreview);
  tour.show("See it as it will print",
            "Print Preview in the File menu hides all but the page. Click the page number at the bottom left to come "
            "back, then print with /l723.",
            "The finished page without margins, frames and bars.");
  return tour.write("Your First Page", "Eight steps from an empty page to an invitation.",
                    "Save your page with /l721. It asks for a name the first time.");
}

bool makeColumns(const std::string& folder, const std::string& text, const std::string& lighthouse) {
  Tour tour(joinPath(folder, "text-in-columns"));
  tour.press(BarSlot::Tools, TextTool);
  tour.click({60, 62});
  tour.press(BarSlot::Context, Bold);
  tour.enter(BarSlot::Context, PointSize, "36");
  tour.type("The light is back");

  for (const auto& [top, bottom] : {std::pair(115, 225), std::pair(240, 362)}) {
    tour.press(BarSlot::Tools, FrameTool);
    tour.drag({60, double(top)}, {535, double(bottom)});
    tour.press(BarSlot::Context, ThreeColumns);
  }
  tour.show("Draw two frames",
            "Press /l107 and drag over the page, once for each frame. If a wizard offers its help, press Cancel. As "
            "long as a frame is selected, /l962 divides it.",
            "Two frames with three columns each, one below the other, under a headline.");

  tour.press(BarSlot::Tools, Arrow);
  tour.click({62, 117});
  chooseFile(CommandId::ImportText, text);
  tour.show("Fill the first one",
            "Select it with /l100. Import Text in the File menu brings in what you have written elsewhere. If a wizard "
            "comes first, press Next until it is done. The text runs from column to column.",
            "Text in all three columns of the upper frame.");

  tour.press(BarSlot::Tools, TextTool);
  tour.click({90, 130});
  DispatchMenuCommand(CommandId::SelectAll);
  tour.press(BarSlot::Context, Justify);
  tour.enter(BarSlot::Context, PointSize, "13");
  tour.show(
      "Make it easy to read",
      "Press /l103, click in the text, and select all of it with Ctrl+A. Choose a size, and /l293 for two straight "
      "edges. Now there is more text than room: the button below the frame turns amber and shows a plus.",
      "The text is larger and fills the frame. The button below it is amber.");

  tour.pressFrameLink();
  tour.show("Press the plus", "Frames that can take the rest of the text turn green.",
            "The lower frame is green. The pointer is at the button of the upper one.");

  tour.click({300, 300});
  tour.key(Key::Escape);
  tour.show(
      "Press the next frame",
      "The text goes on there, and would do so on any other page. Escape ends it. Whatever you change from now on "
      "moves the text along both frames.",
      "The rest of the text stands in the lower frame.");

  chooseFile(CommandId::ImportPicture, lighthouse);
  tour.drag({330, 245}, {470, 362});
  tour.press(BarSlot::Context, IrregularWrap);
  tour.show("Add a picture", "/l900 places one, and /l958 lets text run around it.",
            "A lighthouse stands in the lower frame, and the lines beside it end at its shape.");
  return tour.write("Text in Columns", "Six steps from a headline to a page of your newsletter.",
                    "Drag the picture about, or a side of a frame: the text finds its new place at once.");
}

}  // namespace

bool makeTours(const std::string& from, const std::string& folder) {
  const Program program;
  const std::string clipart = joinPath(GetPathDirectory(folder), "clipart");
  return makeFirstPage(folder, joinPath(clipart, "Travel/Sailing Boat.wmf")) &&
         makeColumns(folder, joinPath(from, "lighthouse.txt"), joinPath(clipart, "Buildings/Lighthouse.wmf"));
}

}  // namespace fv::samples
