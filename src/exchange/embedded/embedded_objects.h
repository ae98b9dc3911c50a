// What embedded objects consist of: storages in the publication, which never change. An object that was edited gets a
// new one, the old one stays as long as an undo step leads back to it, and copies share theirs.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "drawing/pictures/picture_cache.h"
#include "model/objects/objects.h"
#include "platform/files/compound_file.h"

namespace fv {

struct EmbeddedClass;
struct FileHooks;
struct ModelHooks;
class EmbeddedObject;

inline constexpr std::string_view EmbeddedClassStream = "Class";
Storage embeddedStorage(const PageObject& object);    // to be read; closed when there is none
std::string embeddedClassId(const Storage& storage);  // empty: made by a program that is not here
std::shared_ptr<const PictureSource> embeddedPicture(const PageObject& object);  // none: it has no picture

// Its present state with the picture that pages show; the slot, or -1 when it can't be kept.
int storeEmbedded(const EmbeddedClass& served, EmbeddedObject& object);
// A whole storage, as it is or a little changed.
int storeEmbedded(const Storage& source, const std::function<FileError(Storage& copy)>& change = {});
// With its picture, also where that stands elsewhere.
FileError copyEmbedded(const PageObject& object, Storage& to);
// What the object consisted of goes when no undo step needs it. The object grows or shrinks with what it shows, unless
// it was made for its place.
enum class EmbeddedSize { FollowsPicture, Stays };
void changeStorage(PageObject& object, int slot, EmbeddedSize size = EmbeddedSize::FollowsPicture);

void connectEmbeddedStorages(ModelHooks& model, FileHooks& files);

}  // namespace fv
