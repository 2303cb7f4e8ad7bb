/*
 * Notes what is selected, clears the selection and restores it at the end.
 */
#include "view/selectionpause.h"

#include "imagematting/mattingmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

SelectionPause::SelectionPause(ZelGraphicsView &view)
    : m_view(view)
{
    if (const ZelSceneControl *control = view.getSceneCtl()) {
        // Must come before the clearing. Ids are kept instead of pointers because an item may be
        // gone by the end, and is then left out.
        for (const ZelXShape *shape : control->getSelectedData())
            m_selected.append(shape->getItemId());
    }
    view.clearSelectedItems();
    if (const ZelSceneControl *control = view.getSceneCtl())
        control->getMattingManager()->hideMattingWidgets();
}

SelectionPause::~SelectionPause()
{
    QList<ZelXShape *> shapes;
    for (const ZelXUuid &id : qAsConst(m_selected)) {
        if (ZelXShape *shape = m_view.getScene()->findShape(id))
            shapes.append(shape);
    }
    if (!shapes.isEmpty())
        m_view.getSceneCtl()->setSelectedData(shapes, false);
}
