/*
 * Exports a board in turns of the event loop, so the program stays usable meanwhile. paintNext has
 * the pictures of the next part decoded, then paintPrepared paints that part and queues the
 * following one. After the last, write hands the result to a pool thread, which stores the file
 * and reports back through the application's thread.
 */
#include "view/steppedexport.h"

#include "imagehandler.h"
#include "view/pdfsheets.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/picturedecoder.h"
#include "zelx/zelxdatamgr.h"

#include <QCoreApplication>
#include <QThreadPool>
#include <QTimer>

SteppedExport::SteppedExport(ZelGraphicsView *view, const QString &file, QObject *parent)
    : QObject(parent)
    , m_view(view)
    , m_file(file)
{}

SteppedExport::~SteppedExport()
{
    *m_isCalledOff = true;
}

void SteppedExport::startPicture(const QColor &background, const QStringList &texts)
{
    m_background = background;
    m_texts = texts;
    restart();
    // Waits for the event loop, so the caller can still connect to the signals.
    QTimer::singleShot(0, this, &SteppedExport::paintNext);
}

void SteppedExport::startPdf()
{
    m_isPdf = true;
    restart();
    QTimer::singleShot(0, this, &SteppedExport::paintNext);
}

void SteppedExport::restart()
{
    ++m_starts;
    // Noted before anything is painted, so that a later change shows up as a difference.
    m_changeCount = m_view->getScene()->getChangeCount();
    if (m_isPdf) {
        m_sheets = {};
        m_pdf = std::make_unique<PdfSheets>();
    } else {
        m_picture = BoardPictures::beginTallPicture(*m_view, m_background, m_texts);
    }
}

/** In a class somebody always draws. So after a while each part stays as it was when it was painted. */
bool SteppedExport::hasChanged() const
{
    const int mostStarts = 3;
    // Once the third start is made, changes no longer lead to another.
    return m_starts < mostStarts && m_changeCount != m_view->getScene()->getChangeCount();
}

/** First the pictures on it are decoded, which may take a while. */
void SteppedExport::paintNext()
{
    if (!m_view || !m_view->getScene())
        return;
    if (hasChanged())
        restart();
    const QRectF part = m_isPdf ? BoardPictures::nextSheet(*m_view, m_sheets) : BoardPictures::nextPart(m_picture);
    PictureDecoder *decoder = m_view->getScene()->getImageHandler()->getDecoder();
    decoder->prepare(part, m_isPdf ? BoardPictures::sheetScale(*m_view) : 1, this, [this] { paintPrepared(); });
}

void SteppedExport::paintPrepared()
{
    if (!m_view || !m_view->getScene())
        return;
    // Decoding takes time in which the board may change. Painting goes back to paintNext, since a
    // new start needs other pictures.
    if (hasChanged()) {
        paintNext();
        return;
    }
    if (paintPart())
        QTimer::singleShot(0, this, &SteppedExport::paintNext);
    else
        write();
    emit progress(m_progress);
}

/** False when it was the last one. */
bool SteppedExport::paintPart()
{
    const auto note = [this](double done, double all) {
        // 500 of 2000 gives 25. An empty board is divided by 1 instead of 0.
        m_progress = qBound(0, int(100 * done / qMax(1.0, all)), 100);
    };
    if (!m_isPdf) {
        const bool goesOn = BoardPictures::paintNextPart(*m_view, m_picture);
        note(m_picture.bottom, m_picture.picture.height());
        return goesOn;
    }
    const QImage sheet = BoardPictures::paintNextSheet(*m_view, m_sheets);
    if (sheet.isNull()) {
        // Keeps the sheets painted so far from being written as if they were the whole document.
        m_pdf.reset();
        return false;
    }
    m_pdf->add(sheet);
    const double bottom = m_view->getScene()->itemsBoundingRect().bottom();
    note(m_sheets.isLast ? bottom : m_sheets.top, bottom);
    return !m_sheets.isLast;
}

void SteppedExport::write()
{
    const QByteArray pdf = m_pdf ? m_pdf->finish() : QByteArray();
    const QPointer<SteppedExport> self(this);
    // The thread works on copies and touches no member. The object may be deleted meanwhile, so
    // self is only looked at in tell.
    QThreadPool::globalInstance()->start(
        [self, isCalledOff = m_isCalledOff, file = m_file, pdf, picture = m_picture.picture] {
            const QByteArray bytes = pdf.isEmpty() ? BoardPictures::encode(file, picture) : pdf;
            // Asked after the encoding, so an export deleted during it leaves the old file.
            const bool isWritten = !bytes.isEmpty() && !*isCalledOff && ZelXDataMgr::replaceFile(file, bytes);
            const auto tell = [self, isWritten] {
                if (self)
                    emit self->finished(isWritten);
            };
            QMetaObject::invokeMethod(qApp, tell, Qt::QueuedConnection); // the application waits for its threads
        });
}
