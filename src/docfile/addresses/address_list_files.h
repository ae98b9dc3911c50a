// Address lists as files of their own: a line for each address, its values parted by a character.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "docfile/addresses/address_list.h"
#include "platform/files/files.h"

namespace fv {

// One line of such a file, which may go on over several ones within quotes.
struct AddressLine {
  std::vector<std::string> values;
  std::set<std::size_t> severalLines;  // values with line ends in them
  int columns = 0;                     // also an empty one behind the last separator
  bool isWhole = true;                 // nothing in it had to be left out
};
// The file as it stands. Lines that are empty are left out, and more values than asked for.
class AddressLines {
 public:
  AddressLines(std::string_view text, char separator) : text_(text), separator_(separator) {}
  bool next(AddressLine& line, std::size_t mostValues);

 private:
  std::string value(bool& severalLines, bool& isWhole);
  bool atLineEnd() const { return text_.empty() || text_.front() == '\r' || text_.front() == '\n'; }
  void passLineEnd();

  std::string_view text_;
  char separator_;
};

struct AddressFormat {
  char separator = ',';    // unless the first lines have another
  bool namesFirst = true;  // else the fields are numbered
};

// What a list can hold is read as UTF-8 when it is that, else as letters of the code page. False for no such file.
struct AddressFile {
  std::vector<std::string> fields;
  std::vector<AddressLine> records;
  char separator = ',';
  bool isWhole = true;
  std::optional<FileStamp> stamp;
};
std::optional<AddressFile> readAddressFile(const std::string& path, AddressFormat format = {});
// For each field of the list the value of the file that goes into it, or -1. Values of several lines are spread over
// fields for the lines of an address.
void importAddresses(AddressList& into, const AddressFile& from, std::span<const int> sources);

// False when it can't be read; the list then stays.
bool OpenAddressList(AddressList& list, const std::string& path, AddressFormat format = {});
void OpenLastAddressList(AddressList& list);  // that the user opened, or else an empty one with the usual fields
AddressList usualAddressList();               // these fields alone
void takeOutsideChanges(AddressList& list);   // of other programs to its file, unless the user has changed it too
// Exists: what this file holds and the list does not would be lost.
FileError SaveAddressListFile(AddressList& list, const std::string& path);
bool isSameFile(const std::string& a, const std::string& b);  // also when a link leads there

AddressList& usersAddressList();  // the last one that the user opened, from when it is first asked for
bool hasUsersAddressList();       // without reading it

}  // namespace fv
