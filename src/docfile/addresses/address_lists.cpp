#include "docfile/addresses/address_lists.h"

#include "docfile/addresses/address_list_files.h"
#include "docfile/addresses/address_list_streams.h"
#include "model/publication.h"
#include "shared/session.h"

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

MergeRun& mergeRun() { return session().part<MergeRun>(); }

}  // namespace fv
