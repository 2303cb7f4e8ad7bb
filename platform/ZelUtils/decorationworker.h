#pragma once

#include <QMargins>
#include <QObject>
#include <QPixmap>

class QWidget;

/** Paints the background of a popup before the popup paints itself. Owned by the popup. */
class DecorationWorker : public QObject
{
    Q_OBJECT

public:
    enum Image { RoundRectImage, LightRoundRectImage };

    /** The margins are the parts of a picture that are not stretched. */
    DecorationWorker(QWidget *widget, Image image, int left, int top, int right, int bottom);
    ~DecorationWorker() override;

    void setBackgorundImage(Image image);
    void setBackgorundImage(const QString &path);

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWidget *m_widget;
    QMargins m_margins;
    Image m_image;
    QPixmap m_picture; // takes the place of the image
};
