/*
 * Builds the template of a folded card in a fixed order: the choices that the user answers, the
 * colors and styles that later lines call by name, the objects of page 1 (the outside) and of page
 * 2 (the inside), and last the file. Texts take the answers through numbers in braces, counted
 * from 0 in the order of the choices, so {0} starts as Emma and {1} as all of us. Objects go to
 * the page that was last turned to.
 */
#include "template_sources.h"

namespace fv::samples {

// A sheet lies on its side and is folded once: outside the back and the front, inside the greeting.
static constexpr double Wide = 841.9, High = 595.3, Fold = Wide / 2;

bool makeBirthdayCard(const TemplateSources& sources) {
  Pages pages({.wide = true, .count = 2, .margin = 36});
  pages.addChoice("[L]Whose birthday is it?", "Emma");
  pages.addChoice("[L]Who sends the card?", "all of us");
  // The first of these four is also the picture placed on the front below, so the two must be
  // changed together.
  pages.addChoice("[P]Which picture shall be on the card?",
                  "4, Celebrations/Birthday Cake.wmf, Celebrations/Balloons.wmf, Celebrations/Gift.wmf, "
                  "Celebrations/Party Hat.wmf");
  pages.defineColor("Berry", "b8323f");
  pages.defineColor("Plum", "4a2c4d");
  pages.defineColor("Cream", "fff6e6");
  pages.defineColor("Teal", "2f8f89");
  pages.defineStyle(
      "Text", "",
      {font("P052"), size(18.5, 27), color("Plum"), aligned(TextAlignment::Centered), unbroken(), below(10)});
  pages.defineStyle("Happy", "Text", {size(58, 58), color("Berry"), letters(Bold | Italic), below(0)});
  pages.defineStyle("Name", "Text", {size(30, 36), letters(Italic), below(0)});
  pages.defineStyle("Greeting", "Text", {size(26, 34), color("Berry"), letters(Bold | Italic), below(14)});
  pages.defineStyle("Small", "Text", {size(10, 14)});

  pages.addBox({0, 0, Wide, High}, {.fill = "Cream"});
  pages.addDrawing({Fold, 0, Wide, 170}, sources.drawing("Bunting.svg"));
  pages.addPicture({Fold + 110, 176, Wide - 110, 372}, sources.picture("Celebrations/Birthday Cake.wmf"));
  // The word before a bar is the style and the rest of the line is text, so the first "Happy"
  // picks the style and the second is printed.
  pages.addText({Fold + 20, 392, Wide - 20, 512}, "Happy|Happy\nHappy|birthday,");
  pages.addText({Fold + 20, 516, Wide - 20, 556}, "Name|dear {0}!");
  pages.addText({60, 540, Fold - 60, 560}, "Small|Made for {0} by {1}");

  pages.turnTo(2);
  pages.addBox({0, 0, Fold, High}, {.fill = "Cream"});
  pages.addDrawing({0, 0, Fold, High}, sources.drawing("Confetti.svg"));
  pages.addText({Fold + 50, 140, Wide - 50, 420},
                "Greeting|Dear {0},\n"
                "Text|May the candles be many, the cake be large and the washing-up be somebody else’s.\n"
                "Text|We are glad that you were born, and that you live within singing distance.");
  pages.addText({Fold + 50, 420, Wide - 50, 490}, "Text|With love from\nName|{1}");
  return pages.save(sources.file("birthday-card.fvx"), "A card to fold, with a name and a picture of your choice.");
}

}  // namespace fv::samples
