# The names that the files in resources/ give their numbers, as headers for `core` and all that is built on it:
# resources/strings/bookings.txt is included as "resources/strings/bookings.h".
block()
    set(FOLDER ${CMAKE_BINARY_DIR}/generated/resources)
    file(GLOB SOURCES CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/resources
         resources/strings/*.txt resources/dialogs/*.txt)
    list(APPEND SOURCES menus.txt panes.txt pictures.txt toolbars.txt)
    list(TRANSFORM SOURCES REPLACE "^(.*)txt$" "${FOLDER}/\\1h" OUTPUT_VARIABLE HEADERS)
    list(APPEND SOURCES strings dialogs) # A folder changes when a file goes.
    list(TRANSFORM SOURCES PREPEND ${CMAKE_SOURCE_DIR}/resources/)

    set(SCRIPT ${CMAKE_CURRENT_LIST_DIR}/WriteResourceNames.cmake)
    add_custom_command(
        OUTPUT ${FOLDER}/written
        BYPRODUCTS ${HEADERS} ${FOLDER}/names.inc
        COMMAND ${CMAKE_COMMAND} -DFROM=${CMAKE_SOURCE_DIR}/resources -DTO=${FOLDER} -P ${SCRIPT}
        COMMAND ${CMAKE_COMMAND} -E touch ${FOLDER}/written
        DEPENDS ${SOURCES} ${SCRIPT}
        COMMENT "Reading the names of the resources"
        VERBATIM)
    add_custom_target(resource_names DEPENDS ${FOLDER}/written)
    add_dependencies(core resource_names)
    target_include_directories(core PUBLIC ${CMAKE_BINARY_DIR}/generated)

    add_test(NAME resource_names COMMAND ${CMAKE_COMMAND} -DSCRIPT=${SCRIPT} -DWORK=${CMAKE_BINARY_DIR}/names_test
                                         -P ${CMAKE_SOURCE_DIR}/tests/ResourceNames_test.cmake)
endblock()
