// Where the pictures of a gallery lie: how their paths are stored, and what is asked when one cannot be found.
#pragma once

#include <string>
#include <string_view>

#include "companions/gallery.h"

namespace fv {
enum class StringId : int;
}

namespace fv::companions {

// A path within the clipart folder can begin with "%dir%", one on the disc with ":", so that both are found wherever
// they stand the next time.
std::string storedPath(const std::string& path);
std::string wholePath(const std::string& stored);

// With the names of what is open in the places of the text: %c category, %d publication, %n disc or file of the
// gallery; %p and %g path and name of the picture, %f what is given.
std::string galleryText(StringId text, std::string_view given = {}, const GalleryPicture* picture = nullptr);

// The file of a gallery that is known by its name; a path is its own.
std::string galleryPath(const std::string& name);

// Of a gallery whose disc has a name to ask for.
bool isOnMissingDisc(const std::string& path);

enum class Asking { No, RetryCancel, AbortRetryIgnore };
enum class Search { Found, PassedOver, GivenUp };
// Beside the gallery too. One that is found there is remembered.
Search findPictureFile(GalleryPicture& picture, Asking asking);
// For the sign on its card: looked for once.
bool isThere(GalleryPicture& picture);

}  // namespace fv::companions
