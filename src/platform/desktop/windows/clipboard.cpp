/*
 * Translates between the program's own named formats and the MIME types of Qt, for the clipboard
 * and for dragging. Outgoing data is wrapped in an OfferedData, which looks up bytes when Qt asks
 * for them; incoming data becomes a DataObject whose entries hold functions that fetch the bytes
 * on the first read. Both ways go through mimesOf and formatOf, which have to stay inverse to each
 * other. An object descriptor is the exception, as its content travels in the MIME name itself.
 */
#include "platform/desktop/windows/clipboard.h"

#include <QClipboard>
#include <QDrag>
#include <QGuiApplication>
#include <QPixmap>
#include <QPointer>
#include <QUrl>
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <memory>
#include <optional>

#include "platform/desktop/windows/qt_clipboard.h"
#include "platform/desktop/windows/qt_event_loop.h"
#include "platform/desktop/windows/qt_windows.h"
#include "platform/files/bytes.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

namespace {

// One row pairs a format with one MIME name. A format may have several rows, and their order is
// the order in which mimesOf offers the names.
struct KnownFormat {
  std::string_view name;
  const char* mime;
};

// Under all these names a format is offered, and read under any. Office programs know drawings by names of their own.
constexpr KnownFormat knownFormats[] = {
    {formats::Text, "text/plain"},
    {formats::RichText, "text/rtf"},
    {formats::RichText, "application/rtf"},
    {formats::RichText, "text/richtext"},
    {formats::Html, "text/html"},
    {formats::Bitmap, "image/bmp"},
    {formats::Png, "image/png"},
    {formats::EnhancedMetafile, "image/x-emf"},
    {formats::EnhancedMetafile, "image/emf"},
    {formats::EnhancedMetafile, "application/x-openoffice-emf;windows_formatname=\"Image EMF\""},
    {formats::Metafile, "image/x-wmf"},
    {formats::Metafile, "image/wmf"},
    {formats::Metafile, "application/x-openoffice-wmf;windows_formatname=\"Image WMF\""},
    {formats::Files, "text/uri-list"},
    {formats::EmbeddedObject,
     "application/x-openoffice-embed-source-xml;windows_formatname=\"Star Embed Source (XML)\""},
};
constexpr const char* OwnPrefix = "application/x-folvanta-";
// Its data is empty: all that it tells stands in the name.
constexpr const char* DescriptorPrefix = "application/x-openoffice-objectdescriptor-xml;";

// Gives the names under which a format is offered. For an object descriptor the bytes are the
// name, so they are read here already.
QStringList mimesOf(const DataObject& data, const std::string& format) {
  if (format == formats::ObjectDescriptor) {
    const DataObject::Bytes name = data.read(format);
    return {QString::fromUtf8(reinterpret_cast<const char*>(name.data()), qsizetype(name.size()))};
  }
  QStringList mimes;
  for (const KnownFormat& known : knownFormats) {
    if (known.name == format) mimes += known.mime;
  }
  // Percent encoding lets any format name fit into a MIME type: "My Format" becomes
  // "application/x-folvanta-My%20Format", which formatOf turns back.
  if (mimes.isEmpty()) mimes += OwnPrefix + QString::fromLatin1(QUrl::toPercentEncoding(toQt(format)));
  return mimes;
}

// Returns an empty name for a MIME type that is neither in the table nor has one of the two
// prefixes; objectOf leaves such types out.
std::string formatOf(const QString& mime) {
  for (const KnownFormat& known : knownFormats)
    if (mime == known.mime) return std::string(known.name);
  if (mime.startsWith(DescriptorPrefix)) return std::string(formats::ObjectDescriptor);
  if (!mime.startsWith(OwnPrefix)) return {};
  return fromQt(QUrl::fromPercentEncoding(mime.mid(qsizetype(std::char_traits<char>::length(OwnPrefix))).toLatin1()));
}

DataObject::Bytes bytesOf(const QByteArray& bytes) { return {bytes.begin(), bytes.end()}; }
QByteArray qtBytes(const DataObject::Bytes& bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), qsizetype(bytes.size())};
}

