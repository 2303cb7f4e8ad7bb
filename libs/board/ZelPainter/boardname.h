#pragma once

#include <QString>

/** Names by which hosts give a board its meaning. */
namespace BoardName {

/** The class's own board. Measuring tools draw on no other. */
inline bool isClassBoard(const QString &name)
{
    return name == QLatin1String("bb");
}

/** The board over the desktop. It is cleared without a question. */
inline bool isDesktop(const QString &name)
{
    return name == QLatin1String("OS");
}

/** Documents and automatic copies take any spelling of it. */
inline bool isDesktopDocument(const QString &name)
{
    return name.compare(QLatin1String("OS"), Qt::CaseInsensitive) == 0;
}

/** The preview beside the document editor, which scrolls and turns without any authority. */
inline bool isPreview(const QString &name)
{
    return name == QLatin1String("WbfEditorPreview");
}

/** Each preview has a path of its own, which contains its name. */
inline bool isPreviewPath(const QString &path)
{
    return path.contains(QLatin1String("WbfEditorPreview"));
}

/** A board in a tab. Its path contains more. */
inline bool isTabPath(const QString &path)
{
    return path.contains(QLatin1String("TabBlackboard"));
}

/** The board in the dialog that saves and shares a document. Nobody else sees what happens there. */
inline bool isSaveDialog(const QString &name)
{
    return name == QLatin1String("SaveAndShareWbfFileDialog");
}

} // namespace BoardName
