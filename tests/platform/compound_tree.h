// The content of a compound file as a map, and an editor that changes both alike.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "platform/files/compound_file.h"

namespace fv {

using Content = std::vector<std::uint8_t>;
// All streams of a file by their path; a storage is there with its "/" at the end.
using Tree = std::map<std::string, Content>;

inline Content someBytes(std::size_t size, unsigned seed) {
  std::mt19937 random(seed);
  Content bytes(size);
  for (auto& byte : bytes) byte = std::uint8_t(random());
  return bytes;
}

inline void write(Storage& storage, const std::string& name, Bytes bytes) {
  Stream stream;
  ASSERT_EQ(storage.createStream(name, stream), FileError::None);
  ASSERT_EQ(stream.write(bytes), FileError::None);
}

inline Content read(const Storage& storage, const std::string& name) {
  Stream stream;
  EXPECT_EQ(storage.openStream(name, {.write = false}, stream), FileError::None) << name;
  Content bytes(stream.size());
  std::size_t count;
  EXPECT_EQ(stream.read(bytes, count), FileError::None) << name;
  EXPECT_EQ(count, bytes.size());
  return bytes;
}

inline void readTree(const Storage& storage, const std::string& path, Tree& tree) {
  for (const ElementInfo& element : storage.elements()) {
    if (element.storage) {
      Storage inner;
      ASSERT_EQ(storage.openStorage(element.name, {.write = false}, inner), FileError::None);
      tree[path + element.name + "/"];
      readTree(inner, path + element.name + "/", tree);
    } else {
      tree[path + element.name] = read(storage, element.name);
    }
  }
}

inline Tree treeOf(const Storage& root) {
  Tree tree;
  readTree(root, "", tree);
  return tree;
}

inline Tree treeOf(const std::string& path) {
  Storage root;
  EXPECT_EQ(openCompoundFile(path, {.write = false}, root), FileError::None);
  return treeOf(root);
}

inline std::string differences(const Tree& found, const Tree& expected) {
  std::string names;
  for (const auto& [name, bytes] : expected) {
    const auto at = found.find(name);
    if (at == found.end())
      names += name + " is missing. ";
    else if (at->second != bytes)
      names += name + " differs. ";
  }
  for (const auto& [name, bytes] : found) {
    if (!expected.contains(name)) names += name + " is too many. ";
  }
  return names;
}

inline constexpr StorageMode Transacted{.transacted = true};

// Changes a file and its picture in memory alike, over and over.
struct RandomEditor {
  std::mt19937 random{7};
  Tree tree;

  std::size_t below(std::size_t limit) { return random() % limit; }

  void change(Storage& root) {
    const std::string folder = std::array{"", "Pages/", "Pages/Inner/"}[below(3)];
    Storage storage = root;
    std::string path;
    for (const char* name : {"Pages", "Inner"}) {
      if (path == folder) break;
      if (!storage.has(name)) {
        Storage made;
        ASSERT_EQ(storage.createStorage(name, {}, made), FileError::None);
      }
      Storage next;
      ASSERT_EQ(storage.openStorage(name, {}, next), FileError::None);
      storage = next;
      path += std::string(name) + "/";
      tree[path];
    }
    const std::string name = "Object" + std::to_string(below(12));
    const auto known = tree.find(folder + name);
    switch (known == tree.end() ? 0 : below(5)) {
      case 0: {
        const Content bytes = someBytes(below(3) ? below(5000) : below(60000), random());
        write(storage, name, bytes);
        tree[folder + name] = bytes;
        break;
      }
      case 1:
        ASSERT_EQ(storage.destroy(name), FileError::None);
        tree.erase(known);
        break;
      case 2: {
        Stream stream;
        ASSERT_EQ(storage.openStream(name, {}, stream), FileError::None);
        const std::size_t size = below(9000);
        ASSERT_EQ(stream.resize(size), FileError::None);
        known->second.resize(size);
        break;
      }
      default: {
        Stream stream;
        ASSERT_EQ(storage.openStream(name, {}, stream), FileError::None);
        const Content bytes = someBytes(below(6000), random());
        const std::size_t at = below(known->second.size() + 3000);
        stream.seek(at);
        ASSERT_EQ(stream.write(bytes), FileError::None);
        if (bytes.empty()) break;
        known->second.resize(std::max(known->second.size(), at + bytes.size()));
        std::ranges::copy(bytes, known->second.begin() + std::ptrdiff_t(at));
      }
    }
  }
};

}  // namespace fv
