/*
 * Puts a balloon over the parent that deletes itself once hidden; the object name is how the next
 * call finds and replaces it.
 */
#include "ZelWidgets/simplemessagepopup.h"

#include "ZelWidgets/qballoontip.h"

namespace {

class Message : public QBalloonTip
{
public:
    Message(QWidget *parent, const QString &text)
        : QBalloonTip(parent, false, false, text)
    {
        setObjectName("simpleMessage");
        setAttribute(Qt::WA_TransparentForMouseEvents);
    }

protected:
    // Deletion waits for the event loop, because the object is still handling its own event here.
    void hideEvent(QHideEvent *) override { deleteLater(); }
};

} // namespace

void SimpleMessagePopup::popupSimpleMessage(const QString &text, QWidget *parent, int)
{
    if (!parent)
        return;
    delete parent->findChild<QBalloonTip *>("simpleMessage", Qt::FindDirectChildrenOnly);
    (new Message(parent, text))->showBalloon();
}
