# CMAKE_PROJECT_<name>_INCLUDE of an example: whoever presses its buttons comes with it.
add_compile_options("SHELL:-include \"${CMAKE_CURRENT_LIST_DIR}/pressbuttons.h\"")
