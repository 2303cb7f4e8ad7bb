/*
 * Makes files of a board: the page on show as a PNG picture, the whole board as one picture, or a
 * PDF. The page is painted in one go, once the scene's decoder has prepared the pictures in view.
 * The other two are handed to a SteppedExport that reports to a progress bar, unless a board with
 * a skin is saved as a picture, which is done at once without one. The outcome goes to the
 * caller's callback, which may run long after the call has returned.
 */
#include "boardexport.h"

#include "LinkEngine/model.h"
#include "ZelPainterBase/painterinterface.h"
#include "imagehandler.h"
#include "view/hiddenoverlays.h"
#include "view/steppedexport.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/picturedecoder.h"
#include "zelx/zelxdatamgr.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QDate>
#include <QLocale>
#include <QPainter>
#include <QProgressDialog>

/** It and its bar end together. */
static SteppedExport *startExport(ZelPainterBase::ZelPainter *board, const QString &file, const BoardExport::Done &done)
{
    auto *bar = new QProgressDialog(QCoreApplication::translate("BoardExport", "The file is being made."),
                                    QCoreApplication::translate("BoardExport", "Cancel"), 0, 100, board->window());
    bar->setWindowTitle(QCoreApplication::translate("BoardExport", "Export"));
    bar->setWindowModality(Qt::WindowModal);
    bar->setMinimumDuration(300);
    bar->setAutoReset(false);
    bar->setAttribute(Qt::WA_DeleteOnClose);
    // The cast is not checked, so the board has to be a ZelGraphicsView.
    auto *steps = new SteppedExport(static_cast<ZelGraphicsView *>(board), file, bar);
    // While the file is packed and written there is nothing to count. The bar handles events when it moves, so it does
    // that between the parts.
    QObject::connect(
        steps, &SteppedExport::progress, bar, [bar](int part) { bar->setValue(qMin(part, 99)); }, Qt::QueuedConnection);
    QObject::connect(steps, &SteppedExport::finished, bar, [bar, done](bool isWritten) {
        bar->close();
        done(isWritten);
    });
    QObject::connect(bar, &QProgressDialog::canceled, bar, &QObject::deleteLater);
    // The bar's parent is the window, so it needs to be told when the board goes first.
    QObject::connect(board, &QObject::destroyed, bar, &QObject::deleteLater);
    return steps;
}

/** What the window shows, twice as large. */
static void paintPage(ZelPainterBase::ZelPainter *board, const QString &file, const BoardExport::Done &done)
{
    // A viewport of 800 by 600 gives 1600 by 1200 pixels; render() then scales the viewport to
    // fill them.
    QImage picture(board->viewport()->size() * 2, QImage::Format_ARGB32);
    picture.fill(board->getBackgroundColor());
    {
        const HiddenOverlays hidden(board->scene());
        QPainter painter(&picture);
        painter.setRenderHints(board->renderHints());
        board->render(&painter);
    }
    // Packed in memory first: if that fails, the file on the disk is not touched.
    QByteArray bytes;
    QBuffer buffer(&bytes);
    done(picture.save(&buffer, "PNG") && ZelXDataMgr::replaceFile(file, bytes));
}

void BoardExport::savePage(ZelPainterBase::ZelPainter *board, const QString &file, const Done &done)
{
    auto *view = qobject_cast<ZelGraphicsView *>(board);
    if (!view || !view->getScene()) {
        paintPage(board, file, done);
        return;
    }
    // The decoder is asked for the scale of the doubled picture: a view at 1.5 needs its pictures
    // at 3.
    PictureDecoder *decoder = view->getScene()->getImageHandler()->getDecoder();
    decoder->prepare(view->getVisibleSceneRect(), 2 * view->transform().m11(), board,
                     [=] { paintPage(board, file, done); });
}

void BoardExport::saveWholeBoard(ZelPainterBase::ZelPainter *board, const QString &file, const Done &done)
{
    if (!board->getSkinOriginImage().isNull()) {
        done(board->savePngFileAndSkin(file));
        return;
    }
    const QString date = QLocale().toString(QDate::currentDate(), QLocale::ShortFormat);
    SteppedExport *steps = startExport(board, file, done);
    steps->startPicture(board->getBackgroundColor(), {Model::getInstance()->getName(), date});
}

void BoardExport::savePdf(ZelPainterBase::ZelPainter *board, const QString &file, const Done &done)
{
    startExport(board, file, done)->startPdf();
}
