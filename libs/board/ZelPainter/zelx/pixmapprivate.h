#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QPointer>

class ZelXPixmap;

/** What the insertion and the background removal remember of one picture. A child of its picture. */
class ZELPAINTER_EXPORT PixmapPrivate : public QObject
{
    Q_OBJECT

public:
    explicit PixmapPrivate(QObject *parent);

    /** A background removal of the picture is running. */
    virtual bool isMatting() const { return m_isMatting; }
    void setMatting(bool on) { m_isMatting = on; }
    /** The picture came out of a background removal. */
    bool isMattingResult() const { return m_isMattingResult; }
    void setMattingResult(bool on) { m_isMattingResult = on; }
    /** For such a picture: the one whose place it takes, null once that is gone. */
    ZelXPixmap *getReplacedPicture() const;
    void setReplacedPicture(ZelXPixmap *picture);
    /** The picture is selected when its download is complete. */
    bool isSelectAfterDownload() const { return m_selectAfterDownload; }
    void setSelectAfterDownload(bool on) { m_selectAfterDownload = on; }

signals:
    /** The picture's download has ended. True when the picture is shown now. */
    void imageDownloadFinished(bool result);

private:
    bool m_isMatting = false;
    bool m_isMattingResult = false;
    QPointer<QObject> m_replacedPicture;
    bool m_selectAfterDownload = false;
};
