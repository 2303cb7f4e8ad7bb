/*
 * Creates a board, hands it a pen and exits with 0 only when the board reports three pages and an
 * equal pen as its selected tool.
 */
#include <ZelPainterBase/boardtools.h>
#include <zelpainter.h>

#include <QApplication>

int main(int argc, char *argv[])
{
    QApplication app(argc, argv);
    ZelPainter board(nullptr, 1280, 590, 3, ResizeFit, false, 1);
    board.setIsOnline(false);
    board.initName("bb", BoardClassroom, false);
    board.setPainterEnable(true);
    const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
    board.setBoardToolNew(&pen);
    return board.getPageNum() == 3 && pen.equal(board.getBoardToolNewSelected()) ? 0 : 1;
}
