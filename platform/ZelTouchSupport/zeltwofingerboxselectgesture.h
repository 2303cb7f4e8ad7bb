#pragma once

#include <QGesture>
#include <QPoint>

/** Two fingers that span a selection rectangle between them. */
class ZelTwoFingerBoxSelectGesture : public QGesture
{
    Q_OBJECT

public:
    explicit ZelTwoFingerBoxSelectGesture(QObject *parent = nullptr);
    ~ZelTwoFingerBoxSelectGesture() override;

    /** The fingers are far enough apart to mean a rectangle. */
    bool isSelectStatus() const { return m_selecting; }
    QPoint globalPoint1() const { return m_point1; }
    QPoint globalPoint2() const { return m_point2; }

    void setIsSelectStatus(bool on) { m_selecting = on; }
    void setGlobalPoints(QPoint first, QPoint second);

private:
    bool m_selecting = false;
    QPoint m_point1;
    QPoint m_point2;
};
