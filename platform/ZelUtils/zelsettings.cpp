/*
 * Keeps the settings in memory and writes changed ones to a JSON file on a worker thread. Access
 * to the user's values first tries openFile, then works on m_values under m_mutex; a change also
 * enters its key in m_unsaved. saveSoon starts save, which collects the unsaved values and writes
 * them with the mutex released. openFile, write and saveSoon expect the caller to hold the mutex,
 * while save and flush take it themselves. Background and network values stay in memory.
 */
#include "ZelUtils/zelsettings.h"

#include "zel_guard/privatefiles.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDebug>
#include <QFile>
#include <QFileInfo>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLockFile>
#include <QMutexLocker>
#include <QRunnable>
#include <QSettings>
#include <QStandardPaths>

#include <utility>

namespace {

// These names are in the users' files: renaming one leaves the stored value behind.
const QString uploadFolderKey = QStringLiteral("Folders/Upload");
const QString defaultSaveFolderKey = QStringLiteral("Folders/DefaultSave");
const QString saveAsFolderKey = QStringLiteral("Folders/SaveAs");
const QString showMenuKey = QStringLiteral("Interface/ShowMenu");
const QString pressureLineKey = QStringLiteral("Interface/PressureLine");
const QString dpiAdaptKey = QStringLiteral("Interface/DpiAdapt");
const QString languageKey = QStringLiteral("Interface/Language");
const QString textFontValueKey = QStringLiteral("Interface/TextFontValue");
const QString textFontSizeKey = QStringLiteral("Interface/TextFontSize");

QString documentsFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

// Returning false makes QSettings report a FormatError, which openFile looks for.
bool readJson(QIODevice &device, QSettings::SettingsMap &values)
{
    QJsonParseError error;
    values = QJsonDocument::fromJson(device.readAll(), &error).object().toVariantMap();
    return error.error == QJsonParseError::NoError;
}

bool writeJson(QIODevice &device, const QSettings::SettingsMap &values)
{
    const QByteArray bytes = QJsonDocument(QJsonObject::fromVariantMap(values)).toJson();
    // The rights are narrowed to the owner before the content goes in.
    auto *file = qobject_cast<QFileDevice *>(&device);
    if (file)
        file->setPermissions(QFileDevice::ReadOwner | QFileDevice::WriteOwner);
    // A write may get no further than the buffer, so a full disk can show only at the flush.
    return device.write(bytes) == bytes.size() && (!file || file->flush());
}

/**
 * The user's settings file. Qt's own formats don't notice when the last bytes find no room on the disk, and put an
 * empty file in the place of the good one.
 */
class SettingsFile : public QSettings
{
public:
    SettingsFile()
        : QSettings(json(), UserScope, QCoreApplication::organizationName(), QCoreApplication::applicationName())
    {}

private:
    static Format json()
    {
        // The static registers the format once, though a new SettingsFile is made for every store.
        static const Format format = registerFormat(QStringLiteral("json"), readJson, writeJson);
        return format;
    }
};

/** The key to the user's boards is among them. */
void protect(const SettingsFile &file)
{
    PrivateFiles::protect(QFileInfo(file.fileName()).path());
    PrivateFiles::protect(file.fileName());
}

bool store(const QVariantMap &values)
{
    SettingsFile file;
    const QString lockName = file.fileName() + ".lock"; // Qt makes it below
    // The block releases the lock before sync, which takes the same lock file itself.
    if (QFile::exists(lockName)) {
        QLockFile lock(lockName);
        PrivateFiles::lock(lock);
    }
    for (auto it = values.begin(); it != values.end(); ++it)
        file.setValue(it.key(), it.value());
    // Writes now, so that the status below tells how it went; the destructor would write too late
    // for that.
    file.sync();
    protect(file);
    return file.status() == QSettings::NoError;
}

} // namespace

ZelSettings *ZelSettings::instance(const QString &)
{
    static ZelSettings settings;
    return &settings;
}

/** The names that choose the file may be set after the first question, so this is tried until they are there. */
void ZelSettings::openFile()
{
    if (m_fileOpen || !QCoreApplication::instance() || QCoreApplication::organizationName().isEmpty())
        return;
    m_fileOpen = true;
    // Runs when the application object is destroyed, and so saves the last changes. m_fileOpen
    // makes sure that it is added once.
    qAddPostRoutine([] { instance()->flush(); });
    // Keys in m_unsaved were set before the file was opened and are newer than what it holds.
    const auto takeOver = [this](const QSettings &file) {
        for (const QString &key : file.allKeys()) {
            if (!m_unsaved.contains(key))
                m_values.insert(key, file.value(key));
        }
    };
    const SettingsFile file;
    takeOver(file);
    protect(file);
    // An empty file has nothing worth keeping.
    if (file.status() == QSettings::FormatError && QFileInfo(file.fileName()).size() > 0) {
        // The next change would take its place.
        const QString kept =
            QStringLiteral("%1.unreadable-%2").arg(file.fileName()).arg(QDateTime::currentSecsSinceEpoch());
        // If the file cannot be renamed, its own name is reported.
        m_unreadableFile = QFile::rename(file.fileName(), kept) ? kept : file.fileName();
    }
    // True for a first start and also after an unreadable file. All values are marked as unsaved,
    // so that they move into the new file.
    if (file.allKeys().isEmpty()) {
        takeOver(QSettings()); // where earlier versions kept them
        for (auto it = m_values.cbegin(); it != m_values.cend(); ++it)
            m_unsaved.insert(it.key());
    }
    if (!m_unsaved.isEmpty())
        saveSoon();
}

