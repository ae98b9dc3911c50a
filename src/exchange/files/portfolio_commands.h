// The Portfolio's files: making, opening and saving them, and keeping their designs while publications come and go.
#pragma once

#include <string>

namespace fv {

struct FrameHooks;

bool NewPortfolioCommand();
bool OpenPortfolioCommand();
bool SavePortfolioCommand();
bool SavePortfolioAsCommand();

// In place of the current one, which stays when the file can't be read; the user knows why.
bool OpenPortfolioFile(const std::string& path);

// Asks for a name when the Portfolio has none. False when it could not be saved or the user gave up.
bool SavePortfolioIfModified();

// Brings the designs of the current file into a publication that has just been opened.
bool JoinCurrentPortfolio();

void connectPortfolioCommands(FrameHooks& hooks);

}  // namespace fv
