@echo off
rem The agent runtime's command-line tool, run by the application's own engine.
setlocal
set ELECTRON_RUN_AS_NODE=1
set OPENCLAW_NO_RESPAWN=1
set OPENCLAW_EMBEDDED_IN=Kelvane
"%~dp0..\..\Kelvane.exe" "%~dp0..\openclaw\openclaw.mjs" %*
