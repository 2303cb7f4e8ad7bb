/*
 * Checks the protractor's ticks in two ways. One test opens the tool at several scales, cuts two
 * straight lines out of the desk's picture and compares them column by column. The other paints
 * the tool onto a device whose engine draws nothing but keeps the number of lines and the cache
 * key of the last pixmap. While that key stays the same, the ticks come from the same stored
 * picture.
 */
#include "RulerGaugeTool/rulergaugetoolbaseitem.h"
#include "measuringdesk.h"

#include <QPaintEngine>
#include <QPainter>
#include <QtMath>
#include <QtTest>

#include <cmath>

namespace {

// A new protractor's centre; its curved edge is 250 away, the round markers 324.
constexpr QPointF Center(640, 457);

/** Paints nothing, but notes the lines that it is asked for, and which picture. */
class PaintWitness : public QPaintEngine
{
public:
    PaintWitness()
        : QPaintEngine(AllFeatures)
    {}

    bool begin(QPaintDevice *) override { return true; }
    bool end() override { return true; }
    void updateState(const QPaintEngineState &) override {}
    Type type() const override { return User; }
    void drawPixmap(const QRectF &, const QPixmap &pixmap, const QRectF &) override { picture = pixmap.cacheKey(); }
    void drawLines(const QLineF *, int count) override { lines += count; }
    void drawPath(const QPainterPath &) override {}
    void drawPolygon(const QPointF *, int, PolygonDrawMode) override {}
    void drawTextItem(const QPointF &, const QTextItem &) override {}

    qint64 picture = 0;
    int lines = 0;
};

class WitnessedImage : public QImage
{
public:
    explicit WitnessedImage(PaintWitness *witness)
        : QImage(1, 1, Format_RGB32)
        , m_witness(witness)
    {}

    // QPainter asks its device for the engine, so the draw calls end up at the witness. The image
    // doesn't own it: the witness must be declared before the image and outlive it.
    QPaintEngine *paintEngine() const override { return m_witness; }

private:
    PaintWitness *m_witness;
};

} // namespace

/** How the protractor paints its ticks: sharp, and only when they have changed. */
class TestProtractorPicture : public QObject
{
    Q_OBJECT

private slots:
    void linesAreSharp_data();
    void linesAreSharp();
    void ticksArePaintedOnce();
};

void TestProtractorPicture::linesAreSharp_data()
{
    QTest::addColumn<double>("scale");
    QTest::addColumn<int>("width");
    QTest::newRow("0.5") << 0.5 << 1;
    QTest::newRow("0.8") << 0.8 << 1;
    QTest::newRow("1") << 1.0 << 1;
    QTest::newRow("1.25") << 1.25 << 1;
    QTest::newRow("2") << 2.0 << 2;
}

/** Straight edge and upright tick have one colour, and the same width all along. */
void TestProtractorPicture::linesAreSharp()
{
    QFETCH(double, scale);
    QFETCH(int, width);
    MeasuringDesk desk(1, scale);
    desk.open(ProtractorTool);
    const QImage picture = desk.picture();
    // Takes a rectangle relative to the centre in unscaled units. At scale 2, (-150, -5) becomes
    // (490, 452) * 2 = (980, 904), and 90 x 10 becomes 180 x 20 pixels.
    const auto cutOut = [&](double x, double y, double width, double height) {
        return picture.copy(QRectF((Center + QPointF(x, y)) * scale, QSizeF(width, height) * scale).toRect());
    };
    const QImage edge = cutOut(-150, -5, 90, 10); // the arms lie on the right half
    // Turned by a quarter, so that the loop below walks along this line too.
    const QImage upright = cutOut(-5, -85, 10, 40).transformed(QTransform().rotate(90));
    for (const QImage &line : {edge, upright}) {
        QSet<QRgb> colours;
        QSet<int> widths;
        for (int x = 0; x < line.width(); ++x) {
            int dark = 0;
            for (int y = 0; y < line.height(); ++y) {
                if (qGray(line.pixel(x, y)) >= 200)
                    continue;
                colours.insert(line.pixel(x, y));
                ++dark;
            }
            widths.insert(dark);
        }
        // Sets merge equal columns, so one entry is left only if the whole line looks alike. A
        // blurred edge would add a grey, a gap the width 0.
        QCOMPARE(colours, QSet<QRgb>{qRgb(0, 0, 0)});
        QCOMPARE(widths, QSet<int>{width});
    }
}

/** Ticks stand in a picture, which lasts while the protractor, its arms and its label move. */
void TestProtractorPicture::ticksArePaintedOnce()
{
    MeasuringDesk desk(1, 1.5);
    RulerGaugeToolBaseItem *tool = desk.open(ProtractorTool);
    tool->setRotation(-30);
    const auto paintedPicture = [&] {
        PaintWitness witness;
        WitnessedImage image(&witness);
        QPainter painter(&image);
        painter.setWorldTransform(tool->deviceTransform(desk.overlay->viewportTransform()));
        tool->paint(&painter, nullptr, nullptr);
        // Ticks drawn one by one would raise the count above 2, and the 0 returned then fails the
        // first check below.
        return witness.lines == 2 ? witness.picture : 0; // the two arms
    };
    // Angles run anticlockwise from the right, hence the negated sine: 90 degrees lies above the
    // centre. The tool's place is read at each call, so a later drag starts from where the earlier
    // one left the tool.
    const auto at = [&](double radius, double degrees) {
        const double angle = qDegreesToRadians(degrees);
        const QPointF center(tool->rect().width() / 2, tool->rect().height() - 18);
        return desk.overlay->mapFromScene(
            tool->mapToScene(center + QPointF(std::cos(angle), -std::sin(angle)) * radius));
    };
    const qint64 picture = paintedPicture();
    QVERIFY(picture != 0);
    const QByteArray unmoved = tool->serializeState();
    desk.drag({at(200, 60), at(200, 60) - QPoint(31, 17), at(200, 60) - QPoint(50, 40)});
    const QByteArray moved = tool->serializeState();
    QVERIFY(moved != unmoved);
    QCOMPARE(paintedPicture(), picture);
    desk.drag({at(324, 0), at(324, 40), at(324, 75)});
    QVERIFY(tool->serializeState() != moved);
    QCOMPARE(paintedPicture(), picture);
    desk.drag({at(250, 100), at(250, 120), at(250, 130)});
    QVERIFY(tool->serializeState().contains("30°"));
    QCOMPARE(paintedPicture(), picture);
    tool->setRotation(10);
    // A new rotation needs new ticks. This also shows that the key does change, so the equal keys
    // above mean something.
    QVERIFY(paintedPicture() != picture);
}

QTEST_MAIN(TestProtractorPicture)
#include "tst_protractorpicture.moc"
