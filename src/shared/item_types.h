// The items of bars of which more is known than their row in resources/bar-items.tsv says. Tools are called by their
// Tool, boxes for place and size by their GeometryBox.
#pragma once

namespace fv {

struct ItemType {
  enum : int {
    // Of bars themselves
    Accept = 121,  // what is being entered
    Discard = 122,
    GroupObjects = 123,
    CloseBar = 124,  // these two on captions, never among the items in memory
    RollUpBar = 125,
    EarlierColors = 126,
    LaterColors = 127,
    BarEntry = 140,  // shows and hides the bar that its value names
    SlidersPage = 141,
    ValuesPage = 142,
    PositionPage = 143,

    // The view
    PreviousPage = 151,
    NextPage = 152,
    ZoomOut = 153,
    ZoomIn = 154,
    Panning = 159,
    Snapping = 160,
    BarList = 162,
    FrameButton = 164,
    MenuLevel = 170,
    RulerOrigin = 201,

    // On the story editor's window, some of them on others, too
    StoryBold = 202,
    StoryItalic = 203,
    StoryUnderline = 204,
    Cut = 255,
    Copy = 256,
    Paste = 257,
    Undo = 258,
    StorySpelling = 259,
    StoryFind = 260,
    StoryThesaurus = 261,
    StoryOk = 262,
    StoryCancel = 263,
    StoryCount = 264,
    StoryProofReader = 265,
    StoryHelp = 266,
    StoryAutoCorrect = 269,
    StoryCodes = 270,
    StoryStyleNames = 272,
    StoryLayout = 273,
    StoryWrongWords = 274,
    StorySelectAll = 275,
    StoryIndexMark = 276,

    // Paragraphs
    MoreProperties = 281,
    DropCap = 300,
    RaisedCap = 301,
    BulletList = 302,
    NumberList = 303,

    // Texts of the status line, lists and panels
    Zoom = 500,
    Page = 501,
    Hint = 502,
    StatusPanel = 503,
    Guide = 504,
    Color = 508,
    AddressFields = 513,
    TextFields = 514,
    Styles = 519,
    QuickHelp = 520,
    Signs = 521,
    InsertType = 522,  // what the list beside it offers
    Slider = 523,
    FrameInfo = 524,
    ObjectInfo = 525,
    Shade = 527,
    Tabs = 528,

    // Fields with a value; value_setups.cpp names the others
    PointSize = 600,
    FontName = 603,
    Leading = 606,
    StyleOfText = 643,
    LineKind = 653,
    PictureColor = 655,
    FrameColumns = 666,
    MoveUp = 670,
    MoveDown = 671,
    MoveLeft = 672,
    MoveRight = 673,
    AnyShade = 807,

    // The portfolio
    Previews = 800,
    DesignCategories = 810,
    DesignNames = 811,

    // Text wrap, frames and lines
    WrapOff = 950,
    WrapOutside = 951,
    WrapInside = 952,
    GivesWay = 954,
    SquareWrap = 957,
    IrregularWrap = 958,
    OneColumn = 960,
    ThreeColumns = 962,
    FrameBefore = 963,  // on the properties, as the two below a frame that follow
    FrameBehind = 964,
    PreviousFrame = 965,
    NextFrame = 966,
    AutoFit = 967,
    Enlarge = 968,
    Shrink = 969,
    NoLine = 980,
    ThickestLine = 984,
  };
};

}  // namespace fv
