/*
 * Plain text is kept in a QTextDocument, with the recorded text beside it. The board's text comes
 * in through setText, which cuts it to what can be shown, changes only the part that differs and
 * keeps the remainder, so that fullText can put the whole together again. Changes of the pen run
 * through updatePen: font, colour and line height first, then the middle of the box, which depends
 * on them. While setText writes, m_settingText keeps the change from being noted as a typed one.
 */
#include "zelx/zelxtext.h"

#include "ZelPainterBase/paintparam.h"
#include "ZelPainterBase/painttypes.h"
#include "ZelUtils/zelsettings.h"
#include "view/windowpainting.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterhelper.h"
#include "zelpainterlog.h"

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QFile>
#include <QFontDatabase>
#include <QPainter>
#include <QStyleOptionGraphicsItem>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextLayout>

#include <utility>

namespace {

const int smallestSize = 1;
/** Documents have 8 bits for it. */
const int largestSize = 255;

// The pen width is looked up as fontSize; pixelSize goes into the font, and lineHeight is the
// fixed height of its lines.
struct SizeStep
{
    int fontSize;
    int pixelSize;
    int lineHeight;
};
const SizeStep sizeSteps[] = {{10, 14, 20}, {14, 18, 24}, {18, 24, 31}, {24, 32, 42},
                              {36, 48, 62}, {48, 48, 62}, {64, 64, 94}};

SizeStep stepOf(int fontSize)
{
    fontSize = qBound(smallestSize, fontSize, largestSize);
    for (const SizeStep &step : sizeSteps) {
        if (step.fontSize == fontSize)
            return step;
    }
    return {fontSize, fontSize, qRound(1.3 * fontSize)};
}

/** The face of the user's language that lies beside the program, once it could be loaded. */
QString boardFontFamily()
{
    static QString family;
    if (!family.isEmpty())
        return family;
    const QString language = ZelSettings::instance(QString())->getUiLang();
    const QString region = language == "ja" ? "JP" : language == "ko" ? "KR" : language == "zh-tw" ? "TW" : "CN";
    const QString file = QCoreApplication::applicationDirPath() + "/html" +
                         QString("/font/%1%2-%3.otf").arg("SourceHanSans", region, "Regular");
    if (QFile::exists(file)) {
        const int font = QFontDatabase::addApplicationFont(file);
        // A font that fails to load has no families, and value(0) then gives an empty name, so the
        // next call tries again. Once filled, the name is kept even when the language changes.
        family = QFontDatabase::applicationFontFamilies(font).value(0);
    }
    return family;
}

bool isLineEnd(QChar letter)
{
    return letter == '\n' || letter == '\r' || letter == QChar::LineSeparator || letter == QChar::ParagraphSeparator;
}

/**
 * Each line, and each mark on a letter, costs time at every paint. A record can hold so many that the board would stand
 * still for seconds. The rest is what follows the part that can be shown.
 */
QString showable(const QString &text, QString &rest)
{
    const int mostMarks = 16;
    QString shown;
    int marks = 0;
    int lines = 1;
    int i = 0;
    // Counted in UTF-16 units. A surrogate pair is never split, so the shown text can end one unit
    // above the limit.
    while (i < text.size() && shown.size() < ZelXText::LongestText) {
        const bool isPair = text[i].isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate();
        const uint letter = isPair ? QChar::surrogateToUcs4(text[i], text[i + 1]) : text[i].unicode();
        lines += isLineEnd(text[i]);
        if (lines > ZelXText::MostLines)
            break;
        marks = QChar::isMark(letter) ? marks + 1 : 0;
        // Of 20 marks on one letter, 16 are shown. The others are in neither part, which is why
        // setText also keeps the whole text.
        if (marks <= mostMarks)
            shown += text.midRef(i, isPair ? 2 : 1);
        i += isPair ? 2 : 1;
    }
    rest = text.mid(i);
    return shown;
}

} // namespace

