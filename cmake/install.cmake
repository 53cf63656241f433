# What a host program needs to find, include and link the library.
include(CMakePackageConfigHelpers)

install(TARGETS morvelant EXPORT MorvelantTargets
    LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR} INCLUDES DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
install(FILES include/morvelant.h include/morvelant_events.h include/morvelant_windows.h include/morvelant_ecw.h
    include/morvelant_plugin.h DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
install(FILES docs/commands.md docs/properties.md DESTINATION ${CMAKE_INSTALL_DOCDIR})

# Where the engine looks for it.
install(FILES resources/hatches.pat resources/linetypes.lin DESTINATION ${CMAKE_INSTALL_LIBDIR})

set(package_dir ${CMAKE_INSTALL_LIBDIR}/cmake/Morvelant)
install(EXPORT MorvelantTargets NAMESPACE Morvelant:: DESTINATION ${package_dir} FILE MorvelantConfig.cmake)
write_basic_package_version_file(MorvelantConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/MorvelantConfigVersion.cmake DESTINATION ${package_dir})

# The library may be installed anywhere, which is only known then.
file(RELATIVE_PATH from_pc ${CMAKE_INSTALL_FULL_LIBDIR}/pkgconfig ${CMAKE_INSTALL_PREFIX})
configure_file(cmake/morvelant.pc.in morvelant.pc @ONLY)
install(FILES ${PROJECT_BINARY_DIR}/morvelant.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
