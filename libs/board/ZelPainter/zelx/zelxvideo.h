#pragma once

#include "zelx/zelxcard.h"

#include <QPixmap>

class FileDownloader;

/** A film on the board: its cover, a button and its length. The host plays it. */
class ZELPAINTER_EXPORT ZelXVideo : public ZelXCard
{
    Q_OBJECT

public:
    explicit ZelXVideo(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXVideo() override;

    ZelXShape *clone() override;

    void setVideoInfo(QPointF centre, const QString &fileId, const QString &url, const QString &thumbnail,
                      const QString &fileName, quint32 durationMs);
    void setFileInfo(const QString &url, const QString &fileName, quint32 durationMs);
    QString shownTime() const { return durationText(int(m_duration)); }
    /** Whether the film's own cover has arrived. */
    bool hasCover() const { return !m_cover.isNull(); }

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onDownloadImageFinished();
    void onDownloadImageError(int errorCode, const QString &errorString);

protected:
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;
    void onFileChanged() override;
    void writeFile(QJsonObject &file) const override;
    void readFile(const QJsonObject &file) override;

private:
    void startThumbnailDownload();

    QString m_thumbnail;
    /** What the cover was made from, or is being made from. */
    QString m_coverSource;
    QPixmap m_cover;
    FileDownloader *m_downloader = nullptr;
};
