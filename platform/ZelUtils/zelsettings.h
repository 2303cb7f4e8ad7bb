#pragma once

#include <QHash>
#include <QMutex>
#include <QObject>
#include <QSet>
#include <QThreadPool>
#include <QVariant>
#include <QVector>

/**
 * The settings of the host program: what the user chose, what the school's server sent, and where files go. One object
 * for the process, thread-safe. Values are kept in the user's settings file once the application has an organisation
 * and a name; without them, as in tests, they live as long as the process. The file holds JSON, so values are what JSON
 * can hold.
 */
class ZelSettings : public QObject
{
    Q_OBJECT

public:
    static ZelSettings *instance(const QString &name = QString());

    QVariant getSetting(const QString &key, const QVariant &def = QVariant());
    void setSetting(const QString &key, const QVariant &value);
    /** Returns when all settings are in the file, or the disk has no room for them. Programs end with it. */
    void flush();
    /** Where the settings of earlier starts are kept, if they could not be read. Otherwise empty. */
    QString unreadableFile();
    /** A value of the host's own configuration, which the user does not change. */
    QVariant getBackgroundConfig(const QString &key, const QVariant &def);
    void setBackgroundConfig(const QString &key, const QVariant &value);
    /** The user's value, else the one that the network sent, else the default. */
    QVariant getLocalThenNet(const QString &key, const QVariant &def);
    void setNetSetting(const QString &key, const QVariant &value);

    /** The folder in which the user last chose a file. */
    QString getUploadFilesPath();
    void setUploadFilesPath(const QString &path);
    /** Where boards are saved without a question. */
    QString getDefaultSaveFilesPath();
    void setDefaultSaveFilesPath(const QString &path);
    QString getSaveAsFilesPath();

    bool getIsShowMenu();
    void setShowMenu(bool show);
    bool getPressureLineFlag();
    void setPressureLineFlag(bool flag);
    bool getDpiAdaptFlag();
    /** "en", "ja", "ko", "zh" or "zh-tw". */
    QString getUiLang();

    /** How many steps the user moved away from the usual text size. */
    int getTextFontValue();
    /** The text sizes that the board offers. */
    QVector<int> getTextFontSize();
    void setTextFontSize(const QVector<int> &sizes);

signals:
    void pressureLineFlagSignal(bool flag);
    void textFontSizeChangeSignal();
    void zazivozovoCurveAcceChangeSignal();

private:
    ZelSettings() = default;
    void openFile();
    void write(const QString &key, const QVariant &value);
    void saveSoon();
    void save();

    QMutex m_mutex;
    QHash<QString, QVariant> m_values;
    /** Keys whose values the file does not have yet. */
    QSet<QString> m_unsaved;
    QHash<QString, QVariant> m_background;
    QHash<QString, QVariant> m_net;
    QString m_unreadableFile;
    bool m_fileOpen = false;
    bool m_isSaving = false;
    bool m_writeFailed = false;
    QThreadPool m_writer;
};
