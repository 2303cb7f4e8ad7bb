#pragma once

#include "view/boardpictures.h"
#include "zelpainterglobal.h"

#include <QObject>
#include <QPointer>

#include <atomic>
#include <memory>

class PdfSheets;

/**
 * Puts a whole board into a file while the program goes on: it is painted part by part, and a thread packs and writes.
 * Where somebody changes the board meanwhile, it is painted anew, twice at most. Ends with `finished`, unless the board
 * closes first. Deleting it calls the export off, and an old file stays. GUI thread only.
 */
class ZELPAINTER_EXPORT SteppedExport : public QObject
{
    Q_OBJECT

public:
    SteppedExport(ZelGraphicsView *view, const QString &file, QObject *parent);
    ~SteppedExport() override;

    /** One tall picture, with the texts in a strip below. */
    void startPicture(const QColor &background, const QStringList &texts);
    void startPdf();

signals:
    /** In hundredths. */
    void progress(int done);
    void finished(bool isWritten);

private:
    bool hasChanged() const;
    void paintNext();
    void paintPrepared();
    bool paintPart();
    void restart();
    void write();

    const QPointer<ZelGraphicsView> m_view;
    const QString m_file;
    QColor m_background;
    QStringList m_texts;
    quint64 m_changeCount = 0;
    BoardPictures::TallPicture m_picture;
    BoardPictures::Sheets m_sheets;
    std::unique_ptr<PdfSheets> m_pdf;
    bool m_isPdf = false;
    int m_starts = 0;
    int m_progress = 0;
    /** The writing thread asks it before it touches the file. */
    const std::shared_ptr<std::atomic_bool> m_isCalledOff = std::make_shared<std::atomic_bool>(false);
};
