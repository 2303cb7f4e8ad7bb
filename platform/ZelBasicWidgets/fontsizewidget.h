/*
 * Declares the size box, which holds two positions in one list of sizes: the chosen index and a
 * mark that callers move through FontSizeInterface. Moving the mark leaves the choice alone until
 * sureWritePadSelect() takes it over.
 */
#pragma once

#include "ZelBasicWidgets/fontsizeinterface.h"

#include <QPointer>
#include <QVector>
#include <QWidget>

class QListWidget;

/** Shows the chosen text size. A click opens the list of all sizes, which covers the popup that holds this widget. */
class FontSizeWidget : public QWidget, public FontSizeInterface
{
    Q_OBJECT

public:
    FontSizeWidget(QWidget *popup, const QVector<int> &sizes, bool dark);
    ~FontSizeWidget() override;

    void hideFontSelectPopup();

    void nextWritePadSelect() override;
    void backWritePadSelect() override;
    void sureWritePadSelect() override;
    int getCurrentIndex() override { return m_index; }
    void setCurrenIndex(int index) override;
    int getCurrentWritePadSelect() override { return m_marked; }
    void resetWritePadSelect() override;

signals:
    void sigClickIndex(int index);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    void choose(int index);
    void mark(int index);
    void showList();

    QWidget *m_popup;
    /* Becomes null if the popup deletes the list first, so the destructor cannot delete it twice. */
    QPointer<QListWidget> m_list;
    const QVector<int> m_sizes;
    bool m_dark;
    /* Index into m_sizes, not the size itself. */
    int m_index = 0;
    /* -1 means that nothing is marked. */
    int m_marked = -1;
};
