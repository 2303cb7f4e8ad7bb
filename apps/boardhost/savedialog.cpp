/*
 * Finds the folders where file dialogs start and asks the questions that come with saving.
 * boardsFolder() reads what noteBoardsFolder() stored and falls back to usersFolder(), which
 * itself falls back to home. askWhereToSave() settles the ending and the question about replacing
 * a file, so its caller gets a final path or an empty one.
 */
#include "savedialog.h"

#include "ZelUtils/zelsettings.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QPushButton>

QString usersFolder(QStandardPaths::StandardLocation kind)
{
    const QString folder = QStandardPaths::writableLocation(kind);
    // The location may be empty or not exist yet, and isDir() is false for both.
    return QFileInfo(folder).isDir() ? folder : QDir::homePath();
}

static const char BoardsFolder[] = "BoardsFolder";

QString boardsFolder()
{
    const QString recent = ZelSettings::instance()->getSetting(BoardsFolder).toString();
    // The stored folder may have been removed or renamed since.
    const bool isThere = !recent.isEmpty() && QFileInfo(recent).isDir();
    return isThere ? recent : usersFolder(QStandardPaths::DocumentsLocation);
}

void noteBoardsFolder(const QString &folder)
{
    ZelSettings::instance()->setSetting(BoardsFolder, folder);
}

QMessageBox::StandardButton askToSave(QWidget *window, const QString &title, const QString &text)
{
    QMessageBox question(QMessageBox::Question, title, text,
                         QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel, window);
    // Only the text changes. The button remains Discard, so exec() still returns that value.
    question.button(QMessageBox::Discard)->setText(QCoreApplication::translate("SaveDialog", "Don't save"));
    question.setDefaultButton(QMessageBox::Save);
    // Escape and closing the box count as Cancel, because the box has that button.
    return QMessageBox::StandardButton(question.exec());
}

QString askWhereToSave(QWidget *parent, const QString &title, const QString &path, const QString &filter)
{
    const QFileInfo proposal(path);
    // The path has to bring an ending, here with its dot: "Unit 1.wbf" gives ".wbf".
    const QString ending = '.' + proposal.suffix();
    QFileDialog dialog(parent, title, proposal.path(), filter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    // The dialog adds it to names without any ending and then asks by itself before replacing a
    // file.
    dialog.setDefaultSuffix(proposal.suffix());
    dialog.selectFile(proposal.fileName());
    if (dialog.exec() != QDialog::Accepted)
        return QString();
    const QString chosen = dialog.selectedFiles().constFirst();
    if (chosen.endsWith(ending, Qt::CaseInsensitive))
        return chosen;
    // For the dialog "Unit 1.2" has an ending, so it has not asked about this file.
    const QString completed = chosen + ending;
    const auto mayReplace = [&] {
        return QMessageBox::question(
                   parent, title,
                   QCoreApplication::translate("SaveDialog", "%1 exists already. Do you want to replace it?")
                       .arg(completed),
                   QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
    };
    // The question comes only when the completed file exists. A no returns an empty path, just as
    // cancelling the dialog does.
    return !QFileInfo::exists(completed) || mayReplace() ? completed : QString();
}
