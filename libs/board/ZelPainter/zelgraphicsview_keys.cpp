/*
 * Both methods have empty bodies, so ZelPainter::initName may call createActions freely.
 */
#include "zelgraphicsview.h"

void ZelGraphicsView::createActions() {}

void ZelGraphicsView::enableWhiteboardShortcut() {}
