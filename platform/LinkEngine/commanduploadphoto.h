#pragma once

#include <QObject>

/**
 * Brings photos that were sent from a phone. Whoever waits for some has an object of his own; each photo reaches all of
 * them.
 */
class CommandUploadPhoto : public QObject
{
    Q_OBJECT

public:
    CommandUploadPhoto();
    ~CommandUploadPhoto() override;

    /** What the classroom's service does: the appendix says which request the photos belong to. GUI thread only. */
    static void deliver(quint32 tag, const QByteArray &appendix, const QByteArray &photoData);

    // What came last.
    quint32 getTag() const { return m_tag; }
    QByteArray getAppendix() const { return m_appendix; }
    QByteArray getPhotoData() const { return m_photoData; }

signals:
    void response();

private:
    quint32 m_tag = 0;
    QByteArray m_appendix;
    QByteArray m_photoData;
};
