/*
 * Builds the shell of a frameless window: a transparent margin for the shadow, a panel inside it,
 * and a title bar at the top of the panel. build returns the panel's layout, to which the caller
 * adds its own content below the title bar. The close button is not connected here; closeButton
 * finds it by object name, and so returns null until build has run. paintShadow has to be called
 * from the window's paint event, as Qt lets a widget be painted only there.
 */
#include "photowindow.h"

#include "ZelWidgets/qmovehandler.h"

#include <QLabel>
#include <QPainter>
#include <QToolButton>
#include <QVBoxLayout>
#include <qdrawutil.h>

namespace {

constexpr int ShadowWidth = 4;
constexpr int TitleHeight = 24;

QFrame *makeTitleBar(QWidget *panel)
{
    auto *bar = new QFrame(panel);
    bar->setObjectName("titleBar");
    bar->setFixedHeight(TitleHeight);
    bar->setCursor(Qt::ArrowCursor);
    // The object name in the selector keeps background and border off the labels, which are
    // QFrames too.
    bar->setStyleSheet("QFrame#titleBar { background-color: rgb(62, 65, 74); border-bottom: 1px solid rgb(52, 52, 58);"
                       " border-top-left-radius: 4px; border-top-right-radius: 4px; }"
                       "QFrame > QLabel { color: white; font-family: \"微软雅黑\"; }");

    auto *logo = new QLabel(bar);
    logo->setObjectName("label_titleLogo");
    logo->setFixedSize(16, 16);
    logo->setStyleSheet("image: url(:/Images/title_logo.png);");
    auto *title = new QLabel(qtTrId("ID_ScanUploadPhoto"), bar);
    title->setObjectName("titleLabel");
    title->setStyleSheet("padding-left: 8px;");
    auto *close = new QToolButton(bar);
    // closeButton searches for this very name.
    close->setObjectName("btnClose");
    close->setFixedSize(23, 23);
    close->setAutoRaise(true);
    close->setStyleSheet("QToolButton { border: none; image: url(\":/TabBlackboardWidget/images/close.png\"); }"
                         "QToolButton:hover { image: url(:/SharingWidget/images/SharingWidget/close-hover.png); }"
                         "QToolButton:pressed { image: url(\":/TabBlackboardWidget/images/close-hover.png\"); }");

    auto *line = new QHBoxLayout(bar);
    line->setSpacing(0);
    line->setContentsMargins(10, 0, 10, 0);
    line->addWidget(logo);
    line->addWidget(title);
    line->addStretch();
    line->addWidget(close);
    return bar;
}

} // namespace

QVBoxLayout *PhotoWindow::build(QWidget *window, QSize panelSize)
{
    window->setAttribute(Qt::WA_TranslucentBackground);
    window->setWindowFlags(window->windowFlags() | Qt::FramelessWindowHint | Qt::Tool);
    // The shadow lies outside the panel on all sides: a panel of 300 x 200 makes a window of 308 x
    // 208.
    window->setFixedSize(panelSize + 2 * QSize(ShadowWidth, ShadowWidth));

    auto *panel = new QWidget(window);
    panel->setObjectName("widget");
    panel->setStyleSheet("QWidget#widget { background-color: rgb(62, 65, 74); border-color: rgb(73, 77, 84);"
                         " border-radius: 3px; }"
                         "QWidget QLabel { color: white; font: 12px \"微软雅黑\"; }");
    auto *whole = new QVBoxLayout(window);
    whole->setContentsMargins(ShadowWidth, ShadowWidth, ShadowWidth, ShadowWidth);
    whole->addWidget(panel);

    // The window becomes the handler's parent, so the handler is deleted along with it.
    QFrame *titleBar = makeTitleBar(panel);
    (new QMoveHandler(window, titleBar))->setParent(window);
    auto *content = new QVBoxLayout(panel);
    content->setSpacing(0);
    content->setContentsMargins(0, 0, 0, 0);
    content->addWidget(titleBar);
    return content;
}

QToolButton *PhotoWindow::closeButton(const QWidget *window)
{
    return window->findChild<QToolButton *>("btnClose");
}

void PhotoWindow::paintShadow(QWidget *window)
{
    QPainter painter(window);
    const QMargins edge(ShadowWidth, ShadowWidth, ShadowWidth, ShadowWidth);
    // The corners keep their size, while the parts between them stretch with the window.
    qDrawBorderPixmap(&painter, window->rect(), edge, QPixmap(":/SharingWidget/images/SharingWidget/shadow.png"));
}
