// The applets of marquees in the publication's file and on the clipboard. Nothing of them ever runs here: they are
// carried along for Web pages.
#pragma once

#include <optional>
#include <string>

#include "model/applets.h"
#include "model/picture_entries.h"
#include "platform/files/compound_file.h"

namespace fv {

struct Publication;

// Page and files of the template in a folder; none without a page.
std::optional<Applet> readAppletFolder(const std::string& folder);

// In the file behind the open publication, by the marquee's entry. Those of one template share their files there.
std::optional<Applet> readApplet(Publication& publication, int entry);
FileError addApplet(Publication& publication, int entry, const Applet& applet);

// The others go from the file.
enum class AppletUse { OfEntries, OfSavedEntries };
void keepApplets(Storage& resources, const PictureTable& pictures, AppletUse use);

std::vector<std::uint8_t> appletBlock(const Applet& applet);
std::optional<Applet> readAppletBlock(Bytes block);  // without its name

}  // namespace fv
