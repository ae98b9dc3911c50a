#pragma once

namespace fv {

// The menu MailMerge, and what templates do with the lists that they carry.
void registerAddresses();

}  // namespace fv
