#pragma once

#include "zelfontbox.h"

#include <QPixmap>

/** The light popup with an arrow towards the button that opened it. */
class ZELPAINTER_EXPORT FontBoxForIm : public ZelFontBox
{
    Q_OBJECT

public:
    /** In fill mode the popup offers colours only, the transparent one among them. */
    FontBoxForIm(bool chalk, Qt::ArrowType arrow, bool lineStyleRow, QWidget *parent, bool shapeRow, bool fillMode);
    ~FontBoxForIm() override;

    /** An empty path stands for the popup's own picture, whose arrow points to the right. */
    void changeArrowDirection(Qt::ArrowType arrow, const QString &picturePath);

    ActionImages getImages() const override;

protected:
    void onHide() override;
    void paintEvent(QPaintEvent *event) override;

private:
    bool m_hasLineStyleRow;
    QPixmap m_background;
};
