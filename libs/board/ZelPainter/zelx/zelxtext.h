#pragma once

#include "zelx/zelxshape.h"

#include <QGraphicsTextItem>

namespace Board {
class CommandChangeText;
} // namespace Board

/**
 * A text box: plain text in one font, one size and one colour, which is typed on the board. While somebody writes a new
 * box, its letters travel with the draw command of the input pipeline; later edits make commands of their own. The pen
 * width of the item is its font size, the line colour that of the text.
 */
class ZELPAINTER_EXPORT ZelXText : public QGraphicsTextItem, public ZelXShape
{
    Q_OBJECT

public:
    explicit ZelXText(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);
    ~ZelXText() override;

    /** Writes only what differs: the caret, what is marked and a word that is being composed stay. */
    void setText(const QString &text);
    /** As the history knows it: without a letter that is being recorded. */
    QString getText() const { return m_committedText; }
    /** What stands in the box now, with all that is too long to be shown. */
    QString fullText() const;
    bool isEditing() const { return m_editing; }
    void onDoubleClicked();
    /** Ends the command of the edit. The box stays open. */
    void finishNewText();
    // Only what is typed here, since it was opened.
    void undoTyping();
    void redoTyping();

    /** Where a new box lies that is opened by a press there. */
    QPointF topLeftForPressPoint(QPointF press);
    /** Also sets the line height that belongs to the size. */
    QFont makeFont(int size);
    void scaleLetters(double scale);
    void applyFormat();
    void applyLineHeight();
    static QFont fontOfSize(int size);
    static int lineHeightOfSize(int size);
    /** Breaks the lines that are longer than the width, between words where that is possible. */
    static QString breakLines(const QString &text, const QFont &font, double width);
    /** The text with the breaks that its letters need in another size. */
    QString linesAtSize(int size);
    /** How far the box has to move to lie on the page when it has these lines. */
    QPointF wayOntoPage(const QString &lines, int size) const;
    /** So many letters can be written or shown in one box. */
    static constexpr int LongestText = 131072;
    /** Lines are what costs time. A board of 50 pages has room for a third of them. */
    static constexpr int MostLines = 5000;
    /** What a box takes of a copied text. The view tells the user when that is not all of it. */
    static QString acceptPasted(QString text, int longest, ZelGraphicsView *view);

    /** Nobody has counted yet that this text was written. */
    bool isUsageReportPending() const { return m_usageReportPending; }
    void setUsageReportPending(bool on) { m_usageReportPending = on; }

    ZelXShape *clone() override;
    bool canResize() override { return false; }
    /** An empty box writes no record. */
    bool canCopy() override;
    void abandonEdit() override;
    void updateGeometry() override;
    void updatePen() override;
    void drawEnd() override;

    void encodeZip(QDataStream &stream, int mode, int layer, bool flag) override;
    void deserialize(QDataStream &stream) override;
    void setDrawPen(int width, const ZelXColor &colour, const QVector<double> &dashes) override;
    QPointF takePress(QPointF press, Qt::KeyboardModifiers modifiers) override;
    void startDrawing(const ZelXTabletPoint &first, bool realTime) override;
    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    void encodeDrawing(QDataStream &stream) override;
    void decodeDrawing(QDataStream &stream) override;

    QRectF boundingRect() const override;
    /** Also at the very place of the press that opened the box, on its edge. */
    bool contains(const QPointF &point) const override { return boundingRect().contains(point); }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void startEdit();
    /** The writer ends the edit: a word that is being composed counts as written. */
    void stopEdit_newCommand();
    void drawing_newCommand();
    void onContentsChanged();
    void onViewModeAndTypeChanged() override;
    void onNeedCallImCursorRectangle();

signals:
    /** Queued, so that the input method is placed after the text has taken in its event. */
    void needCallImCursorRectangle();

protected:
    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;

    bool sceneEvent(QEvent *event) override;
    void contextMenuEvent(QGraphicsSceneContextMenuEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

private:
    void writeDifference(const QString &text);
    void placeAt(QPointF position);

    // zelxtext_edit.cpp
    void closeEdit();
    void takeKey(QKeyEvent *key);
    void takeTyped();
    void paste(const QString &text);
    void cutWhatIsTooLong();
    void stepThroughTyping(void (QTextDocument::*step)(QTextCursor *), bool (QTextDocument::*canGoOn)() const);
    bool isBoardKey(const QKeyEvent *event) const;
    QRect caretRect() const;
    QWidget *window() const;

    // zelxtext_lines.cpp
    double lineWidth() const;
    void findOwnBreaks(int from, int to);
    void breakTyped();
    /** A word that is not written yet. */
    QString composedText() const;
    void wrapComposed(bool on);
    void passOwnBreak(int key);
    void goToEndOfParagraph();
    /** Without the board's own breaks. */
    QString typedText(int from, int to) const;
    static void noteTyped(const QString &lines, const QString &typed);
    void showWrittenLine();

    bool m_editing = false;
    /** The text is written by the board, not typed. */
    bool m_settingText = false;
    int m_lineHeight = 0;
    /** As it was recorded or set last. */
    QString m_committedText;
    // Of a text that can't be shown whole: the text, what is shown of it, and what follows that and outlives each edit.
    QString m_whole;
    QString m_shortened;
    QString m_rest;
    /** Of the edit that goes on. Belongs to the history. */
    QPointer<Board::CommandChangeText> m_pendingCommand;
    /** The longest text of the edit that goes on. */
    QString m_fullest;
    bool m_usageReportPending = true;
    /** Where the document has changed last. */
    int m_changeBegin = 0;
    int m_changeEnd = 0;
    /** The undo steps after which new letters stand without their breaks. Nobody stops there. */
    QVector<int> m_unbrokenSteps;
};
