#pragma once

#include "commands/newcommands/commandredoundo.h"

class ZelXText;

namespace Board {

/**
 * One edit of a text box: the text before and after it. One record begins it, each letter sends another one with the
 * whole text, and the last one ends it. This first version of the record arrives from older boards only.
 */
class ZELPAINTER_EXPORT CommandChangeText : public CommandRedoUndo
{
public:
    CommandChangeText(ZelGraphicsScene *scene, ZelGraphicsView *view);

    void startFromItem(ZelXText *item);
    void setItemTexts(ZelXText *item, const QString &previous, const QString &current);
    void setCurrentText(const QString &text);

    /** Whoever undoes passes over it. */
    bool hasChangedNothing() const { return m_previousText == m_currentText; }
    void prepareRedoUndo(bool undo) override;
    void doCommand() override;
    void merge(CommandHeader *next, bool isRealTime) override;
    QByteArray serialize() override;
    void deserialize(QDataStream &stream, bool isRealTime) override;
    void finish() override;

protected:
    void writeText(QDataStream &stream) const;
    void readText(QDataStream &stream);

private:
    /** Null when the board has no such text. */
    ZelXText *textItem() const;

    QString m_previousText;
    QString m_currentText;
    /** False when the record was cut: the box keeps what it has. */
    bool m_hasText = false;
};

} // namespace Board
