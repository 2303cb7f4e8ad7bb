#pragma once

#include <QWidget>

/** The small tip over a picture whose background could not be removed. */
class ImageMattingFailWidget : public QWidget
{
    Q_OBJECT

public:
    explicit ImageMattingFailWidget(QWidget *parent = nullptr);
};
