/*
 * Compares the usage events of two kinds of boards, ZelPainter and ZelXPainter, as plain text.
 * Each row of the big table holds an act and the text expected from either kind; eventsOf prepares
 * a board with a selected rectangle, throws away the events of the preparation, runs the act and
 * returns what takeEvents collects. Other tests feed event numbers straight to
 * ZelPainterBuriedPoint, or give the board a host object that hears the numbers itself. ZelTrack
 * is shared by all of them, so it is emptied before each test and after each reading.
 */
#include "LinkEngine/model.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBaseInterface/zelinterfacemngr.h"
#include "ZelPainterBaseInterface/zelmix.h"
#include "ZelUtils/zeltrack.h"
#include "boardtest.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "statistics/zelpainterburiedpoint.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"

using Act = std::function<void(ZelGraphicsView &board)>;
using Params = QMap<QString, QVariant>;
// QtTest keeps table columns in QVariant, which needs these types declared. The alias Params also
// hides the comma between the map's two types, which the macro would take for a second argument.
Q_DECLARE_METATYPE(Act)
Q_DECLARE_METATYPE(Params)

/** What the usage statistics hear of X boards. The evaluation outside depends on each word. */
class TestXBoardTracker : public QObject
{
    Q_OBJECT

    /** What has come since the last time. */
    static QString takeEvents()
    {
        // One line for each event, the name first and then key=value in the order of the keys,
        // since the parameters are a QMap. The duration of erasing depends on the clock, so its
        // value is left blank, but the key stays and its absence is noticed.
        QStringList lines;
        for (const ZelTrack::Event &event : ZelTrack::instance()->events()) {
            QStringList values{event.name};
            for (auto param = event.params.begin(); param != event.params.end(); ++param)
                values.append(param.key() + '=' + (param.key() == "erase_duration" ? "" : param.value().toString()));
            lines.append(values.join(' '));
        }
        ZelTrack::instance()->clear();
        return lines.join('\n');
    }

    /** On a board with a selected rectangle. */
    template <typename Widget>
    static QString eventsOf(const Act &act)
    {
        ShownWidget<Widget> board;
        // These two come back in many of the expected texts as bb_scene=here and user_file_id=7,
        // as do the pen's colour, width 4 and dashes in the strokes.
        board->setClassroomInfo({{"bb_scene", "here"}, {"file_id", "7"}});
        const BoardToolPen pen(ShapeRectangle, 4, "#F33B1F", LineDashed);
        board->setBoardToolNew(&pen);
        board.drag({{300, 100}, {500, 200}});
        board->getSceneCtl()->setSelectedData(board->getScene()->getAllShapes(), false);
        // Lets queued events of drawing and selecting come in and then drops them, so the returned
        // text holds what the act caused.
        QCoreApplication::processEvents();
        takeEvents();
        act(*board.get());
        return takeEvents();
    }

private slots:
    void init() { ZelTrack::instance()->clear(); }

