@echo off
rem The agent runtime's command-line tool, run by the application's own engine. Kelvane.exe is no console program, so a
rem terminal's input doesn't reach it: a node.exe that comes with the application is better.
setlocal
set ELECTRON_RUN_AS_NODE=1
set OPENCLAW_NO_RESPAWN=1
set OPENCLAW_EMBEDDED_IN=Kelvane
set "engine=%~dp0..\bin\node.exe"
if not exist "%engine%" set "engine=%~dp0..\..\Kelvane.exe"
"%engine%" "%~dp0..\openclaw\openclaw.mjs" %*
