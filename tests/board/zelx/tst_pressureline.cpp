/*
 * Draws pressure-sensitive strokes on a test board and checks the picture, the stored points and
 * the written records. start sends the first point and adds the line to the scene, drawingTPt
 * feeds the others and drawEnd closes the stroke; draw does all of this in one go. Results are
 * often read from the green channel of a grabbed picture, since red ink on white takes green away.
 * m_board is made anew for each test, so colours, widths and strokes don't carry over.
 */
#include "boardtest.h"

#include "ZelPainterBase/paintparam.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxpressureline.h"

#include <QDataStream>
#include <QPainterPath>
#include <QRandomGenerator>

#include <cmath>

/** Strokes whose width follows the pressure of the stylus. */
class TestPressureLine : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        m_board = std::make_unique<TestBoard>();
        m_board->scene()->getPaintParam()->setLineColor(Qt::red);
        m_board->scene()->getPaintParam()->setLineWidth(10);
    }
    void cleanup() { m_board.reset(); }

    // At line width 10 the rows fit two rules: 10 * (0.3 + 1.7 * p) below a pressure of 0.6, and
    // 13.2 * p from there on. So 0.59 gives 3 + 10.03 = 13.03, while 0.6 drops to 7.92. A pressure
    // far above 1 has to count as 1, or the last row would ask for an enormous outline.
    void widthFollowsThePressure_data()
    {
        QTest::addColumn<double>("pressure");
        QTest::addColumn<double>("width");
        QTest::newRow("none") << 0.0 << 3.0;
        QTest::newRow("light") << 0.59 << 13.03;
        QTest::newRow("from here on the other rule") << 0.6 << 7.92;
        QTest::newRow("full") << 1.0 << 13.2;
        QTest::newRow("from a damaged record") << 1e300 << 13.2;
    }

    void widthFollowsThePressure()
    {
        QFETCH(double, pressure);
        QFETCH(double, width);
        const ZelXPressureLine line(m_board->scene());
        QVERIFY(qFuzzyCompare(line.widthFromPressure(pressure), width));
    }

    void outlineIsWideWhereThePenPressed()
    {
        draw(wedge());
        QVERIFY(thickness(110) < thickness(400));
        QVERIFY(qAbs(thickness(400) - 13) <= 2);
    }

    void dotIsAsWideAsThePenPressed()
    {
        draw({ZelXTabletPoint(QPointF(200, 200), 1.0)});
        QVERIFY(qAbs(thickness(200) - 13) <= 2);
        QCOMPARE(thickness(210), 0);
        // A stylus lands and leaves softly.
        const QPointF place(300, 200);
        // The strongest pressure sets the size of the dot. Taking the width from the first or last
        // point instead would leave little more than 3 units.
        draw({{place, 0.02}, {place, 0.5}, {place + QPointF(1, 0), 1.0}, {place, 0.4}, {place, 0.01}});
        QVERIFY(qAbs(thickness(300) - 13) <= 2);
    }

    void lineReachesThePen()
    {
        ZelXPressureLine *line = start({QPointF(100, 200), 1.0});
        // Half the full width is 6.6, so ink has to pass the pen by 5 units even before drawEnd.
        // The second step is a mere 4 units long: a line that held back such close points would
        // end at 116.6 and miss column 119.
        for (int x : {110, 114}) {
            line->drawingTPt({QPointF(x, 200), 1.0});
            QVERIFY(thickness(x + 5) > 0);
        }
        line->drawEnd();
        QVERIFY(thickness(119) > 0);
    }

    void seeThroughLineIsEvenlyDark()
    {
        const int alpha = 100;
        m_board->scene()->getPaintParam()->setLineColor(QColor(255, 0, 0, alpha));
        QVector<ZelXTabletPoint> loops;
        // A turn takes about 31 steps, in which the centre moves 31 units, so circles of radius 60
        // cross one another many times.
        for (int i = 0; i < 200; ++i)
            loops.append(ZelXTabletPoint(QPointF(200 + i + 60 * std::cos(i * 0.2), 200 + 60 * std::sin(i * 0.2)), 0.5));
        for (const QVector<ZelXTabletPoint> &points : {wedge(), loops}) {
            ZelXPressureLine *line = start(points.first());
            for (const ZelXTabletPoint &point : points)
                line->drawingTPt(point);
            QVERIFY(isEven(m_board->grab(), alpha));
            line->drawEnd();
            QVERIFY(isEven(m_board->grab(), alpha));
            delete line;
        }
    }

    /** Anybody may send such a stroke. It once held up every board for minutes. */
    void wildScribbleIsShownAtOnce()
    {
        m_board->scene()->getPaintParam()->setLineColor(QColor(255, 0, 0, 127));
        m_board->scene()->getPaintParam()->setLineWidth(1);
        // The fixed seed repeats the same numbers on each run. Coordinates spread from -10000 to
        // 10000, so the last point is set by hand to bring the stroke into view.
        QRandomGenerator random(5);
        const auto place = [&random] { return 20000 * random.generateDouble() - 10000; };
        QVector<ZelXTabletPoint> points;
        for (int i = 0; i < 60; ++i)
            points.append(ZelXTabletPoint(QPointF(place(), place()), random.generateDouble()));
        points.append(ZelXTabletPoint(QPointF(200, 200), 1.0));
        const ZelXPressureLine *line = draw(points);
        QVERIFY(isEven(m_board->grab(), 127));
        QVERIFY(line->contains(line->mapFromScene(200, 200)));
    }

    // The preview is no lasting point: the next drawingTPt replaces it and column 300 turns white
    // again. The line still doesn't count as freehand afterwards.
    void straightPreviewGoesWithTheNextPoint()
    {
        ZelXPressureLine *line = start({QPointF(100, 200), 1.0});
        line->drawStraightTPt({QPointF(400, 200), 1.0});
        QVERIFY(thickness(300) > 0);
        line->drawingTPt({QPointF(110, 200), 1.0});
        QCOMPARE(thickness(300), 0);
        QVERIFY(!line->isFreehand());
    }

    void endedLineGoesOn()
    {
        ZelXPressureLine *line = draw(wedge());
        const int points = line->getTabletPoints().size();
        line->drawingTPt({QPointF(420, 200), 1.0});
        line->drawEnd();
        QCOMPARE(line->getTabletPoints().size(), points + 1);
        QVERIFY(thickness(110) > 0);
        QVERIFY(thickness(415) > 0);
    }

    /** With the rounding of a record, say. */
    void lineBeyondTheBoardEndsThere()
    {
        ZelXPressureLine *line = draw({{QPointF(UBGeometryUtils::coordinateLimit, 0), 1.0}});
        line->moveBy(1, 0);
        line->drawingTPt({QPointF(420, 200), 1.0});
        line->drawEnd();
        QCOMPARE(line->getTabletPoints().size(), 0);
        // No check follows; the call itself has to cope with a line without points.
        line->setPenWidth(20);
    }

    void otherBoardDrawsTheSame()
    {
        TestBoard other(2);
        TestChannel channel;
        channel.join(*m_board);
        channel.join(other);
        Board::CommandDraw *stroke = m_board->press({100, 200}, 10);
        m_board->move(stroke, {{200, 220}, {300, 200}});
        channel.deliverAll();
        QVERIFY(differingPixels(other.grab(), m_board->grab()) == 0);
        m_board->move(stroke, {{400, 220}});
        m_board->release(stroke);
        channel.deliverAll();
        QCOMPARE(other.content(), m_board->content());
        QVERIFY(differingPixels(other.grab(), m_board->grab()) == 0);
        m_board->scene()->undo();
        channel.deliverAll();
        QVERIFY(other.content().isEmpty());
    }

    void recordsAndCopiesKeepTheLine()
    {
        ZelXPressureLine *line = draw(wedge());
        // The shift makes the position count: a copy that lost it would be drawn 100 units too
        // high.
        line->ZelXShape::setPos(line->getX(), line->getY() + 100);
        const QImage picture = m_board->grab();
        ZelXShape *copies[] = {line->clone(), reread(line, false), reread(line, true)};
        m_board->scene()->userRemoveShape(line, false);
        for (ZelXShape *copy : copies) {
            QVERIFY(copy);
            m_board->scene()->userAddShape(copy, false);
            QVERIFY(differingPixels(m_board->grab(), picture) < 30);
            m_board->scene()->userRemoveShape(copy, false);
        }
    }

    void cutRecordGivesThePointsThatAreThere()
    {
        const QByteArray record = write(draw(wedge()), true);
        // The points come last in the compact record, so the 31 points of the wedge begin 31 * 12
        // = 372 bytes before its end. A cut 30 bytes after that beginning leaves 30 / 12 = 2 whole
        // points, and a cut before it leaves none.
        const int pointBytes = 12;
        const int firstPoint = record.size() - wedge().size() * pointBytes;
        // Steps of 7 share no factor with 12, so the cuts fall at different places within a point.
        // Even a record without a single point has to give a line, as the cast below is used
        // unchecked.
        for (int size = 5; size < record.size(); size += 7) {
            std::unique_ptr<ZelXShape> line(
                ZelXShape::createFromData(10, record.left(size).mid(5), {}, m_board->scene(), true, true));
            QCOMPARE(dynamic_cast<ZelXPressureLine *>(line.get())->getTabletPoints().size(),
                     qMax(size - firstPoint, 0) / pointBytes);
        }
    }

    void eraserCutsTheLine()
    {
        ZelXPressureLine *line = draw(wedge());
        QPainterPath far;
        far.addRect(100, 400, 300, 20);
        bool changed = false;
        // The path lies 200 units below the line, yet changed is expected to be true, with one
        // piece of the same bounds. For an empty list value(0) gives null, which the next check
        // catches.
        const std::unique_ptr<ZelXShape> same(line->eraseByPath(far, &changed).value(0));
        QVERIFY(changed && same);
        QCOMPARE(same->getSceneRect(), line->getSceneRect());

        QPainterPath middle;
        middle.addRect(201, 150, 50, 100);
        const QList<ZelXShape *> pieces = line->eraseByPath(middle, &changed);
        QVERIFY(changed);
        QCOMPARE(pieces.size(), 2);
        const auto placeOf = [](const ZelXShape *piece, int index) {
            const auto *part = dynamic_cast<const ZelXPressureLine *>(piece);
            return part->pos().x() + part->getTabletPoints().at(index).x();
        };
        // The wedge has 11 points from 100 to 200, so index 11 is the new point made at the cut.
        // The other piece starts with a new point too.
        QVERIFY(qAbs(placeOf(pieces.first(), 11) - 201) < 1);
        QVERIFY(qAbs(placeOf(pieces.last(), 0) - 251) < 1);
        m_board->scene()->userRemoveShape(line, false);
        for (ZelXShape *piece : pieces)
            m_board->scene()->userAddShape(piece, false);
        QVERIFY(thickness(180) > 0);
        QCOMPARE(thickness(225), 0);
        QVERIFY(thickness(270) > 0);

        QPainterPath all;
        all.addRect(0, 0, 1000, 500);
        QVERIFY(line->eraseByPath(all, &changed).isEmpty());
        QVERIFY(changed);
    }

