#pragma once

#include <QObject>
#include <QPointer>

class ZelFileDownloader;
class ZelMix;
class ZelModel;
class ZelMsgBox;
class ZelRoleMngr;
class ZelXSettings;

/** Makes the services that every view has. Neither they nor this object have a parent: the view deletes all of them. */
class InterfaceMngr : public QObject
{
public:
    InterfaceMngr();
    ~InterfaceMngr() override;

    QPointer<ZelMsgBox> createMsgBoxMngr(bool inClassroom);
    QPointer<ZelMix> createMixMngr();
    QPointer<ZelRoleMngr> createRoleMngr();
    QPointer<ZelXSettings> createSettings();
    QPointer<ZelModel> createModel();
    QPointer<ZelFileDownloader> createFileDownloader();
};
