/*
 * Builds a one-line tip, an icon and a text on a half-transparent rounded background, and fixes
 * its size in the constructor, because MattingManager reads that size straight afterwards to
 * centre the tip.
 */
#include "imagematting/imagemattingfailwidget.h"

#include "imagematting/svglabel.h"

#include <QHBoxLayout>
#include <QLabel>

namespace {

const int tipHeight = 30;
const int iconSize = 14;
const int iconGap = 8;
const int margin = 16;
const int widestText = 305;

} // namespace

ImageMattingFailWidget::ImageMattingFailWidget(QWidget *parent)
    : QWidget(parent, Qt::FramelessWindowHint)
{
    // Leaves the corners outside the rounded background see-through.
    setAttribute(Qt::WA_TranslucentBackground);
    auto *background = new QWidget(this);
    background->setObjectName(QStringLiteral("backgroundWidget"));
    background->setStyleSheet(QStringLiteral("#backgroundWidget{background: rgba(0, 0, 0, 0.5); border-radius:4px;}"));
    auto *icon = new SvgLabel;
    icon->setFixedSize(iconSize, iconSize);
    icon->setSvgPath(QStringLiteral(":/images/matting/failIcon.svg"));
    auto *text = new QLabel(qtTrId("ID_imagemattingfail_MattingFail"));
    text->setStyleSheet(QStringLiteral("color: rgb(255, 255, 255); font: 12px;"));

    auto *whole = new QHBoxLayout(this);
    whole->setContentsMargins(0, 0, 0, 0);
    whole->addWidget(background);
    auto *line = new QHBoxLayout(background);
    line->setContentsMargins(margin, 0, margin, 0);
    line->setSpacing(iconGap);
    line->addWidget(icon);
    line->addWidget(text);

    // Without this it has the font of before its style sheet.
    text->ensurePolished();
    const QFontMetrics metrics = text->fontMetrics();
    // Caps the width that is counted for the text at 305. A text of 100 gives a tip of 100 + 32 +
    // 14 + 8 = 154 by 30; the widest tip is 359.
    const int textWidth = metrics.horizontalAdvance(metrics.elidedText(text->text(), Qt::ElideRight, widestText));
    setFixedSize(textWidth + 2 * margin + iconSize + iconGap, tipHeight);
}
