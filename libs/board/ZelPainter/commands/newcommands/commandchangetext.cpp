/*
 * Holds a text box's content before and after one edit and sets one of them in doCommand,
 * depending on the direction. While the user types, the box is already up to date, so setItemTexts
 * marks the command as done and setCurrentText stores each later text. On a receiving board the
 * first record finds the box, and merge copies the text of later records into that first command
 * and applies it.
 */
#include "commands/newcommands/commandchangetext.h"

#include "commands/newcommands/taggedbinary.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxtext.h"

#include <QDataStream>

namespace Board {

CommandChangeText::CommandChangeText(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeChangeText;
}

ZelXText *CommandChangeText::textItem() const
{
    // An empty list and an item that is no text both give null, so callers need one check.
    return dynamic_cast<ZelXText *>(m_items.value(0));
}

void CommandChangeText::startFromItem(ZelXText *item)
{
    const QString text = item ? item->fullText() : QString();
    setItemTexts(item, text, text);
}

/** The first letter stands in the box already. */
void CommandChangeText::setItemTexts(ZelXText *item, const QString &previous, const QString &current)
{
    m_done = true;
    m_phase = PhaseStart;
    if (!item)
        return;
    m_items = {item};
    m_previousText = previous;
    m_currentText = current;
    m_hasText = true;
}

void CommandChangeText::setCurrentText(const QString &text)
{
    m_done = false;
    m_phase = PhaseRunning;
    m_currentText = text;
}

/** Whoever is writing in this text would go on in one that is no longer there. */
void CommandChangeText::prepareRedoUndo(bool undo)
{
    ZelXText *text = textItem();
    // Only a change of direction ends the editing; a repeated undo or redo in the same direction
    // leaves it alone.
    if (text && undo != m_isUndo)
        text->abandonEdit();
    CommandRedoUndo::prepareRedoUndo(undo);
}

void CommandChangeText::doCommand()
{
    if (m_done)
        return;
    m_done = true;
    ZelXText *text = textItem();
    if (!text || !m_hasText || (text->isLockAll() && !m_force))
        return;
    text->setText(m_isUndo ? m_previousText : m_currentText);
    // The author is shown for somebody else's text going forward, not for an undo, a pretest or
    // the user's own command.
    if (!m_isUndo && !m_pretest && !isOwnCommand())
        text->showDrawingUser(m_uid);
    m_scene->setIsDataModified(true);
}

void CommandChangeText::merge(CommandHeader *next, bool)
{
    const auto *step = dynamic_cast<CommandChangeText *>(next);
    if (!step || step->getType() != m_type)
        return;
    // Force is taken over before the text is checked, so a step whose text was cut still passes it
    // on.
    m_force |= step->m_force;
    if (!step->m_hasText)
        return;
    // m_previousText stays as it was: after records with "a", "ab" and "abc", undo goes back to
    // "a" in one step.
    m_currentText = step->m_currentText;
    m_done = false;
    if (!m_pretest)
        doCommand();
}

/** The box shows in the end what was typed here last, as on the other boards. */
void CommandChangeText::finish()
{
    // The next doCommand sets the text again, even if it was applied before.
    m_done = false;
    m_phase = PhaseFinished;
}

void CommandChangeText::writeText(QDataStream &stream) const
{
    if (!m_items.isEmpty())
        stream << m_items.first()->getItemId() << _tagBinary(m_currentText.toUtf8());
}

void CommandChangeText::readText(QDataStream &stream)
{
    ZelXUuid id;
    _tagBinary text;
    stream >> id >> text;
    // A failed read leaves m_hasText false, and doCommand and merge then leave the text alone.
    m_hasText = stream.status() == QDataStream::Ok;
    m_currentText = toQString(text);
    // A later record serves only as a source for merge, which takes its text and not its item.
    if (m_phase != PhaseStart)
        return;
    m_previousText = m_currentText;
    if (auto item = dynamic_cast<ZelXText *>(m_scene->userFindShape(id)))
        m_items = {item};
}

QByteArray CommandChangeText::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    writeText(stream);
    return record;
}

void CommandChangeText::deserialize(QDataStream &stream, bool isRealTime)
{
    m_done = false;
    m_items.clear();
    CommandRedoUndo::deserialize(stream, isRealTime);
    if (canReadBody())
        readText(stream);
}

} // namespace Board
