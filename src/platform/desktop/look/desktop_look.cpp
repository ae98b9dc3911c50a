/*
 * Asks the desktop portal over the session bus for its settings and keeps the last answer in one
 * static Watch. ask() sends the call without blocking; takeDesktopLook() decodes the reply, called
 * by the finished signal or earlier by whoever wants the answer sooner. Whichever comes first
 * clears the pending question, so the other finds nothing to do. A change signal starts a short
 * timer that asks again. windowsBlend() stands apart and depends on the window system alone.
 */
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QGuiApplication>
#include <QPointer>
#include <QTimer>
#include <cstdlib>
#include <memory>
#include <string_view>

#include <xcb/xcb.h>

#include "platform/desktop/look/qt_desktop_look.h"

namespace fv {
namespace {

constexpr char Service[] = "org.freedesktop.portal.Desktop";
constexpr char Path[] = "/org/freedesktop/portal/desktop";
constexpr char Interface[] = "org.freedesktop.portal.Settings";

struct Watch {
  DesktopLook look;
  std::function<void()> changed;
  // Turns null by itself when the watcher is destroyed. A newer question replaces an older one
  // here.
  QPointer<QDBusPendingCallWatcher> question;
};

Watch& watch() {
  static Watch watch;
  return watch;
}

void ask() {
  QDBusMessage question = QDBusMessage::createMethodCall(Service, Path, Interface, "ReadAll");
  question << QStringList{"org.freedesktop.appearance", "org.gnome.desktop.a11y.interface",
                          "org.gnome.desktop.interface"};
  auto* watcher = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question), qApp);
  watch().question = watcher;
  QObject::connect(watcher, &QDBusPendingCallWatcher::finished, qApp, [] {
    if (takeDesktopLook() && watch().changed) watch().changed();
  });
}

}  // namespace

void watchDesktopLook(std::function<void()> changed) {
  // Returning here leaves the callback unset and the look at its defaults.
  if (qEnvironmentVariableIsEmpty("DBUS_SESSION_BUS_ADDRESS") || QGuiApplication::platformName() == "offscreen") return;
  watch().changed = std::move(changed);
  ask();
  // Several settings change at once when the user takes another look.
  auto* later = new QTimer(qApp);
  later->setSingleShot(true);
  // Starting a running timer begins its wait anew: signals at 0, 5 and 12 ms lead to one question,
  // at about 32 ms.
  later->setInterval(20);
  QObject::connect(later, &QTimer::timeout, qApp, ask);
  // start() takes none of the signal's arguments, so the changed value is not read here; ask()
  // fetches everything again.
  QDBusConnection::sessionBus().connect(Service, Path, Interface, "SettingChanged", later, SLOT(start()));
}

// On X11 a program of its own blends windows, and owns a selection as long as it does.
static bool isBlenderRunning(xcb_connection_t* connection) {
  constexpr std::string_view Name = "_NET_WM_CM_S0";
  using Reply = std::unique_ptr<void, decltype(&std::free)>;
  // XCB allocates replies with malloc and leaves them to the caller, hence free as the deleter.
  const Reply atom(
      xcb_intern_atom_reply(connection, xcb_intern_atom(connection, false, Name.size(), Name.data()), nullptr),
      std::free);
  if (!atom) return false;
  const xcb_atom_t selection = static_cast<xcb_intern_atom_reply_t*>(atom.get())->atom;
  const Reply owner(xcb_get_selection_owner_reply(connection, xcb_get_selection_owner(connection, selection), nullptr),
                    std::free);
  return owner && static_cast<xcb_get_selection_owner_reply_t*>(owner.get())->owner != XCB_NONE;
}

bool windowsBlend() {
  const QString platform = QGuiApplication::platformName();
  const auto* x11 = platform == "xcb" ? qApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
  return x11 ? isBlenderRunning(x11->connection()) : platform == "wayland";
}

const DesktopLook& desktopLook() { return watch().look; }

bool takeDesktopLook() {
  QDBusPendingCallWatcher* question = watch().question;
  if (!question || !question->isFinished()) return false;
  const QDBusMessage reply = question->reply();
  watch().question = nullptr;
  // May run inside this watcher's own finished signal, where deleting it at once would destroy the
  // sender.
  question->deleteLater();
  // An error or an empty reply keeps the look known so far.
  if (reply.type() != QDBusMessage::ReplyMessage || reply.arguments().isEmpty()) return false;

  QMap<QString, QVariantMap> settings;
  reply.arguments().constFirst().value<QDBusArgument>() >> settings;
  const QVariantMap appearance = settings.value("org.freedesktop.appearance");
  DesktopLook look;
  look.dark = appearance.value("color-scheme").toUInt() == 1;
  look.highContrast = appearance.value("contrast").toUInt() == 1 ||
                      settings.value("org.gnome.desktop.a11y.interface").value("high-contrast").toBool();
  // A desktop without this key counts as animated, so motion is reduced only on an explicit false.
  look.reducedMotion = !settings.value("org.gnome.desktop.interface").value("enable-animations", true).toBool();
  return std::exchange(watch().look, look) != look;
}

}  // namespace fv