// Builds the same form as addFiles, so that DataObject::files can split it. URLs that aren't local
// files are dropped, which may leave nothing.
DataObject::Bytes pathsOf(const QList<QUrl>& urls) {
  DataObject::Bytes bytes;
  for (const QUrl& url : urls) {
    if (!url.isLocalFile()) continue;
    const std::string path = fromQt(url.toLocalFile()) + '\n';
    bytes.insert(bytes.end(), path.begin(), path.end());
  }
  return bytes;
}

// Files and text go through Qt's own accessors, which do the decoding, and text ends up as UTF-8.
// For a descriptor the name is returned without asking the source for data.
DataObject::Bytes readFormat(const QMimeData& data, const QString& mime) {
  if (mime == "text/uri-list") return pathsOf(data.urls());
  if (mime == "text/plain") return bytesOf(data.text().toUtf8());
  if (mime.startsWith(DescriptorPrefix)) return bytesOf(mime.toUtf8());
  return bytesOf(data.data(mime));
}

// Gives each format its bytes only when another program asks for it.
class OfferedData : public QMimeData {
 public:
  explicit OfferedData(DataObject data) : data_(std::move(data)) {}
  QStringList formats() const override {
    QStringList mimes;
    for (const std::string& format : data_.formats()) mimes += mimesOf(data_, format);
    return mimes;
  }
  // Compares formats instead of MIME names, so data added as an enhanced metafile is found under
  // "image/emf" as well as "image/x-emf".
  bool hasFormat(const QString& mime) const override { return data_.has(formatOf(mime)); }

 protected:
  QVariant retrieveData(const QString& mime, QMetaType type) const override {
    // A descriptor has told everything in its name, so there are no bytes to hand over.
    if (!hasFormat(mime) || mime.startsWith(DescriptorPrefix)) return {};
    if (mime == "text/plain") return toQt(data_.text());
    if (mime != "text/uri-list") return qtBytes(data_.read(formatOf(mime)));
    // Files are prepared in two forms: encoded lines for a caller that wants raw bytes, and a list
    // of URLs for others, such as QMimeData::urls.
    QVariantList urls;
    QByteArray lines;
    for (const std::string& path : data_.files()) {
      urls += QUrl::fromLocalFile(toQt(path));
      lines += urls.back().toUrl().toEncoded() + "\r\n";
    }
    return type.id() == QMetaType::QByteArray ? QVariant(lines) : QVariant(urls);
  }

 private:
  DataObject data_;
};

DataObject objectOf(const QMimeData& data, const QStringList& mimes) {
  DataObject object;
  // Drawing programs give the source of a drawing as text too, which nobody wants who copied the drawing.
  const bool isDrawing =
      mimes.contains("image/svg+xml") && (mimes.contains("image/x-emf") || mimes.contains("image/png"));
  // A program that hangs takes 5 seconds not to answer, and is not asked for anything more.
  static constexpr std::chrono::seconds Patience{4};
  // Shared by the functions of all formats of this object, so one hanging read makes the later
  // ones return empty at once.
  const auto hangs = std::make_shared<bool>(false);
  for (const QString& mime : mimes) {
    const std::string format = formatOf(mime);
    // The first MIME type of a format wins: with "image/x-emf" and "image/emf" both present, only
    // the first is ever read.
    if (format.empty() || object.has(format) || (isDrawing && format == formats::Text)) continue;
    // The source belongs to Qt and may be gone by the time of the read. The QPointer is null then,
    // and the read gives empty bytes.
    object.add(format, [source = QPointer<const QMimeData>(&data), mime, hangs] {
      if (!source || *hangs) return DataObject::Bytes();
      // Only a read that is both slow and empty counts as hanging: 5 seconds without bytes does, 5
      // seconds with a large picture doesn't.
      const auto asked = std::chrono::steady_clock::now();
      DataObject::Bytes bytes = readFormat(*source, mime);
      *hangs = bytes.empty() && std::chrono::steady_clock::now() - asked > Patience;
      return bytes;
    });
  }
  return object;
}

// Asked once after each change, for the same reason.
struct ClipboardFormats {
  ClipboardFormats() {
    // Changes made by this program reset the list too. Capturing this is possible because the only
    // instance is static.
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, [this] { known.reset(); });
  }
  std::optional<QStringList> known;
};

ClipboardFormats& clipboardFormats() {
  static ClipboardFormats formats;
  return formats;
}

}  // namespace

