#!/bin/sh
# Starts the browser from a folder that links to the libraries which this system lacks.
here=${0%/*}
export LD_LIBRARY_PATH="$here" FONTCONFIG_FILE="$here/../fonts/fonts.conf"
exec "$here/../chromium" "$@"