    void bothKindsOfBoardsReport_data()
    {
        QTest::addColumn<Act>("act");
        QTest::addColumn<QString>("classic");
        QTest::addColumn<QString>("xBoard");
        const auto row = [](const char *name, const Act &act, const char *classic, const char *xBoard) {
            // The literals hold Chinese text as UTF-8, hence the explicit conversion.
            QTest::newRow(name) << act << QString::fromUtf8(classic) << QString::fromUtf8(xBoard);
        };
        // Asks the board at the time of the act, because the rows are built before a board exists.
        const auto tracker = [](ZelGraphicsView &board) { return board.getScene()->getBuriedPointManager(); };

        const char *stroke = "BlackboardDrawing bb_scene=here input_device_type=鼠标 is_auto_rec_shape=false "
                             "line_colour=#f33b1f line_shape=虚线 line_width=4 user_file_id=7 write_content=矩形";
        row(
            "stroke", [=](ZelGraphicsView &board) { tracker(board)->trackBlackboardDrawing({}); }, stroke, stroke);
        const char *shape = "BlackboardDrawing bb_scene=here input_device_type=鼠标 is_auto_rec_shape=true "
                            "line_colour=#f33b1f line_shape=虚线 line_width=4 user_file_id=7 write_content=三角形";
        row(
            "recognised shape",
            [=](ZelGraphicsView &board) {
                // The recognised type takes the place of the drawn rectangle, so write_content is
                // the triangle here.
                tracker(board)->setRecognisedShape(true);
                tracker(board)->setRecognisedItemType(ShapeTriangle);
                tracker(board)->trackBlackboardDrawing({});
            },
            shape, shape);
        row(
            "eraser",
            [=](ZelGraphicsView &board) {
                // The loop value serves as the type and as the base of the size: 0 gives size 1,
                // told as 2号, and 1 gives size 2, told as 3号 with the back of the hand.
                for (const quint32 byHand : {0, 1}) {
                    tracker(board)->restartTimer();
                    tracker(board)->setEraseType(byHand);
                    tracker(board)->setEraseSize(byHand + 1);
                    tracker(board)->trackUseEraser();
                }
            },
            "UseEraser bb_scene=here erase_duration= erase_size=2号 erase_type=点击橡皮擦 user_file_id=7\n"
            "UseEraser bb_scene=here erase_duration= erase_size=3号 erase_type=手背橡皮擦 user_file_id=7",
            "UseEraser bb_scene=here erase_duration= erase_size=2号 erase_type=点击橡皮擦 user_file_id=7\n"
            "UseEraser bb_scene=here erase_duration= erase_size=3号 erase_type=手背橡皮擦 user_file_id=7");
        // Clearing has no eraser size on either kind. The classic board tells it as an eraser type
        // with a duration, the X board as a menu item without one.
        row(
            "whole board", [](ZelGraphicsView &board) { board.clearRequested(); },
            "UseEraser bb_scene=here erase_duration= erase_type=清屏 user_file_id=7",
            "UseEraser bb_scene=here erase_type=点击橡皮擦 menuitem_name=清屏 user_file_id=7");
        row(
            "tools",
            [](ZelGraphicsView &board) {
                const BoardToolPen pen(ShapeHighlighter, 20, "#F9BD10", LineSolid);
                const BoardToolEraser eraser(EraserMiddle);
                const BoardToolBase select(ZelPainterBase::ModeSelect);
                // The list's type is written out because the three addresses have different types.
                // Three tools give two events; the second names the eraser, and the classic board
                // puts another bb_scene in place of "here".
                for (const BoardToolBase *tool : std::initializer_list<const BoardToolBase *>{&pen, &eraser, &select})
                    board.setBoardToolNew(tool);
            },
            "BBDrawingToolbarMenuItemSelection bb_scene=大黑板 input_device_type=鼠标\n"
            "BBDrawingToolbarMenuItemSelection bb_scene=大黑板 input_device_type=鼠标 menuitem_name=2号大小 "
            "tool_name=橡皮",
            "BBDrawingToolbarMenuItemSelection bb_scene=here input_device_type=鼠标 toolbar_pattern=标准\n"
            "BBDrawingToolbarMenuItemSelection bb_scene=here input_device_type=鼠标 menuitem_name=2号大小 "
            "tool_name=橡皮 toolbar_pattern=标准");
        row(
            "colours",
            [](ZelGraphicsView &board) {
                board.getSceneCtl()->clickBorderColor(Qt::green);
                board.getSceneCtl()->clickFillColor(Qt::green);
            },
            "UseSecondEditTool operation_type=修改线条颜色 select_type=矩形\n"
            "UseSecondEditTool operation_type=修改填充颜色 select_type=矩形",
            "UseSecondEditTool lesson_type=wbf编辑器 operation_type=修改线条颜色 select_type=矩形\n"
            "UseSecondEditTool lesson_type=wbf编辑器 operation_type=修改填充颜色 select_type=矩形");
        row(
            "locks",
            [](ZelGraphicsView &board) {
                // The X board answers four clicks with three events: undoing the full lock leaves
                // operation_type empty, and undoing the size lock tells nothing.
                board.getSceneCtl()->clickLockAll(true);
                board.getSceneCtl()->clickLockAll(false);
                board.getSceneCtl()->clickLockSize(true);
                board.getSceneCtl()->clickLockSize(false);
            },
            "UseSecondEditTool operation_type=锁定 select_type=矩形\n"
            "UseSecondEditTool operation_type=解除锁定 select_type=矩形\n"
            "UseSecondEditTool operation_type=锁定大小 select_type=矩形\n"
            "UseSecondEditTool operation_type=解除锁定大小 select_type=矩形",
            "UseSecondEditTool lesson_type=wbf编辑器 operation_type=锁定 select_type=矩形\n"
            "UseSecondEditTool lesson_type=wbf编辑器 operation_type= select_type=矩形\n"
            "UseSecondEditTool lesson_type=wbf编辑器 operation_type=锁定大小 select_type=矩形");
        row(
            "ink, text and a catalogue shape",
            [=](ZelGraphicsView &board) {
                const quint16 none = BuriedPointManager::NoShapeCode;
                // The classic board has no text for the highlighter, while the X board names it
                // and adds an opacity, 1 for the stroke and 0.5 for the highlighter.
                for (const int ink : {ShapeStroke, ShapeHighlighter})
                    tracker(board)->trackUseSecondEditTool(ink, BuriedPointManager::EditLineWidth, {}, none);
                tracker(board)->trackUseSecondEditTool(ShapeText, BuriedPointManager::EditColor, {}, none);
                // The 2308 in the last argument picks the name of the shape. The copy among the
                // parameters reaches the classic event as it is, but not the one of the X board.
                tracker(board)->trackUseSecondEditTool(ShapeGroup, BuriedPointManager::EditRotate,
                                                       {{"degrees", 45}, {"shapeCode", 2308}}, 2308);
            },
            "UseSecondEditTool operation_type=修改线宽 select_type=曲线\n"
            "UseSecondEditTool operation_type=修改线宽 select_type=\n"
            "UseSecondEditTool operation_type=修改字体颜色 select_type=文本\n"
            "UseSecondEditTool degrees=45 operation_type=旋转45° select_type=正方形 shapeCode=2308",
            "UseSecondEditTool colorAlpha=1 lesson_type=wbf编辑器 operation_type=修改线宽 select_type=笔画\n"
            "UseSecondEditTool colorAlpha=0.5 lesson_type=wbf编辑器 operation_type=修改线宽 select_type=荧光笔画\n"
            "UseSecondEditTool lesson_type=wbf编辑器 operation_type=修改字体颜色 select_type=文本\n"
            "UseSecondEditTool degrees=45 lesson_type=wbf编辑器 operation_type=旋转45° select_type=正方形");
        row(
            "ways to select",
            [=](ZelGraphicsView &board) {
                // Numbers 0, 1 and 2 stand for the tool, a passing selection and two fingers, in
                // the order of the expected lines.
                for (const int way : {0, 1, 2})
                    tracker(board)->trackUseSelect(way);
            },
            "UseSelect bb_scene=here choose_type=选择工具 user_file_id=7\n"
            "UseSelect bb_scene=here choose_type=临时选中 user_file_id=7\n"
            "UseSelect bb_scene=here choose_type=二指选择 user_file_id=7",
            "UseSelect bb_scene=here choose_type=选择工具 lesson_type=wbf编辑器 user_file_id=7\n"
            "UseSelect bb_scene=here choose_type=临时选中 lesson_type=wbf编辑器 user_file_id=7\n"
            "UseSelect bb_scene=here choose_type=二指选择 lesson_type=wbf编辑器 user_file_id=7");
        row(
            "pictures",
            [=](ZelGraphicsView &board) {
                // Of the three, the deletion alone differs: the X board adds select_type.
                tracker(board)->trackRemovePictureBackground({{"img_url", "a"}});
                tracker(board)->trackDeleteReturnPicture({{"img_url", "a"}});
                tracker(board)->trackImageUploadOperation("b", 2);
            },
            "RemovePictureBackground img_url=a\n"
            "DeleteReturnPicture img_url=a lesson_type=wbf编辑器\n"
            "ImageUploadOperation image_number=2 image_scene=b",
            "RemovePictureBackground img_url=a\n"
            "DeleteReturnPicture img_url=a lesson_type=wbf编辑器 select_type=图片\n"
            "ImageUploadOperation image_number=2 image_scene=b");
    }
    void bothKindsOfBoardsReport()
    {
        QFETCH(Act, act);
        // Each call builds its own board, so no tool or selection carries over from the classic
        // run to the other.
        QTEST(eventsOf<ZelPainter>(act), "classic");
        QTEST(eventsOf<ZelXPainter>(act), "xBoard");
    }