void DataObject::add(std::string_view format, Bytes bytes) {
  // Without a function to make them, read returns these bytes as they are.
  entries_.push_back({std::string(format), nullptr, std::make_shared<Bytes>(std::move(bytes))});
}

// The function and its result are held by shared pointers, so copies of the object share them and
// the bytes are made once for all copies.
void DataObject::add(std::string_view format, std::function<Bytes()> make) {
  entries_.push_back(
      {std::string(format), std::make_shared<std::function<Bytes()>>(std::move(make)), std::make_shared<Bytes>()});
}

std::vector<std::string> DataObject::formats() const {
  std::vector<std::string> names;
  for (const Entry& entry : entries_) names.push_back(entry.format);
  return names;
}

// Looks at names only and makes no bytes, so a format can be present and still read as empty.
bool DataObject::has(std::string_view format) const {
  return std::any_of(entries_.begin(), entries_.end(), [&](const Entry& entry) { return entry.format == format; });
}

DataObject::Bytes DataObject::read(std::string_view format) const {
  for (const Entry& entry : entries_) {
    if (entry.format != format) continue;
    // The function is taken out before it runs. It can't run twice, even if it reads the same
    // format itself, and what it captured is released afterwards. An empty result is kept like any
    // other.
    if (entry.make && *entry.make) *entry.bytes = std::exchange(*entry.make, nullptr)();
    return *entry.bytes;
  }
  return {};
}

std::string DataObject::text() const {
  const Bytes bytes = read(formats::Text);
  return {bytes.begin(), bytes.end()};
}

void DataObject::addText(std::string_view text) { add(formats::Text, Bytes(text.begin(), text.end())); }

std::vector<std::string> DataObject::files() const {
  std::vector<std::string> paths;
  const Bytes bytes = read(formats::Files);
  for (auto start = bytes.begin(); start != bytes.end();) {
    const auto end = std::find(start, bytes.end(), '\n');
    paths.emplace_back(start, end);
    // Steps over the line feed, so "a\nb\n" gives "a" and "b" without an empty path at the end. A
    // last path without a line feed is taken too.
    start = end == bytes.end() ? end : end + 1;
  }
  return paths;
}

void DataObject::addFiles(const std::vector<std::string>& paths) {
  Bytes bytes;
  for (const std::string& path : paths) {
    bytes.insert(bytes.end(), path.begin(), path.end());
    bytes.push_back('\n');
  }
  add(formats::Files, std::move(bytes));
}

std::optional<ObjectDescriptor> objectDescriptorOf(const DataObject& data) {
  if (!data.has(formats::ObjectDescriptor)) return std::nullopt;
  const DataObject::Bytes bytes = data.read(formats::ObjectDescriptor);
  const std::string_view name = asText(bytes);
  // Finds the value of ;key="value" in the name. The leading semicolon makes the key match as a
  // whole, so "name" isn't found within "typename". A missing key gives an empty string.
  const auto field = [&](std::string_view key) {
    const std::string start = ";" + std::string(key) + "=\"";
    const std::size_t at = name.find(start);
    if (at == name.npos) return std::string();
    const std::string_view rest = name.substr(at + start.size());
    return std::string(rest.substr(0, rest.find('"')));
  };
  // Keeps foreign numbers in range: a missing field and "-5" both give 0, and "20000000" gives
  // 10000000.
  const auto length = [&](std::string_view key) { return std::clamp(std::atoi(field(key).c_str()), 0, 10'000'000); };
  // The name is stored as a URL; one that isn't a file URL gives an empty path.
  const std::string file = fromQt(QUrl(toQt(field("displayname"))).toLocalFile());
  return ObjectDescriptor{field("classname"), field("typename"), file, {length("width"), length("height")}};
}

void addObjectDescriptor(const ObjectDescriptor& descriptor, DataObject& data) {
  // The name must begin with this prefix, because formatOf and OfferedData recognize a descriptor
  // by it.
  std::string name = DescriptorPrefix;
  name += "windows_formatname=\"Star Object Descriptor (XML)\"";
  const auto add = [&](std::string_view key, std::string text) {
    // A double quote would end the value early when objectDescriptorOf reads it, so A "B" is
    // written as A 'B'.
    std::replace(text.begin(), text.end(), '"', '\'');
    name.append(";").append(key).append("=\"").append(text).append("\"");
  };
  add("classname", descriptor.classId);
  add("typename", descriptor.typeName);
  // Left out for a document without a file, which then reads back as an empty path.
  if (!descriptor.file.empty()) add("displayname", fromQt(QUrl::fromLocalFile(toQt(descriptor.file)).toString()));
  add("viewaspect", "1");
  add("width", std::to_string(descriptor.size.width));
  add("height", std::to_string(descriptor.size.height));
  add("posx", "0");
  add("posy", "0");
  data.add(formats::ObjectDescriptor, DataObject::Bytes(name.begin(), name.end()));
}

