# Generates the message structs and their field tables from src/protocol/schema, with the plugin in tools/schema.
set(MESSAGE_FOLDER ${CMAKE_BINARY_DIR}/generated)
set(schema ${CMAKE_SOURCE_DIR}/src/protocol/schema)
file(GLOB schema_files CONFIGURE_DEPENDS ${schema}/*.proto)

set(names Forward.h Requests.h Library.tables.h)
foreach(file ${schema_files})
  get_filename_component(family ${file} NAME_WE)
  if(NOT family STREQUAL "Options")
    list(APPEND names ${family}.h ${family}.tables.h)
  endif()
endforeach()
list(TRANSFORM names PREPEND ${MESSAGE_FOLDER}/protocol/messages/ OUTPUT_VARIABLE generated_files)

# Generate the files in a separate folder and copy only those that changed. This way, a changed comment in the schema
# doesn't recompile anything.
list(TRANSFORM names PREPEND ${MESSAGE_FOLDER}-new/protocol/messages/ OUTPUT_VARIABLE new)
file(MAKE_DIRECTORY ${MESSAGE_FOLDER}/protocol/messages ${MESSAGE_FOLDER}-new)
add_custom_command(
  OUTPUT ${generated_files}
  COMMAND protoc -I ${schema} --plugin=protoc-gen-structs=$<TARGET_FILE:message_structs>
          --structs_out=${MESSAGE_FOLDER}-new ${schema_files}
  COMMAND ${CMAKE_COMMAND} -E copy_if_different ${new} ${MESSAGE_FOLDER}/protocol/messages
  DEPENDS message_structs ${schema_files}
  COMMENT "Generating the message structs" VERBATIM)
add_custom_target(messages DEPENDS ${generated_files})
include_directories(${MESSAGE_FOLDER})