    void numbersWithoutARowAreNoEvents_data()
    {
        QTest::addColumn<int>("type");
        QTest::addColumn<Params>("params");
        QTest::addColumn<QString>("event");
        QTest::newRow("eraser goes down") << 29 << Params{{"timeStart", 1}} << "";
        // 70 is no size with a text, so erase_size is left out while the event still comes.
        QTest::newRow("eraser of any size") << 29 << Params{{"timeEnd", 1}, {"eraseSize", 70}}
                                            << QStringLiteral("UseEraser erase_duration= erase_type=点击橡皮擦");
        // A value that wasn't given can still leave its key behind: colorAlpha and lesson_type
        // appear with nothing after the equals sign.
        QTest::newRow("ink without opacity")
            << 4 << Params{{"itemType", 0}}
            << QStringLiteral(
                   "UseSecondEditTool colorAlpha= lesson_type= operation_type=修改线条颜色 select_type=荧光笔画");
        QTest::newRow("opacity of a filling")
            << 40 << Params{{"shapeCode", 2305}}
            << QStringLiteral("UseSecondEditTool lesson_type= operation_type=修改填充颜色透明度 select_type=未知");
        QTest::newRow("document") << 3007 << Params{{"a", 1}} << "LoadingTips a=1";
        // An itemType is given, so the silence doesn't come from missing parameters.
        for (const int type : {-1, 0, 2, 3, 10, 15, 41, 3009})
            QTest::addRow("%d", type) << type << Params{{"itemType", 1}} << "";
    }
    void numbersWithoutARowAreNoEvents()
    {
        QFETCH(int, type);
        QFETCH(Params, params);
        const Model classroom;
        ZelPainterBuriedPoint().track(type, params);
        // Takes out the standard toolbar pattern, so the rows needn't repeat it; another value
        // would remain and fail the row.
        QTEST(takeEvents().remove(" toolbar_pattern=" + QStringLiteral("标准")), "event");
    }

