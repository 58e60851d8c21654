# Every folder is one library, its tests one program beside it. Sources are found, not listed.

# qf_library(NAME [libraries it stands on...]): a static library of the folder's own .cpp files.
function(qf_library name)
  file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src ${PROJECT_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()

# qf_tests(NAME [IN FOLDER] [libraries...]): the .cpp files of the folder's tests/ as NAME_tests, run by ctest;
# tests/bench*.cpp as NAME_bench, run by hand. Tests of the app's engine and screens get an Application.
function(qf_tests name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "IN" "")
  get_filename_component(folder "${arg_IN}" ABSOLUTE)
  file(GLOB sources CONFIGURE_DEPENDS ${folder}/tests/*.cpp)
  set(benches ${sources})
  list(FILTER sources EXCLUDE REGEX "/bench[^/]*\\.cpp$")
  list(FILTER benches INCLUDE REGEX "/bench[^/]*\\.cpp$")
  if(sources)
    add_executable(${name}_tests ${sources})
    target_link_libraries(${name}_tests PRIVATE ${arg_UNPARSED_ARGUMENTS} GTest::gtest GTest::gmock)
    if("engineplugin" IN_LIST arg_UNPARSED_ARGUMENTS OR "screensplugin" IN_LIST arg_UNPARSED_ARGUMENTS)
      target_sources(${name}_tests PRIVATE ${PROJECT_SOURCE_DIR}/src/engine/tests/main.cc)
    else()
      target_link_libraries(${name}_tests PRIVATE GTest::gtest_main)
    endif()
    add_test(NAME ${name} COMMAND ${name}_tests)
    set_tests_properties(${name} PROPERTIES TIMEOUT 300
      ENVIRONMENT "QT_QPA_PLATFORM=offscreen;QF_BIN=${CMAKE_RUNTIME_OUTPUT_DIRECTORY}")
  endif()
  if(benches)
    add_executable(${name}_bench ${benches})
    target_link_libraries(${name}_bench PRIVATE ${arg_UNPARSED_ARGUMENTS} benchmark::benchmark)
  endif()
endfunction()

# qf_peer(FOLDER [libraries...]): a stand-in as library FOLDER_peer (for tests) and program qinfang-FOLDER.
function(qf_peer name)
  qf_library(${name}_peer ${ARGN})
  add_executable(qinfang-${name} main.cpp)
  target_link_libraries(qinfang-${name} PRIVATE ${name}_peer)
  qf_tests(${name}_peer ${name}_peer)
endfunction()

# qf_qml_module(TARGET URI SOURCES QML_FILES [libraries...]): a static library with one QML module, found as
# qrc:/qml/URI/File.qml whatever subfolder a file lies in. Theme.qml is a singleton.
function(qf_qml_module target uri sources qml)
  foreach(file ${qml})
    get_filename_component(name ${file} NAME)
    set_source_files_properties(${file} PROPERTIES QT_RESOURCE_ALIAS ${name})
    if(name STREQUAL "Theme.qml")
      set_source_files_properties(${file} PROPERTIES QT_QML_SINGLETON_TYPE TRUE)
    endif()
  endforeach()
  qt_add_library(${target} STATIC)
  qt_add_qml_module(${target} URI ${uri} VERSION 1.0 RESOURCE_PREFIX /qml NO_CACHEGEN NO_LINT
    OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/qml/${uri} SOURCES ${sources} QML_FILES ${qml})
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE 8)
  target_include_directories(${target} PUBLIC ${PROJECT_SOURCE_DIR}/src ${CMAKE_CURRENT_SOURCE_DIR})
  target_link_libraries(${target} PUBLIC ${ARGN})
endfunction()
