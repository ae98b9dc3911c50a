#include "platform/testing/dropping.h"

#include <QApplication>
#include <QDropEvent>
#include <QWidget>

#include "platform/desktop/windows/qt_clipboard.h"
#include "platform/desktop/windows/qt_windows.h"
#include "platform/graphics/pixels/qt_values.h"

namespace fv {

void dropData(const Canvas& canvas, Point at, const DataObject& data) {
  const std::unique_ptr<QMimeData> dragged(mimeDataOf(data));
  const QPoint place = toQt(at);
  QDragEnterEvent enter(place, Qt::CopyAction, dragged.get(), Qt::LeftButton, {});
  QDragMoveEvent over(place, Qt::CopyAction, dragged.get(), Qt::LeftButton, {});
  QDropEvent drop(place, Qt::CopyAction, dragged.get(), Qt::LeftButton, {});
  for (QEvent* event : {static_cast<QEvent*>(&enter), static_cast<QEvent*>(&over), static_cast<QEvent*>(&drop)})
    QCoreApplication::sendEvent(widgetOf(canvas), event);
}

}  // namespace fv
