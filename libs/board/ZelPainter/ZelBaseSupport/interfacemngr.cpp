#include "ZelBaseSupport/interfacemngr.h"

#include "ZelBaseSupport/zelfiledownloaderdefault.h"
#include "ZelBaseSupport/zelmodel.h"
#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelBaseSupport/zelrolemngrdefault.h"
#include "ZelBaseSupport/zelxsettings.h"
#include "interface/zelmixdefault.h"

InterfaceMngr::InterfaceMngr() = default;
InterfaceMngr::~InterfaceMngr() = default;

QPointer<ZelMsgBox> InterfaceMngr::createMsgBoxMngr(bool inClassroom)
{
    if (inClassroom)
        return new ZelMsgBoxInClassRoom;
    return new ZelMsgBoxOutClassRoom;
}

QPointer<ZelMix> InterfaceMngr::createMixMngr()
{
    return new ZelMixDefault;
}

QPointer<ZelRoleMngr> InterfaceMngr::createRoleMngr()
{
    return new ZelRoleMngrDefault;
}

QPointer<ZelXSettings> InterfaceMngr::createSettings()
{
    return new ZelXSettingsDefault;
}

QPointer<ZelModel> InterfaceMngr::createModel()
{
    return new ZelModel;
}

QPointer<ZelFileDownloader> InterfaceMngr::createFileDownloader()
{
    return new ZelFileDownloaderDefault;
}
