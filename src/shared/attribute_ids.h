// The numbers by which lines, shapes, pictures and text know their attributes. Commands, drags, settings and stories
// refer to an attribute by the same number.
#pragma once

namespace fv {

enum class AttributeId : int {
  // lines, boxes and ovals
  LineKind = 6201,
  LineWidth = 6202,
  LinePattern = 6203,
  LineTint = 6204,
  LineColor = 6205,
  LineTintSwitch = 6206,  // between none and full
  CornerKind = 6218,
  FillPattern = 6225,
  FillTint = 6226,
  CornerRadius = 6229,
  FillColor = 6232,
  // the same attributes while they are dragged on a shape
  ShapeLineWidth = 6221,
  ShapeLineKind = 6222,
  ShapeLinePattern = 6223,
  ShapeLineTint = 6224,
  ShapeCornerKind = 6227,
  ShapeCornerRadius = 6228,
  FrameCornerRadius = 6231,
  SingleCornerRadius = 6242,

  // pictures and embedded objects
  PictureRotation = 6213,
  PictureColor = 6214,
  PictureTint = 6215,
  FlipHorizontal = 6216,
  FlipVertical = 6217,
  PictureChange = 6348,  // brackets a change; has no value

  // characters
  TextStyle = 6249,
  BoldItalic = 6250,
  TextSize = 6251,
  CharacterWidth = 6252,  // percent
  TextFont = 6257,
  TextDrawMode = 6258,
  ListedText = 6259,  // a text chosen from a list; no object keeps it
  TextRotation = 6260,
  TextCase = 6263,
  TextTint = 6264,
  TextPattern = 6265,
  Slant = 6267,
  PairKerning = 6282,
  CharacterShift = 6291,
  LetterSpacing = 6294,
  TextColor = 6298,
  SecondTextColor = 6299,
  CharacterWidthMode = 6318,
  CharacterWidthLength = 6319,
  Hyperlink = 6345,
  TextCondition = 6347,

  // lines and paragraphs
  ColumnWidth = 6253,
  Alignment = 6254,
  Leading = 6255,  // percent
  LeadingMode = 6316,
  LeadingLength = 6317,
  FirstLineIndent = 6262,
  LeftIndent = 6283,
  RightIndent = 6284,
  SpaceBelow = 6266,  // percent
  SpaceBelowMode = 6339,
  SpaceBelowLength = 6340,
  SpaceAbove = 6274,  // percent
  SpaceAboveMode = 6341,
  SpaceAboveLength = 6342,
  WordSpace = 6268,
  LeastWordSpace = 6269,
  GreatestWordSpace = 6270,
  LastLineWordSpace = 6277,
  Hyphenation = 6256,
  HyphenationZone = 6278,
  HyphenationLeastWord = 6279,
  HyphenationLeastStart = 6280,
  HyphenationLeastEnd = 6281,
  TabStop = 6320,
  TabInterval = 6346,
  Bullet = 6321,
  BulletKind = 6323,
  BulletPunctuation = 6324,
  BulletCharacter = 6325,
  BulletFont = 6326,
  BulletSize = 6327,
  BulletFirstIndent = 6328,
  BulletIndent = 6329,
  DropCap = 6330,
  DropCapFlags = 6331,
  DropCapDistance = 6332,
  DropCapLines = 6333,
  DropCapFont = 6334,
  ParagraphLines = 6415,

  // stories and text frames
  StoryStyle = 6275,
  StoryStart = 6276,
  TextField = 6307,
  TextData = 6271,
  NeverSplit = 6335,
  StartNewFrame = 6336,
  StartNewColumn = 6337,
  KeepAsFreeText = 6338,

  // of any object
  StyleName = 6343,
  AnyColor = 6344,
  FrameColumns = 6420,

  // not of objects
  PageMeasure = 10000,  // rulers, positions and page dialogs
  MarginBox = 10010,
  ViewZoom = 10015,
};

}  // namespace fv
