#pragma once

#include <QWidget>

class QLabel;

/**
 * The small window with the code that a phone scans to send a photo, and a turning ring until the code is there. It
 * deletes itself when it is closed.
 */
class QrcodeWidget : public QWidget
{
    Q_OBJECT

public:
    explicit QrcodeWidget(QWidget *parent);
    ~QrcodeWidget() override;

    /** Opens in the middle of the parent and leaves the focus where it is. */
    void showLoading();

public slots:
    void loadQrcodeFinish(QPixmap pix);
    void onCloseClicked(bool checked);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QLabel *m_code;
    QLabel *m_loading;
};
