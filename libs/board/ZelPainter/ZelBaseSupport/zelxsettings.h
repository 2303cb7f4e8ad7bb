#pragma once

#include <QObject>
#include <QSettings>
#include <QString>
#include <QVariant>

/**
 * The settings as a board sees them. This class answers with defaults and keeps only the menu switch, in a file beside
 * the program; the view gets ZelXSettingsDefault and owns it.
 */
class ZelXSettings : public QObject
{
    Q_OBJECT

public:
    ZelXSettings();
    ~ZelXSettings() override;

    virtual void setSetting(const QString &key, const QVariant &value);
    virtual QVariant getSetting(const QString &key, const QVariant &def);
    virtual void setUploadFilesPath(QString path);
    virtual void setShowMenu(bool show);
    virtual bool isShowMenu();
    virtual bool getPressureLineFlag();
    virtual QString getUploadFilesPath();

signals:
    void pressureLineFlagSignal(bool flag);

private:
    QSettings m_file;
};

/** Passes everything on to the host's settings. */
class ZelXSettingsDefault : public ZelXSettings
{
    Q_OBJECT

public:
    ZelXSettingsDefault();

    void setSetting(const QString &key, const QVariant &value) override;
    QVariant getSetting(const QString &key, const QVariant &def) override;
    void setUploadFilesPath(QString path) override;
    void setShowMenu(bool show) override;
    bool isShowMenu() override;
    bool getPressureLineFlag() override;
    QString getUploadFilesPath() override;
};
