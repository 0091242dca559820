#!/bin/sh
# Makes the disk image that people on macOS install. "--help" says what it can be told.
exec node "$(dirname "$0")/packaging/release.mjs" darwin "$@"
