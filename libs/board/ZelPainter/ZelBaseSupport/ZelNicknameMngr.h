#pragma once

#include "zelx/zelxtypes.h"

#include <QLabel>
#include <QMap>
#include <QPointer>

class IdleHider;

/** A small name tag. Lets the pointer through. */
class NicknameLabel : public QLabel
{
public:
    explicit NicknameLabel(QWidget *parent);

    /** After 24 letters the name is cut. */
    void setText(const QString &name);
    QString getName() const { return m_name; }
    void setTeacher(bool teacher);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    bool m_isTeacher = true;
    QString m_name;
};

/** The names of those who draw on the X board, each for a second after the last news. The board makes and calls it. */
class ZelNicknameMngr : public QObject
{
public:
    explicit ZelNicknameMngr(QWidget *parent);
    ~ZelNicknameMngr() override;

    /** At this point of the parent, moved so that all of it can be seen. */
    void showNickName(const ZelXUuid &key, bool teacher, const QString &name, const QPoint &point);
    void hideNickName(const ZelXUuid &key);

private:
    QPointer<QWidget> m_parentWidget;
    QMap<ZelXUuid, QPointer<NicknameLabel>> m_labels;
    IdleHider *m_idle;
};
