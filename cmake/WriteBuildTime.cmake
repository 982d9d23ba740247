# cmake -DTO=HEADER -P WriteBuildTime.cmake
string(TIMESTAMP NOW "BuildDay[] = \"%b %d %Y\", BuildTime[] = \"%H:%M:%S\"")
file(WRITE ${TO} "#pragma once\n\ninline constexpr char ${NOW};\n")
