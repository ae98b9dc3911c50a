// Small questions to publication files, and what the index keeps in the open one.
#pragma once

#include <string>
#include <vector>

#include "platform/files/bytes.h"

namespace fv {

// A template that brings an address list of its own: the wizard for templates opens it.
bool IsWizardTemplateFile(const std::string& path);

// In the working file; empty, and nothing written, without one.
std::vector<std::uint8_t> ReadIndexEntries();
void WriteIndexEntries(Bytes entries);

}  // namespace fv
