#include "view/steppedexport.h"

#include "imagehandler.h"
#include "view/pdfsheets.h"
#include "view/selectionpause.h"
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
    m_changeCount = m_view->getScene()->getChangeCount();
    if (m_isPdf) {
        m_sheets = {};
        m_pdf = std::make_unique<PdfSheets>();
    } else {
        m_picture = BoardPictures::beginTallPicture(*m_view, m_background, m_texts);
    }
}

bool SteppedExport::hasChanged() const
{
    return m_changeCount != m_view->getScene()->getChangeCount();
}

/** First the pictures on it are decoded, which may take a while. */
void SteppedExport::paintNext()
{
    if (!m_view || !m_view->getScene())
        return;
    m_isInOneGo |= hasChanged();
    QRectF part = m_isPdf ? BoardPictures::nextSheet(*m_view, m_sheets) : BoardPictures::nextPart(m_picture);
    if (m_isInOneGo)
        part = m_view->getScene()->itemsBoundingRect();
    PictureDecoder *decoder = m_view->getScene()->getImageHandler()->getDecoder();
    decoder->prepare(part, m_isPdf ? BoardPictures::sheetScale(*m_view) : 1, this, [this] { paintPrepared(); });
}

void SteppedExport::paintPrepared()
{
    if (!m_isInOneGo && hasChanged()) {
        paintNext();
        return;
    }
    const SelectionPause pause(*m_view);
    if (m_isInOneGo)
        restart();
    bool goesOn = paintPart();
    while (m_isInOneGo && goesOn)
        goesOn = paintPart();
    if (goesOn)
        QTimer::singleShot(0, this, &SteppedExport::paintNext);
    else
        write();
}

/** False when it was the last one. */
bool SteppedExport::paintPart()
{
    if (!m_isPdf) {
        const bool goesOn = BoardPictures::paintNextPart(*m_view, m_picture);
        emit progress(100 * m_picture.bottom / qMax(1, m_picture.picture.height()));
        return goesOn;
    }
    const QImage sheet = BoardPictures::paintNextSheet(*m_view, m_sheets);
    if (sheet.isNull()) {
        m_pdf.reset();
        return false;
    }
    m_pdf->add(sheet);
    emit progress(int(100 * m_sheets.top / m_view->getScene()->itemsBoundingRect().bottom()));
    return !m_sheets.isLast;
}

void SteppedExport::write()
{
    const QByteArray pdf = m_pdf ? m_pdf->finish() : QByteArray();
    const QPointer<SteppedExport> self(this);
    QThreadPool::globalInstance()->start(
        [self, isCalledOff = m_isCalledOff, file = m_file, pdf, picture = m_picture.picture] {
            const QByteArray bytes = pdf.isEmpty() ? BoardPictures::encode(file, picture) : pdf;
            const bool isWritten = !bytes.isEmpty() && !*isCalledOff && ZelXDataMgr::replaceFile(file, bytes);
            const auto tell = [self, isWritten] {
                if (self)
                    emit self->finished(isWritten);
            };
            QMetaObject::invokeMethod(qApp, tell, Qt::QueuedConnection); // the application waits for its threads
        });
}
