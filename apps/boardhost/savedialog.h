#pragma once

#include <QMessageBox>
#include <QStandardPaths>
#include <QString>

class QWidget;

/** The user's folder for such files, or home while it is missing: a dialog would make the name of a file of it. */
QString usersFolder(QStandardPaths::StandardLocation kind);

/** Where the user last opened or saved a board, else the documents, else home. His pictures may lie elsewhere. */
QString boardsFolder();
void noteBoardsFolder(const QString &folder);

/** What to do with unsaved work before it is gone: Save, Discard or Cancel. */
QMessageBox::StandardButton askToSave(QWidget *window, const QString &title, const QString &text);

/** Empty when the user thinks better of it. The path's ending is added to names that lack it. */
QString askWhereToSave(QWidget *parent, const QString &title, const QString &path, const QString &filter);
