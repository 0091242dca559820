#!/bin/sh
# Makes the AppImage that people on Linux install. "--help" says what it can be told.
exec node "$(dirname "$0")/packaging/release.mjs" linux "$@"
