#pragma once

#include "ZelPainterBase/painttypes.h"
#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

#include <QMap>
#include <QSet>

#include <functional>

class ZelGraphicsScene;
class ZelXShape;

namespace ZelPainterBase {
class ZelPainter;
} // namespace ZelPainterBase

/**
 * Which homework marks and pictures are on the board, and for how many there is room. The board's host hears of every
 * change of the marks. Pictures that are no marks count under GradeNone. Owned by the scene, which tells it of items.
 */
class ZELPAINTER_EXPORT HomeworkMarks
{
public:
    explicit HomeworkMarks(const ZelGraphicsScene &scene)
        : m_scene(scene)
    {}

    void add(const ZelXShape *shape);
    void remove(const ZelXShape *shape);
    int count(HomeworkGrade grade) const { return m_ids.value(grade).size(); }
    bool hasRoom(HomeworkGrade grade, int more) const;
    /** Whether the item is a mark and no picture. */
    bool isMark(const ZelXShape *shape) const;

    void forgetPictures() { m_ids.remove(GradeNone); }
    /** The host hears nothing before announceAll. */
    void forgetAll() { m_ids.clear(); }
    void announceAll() const;

private:
    void announce(HomeworkGrade grade) const;
    void tellLater(const std::function<void(ZelPainterBase::ZelPainter *)> &tellCounts) const;

    const ZelGraphicsScene &m_scene;
    QMap<HomeworkGrade, QSet<ZelXUuid>> m_ids;
};