DataObject dataObjectOf(const QMimeData* data) { return data ? objectOf(*data, data->formats()) : DataObject(); }

// The new object has no parent; the clipboard or drag that it is given to becomes its owner.
QMimeData* mimeDataOf(const DataObject& data) { return new OfferedData(data); }

// Turns Qt's flags into the sum of DropEffect values: copy and link give 1 + 4 = 5.
std::uint8_t effectsOf(Qt::DropActions actions) {
  std::uint8_t effects = 0;
  if (actions & Qt::CopyAction) effects |= std::uint8_t(DropEffect::Copy);
  if (actions & Qt::MoveAction) effects |= std::uint8_t(DropEffect::Move);
  if (actions & Qt::LinkAction) effects |= std::uint8_t(DropEffect::Link);
  return effects;
}

Qt::DropAction actionOf(DropEffect effect) {
  switch (effect) {
    case DropEffect::Copy:
      return Qt::CopyAction;
    case DropEffect::Move:
      return Qt::MoveAction;
    case DropEffect::Link:
      return Qt::LinkAction;
    case DropEffect::None:
      break;
  }
  return Qt::IgnoreAction;
}

DataObject clipboardData() {
  // A reference, so the list filled in below stays for later calls until the clipboard changes.
  // Only the list is kept; the data object is built anew each time.
  std::optional<QStringList>& formats = clipboardFormats().known;
  const QMimeData* data = QGuiApplication::clipboard()->mimeData();
  if (!data) return {};
  if (!formats) formats = data->formats();
  return objectOf(*data, *formats);
}

bool clipboardHas(std::string_view format) { return clipboardData().has(format); }

void setClipboard(DataObject data) { QGuiApplication::clipboard()->setMimeData(mimeDataOf(data)); }

void clearClipboard() { QGuiApplication::clipboard()->clear(); }

void setClipboardWatch(std::function<void()> changed) {
  QClipboard* clipboard = QGuiApplication::clipboard();
  // Removes the previous watch, so there is at most one, and an empty function just ends watching.
  // The connection of ClipboardFormats has another receiver and stays.
  clipboard->disconnect(&inputGate());
  if (!changed) return;
  QObject::connect(clipboard, &QClipboard::dataChanged, &inputGate(), [changed] { runInOrder(changed); });
}

DropEffect dragData(const Canvas& from, DataObject data, std::uint8_t allowed, const Image& picture, Point heldAt) {
  QWidget* source = widgetOf(from);
  if (!source) return DropEffect::None;
  from.releaseCapture();
  auto* drag = new QDrag(source);  // the toolkit deletes it
  drag->setMimeData(mimeDataOf(data));
  if (!picture.isNull()) {
    drag->setPixmap(QPixmap::fromImage(viewOf(picture).copy()));
    drag->setHotSpot(toQt(heldAt));
  }
  Qt::DropActions actions;
  for (const DropEffect effect : {DropEffect::Copy, DropEffect::Move, DropEffect::Link})
    if (allowed & std::uint8_t(effect)) actions |= actionOf(effect);
  // With 3 allowed, copy and move, a move is proposed; with 5, copy and link, a copy.
  const Qt::DropAction preferred = actions & Qt::MoveAction ? Qt::MoveAction : Qt::CopyAction;
  // Runs a loop of the toolkit and returns when the drag has ended. Meanwhile the program's own
  // work is done by the event loop's worker.
  const Qt::DropAction done = drag->exec(actions, preferred);
  // Translates the result back; an ignored drop matches none of the effects.
  for (const DropEffect effect : {DropEffect::Copy, DropEffect::Move, DropEffect::Link})
    if (done == actionOf(effect)) return effect;
  return DropEffect::None;
}

}  // namespace fv
