# cmake --install: everything with which a program outside this tree can embed the board.
include(CMakePackageConfigHelpers)

get_property(platform GLOBAL PROPERTY ZEL_PLATFORM_LIBRARIES)
set(package ${CMAKE_INSTALL_LIBDIR}/cmake/ZelPainter)
set(headers ${CMAKE_INSTALL_INCLUDEDIR}/ZelPainter)

foreach(library ZelPainter zel_guard ${platform})
    get_target_property(kind ${library} TYPE)
    if(kind STREQUAL "SHARED_LIBRARY")
        set_target_properties(${library} PROPERTIES INSTALL_RPATH "$ORIGIN") # they find each other wherever they lie
    endif()
endforeach()
install(TARGETS ZelPainter zel_async zel_guard ${platform} EXPORT ZelPainterTargets LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(EXPORT ZelPainterTargets NAMESPACE ZelPainter:: DESTINATION ${package})

install(FILES libs/board/ZelPainter/translations/zelpainter_en.ts DESTINATION ${CMAKE_INSTALL_DATADIR}/ZelPainter)
install(CODE "set(headers ${headers})")
install(SCRIPT script/install-headers.cmake)

file(WRITE ${PROJECT_BINARY_DIR}/ZelPainterConfig.cmake [[
include(CMakeFindDependencyMacro)
find_dependency(Qt5 5.15 COMPONENTS Widgets Network)
include(${CMAKE_CURRENT_LIST_DIR}/ZelPainterTargets.cmake)
]])
write_basic_package_version_file(${PROJECT_BINARY_DIR}/ZelPainterConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/ZelPainterConfig.cmake ${PROJECT_BINARY_DIR}/ZelPainterConfigVersion.cmake
    DESTINATION ${package})
