import { expect, test } from 'vitest'
import { fakeService } from '../../base/cloud/fake-page'
import { readMessages } from './chat-message'
import { attachFiles, extractFilePaths, extractMediaRefs, isOnThisComputer } from './message-files'
import { readableMessages } from './stored-messages'

test.each([
  ['see /tmp/a b.txt, "/tmp/x.png" and (~/y.md)', ['/tmp/x.png', '~/y.md']],
  ['https://a.example/b.png or a/b.png or x/c.png', []],
  ['C:\\docs\\Report.PDF and C:\\docs\\Report.PDF', ['C:\\docs\\Report.PDF']],
  ['/notes/plan.mdx', ['/notes/plan.md']],
  [
    '文件已生成：/Users/张伟/Documents/季度报告（最终版）📊.docx。',
    ['/Users/张伟/Documents/季度报告（最终版）📊.docx'],
  ],
  ['已保存到/Users/zhang/报告，终稿.md、~/b.md和~/c.md', ['/Users/zhang/报告，终稿.md', '~/b.md', '~/c.md']],
  [
    '[表](/data/销售/表.xlsx)和`/tmp/图.png`（/opt/说明.pdf）',
    ['/data/销售/表.xlsx', '/tmp/图.png', '/opt/说明.pdf'],
  ],
  ['报告➡️/Users/zhang/报告.md', ['/Users/zhang/报告.md']],
  ['تم حفظ الملف في /home/ali/تقرير.docx', ['/home/ali/تقرير.docx']],
  ['采购/报价单.xlsx、合同（旧）/附件.pdf、5月/6月的汇总表.csv、2024年/home.md', []],
  ['مشتريات/عرض.xlsx, план/home/смета.xlsx, हिंदी/सूची.csv', []],
  ['C:/Users/张伟/报告.docx，file:///Users/张伟/报告.docx，/Users/张 伟/报告.docx', []],
  ['//evil/share/a.png and \\\\evil\\share\\b.png', []],
  [`/${'a/+'.repeat(200_000)}`, []],
])('the files that a text names: %.60s', (text, paths) =>
  expect(extractFilePaths(text).map(({ filePath }) => filePath)).toEqual(paths),
)

test.each([
  ['/Users/用户 名', '/Users/用户 名/桌面/报告.docx'],
  ['C:\\Users\\Zhang (王$&) Wei', 'C:\\Users\\Zhang (王$&) Wei\\报告.docx'],
])('a blank in the name of the home folder %s ends no path', (home, path) => {
  const text = `已保存到${path}，另见${home}和/tmp/a b.md`
  expect(extractFilePaths(text, home)).toMatchObject([{ filePath: path }])
})

test.each(['C:\\Users\\Jane Doe\\a (1).png', '/home/jane/[plan].png', 'C:\\a] (x) b.png'])(
  'a file that was sent from %s is found again',
  path => {
    const reference = `[media attached: ${path} (image/png) | ${path}]`
    const references = extractMediaRefs(`Look\n${reference}\n${reference}`)
    expect(references).toEqual([
      { filePath: path, mimeType: 'image/png' },
      { filePath: path, mimeType: 'image/png' },
    ])
  },
)

test('an answer shows the files that the question names and that tools have found, each once', () => {
  const talk = readMessages([
    { role: 'user', content: 'Read /a/plan.csv\n[media attached: /out/1.png (image/png) | /out/1.png]' },
    {
      role: 'assistant',
      content: [{ type: 'tool_use', id: 'c', name: 'draw', input: { path: '/a/chart.png' } }],
    },
    { role: 'tool_result', toolCallId: 'c', content: [{ type: 'image', data: 'AAAA' }] },
    { role: 'assistant', content: 'It is in /a/plan.csv and /a/note.md' },
    { role: 'assistant', content: 'Anything else?' },
  ])
  const names = attachFiles(talk).map(({ _attachedFiles = [] }) =>
    _attachedFiles.map(({ fileName }) => fileName),
  )
  expect(names).toEqual([['1.png'], [], [], ['plan.csv', 'chart.png', 'note.md'], []])
  expect(readableMessages(talk)).toHaveLength(4)
})

test('only files of this computer are loaded', async () => {
  const asked: unknown[] = []
  fakeService(({ body }) => {
    asked.push(body)
    return { '/a.png': { preview: 'data:', fileSize: 9 } }
  })
  const { loadMissingPreviews, withKnownPreviews } = await import('./previews')
  const paths = ['\\\\evil\\share\\a.png', 'some-app:a.png', '/a.png']
  const content = paths.map(path => `[media attached: ${path} (image/png) | ${path}]`).join('\n')
  const messages = attachFiles(readMessages([{ role: 'user', content }]))
  expect(await loadMissingPreviews(messages)).toBe(true)
  expect(asked).toEqual([{ paths: [{ filePath: '/a.png', mimeType: 'image/png' }] }])
  expect(withKnownPreviews(messages)[0]?._attachedFiles).toMatchObject([{}, {}, { fileSize: 9 }])
})

test.each([
  ['/Users/张伟/Documents/季度报告（最终版）📊.docx', true],
  ['~/报告.pdf', true],
  ['~\\报告.pdf', true],
  ['C:\\Users\\Jane Doe\\a (1).pdf', true],
  ['\\\\evil\\share\\a.pdf', false],
  ['//evil/share/a.pdf', false],
  ['/\\evil\\share\\a.pdf', false],
  ['\\\\.\\C:\\a.pdf', false],
  ['\\??\\UNC\\evil\\share\\a.pdf', false],
  ['some-app:run/a.pdf', false],
  ['file:///a.pdf', false],
  ['C:a.pdf', false],
  ['/a.exe\0.pdf', false],
  ['报告.pdf', false],
  [undefined, false],
])('a click may open %j: %s', (path, mayOpen) => expect(isOnThisComputer(path)).toBe(mayOpen))
