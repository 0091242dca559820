# Makes the installer that people on Windows open. It needs Node and NSIS, whose "makensis" must be in the search path.
$ErrorActionPreference = 'Stop'
node (Join-Path $PSScriptRoot 'packaging/release.mjs') win32 @args
exit $LASTEXITCODE
