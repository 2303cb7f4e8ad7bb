#pragma once

#include <QDialog>
#include <QPixmap>

class QGraphicsPixmapItem;
class QGraphicsView;

/**
 * Shows a photo that came from a phone, with the user's name in its corner. The user turns it and takes or declines it.
 */
class UploadPhotoDialog : public QDialog
{
    Q_OBJECT

public:
    explicit UploadPhotoDialog(QWidget *parent);
    ~UploadPhotoDialog() override;

    void setPixmap(const QPixmap &photo);
    /** As it is shown, in full size. */
    QPixmap pixmap() const;

signals:
    void okClicked();

private slots:
    // Connected by their names.
    void on_okButton_clicked();
    void on_cancelButton_clicked();
    void on_leftRotateButton_clicked();
    void on_rightRotateButton_clicked();
    void onCloseClicked(bool checked);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QWidget *makeToolbar();
    void rotatePixmap(double angle);
    void showPixmap(QPixmap picture);

    /** Without the name. Each turn starts from it. */
    QPixmap m_photo;
    double m_angle = 0;
    QGraphicsPixmapItem *m_item;
    QGraphicsView *m_view;
};
