#pragma once

#include <QObject>
#include <QString>

class QWidget;
class Slides;
class ZelXDataMgr;
namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

/**
 * The file of a window's board: writes it, and knows whether all that is on the board is in it. The window's title has
 * a star while it is not.
 */
class BoardFile : public QObject
{
    Q_OBJECT

public:
    /**
     * New files are named after the board. It is kept for the next start under the number, and its file with it.
     * 0: it is not kept.
     */
    BoardFile(ZelPainterBase::ZelPainter *board, Slides *slides, const QString &boardName, int keptAs, QWidget *window);

    /** They ask for a place where there is none yet, and before they replace what others have saved there. */
    bool save();
    bool saveAs();
    /** What has gone is in no file, and what is drawn next has nothing to do with it. */
    void forget();
    /** The board has read a document, which may have joined what was there. */
    void takeOpened(bool isUnsaved);
    /** Shows the board of the last start. Until it is there a note lies beside its copy. */
    void restore();
    /** The board of the last start is here, if there was one. What could not be read is kept as another file. */
    void takeRestored(const QString &unreadable);
    /** For whatever is made of the board, beside its file. */
    QString proposedPath(const QString &ending) const;
    /** The document's name, with its ending, as others know it, too. */
    QString name() const;

    /** They ask what to do with work that is in no file. False when all has to stay as it is. */
    bool mayClose();
    /** A document may take the place of what is on the board. */
    bool mayOpen();
    bool mayLose(const QString &title);
    void setUnsaved(bool unsaved);
    /** The board was cleared, or shows another group. An empty one without a name has nothing to save. */
    void noteNewStart();

signals:
    void nameChanged();

private:
    bool write(const QString &path);
    void setName(const QString &name);
    void setPath(const QString &path);
    QString path() const;
    const ZelXDataMgr *documents() const;
    QString settingFor(const char *what) const;
    bool isBlank() const;
    bool hasChanged(const QString &path) const;
    bool isKept();
    bool keepForNextStart();
    void noteState(const QString &state);

    ZelPainterBase::ZelPainter *const m_board;
    /** Null for a board without slides. Each slide has a file of its own. */
    Slides *const m_slides;
    const QString m_boardName;
    QWidget *const m_window;
    int m_keptAs;
    /** Until the board of the last start is here. */
    bool m_isRestoring;
};
