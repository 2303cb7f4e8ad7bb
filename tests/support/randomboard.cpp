#include "randomboard.h"

#include "ZelWidgets/qballoontip.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/version2/commanderaser2.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <QGraphicsItem>
#include <QScreen>

bool isAlike(const QImage &a, const QImage &b)
{
    if (a == b)
        return true;
    const int shade = 3;
    const auto isNear = [](int first, int second) { return qAbs(first - second) <= shade; };
    for (int y = 0; y < a.height(); ++y) {
        for (int x = 0; x < a.width(); ++x) {
            const QRgb first = a.pixel(x, y);
            const QRgb second = b.pixel(x, y);
            if (first != second && !(isNear(qRed(first), qRed(second)) && isNear(qGreen(first), qGreen(second)) &&
                                     isNear(qBlue(first), qBlue(second))))
                return false;
        }
    }
    return a.size() == b.size();
}

void addSeeds()
{
    QTest::addColumn<int>("seed");
    const int more = qEnvironmentVariableIntValue("RANDOM_BOARDS");
    for (int seed = 1; seed <= 3 + more; ++seed)
        QTest::addRow("seed %d", seed) << seed;
}

RandomBoard::RandomBoard(quint32 seed, int runLength)
    : m_random(seed)
{
    m_board.scene()->itemRuns().setRunLength(runLength);
    const int width = m_random.bounded(400, 1000);
    m_board.view()->resize(width, width * 9 / 16);
    m_board.view()->show();
}

QString RandomBoard::step()
{
    const QList<ZelXShape *> items = m_board.scene()->getAllShapes();
    ZelXShape *item = items.isEmpty() ? nullptr : items.at(m_random.bounded(items.size()));
    switch (item ? m_random.bounded(16) : 0) {
    case 0:
    case 1:
    case 2:
    case 3:
    case 4:
    case 5:
        return draw();
    case 6:
        erase();
        return "erase";
    case 7:
    case 8:
        m_board.scene()->undo();
        return "undo";
    case 9:
        m_board.scene()->redo();
        return "redo";
    case 10:
    case 11: {
        const QPointF place = anyPlace();
        item->setPos(place.x(), place.y());
        return QString("move an item of type %1").arg(item->getType());
    }
    case 12:
        item->setZValue(m_random.bounded(-3, 12));
        return "layer";
    case 13:
        item->bringToTop();
        return "top";
    case 14:
        m_board.scene()->userRemoveShape(item, true);
        return "remove";
    default:
        // By tenths, as a wheel does.
        m_page = qBound(0.0, m_page + m_random.bounded(-7, 8) / 10.0, 2.0);
        m_board.view()->turnToPage(m_page, false, false);
        // It goes after a while.
        for (QBalloonTip *tip : m_board.view()->findChildren<QBalloonTip *>())
            tip->hide();
        return QString("turn to page %1").arg(m_page);
    }
}

QImage RandomBoard::shown()
{
    // One turn hands the changes to the view, the next one paints.
    QCoreApplication::processEvents();
    QCoreApplication::processEvents();
    return m_board.view()->screen()->grabWindow(m_board.view()->winId()).toImage();
}
QImage RandomBoard::paintedAnew()
{
    m_board.view()->viewport()->update();
    return shown();
}

QVector<int> RandomBoard::hits()
{
    const QList<ZelXShape *> items = m_board.scene()->getAllShapes();
    QVector<int> found;
    for (int i = 0; i < 20; ++i) {
        for (ZelXShape *item : itemsAtScenePoint(m_board.scene(), anyPlace()))
            found.append(items.indexOf(item));
        found.append(-1);
    }
    return found;
}

QPointF RandomBoard::anyPlace()
{
    return QPointF(m_random.bounded(1280), 720 * m_page + m_random.bounded(720));
}

QString RandomBoard::draw()
{
    const int types[] = {ShapeStroke,    ShapeHighlighter, ShapeStroke, ShapePressureStroke,
                         ShapeRectangle, ShapeEllipse,     ShapeLine};
    const int type = types[m_random.bounded(7)];
    const bool dashed = m_random.bounded(3) == 0;
    PaintParam *pen = m_board.scene()->getPaintParam();
    pen->setLineWidth(m_random.bounded(1, 30));
    pen->setLineColor(QColor::fromHsv(m_random.bounded(360), 200, 200, m_random.bounded(2) ? 255 : 120));
    pen->setLineStyle(dashed ? LineDashed : LineSolid);
    QVector<QPointF> points = {anyPlace()};
    for (int i = 0; i < 12; ++i)
        points.append(points.last() + QPointF(m_random.bounded(-30, 40), m_random.bounded(-30, 30)));
    Board::CommandDraw *stroke = m_board.press(points.first(), type);
    for (const QPointF &point : points) {
        m_board.move(stroke, {point});
        if (m_random.bounded(4) == 0)
            shown();
    }
    m_board.release(stroke);
    return QString("draw type %1%2").arg(type).arg(dashed ? ", dashed" : "");
}

void RandomBoard::erase()
{
    const std::unique_ptr<Board::CommandEraser> eraser(static_cast<Board::CommandEraser *>(
        Board::createCommand(Board::TypeEraser2, m_board.scene(), m_board.view(), true)));
    eraser->setEraserSize(QSize(30, 40));
    eraser->startErase(anyPlace());
    m_board.scene()->addCommand(eraser.get());
    for (int i = 0; i < 3; ++i) {
        eraser->eraseTo(anyPlace());
        m_board.scene()->addCommand(eraser.get());
        shown();
    }
    eraser->finishErase();
    eraser->finish();
    m_board.scene()->addCommand(eraser.get());
}
