#pragma once

#include <QLabel>

class QSvgRenderer;

/** A label that shows an SVG picture over its whole area. */
class SvgLabel : public QLabel
{
    Q_OBJECT

public:
    explicit SvgLabel(QWidget *parent = nullptr);

    void setSvgPath(const QString &path);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QSvgRenderer *m_picture;
};
