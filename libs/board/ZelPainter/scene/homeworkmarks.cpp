/*
 * Keeps the ids of the marks on a homework page by grade and tells the board's host how many there
 * are. add and remove derive the grade from the shape, change the ids and announce the count.
 * Announcements are queued to the scene's first view, so they arrive after the current change is
 * done.
 */
#include "scene/homeworkmarks.h"

#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxpixmap.h"

#include <QPointer>

#include <algorithm>

namespace {

using Host = ZelPainterBase::ZelPainter;

// The member pointer is the signal that carries the count of this grade.
struct CountedMark
{
    HomeworkGrade grade;
    int limit;
    void (Host::*changed)(int);
};
/** Nobody counts the half right ones. */
const CountedMark countedMarks[] = {{GradeGood, 20, &Host::homeworkGradeChangeGood},
                                    {GradeBad, 99, &Host::homeworkGradeChangeBad},
                                    {GradeRight, 99, &Host::homeworkGradeChangeRight},
                                    {GradeWrong, 99, &Host::homeworkGradeChangeWrong}};

const CountedMark *findMark(int grade)
{
    for (const CountedMark &mark : countedMarks) {
        if (mark.grade == grade)
            return &mark;
    }
    return nullptr;
}

// GradeNone is recorded as well, but it has no row in the table, so announce says nothing about
// it.
bool isCounted(HomeworkGrade grade)
{
    return grade == GradeNone || findMark(grade);
}

/** The kinds of pictures are named by the same numbers. 0 for what is neither mark nor picture. */
int gradeOf(const ZelXShape *shape)
{
    if (shape->getType() == ShapeGradeSticker)
        return GradeGood;
    // The cast is valid only for this type, hence the check before it.
    const auto *picture = shape->getType() == ShapePicture ? static_cast<const ZelXPixmap *>(shape) : nullptr;
    // A good mark is a sticker, whatever a picture says of itself.
    return picture && picture->getPixmapKind() != ZelXPixmap::KindGoodMark ? int(picture->getPixmapKind()) : 0;
}

} // namespace

void HomeworkMarks::add(const ZelXShape *shape)
{
    const auto grade = HomeworkGrade(gradeOf(shape));
    if (!isCounted(grade))
        return;
    m_ids[grade].insert(shape->getItemId());
    announce(grade);
}

// The grade is worked out again from the shape, so the shape must still be of the kind it had in
// add, or its id is looked for under the wrong grade.
void HomeworkMarks::remove(const ZelXShape *shape)
{
    const auto grade = HomeworkGrade(gradeOf(shape));
    if (!isCounted(grade))
        return;
    m_ids[grade].remove(shape->getItemId());
    announce(grade);
}

void HomeworkMarks::announce(HomeworkGrade grade) const
{
    // The mark points into the constant table and outlives the wait. The count is taken when the
    // call runs, so after several quick changes each call reports the latest number.
    if (const CountedMark *mark = findMark(grade))
        tellLater([this, mark](Host *board) { emit(board->*mark->changed)(count(mark->grade)); });
}

void HomeworkMarks::announceAll() const
{
    tellLater([this](Host *board) {
        const QPointer<Host> self(board);
        for (const CountedMark &mark : countedMarks) {
            // A slot may delete the board between two signals, so this is checked before each of
            // them.
            if (self)
                emit(board->*mark.changed)(count(mark.grade));
        }
    });
}

/** Others set marks, too, and a host may close the board when it hears of them. */
void HomeworkMarks::tellLater(const std::function<void(Host *)> &tellCounts) const
{
    // Without a view there is nobody to tell, and the ids are still up to date.
    ZelGraphicsView *board = m_scene.getFirstView();
    if (!board)
        return;
    const auto tell = [board, tellCounts] {
        const QPointer<Host> self(board);
        emit board->homeworkGradeChange();
        if (self)
            tellCounts(board);
    };
    // The view is the context of the call, so Qt drops the call if the view is deleted first.
    QMetaObject::invokeMethod(board, tell, Qt::QueuedConnection);
}

// With 18 good marks and a limit of 20 there is room for 2 more but not for 3. Grades without a
// row have no limit.
bool HomeworkMarks::hasRoom(HomeworkGrade grade, int more) const
{
    const CountedMark *mark = findMark(grade);
    return !mark || count(grade) + more <= mark->limit;
}

// Half right marks are not recorded, so their kind decides. The counted ones are recognised by
// their id, which means only after add and until remove.
bool HomeworkMarks::isMark(const ZelXShape *shape) const
{
    const ZelXUuid id = shape->getItemId();
    return gradeOf(shape) == GradeHalfRight ||
           std::any_of(std::begin(countedMarks), std::end(countedMarks),
                       [&](const CountedMark &mark) { return m_ids.value(mark.grade).contains(id); });
}
