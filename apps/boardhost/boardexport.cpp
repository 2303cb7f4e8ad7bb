#include "boardexport.h"

#include "LinkEngine/model.h"
#include "ZelPainterBase/painterinterface.h"
#include "imagematting/mattingmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"

#include <QBuffer>
#include <QDate>
#include <QLocale>
#include <QPainter>

bool BoardExport::savePage(ZelPainterBase::ZelPainter *board, const QString &file)
{
    board->clearSelectedItems();
    const auto *view = qobject_cast<ZelGraphicsView *>(board);
    if (view && view->getSceneCtl())
        view->getSceneCtl()->getMattingManager()->hideMattingWidgets();
    QImage picture(board->viewport()->size() * 2, QImage::Format_ARGB32);
    picture.fill(board->getBackgroundColor());
    QPainter painter(&picture);
    painter.setRenderHints(board->renderHints());
    board->render(&painter);
    painter.end();
    QByteArray bytes;
    QBuffer buffer(&bytes);
    return picture.save(&buffer, "PNG") && ZelXDataMgr::replaceFile(file, bytes);
}

bool BoardExport::saveWholeBoard(ZelPainterBase::ZelPainter *board, const QString &file)
{
    if (!board->getSkinOriginImage().isNull())
        return board->savePngFileAndSkin(file);
    const QString date = QLocale().toString(QDate::currentDate(), QLocale::ShortFormat);
    return board->savePngFile(file, board->getBackgroundColor(), QStringList{Model::getInstance()->getName(), date});
}

bool BoardExport::savePdf(ZelPainterBase::ZelPainter *board, const QString &file)
{
    return board->savePdfFile(file, Qt::white);
}
