# Adds a folder to the user's PATH. Prints "updated", or "already-present" when there was nothing to do.
param(
  [Parameter(Mandatory)][ValidateSet('add')][string]$Action,
  [Parameter(Mandatory)][string]$CliDir
)
$ErrorActionPreference = 'Stop'

# Read as it is written: other programs' %VARIABLES% must stay what they are.
$key = [Microsoft.Win32.Registry]::CurrentUser.CreateSubKey('Environment')
$path = [string]$key.GetValue('Path', '', 'DoNotExpandEnvironmentNames')
$folders = @($path.Split(';') | Where-Object { $_ })
$known = $folders | ForEach-Object { [Environment]::ExpandEnvironmentVariables($_).TrimEnd('\') }
if ($known -contains $CliDir.TrimEnd('\')) {
  'already-present'
  exit
}
$key.SetValue('Path', (($folders + $CliDir) -join ';'), 'ExpandString')
$key.Close()

# Removing a variable that isn't there tells the open programs that the environment has changed.
[Environment]::SetEnvironmentVariable('KELVANE_PATH_CHANGED', $null, 'User')
'updated'