ZelXText::ZelXText(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : QGraphicsTextItem(parent)
    , ZelXShape(scene)
{
    qCInfo(logBoard) << "create text" << this;
    m_type = ShapeText;
    setFlag(ItemSendsGeometryChanges);
    setFlag(ItemAcceptsInputMethod);
    // Without this flag Qt gives the whole bounding rectangle as exposedRect, and the clip in
    // paint would save nothing.
    setFlag(ItemUsesExtendedStyleOption);
    // Dropped pages would bring their fonts, tables and pictures.
    setAcceptDrops(false);
    // Two letters typed at place 5 give 5 and 7. The document sends this signal before
    // contentsChanged, so onContentsChanged finds the range ready.
    connect(document(), &QTextDocument::contentsChange, this, [this](int place, int, int added) {
        if (m_settingText)
            return;
        m_changeBegin = place;
        m_changeEnd = place + added;
    });
    connect(document(), &QTextDocument::contentsChanged, this, &ZelXText::onContentsChanged);
    if (scene) {
        m_penWidth = scene->getPaintParam()->getTextFontSize();
        m_lineColor = scene->getPaintParam()->getTextColor();
        // Queued, as others write here in the middle of their records.
        connect(document(), &QTextDocument::redoAvailable, scene, &ZelGraphicsScene::announceSteps,
                Qt::QueuedConnection);
    }
    ZelXText::updatePen();
    connect(this, &ZelXText::needCallImCursorRectangle, this, &ZelXText::onNeedCallImCursorRectangle,
            Qt::QueuedConnection);
    followBoardTool(this);
}

ZelXText::~ZelXText()
{
    qCInfo(logBoard) << "delete text" << this;
}

ZelXShape *ZelXText::clone()
{
    auto copy = dynamic_cast<ZelXText *>(ZelXShape::clone());
    if (!copy)
        return nullptr;
    copy->setText(m_committedText);
    copy->updatePen();
    copy->updateGeometry();
    return copy;
}

bool ZelXText::canCopy()
{
    return ZelXShape::canCopy() && !m_committedText.isEmpty();
}

// Text

void ZelXText::setText(const QString &text)
{
    // When the box already holds this text, as it can after typing, only the record has to catch
    // up and the document isn't touched.
    if (text == fullText()) {
        m_committedText = text;
    } else {
        const QString shown = showable(text, m_rest);
        m_settingText = true;
        writeDifference(shown);
        m_settingText = false;
        m_committedText = toPlainText();
        m_whole.clear();
        if (shown.size() < text.size()) {
            qCInfo(logBoard) << "a text of" << text.size() << "letters is shown in part:" << shown.size();
            // m_shortened takes the text as the document gives it back, since fullText compares it
            // with toPlainText; the record gets the whole text.
            m_shortened = std::exchange(m_committedText, text);
            m_whole = text;
        }
    }
    updateGeometry();
    updateUI();
}

QString ZelXText::fullText() const
{
    const QString shown = toPlainText();
    // While the shown part is unchanged the whole text comes back exactly, with the marks that
    // were left out. After an edit, the rest is added behind the letters that stand there now.
    return !m_whole.isEmpty() && shown == m_shortened ? m_whole : shown + m_rest;
}

void ZelXText::writeDifference(const QString &text)
{
    const QString shown = toPlainText();
    if (shown == text)
        return;
    const int shorter = qMin(shown.size(), text.size());
    int begin = 0;
    while (begin < shorter && shown[begin] == text[begin])
        ++begin;
    int end = 0;
    // The limit keeps both ends from overlapping: from "aa" to "aaa" the beginning takes both
    // letters, end stays 0 and one "a" is inserted at 2. From "abcd" to "abXcd" begin and end are
    // both 2, and only "X" is written.
    while (end < shorter - begin && shown[shown.size() - 1 - end] == text[text.size() - 1 - end])
        ++end;

    // The word that is being composed lies in the layout of the caret's line, not in the text.
    const QTextCursor caret = textCursor();
    QTextLayout *line = caret.block().layout();
    const QString composed = line->preeditAreaText();
    if (!composed.isEmpty())
        line->setPreeditArea(-1, QString());

    QTextCursor writer(document());
    writer.setPosition(begin);
    writer.setPosition(shown.size() - end, QTextCursor::KeepAnchor);
    writer.insertText(text.mid(begin, text.size() - begin - end));
    if (m_editing)
        findOwnBreaks(begin, text.size() - end);
    // Only what is typed here can be undone here.
    document()->clearUndoRedoStacks();

    // The write can have moved the caret to another line, so the word goes to where the caret is
    // now. Marking the line as dirty has it laid out again with the word.
    if (!composed.isEmpty()) {
        const QTextCursor moved = textCursor();
        moved.block().layout()->setPreeditArea(moved.positionInBlock(), composed);
        document()->markContentsDirty(moved.block().position(), moved.block().length());
    }
}

// Look

QFont ZelXText::fontOfSize(int size)
{
    const QString family = boardFontFamily();
    QFont font(family.isEmpty() ? QApplication::font().family() : family);
    font.setPixelSize(stepOf(size).pixelSize);
    return font;
}

int ZelXText::lineHeightOfSize(int size)
{
    return stepOf(size).lineHeight;
}

QFont ZelXText::makeFont(int size)
{
    m_lineHeight = lineHeightOfSize(size);
    return fontOfSize(size);
}

/** A size beside the usual steps is one in pixels. */
void ZelXText::scaleLetters(double scale)
{
    changePenWidth(qRound(font().pixelSize() * scale));
    updateGeometry(); // it turns around the middle
}

/** Setting anything anew would lay out the whole text. */
void ZelXText::applyFormat()
{
    // Comes first because makeFont also sets m_lineHeight, which applyLineHeight needs below.
    const QFont wanted = makeFont(m_penWidth);
    if (font() != wanted)
        setFont(wanted);
    if (defaultTextColor() != getLineColor())
        setDefaultTextColor(getLineColor());
    applyLineHeight();
}

/** Lines that are added later take it from their neighbours. */
void ZelXText::applyLineHeight()
{
    QTextBlockFormat format;
    format.setLineHeight(m_lineHeight, QTextBlockFormat::FixedHeight);
    // The first line stands for all of them, which spares a walk through the whole text.
    if (document()->firstBlock().blockFormat().lineHeight() == format.lineHeight())
        return;
    QTextCursor all(document());
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(format);
    // The merge is a step that can be undone. If it stayed on the stack, undoing the typing could
    // take the line height back.
    document()->clearUndoRedoStacks();
}

void ZelXText::updatePen()
{
    m_penWidth = qBound(smallestSize, m_penWidth, largestSize);
    applyFormat();
    // It turns around its middle.
    updateGeometry();
}

void ZelXText::updateGeometry()
{
    setTransformOriginPoint(boundingRect().center());
    setRotation(m_rotation);
    QGraphicsTextItem::setPos(m_originX, m_originY);
}

void ZelXText::drawEnd()
{
    m_drawFinished = true;
    updatePen();
}

QPointF ZelXText::topLeftForPressPoint(QPointF press)
{
    // The height is right only once the font is set. A box 45 high begins 22 above the press,
    // which puts its middle there.
    applyFormat();
    return QPointF(press.x(), press.y() - int(boundingRect().height() / 2));
}

void ZelXText::onViewModeAndTypeChanged()
{
    const ZelGraphicsView *view = getView();
    if (!view)
        return;
    if (m_editing)
        setCursor(ZelPainterHelper::getTextCursor());
    else if (view->inputMode() == ZelPainterBase::ModeText)
        setCursor(ZelPainterHelper::getMoveCursor());
    else
        applyToolCursor();
}

QRectF ZelXText::boundingRect() const
{
    return QGraphicsTextItem::boundingRect().adjusted(-1, -1, 1, 1);
}

/** Without the frames that Qt draws around selected and focused items. */
void ZelXText::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget)
{
    if (WindowPainting::isOver())
        return;
    painter->setClipRect(option->exposedRect, Qt::IntersectClip);
    if (!widget) {
        // An export shows no caret, and nothing that is selected in the text.
        QAbstractTextDocumentLayout::PaintContext letters;
        // A fresh context has no caret and no selection, but it has the default palette too, so
        // the colour of the text must be set here.
        letters.palette.setColor(QPalette::Text, defaultTextColor());
        document()->documentLayout()->draw(painter, letters);
        return;
    }
    QStyleOptionGraphicsItem plain = *option;
    plain.state &= ~(QStyle::State_Selected | QStyle::State_HasFocus);
    QGraphicsTextItem::paint(painter, &plain, widget);
}
