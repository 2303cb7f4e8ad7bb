# Installs the headers for programs that embed the board, with all that these include. The others are the library's own.
cmake_policy(VERSION 3.18)

set(wanted
    # boards and what they have in hand
    zelpainter.h zelxpainter.h zelxpainterbase.h zelxpaintertool.h ZelPainterBase/boardtools.h
    RulerGaugeTool/rulergaugetoolwidget.h LinkEngine/rulergaugetoolmoledata.h ZelTouchSupport/zelgesture.h
    multioperate/zelscenecontrol.h zelx/zelxavmgr.h
    # the class
    LinkEngine/model.h LinkEngine/commandgroup.h ZelCoreEngine/coreengine.h ZELServerProxy/zelloopback.h
    ZelUtils/zelsettings.h ZelUtils/classroominterface.h ZelUtils/desktopinterface.h ZelUtils/iclassroommgr.h
    ZelUtils/systemstatus.h modulebus/extension.h
    # records on their way, and what slides keep of them
    sync/boardsender.h sync/boardreceiver.h MoleDataManager/moledatamanager.h
    # a panel that draws strokes itself
    input/zelnative.h ZelTouchSupport/zeltouch.h
    # popups for a host's own tool bar, and what it lays over the board
    fontboxforim.h fontboxforroom.h popups/rubberwidget.h popups/sliderbarwidget.h marker/MarkerRecv.h
    VncShow/VncShowRecv.h
    # exports, pictures of boards that nobody has open, and uploads
    view/steppedexport.h ZelBaseSupport/zelpaintermngr.h imageuploader.h
    # services of X boards that a host may replace
    ZelBaseSupport/zelxinterfacemngr.h ZelPainterBaseInterface/zelboardaudioplayer.h
    ZelPainterBaseInterface/zelmenumngr.h ZelPainterBaseInterface/zelmenuitem.h ZelPainterBaseInterface/zelmix.h
    ZelPainterBaseInterface/zelstrokeaccelerate.h ZelPainterBaseInterface/zelwebproxy.h)
set(root ${CMAKE_CURRENT_LIST_DIR}/..)
set(done)
while(wanted)
    list(POP_FRONT wanted header)
    if(header IN_LIST done)
        continue()
    endif()
    list(APPEND done ${header})
    unset(file CACHE)
    find_file(file ${header} PATHS ${root}/libs/board/ZelPainter ${root}/platform ${root}/libs NO_DEFAULT_PATH)
    if(NOT file)
        message(FATAL_ERROR "There is no header ${header} to install.")
    endif()
    get_filename_component(folder ${header} DIRECTORY)
    file(INSTALL ${file} DESTINATION ${CMAKE_INSTALL_PREFIX}/${headers}/${folder})
    file(STRINGS ${file} includes REGEX "^#include \"")
    string(REGEX REPLACE "#include \"([^\"]+)\"" "\\1" includes "${includes}")
    list(APPEND wanted ${includes})
endwhile()
