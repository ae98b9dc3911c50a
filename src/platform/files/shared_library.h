// Parts of the program that are loaded when they are first needed.
#pragma once

#include <string>

namespace fv {

class SharedLibrary {
 public:
  SharedLibrary() = default;
  explicit SharedLibrary(const std::string& path);  // of a file that came with the program
  SharedLibrary(SharedLibrary&& other) noexcept;
  SharedLibrary& operator=(SharedLibrary&& other) noexcept;
  ~SharedLibrary();

  explicit operator bool() const { return handle_; }
  // Null when the library has no procedure of that name and type.
  template <class Procedure>
  Procedure* procedure(const char* name) const {
    return reinterpret_cast<Procedure*>(find(name));
  }

 private:
  void* find(const char* name) const;
  void* handle_ = nullptr;
};

}  // namespace fv
