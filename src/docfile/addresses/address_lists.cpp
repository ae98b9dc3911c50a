#include "docfile/addresses/address_lists.h"

#include "docfile/addresses/address_list_files.h"
#include "docfile/addresses/address_list_streams.h"
#include "model/objects/object_lists.h"
#include "model/publication.h"
#include "shared/session.h"
#include "text/stories/story_codes.h"

namespace fv {

AddressList* GetAddressList(Publication* publication, int list) {
  if (list == UserAddressList) return &usersAddressList();
  return publication ? addressListOf(*publication, list) : nullptr;
}

AddressList& EnsureAddressList(Publication& publication, int list) {
  if (AddressList* known = GetAddressList(&publication, list)) return *known;
  return addressLists(publication)[list].list.emplace();
}

void DeleteAddressList(Publication* publication, int list) {
  if (list == UserAddressList) {
    usersAddressList() = {};
  } else if (publication) {
    dropAddressList(*publication, list);
  }
}

// ---- Which fields are used

std::size_t MarkFieldsOnPage(AddressList& list, int number, const ObjectList& page) {
  list.marked.clear();
  for (const PageObject& object : page.objects) {
    const TextData* text = object.as<TextData>();
    if (!text) continue;
    forEachStoryCode(text->words, [&](StoryCode code, int place) {
      constexpr int Arguments = 3;
      if (code != StoryCode::Field || codeArguments(text->words[place - 1]) != Arguments) return;
      const std::size_t field = text->words[place + 2];
      if (std::int16_t(text->words[place + 1]) == number && field < list.fields.size()) list.marked.insert(field);
    });
  }
  return list.marked.size();
}

MergeRun& mergeRun() { return session().part<MergeRun>(); }

}  // namespace fv
