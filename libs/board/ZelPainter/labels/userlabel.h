#pragma once

#include <QLabel>

/** The name of somebody who is at work on the board, in a speech bubble. Lets the pointer through. */
class UserLabel : public QLabel
{
    Q_OBJECT

public:
    explicit UserLabel(QWidget *parent);

    /** Long names are cut. */
    void setUserName(const QString &name);
    QString getUserName() const { return m_name; }
    void setTeacher(bool teacher);
    bool isTeacher() const { return m_isTeacher; }
    void setUserId(quint64 userId) { m_userId = userId; }
    quint64 getUserId() const { return m_userId; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    bool m_isTeacher = true;
    QString m_name;
    quint64 m_userId = 0;
};
