// Data objects as the toolkit's, and back.
#pragma once

#include <QMimeData>

#include "platform/desktop/windows/clipboard.h"

namespace fv {

// Bytes are fetched when they are read, as long as the source is there.
DataObject dataObjectOf(const QMimeData* data);
QMimeData* mimeDataOf(const DataObject& data);

std::uint8_t effectsOf(Qt::DropActions actions);
Qt::DropAction actionOf(DropEffect effect);

}  // namespace fv
