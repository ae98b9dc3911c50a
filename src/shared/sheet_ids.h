// Property sheets and wizards. A sheet with several pages has the number of its caption.
#pragma once

namespace fv {

struct SheetId {
  enum : int {
    BulletsAndNumbering = 2850,
    DroppedCaps = 2851,
    UpdateDefaults = 2852,
    Preferences = 2854,
    Spacing = 2855,
    LayoutChecker = 2859,
    Startup = 2860,
    HeadersAndFooters = 2861,
    Frame = 2862,
    ProofReader = 2863,
    SpellingChecker = 2864,
    PaperDesigns = 2865,
    ImportPicture = 2866,
    ImportText = 2867,
    Properties = 2868,
    AnimatedMarquee = 2870,
    TableOfContents = 2871,
    AnimatedGif = 2872,
    Calendar = 2873,
    Index = 2874,
    SiteProperties = 2875,
    PictureProperties = 2876,
    PhotoOptimizer = 2877,
    Template = 2878,  // what it asks
    StoryToolbars = 10066,
  };
};

}  // namespace fv