private:
    /** From left to right, pressed harder and harder. */
    static QVector<ZelXTabletPoint> wedge()
    {
        QVector<ZelXTabletPoint> points;
        for (int i = 0; i <= 30; ++i)
            points.append(ZelXTabletPoint(QPointF(100 + 10 * i, 200), i / 30.0));
        return points;
    }

    ZelXPressureLine *start(const ZelXTabletPoint &point)
    {
        auto *line = dynamic_cast<ZelXPressureLine *>(ZelXShape::createShape(10, m_board->scene()));
        line->drawTPt(point);
        m_board->scene()->userAddShape(line, false);
        return line;
    }

    ZelXPressureLine *draw(const QVector<ZelXTabletPoint> &points)
    {
        ZelXPressureLine *line = start(points.first());
        for (int i = 1; i < points.size(); ++i)
            line->drawingTPt(points.at(i));
        line->drawEnd();
        return line;
    }

    /** Coloured pixels in one column of the board. */
    int thickness(int x) const
    {
        // Red ink takes green from 255 to 0, so an edge pixel counts once it is about half
        // covered. Ink of alpha 100 leaves green at 155 and isn't counted, so see-through lines
        // can't be measured this way.
        const QImage picture = m_board->grab();
        int count = 0;
        for (int y = 100; y < 300; ++y)
            count += qGreen(picture.pixel(x, y)) < 128;
        return count;
    }

    /** Whether ink of this alpha lies nowhere twice on the white board. */
    static bool isEven(const QImage &picture, int alpha)
    {
        // At alpha 100 one layer of ink leaves green at 155 and two leave about 94, so the darkest
        // pixel gives a double layer away. An empty board fails as well, since 255 is far from
        // 155.
        int darkest = 255;
        for (int y = 0; y < picture.height(); ++y) {
            for (int x = 0; x < picture.width(); ++x)
                darkest = qMin(darkest, qGreen(picture.pixel(x, y)));
        }
        return qAbs(darkest - (255 - alpha)) <= 2;
    }

    static int differingPixels(const QImage &a, const QImage &b)
    {
        int count = 0;
        for (int y = 0; y < a.height(); ++y) {
            for (int x = 0; x < a.width(); ++x)
                count += qAbs(qGreen(a.pixel(x, y)) - qGreen(b.pixel(x, y))) > 64;
        }
        return count;
    }

    // The precision has to be set before encodeZip, as it governs what the stream writes
    // afterwards. The full form changes the version of the line passed in, not just of the record.
    static QByteArray write(ZelXShape *line, bool compact)
    {
        QByteArray record;
        QDataStream stream(&record, QIODevice::WriteOnly);
        if (compact) {
            stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
            line->encodeZip(stream, 0, 1, true);
        } else {
            line->setVersion(40);
            line->encode(stream, 0, 1);
        }
        return record;
    }

    ZelXShape *reread(ZelXShape *line, bool compact) const
    {
        const int typeAndLength = 5;
        return ZelXShape::createFromData(10, write(line, compact).mid(typeAndLength), {}, m_board->scene(), compact,
                                         true);
    }

    std::unique_ptr<TestBoard> m_board;
};

QTEST_MAIN(TestPressureLine)
#include "tst_pressureline.moc"