// Before the file is open, keys only gather in m_unsaved; openFile starts their saving.
void ZelSettings::write(const QString &key, const QVariant &value)
{
    m_values.insert(key, value);
    m_unsaved.insert(key);
    if (m_fileOpen)
        saveSoon();
}

/** On a thread of its own: nobody who chooses a colour waits for a slow disk. */
void ZelSettings::saveSoon()
{
    // The running save will find the new key: it looks at m_unsaved and clears m_isSaving under
    // the same mutex, so no change can slip in between.
    if (m_isSaving)
        return;
    m_isSaving = true;
    m_writer.start(QRunnable::create([this] { save(); }));
}

void ZelSettings::save()
{
    QMutexLocker locker(&m_mutex);
    while (!m_unsaved.isEmpty()) {
        QVariantMap values;
        for (const QString &key : qAsConst(m_unsaved))
            values.insert(key, m_values.value(key));
        // Emptied before the mutex is released. A key that changes during the write enters the set
        // again, and the next round stores its new value.
        const QSet<QString> keys = std::exchange(m_unsaved, {});
        // Readers and writers of settings need not wait for the disk.
        locker.unlock();
        const bool isStored = store(values);
        locker.relock();
        if (isStored) {
            m_writeFailed = false;
            continue;
        }
        m_unsaved += keys; // they go with the next change
        // Warns once per series of failures; a successful write arms it again.
        if (!std::exchange(m_writeFailed, true))
            qWarning() << "settings cannot be written and hold for this run only";
        // Another round would only meet the same keys and could go on without end.
        break;
    }
    m_isSaving = false;
}

// Also makes a new attempt at values that an earlier save could not store.
void ZelSettings::flush()
{
    {
        QMutexLocker locker(&m_mutex);
        if (m_fileOpen && !m_unsaved.isEmpty())
            saveSoon();
    }
    // The mutex is free by now, because save needs it to finish.
    m_writer.waitForDone();
}

QString ZelSettings::unreadableFile()
{
    QMutexLocker locker(&m_mutex);
    openFile();
    return m_unreadableFile;
}

QVariant ZelSettings::getSetting(const QString &key, const QVariant &def)
{
    QMutexLocker locker(&m_mutex);
    openFile();
    return m_values.value(key, def);
}

void ZelSettings::setSetting(const QString &key, const QVariant &value)
{
    QMutexLocker locker(&m_mutex);
    openFile();
    write(key, value);
}

QVariant ZelSettings::getBackgroundConfig(const QString &key, const QVariant &def)
{
    QMutexLocker locker(&m_mutex);
    return m_background.value(key, def);
}

void ZelSettings::setBackgroundConfig(const QString &key, const QVariant &value)
{
    QMutexLocker locker(&m_mutex);
    m_background.insert(key, value);
}

QVariant ZelSettings::getLocalThenNet(const QString &key, const QVariant &def)
{
    QMutexLocker locker(&m_mutex);
    openFile();
    return m_values.value(key, m_net.value(key, def));
}

void ZelSettings::setNetSetting(const QString &key, const QVariant &value)
{
    QMutexLocker locker(&m_mutex);
    m_net.insert(key, value);
}

QString ZelSettings::getUploadFilesPath()
{
    return getSetting(uploadFolderKey, documentsFolder()).toString();
}

void ZelSettings::setUploadFilesPath(const QString &path)
{
    setSetting(uploadFolderKey, path);
}

QString ZelSettings::getDefaultSaveFilesPath()
{
    return getSetting(defaultSaveFolderKey, documentsFolder()).toString();
}

void ZelSettings::setDefaultSaveFilesPath(const QString &path)
{
    setSetting(defaultSaveFolderKey, path);
}

QString ZelSettings::getSaveAsFilesPath()
{
    // The inner call has returned before the outer one locks; m_mutex is not recursive. With
    // neither folder set, this ends at the documents folder.
    return getSetting(saveAsFolderKey, getDefaultSaveFilesPath()).toString();
}

bool ZelSettings::getIsShowMenu()
{
    return getSetting(showMenuKey, false).toBool();
}

void ZelSettings::setShowMenu(bool show)
{
    setSetting(showMenuKey, show);
}

bool ZelSettings::getPressureLineFlag()
{
    return getLocalThenNet(pressureLineKey, false).toBool();
}

void ZelSettings::setPressureLineFlag(bool flag)
{
    setSetting(pressureLineKey, flag);
    // Emitted after setSetting has released the mutex, so a slot may read settings.
    emit pressureLineFlagSignal(flag);
}

bool ZelSettings::getDpiAdaptFlag()
{
    return getSetting(dpiAdaptKey, false).toBool();
}

QString ZelSettings::getUiLang()
{
    return getSetting(languageKey, QStringLiteral("en")).toString();
}

int ZelSettings::getTextFontValue()
{
    return getSetting(textFontValueKey, 0).toInt();
}

QVector<int> ZelSettings::getTextFontSize()
{
    QVector<int> sizes;
    for (const QVariant &size : getSetting(textFontSizeKey).toList())
        sizes.append(size.toInt());
    // An empty stored list brings back the usual sizes too.
    return sizes.isEmpty() ? QVector<int>{10, 14, 18, 24, 48, 64} : sizes;
}

void ZelSettings::setTextFontSize(const QVector<int> &sizes)
{
    // A list of variants is what JSON can hold.
    QVariantList values;
    for (int size : sizes)
        values.append(size);
    setSetting(textFontSizeKey, values);
    emit textFontSizeChangeSignal();
}