    void hostHearsTheEventsInstead()
    {
        struct Statistics : ZelPainterBase::ZelMix
        {
            QVector<int> heard;
            void track(int type, ZelPainterBase::TRACKPARAMS) override { heard.append(type); }
        };
        struct Services : ZelPainterBase::ZelInterfaceMngr
        {
            ZelPainterBase::ZelMix *createMixMngr() override { return new Statistics; }
        };
        ShownXBoard board;
        auto *services = new Services;
        board->setInterfaceMngr(services);
        const BoardToolPen pen(ShapeStroke, 9, "#F9BD10", LineSolid);
        board->setBoardToolNew(&pen);
        // Empties ZelTrack alone; what the host has heard since the services were set stays in its
        // list.
        ZelTrack::instance()->clear();
        board.drag({{300, 100}, {400, 150}, {500, 200}});
        const BoardToolBase lasso(ZelPainterBase::ModeLasso);
        board->setBoardToolNew(&lasso);
        board->getSceneCtl()->setSelectedData(board->getScene()->getAllShapes(), true);
        // The cast holds because createMixMngr above makes a Statistics. Order and repetition
        // count: 36 must come both before and after 33.
        QCOMPARE(static_cast<Statistics *>(services->getMixMngr())->heard, (QVector<int>{36, 33, 36, 39}));
        QVERIFY(!takeEvents().contains("BlackboardDrawing"));
    }
};

QTEST_MAIN(TestXBoardTracker)
#include "tst_xboardtracker.moc"
