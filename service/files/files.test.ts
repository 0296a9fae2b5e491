import { dialog } from 'electron'
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { PNG } from 'pngjs'
import { afterAll, expect, test, vi } from 'vitest'
import { generateImagePreview } from './image-preview'
import { safeFileName, writeWhereAllowed, saveImage } from './save-as'
import { getThumbnails, stageBuffer, stageFiles } from './staged-files'

const home = mkdtempSync(join(tmpdir(), 'files-'))
process.env.HOME = home
afterAll(() => rmSync(home, { recursive: true }))

function picture(width: number, height: number): string {
  const path = join(home, `${width}x${height}.png`)
  writeFileSync(path, PNG.sync.write(new PNG({ width, height, fill: true })))
  return path
}

const bytesOf = (dataUrl: string | null) => Buffer.from(dataUrl?.split(',')[1] ?? '', 'base64')

test.each([
  ['Report.PDF', '.PDF', 'application/pdf'],
  ['Meeting notes.docx$(touch x)', '', 'application/octet-stream'],
])('the chosen file "%s" is copied under a name of its own', async (fileName, extension, mimeType) => {
  const report = join(home, fileName)
  writeFileSync(report, 'text')
  const [staged] = await stageFiles([report])
  expect(staged).toMatchObject({ fileName, mimeType, fileSize: 4, preview: null })
  expect(staged?.stagedPath).toBe(join(home, `.openclaw/media/outbound/${staged?.id}${extension}`))
  expect(readFileSync(staged?.stagedPath ?? '', 'utf8')).toBe('text')
})

test('an endless file is refused before anything of it is read', async () => {
  await expect(stageFiles(['/dev/zero'])).rejects.toThrow('Not a file: /dev/zero')
})

test.each([
  ['clip', 'image/jpeg', /\.jpg$/, 'image/jpeg'],
  ['blob', '', /\/[0-9a-f-]{36}$/, 'application/octet-stream'],
  ['notes.md', '', /\.md$/, 'text/markdown'],
  ['会议纪要📊.tar.gz', '', /\/[0-9a-f-]{36}\.gz$/, 'application/gzip'],
  ['matrix.c++', 'text/plain', /\.c\+\+$/, 'text/plain'],
  ['会议纪要.pdf;id', 'application/pdf', /\/[0-9a-f-]{36}\.pdf$/, 'application/pdf'],
])('bytes named "%s" of type "%s" are staged', async (fileName, mimeType, path, type) => {
  const staged = await stageBuffer({ base64: btoa('text'), fileName, mimeType })
  expect(staged).toMatchObject({ fileName, mimeType: type, fileSize: 4, preview: null })
  expect(staged.stagedPath).toMatch(path)
})

test.each([
  [1024, 256, 512, 128],
  [300, 600, 256, 512],
])('a picture of %i × %i is shown as one of %i × %i', async (width, height, ...shown) => {
  const small = PNG.sync.read(bytesOf(await generateImagePreview(picture(width, height), 'image/png')))
  expect([small.width, small.height]).toEqual(shown)
})

test('a small picture is its own preview; a missing, an endless or another computer’s file has none', async () => {
  const path = picture(512, 512)
  const missing = join(home, 'missing.png')
  const elsewhere = `/${path}`
  const thumbnails = await getThumbnails(
    [path, missing, elsewhere, '/dev/zero', '~/512x512.png'].map(filePath => ({
      filePath,
      mimeType: 'image/png',
    })),
  )
  expect(bytesOf(thumbnails[path]?.preview ?? null)).toEqual(readFileSync(path))
  expect(thumbnails['~/512x512.png']).toEqual(thumbnails[path])
  for (const none of [missing, elsewhere, '/dev/zero'])
    expect(thumbnails[none]).toEqual({ preview: null, fileSize: 0 })
})

test('a file is saved where the application may write only that one file', async () => {
  const chosen = join(home, 'chosen.txt')
  const written: string[] = []
  const write = async (path: string) => {
    written.push(path)
    if (path === chosen) throw Object.assign(new Error('EPERM'), { code: 'EPERM' })
    writeFileSync(path, 'saved')
  }
  await writeWhereAllowed(chosen, write, 'darwin')
  expect(readFileSync(chosen, 'utf8')).toBe('saved')
  expect(existsSync(written[1] ?? '')).toBe(false)
})

test.each([
  ['../a:b?.wav', '.._a_b_.wav'],
  ['C:\\plans\\a.pdf', 'C__plans_a.pdf'],
  [`${'会'.repeat(90)}.docx`, `${'会'.repeat(75)}.docx`],
  ['  ', 'download'],
  [undefined, 'download'],
])('a file offered as "%s" is saved as "%s"', (name, safe) => expect(safeFileName(name)).toBe(safe))

test.each([
  ['album.png', {}, { success: true }, 'new'],
  ['album.png', { filePath: '/gone.png' }, { success: false, error: 'Source file not found' }, 'old'],
  ['full/album.png', {}, { success: false, error: expect.stringContaining('ENOENT') as unknown }, 'old'],
])(
  'a picture is saved as %s, or the reason is told and the former one stays',
  async (to, source, answer, left) => {
    const [album, filePath] = [join(home, 'album.png'), join(home, 'new.png')]
    writeFileSync(album, 'old')
    writeFileSync(filePath, 'new')
    const dialogs = vi.spyOn(dialog, 'showSaveDialog')
    dialogs.mockResolvedValue({ canceled: false, filePath: join(home, to) })
    expect(await saveImage({ defaultFileName: 'album.png', filePath, ...source })).toMatchObject(answer)
    expect(readFileSync(album, 'utf8')).toBe(left)
    dialogs.mockRestore()
  },
)
