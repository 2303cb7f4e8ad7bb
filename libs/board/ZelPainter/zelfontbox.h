#pragma once

#include "ZelPainterBase/painttypes.h"
#include "zelpainterglobal.h"

#include <QPointer>
#include <QTimer>
#include <QVector>
#include <QWidget>

class BoardToolPen;
class FontSizeInterface;
class QAbstractButton;
class QButtonGroup;
class QToolButton;
class SliderBarWidget;

/**
 * The popup in which the user chooses how the pen or the text looks. It remembers each choice in the settings, reports
 * it, and shows it on the related button, usually the one that opens the popup; its owner changes the board. The two
 * subclasses build the rows.
 */
class ZELPAINTER_EXPORT ZelFontBox : public QWidget
{
    Q_OBJECT

public:
    /** Pictures of the related button, one for each of its states. */
    struct ActionImages
    {
        ActionImages(const QString &normal, const QString &hover, const QString &disabled, const QString &checked,
                     const QString &checkedHover, const QString &checkedDisabled);
        ActionImages(const QString &off, const QString &on);
        ActionImages(const QString &off, const QString &on, const QString &disabled);

        QString normal;
        QString hover;
        QString disabled;
        QString checkedDisabled;
        QString checked;
        QString checkedHover;
    };

    /** A popup for the pen, here called chalk, or for texts. */
    ZelFontBox(bool chalk, const QString &imagePath, QWidget *parent);
    ~ZelFontBox() override;

    /** How new texts look. */
    static QColor getStoredTextColor();
    static int getStoredTextSize();

    /** The button that shows what is chosen, if wanted with a small square in the chosen colour. */
    void setRelatedButton(QAbstractButton *button, bool drawColorMark = true);
    void updateButtonImages();
    /** Whether the next popup, or the next start of the program, begins with what is chosen here. */
    void setValueToLocal(bool on) { m_valueToLocal = on; }
    /** Whether the popup hides when the pointer leaves it. */
    void setLeaveHide(bool on) { m_leaveHide = on; }
    void setIsSupportLineSwitch(bool on);

    // These show a value and tell nobody. One that the popup doesn't offer changes nothing.
    void setSelectedColor(const QColor &color);
    /** Then no colour is marked. */
    void clearSelectedColor();
    void setSelectedLineStyle(LineStyle style);
    virtual void setSelectedSize(int size);
    void updateTool(const BoardToolPen *tool);

    int getSelectedShape() const;
    virtual int getSelectedSize() const;
    QColor getSelectedColor() const;
    LineStyle getLineStyle() const;

    QButtonGroup *getShapeGroup() const { return m_shapeGroup; }
    QButtonGroup *getSizeGroup() const { return m_sizeGroup; }
    QButtonGroup *getColorGroup() const { return m_colorGroup; }
    bool isChalk() const { return m_chalk; }
    QString getImagePath() const { return m_imagePath; }
    QVector<QColor> getColors() const;
    QVector<int> getSizes() const;

    virtual ActionImages getImages() const = 0;
    bool eventFilter(QObject *watched, QEvent *event) override;

signals:
    void lineStyleChange(LineStyle style);
    void shapeChanged(ShapeType shape);
    void sizeChanged(int size);
    void colorChanged(QColor color);
    void textFontSizeSettingChanged();

public slots:
    void onLineStyleButtonClicked(int id);
    void onShapeButtonClicked(int id);
    void onSizeButtonClicked(int id);
    void onColorButtonClicked(int id);
    // A choice by the program or by a key. It counts like a click, but not as one.
    void setShape(int index);
    virtual void setSize(int index);
    void setColor(int index);
    void setNextColor();
    void setForwardColor();

protected:
    virtual void onHide();
    /** The host offers other text sizes. */
    virtual void onTextFontSettingChanged();
    void enterEvent(QEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void hideEvent(QHideEvent *event) override;

    void setShowShortcutTips(bool on) { m_showShortcutTips = on; }

    // For the rows that the subclasses build.
    QButtonGroup *makeLineStyleGroup();
    QButtonGroup *makeShapeGroup();
    /** The next button of a group. In the style sheet, %1 is the folder of the pictures and %2 the button's id. */
    QToolButton *addButton(QButtonGroup *group, const QSize &size, const QString &imagePath, const QString &styleSheet);
    SliderBarWidget *makeSizeSlider(bool dark, int defaultIndex);
    void setSizeSelector(FontSizeInterface *selector, int defaultIndex);
    FontSizeInterface *sizeSelector() const { return m_sizeSelector; }
    void checkStoredLineStyle();
    void checkStoredShape();
    void checkStoredSize(int defaultId);
    void checkStoredColor(int defaultId);
    /** Id of the checked button, 0 without one. */
    static int checkedId(const QButtonGroup *group);

private:
    QString settingsKey(const char *value) const;
    void checkStored(QButtonGroup *group, const QString &key, int defaultId);
    /** False without such a button. */
    static bool check(const QButtonGroup *group, int id);
    bool selectSize(int id);
    void noteMissingSizes() const;
    void report(const QString &choice) const;
    void store(const QString &key, int id) const;
    void updateRelatedButton();

    bool m_chalk;
    QString m_imagePath;
    QButtonGroup *m_shapeGroup = nullptr;
    QButtonGroup *m_lineStyleGroup = nullptr;
    QButtonGroup *m_sizeGroup;
    QButtonGroup *m_colorGroup;
    SliderBarWidget *m_slider = nullptr;
    FontSizeInterface *m_sizeSelector = nullptr;
    QPointer<QAbstractButton> m_relatedButton;
    bool m_drawColorMark = true;
    bool m_silent = false;
    bool m_valueToLocal = true;
    bool m_leaveHide = true;
    QTimer m_leaveTimer;
    bool m_showShortcutTips = false;
};
