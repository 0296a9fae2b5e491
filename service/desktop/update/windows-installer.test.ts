import { expect, test } from 'vitest'
import { schedulerScript } from './windows-installer'

test('PowerShell reads names with quotes, blanks and letters of other alphabets as they are', () => {
  const file = 'C:\\Users\\O’Brien & Søn\\Kelvane.msi'
  const script = schedulerScript(['msiexec.exe', '/i', file, '/qn'], file, 'C:\\Kelvane\\Kelvane.exe', {
    readyMarker: "C:\\it's",
    log: 'C:\\log',
  })
  expect(script.startsWith('\uFEFF')).toBe(true)
  expect(script).toContain(`-ArgumentList '/i "C:\\Users\\O’’Brien & Søn\\Kelvane.msi" /qn'`)
  expect(script).toContain("Set-Content -LiteralPath 'C:\\it''s'")
  expect(script).toContain("Get-Process -Name 'Kelvane'")
})

const script = schedulerScript(['C:\\K.exe', '/S'], 'C:\\K.exe', 'C:\\Kelvane\\Kelvane.exe', {
  readyMarker: 'C:\\flag',
  log: 'C:\\log',
})

test('when the installer fails, the old version starts again', () => {
  const [, failure = ''] = /function Exit-Failed.*?\{(.*?)\r\n\}/s.exec(script) ?? []
  expect(failure).toContain("Start-Process -FilePath 'C:\\Kelvane\\Kelvane.exe'")
  expect(script).toMatch(/Handle\r\n.*WaitForExit\(\)\r\n.*\r\nif \(\$installer\.ExitCode\) { Exit-Failed/)
})

test('an update that was given up ends with its script, before that ends the application', () => {
  const [, givenUp = ''] = /function Exit-IfGivenUp \{(.*?)\r\n\}/s.exec(script) ?? []
  expect(givenUp).toMatch(/if \(Test-Path -LiteralPath \$PSCommandPath\) \{ return \}.*exit/s)
  expect(givenUp).not.toContain('Start-Process')
  expect(script).toMatch(
    /while [^}]*Exit-IfGivenUp[^}]*\}\r\nExit-IfGivenUp\r\nGet-Application \| Stop-Process/,
  )
})
