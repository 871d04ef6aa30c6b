# Packs the given folders of resources/ into an archive, with the pictures of the editor, anew whenever a file in
# them changes.
function(reverb_pack_resources archive)
  set(root ${PROJECT_SOURCE_DIR}/resources)
  list(TRANSFORM ARGN PREPEND ${root}/ OUTPUT_VARIABLE folders)
  list(TRANSFORM folders APPEND /* OUTPUT_VARIABLE patterns)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${patterns})
  cmake_path(GET archive PARENT_PATH destination)
  add_custom_command(OUTPUT ${archive} VERBATIM
    COMMAND ${CMAKE_COMMAND} -E make_directory ${destination}
    COMMAND resembed ${archive} ${root} ${ARGN} -- ${REVERB_PICTURES} UI
    DEPENDS resembed DrawnPictures ${REVERB_PICTURES}/drawn ${files})
endfunction()
