import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { Markdown } from './Markdown'

const draw = (text: string) => renderToStaticMarkup(<Markdown>{text}</Markdown>)

test('a picture shows only its description, so that no server learns that the text is read', () => {
  expect(draw('![our office](https://spy.example/pixel.png)')).toContain('<p>our office</p>')
})

test('a small table is drawn as a table, one of a million cells as text', () => {
  const table = (columns: number) =>
    `|${'a|'.repeat(columns)}\n|${'-|'.repeat(columns)}\n${'|b|\n'.repeat(columns)}`
  expect(draw(table(3))).toContain('<td>b</td>')
  expect(draw(`> ${table(1000).replaceAll('\n', '\n> ')}`)).toContain('<code>|a|a|')
})

test('only web addresses become links, and the tooltip shows where they lead', () => {
  expect(draw('[bank.example](https://other.example/)')).toContain('title="https://other.example/"')
  for (const address of [
    'javascript:alert(1)',
    '#/settings',
    '/index.html',
    '//other.example',
    'file:///etc',
  ])
    expect(draw(`[words](${address})`)).toContain('<p>words</p>')
})

test.each([
  ['a book', 'Some **words** more. '.repeat(30).concat('\n\n').repeat(2000)],
  ['a paragraph as long as a book', 'Some **words** more. '.repeat(50_000)],
  ['quotes in quotes', `${'> '.repeat(20_000)}**words**`],
  ['lists in lists', `${'- '.repeat(20_000)}**words**`],
])('%s is shown as plain text, since parsing it would freeze the page', (_, text) =>
  expect(draw(text)).toContain('**words**'),
)

test.each([
  [
    '**改造时间：**5月1日，增长**15%**左右',
    '<strong>改造时间：</strong>5月1日，增长<strong>15%</strong>左右',
  ],
  ['GMV**200万**元，Q2**15%**', 'GMV<strong>200万</strong>元，Q2<strong>15%</strong>'],
  ['单价5*~~30~~25元', '单价5*<del>30</del>25元'],
  ['**负责人:**Mira，~~原价：~~现价', '<strong>负责人:</strong>Mira，<del>原价：</del>现价'],
  ['***风险：***进度滞后', '<em><strong>风险：</strong></em>进度滞后'],
  ['**预算偏高，*需要复核。***请张伟跟进', '<strong>预算偏高，<em>需要复核。</em></strong>请张伟跟进'],
  ['これは**「重要」**です', 'これは<strong>「重要」</strong>です'],
  ['**서울(본사)**에서', '<strong>서울(본사)</strong>에서'],
  ['**กำหนดการ:**วันที่ 5', '<strong>กำหนดการ:</strong>วันที่ 5'],
  ['**အချိန်:**၅ **ម៉ោង:**៥', '<strong>အချိန်:</strong>၅ <strong>ម៉ោង:</strong>៥'],
])('emphasis needs no blanks in a language without them: %s', (text, html) =>
  expect(draw(text)).toContain(`<p>${html}</p>`),
)

test.each([
  '工期5~7天，费用10~15万元',
  '屏幕1920*1080或1280*720，电话138****1234和139****5678',
  '（*必填）和（*选填），（a+b）*c和（d+e）*f',
  '（**必填）和（**选填）',
  '张**、李**、王**',
  '200元*12个月，300元*6个月，60cm*40cm*30cm',
  '2 * 3 * 4, snake_case_name, **Note:**text',
  '变量_名称_说明',
  'Kolleg*innen und Kund*innen, salarié*es et employé*es',
])('signs that mean something else stay: %s', text => expect(draw(text)).toContain(`<p>${text}</p>`))

test.each([
  ['见https://a.example/b，谢谢。访问https://a.example查看', 'https://a.example/b https://a.example'],
  ['（www.a.example、www.b.example）', 'http://www.a.example http://www.b.example'],
  ['https://a.example에서 https://a.example/b를', 'https://a.example https://a.example/b'],
  ['**官网：https://a.example**，密码：**12**', 'https://a.example'],
  ['(https://a.example/甲_(乙))查看"https://a.example"', 'https://a.example/甲_(乙) https://a.example'],
  ['[见https://a.example/b，第3页]', 'https://a.example/b'],
  ['官网：https://a.example/b[1]。', 'https://a.example/b'],
  ['见https://a.example/[2024]/b、https://a.example[1]/', 'https://a.example/[2024]/b https://a.example'],
  ['https://a.example/L’Eau[1].png https://a.example', 'https://a.example/L’Eau[1].png https://a.example'],
  ['https://a.example’s page, www.b.example’da', 'https://a.example http://www.b.example'],
  [
    'https://a.example/위키/서울 https://点看.example/C语言',
    'https://a.example/위키/서울 https://点看.example/C语言',
  ],
  [
    'https://a.example/__init__.py, (https://a.example/a_(b)).',
    'https://a.example/__init__.py https://a.example/a_(b)',
  ],
  [
    '[表](https://a.example/（1）)、<https://a.example/，>、`https://b.example，`',
    'https://a.example/（1） https://a.example/，',
  ],
  ['[https://a.example，首页](https://b.example)', 'https://b.example'],
  ['<a href="https://a.example">报名</a>，写信给mira@a.example，谢谢', 'https://a.example'],
])('a bare address ends where the sentence goes on: %s', (text, addresses) => {
  const found = [...draw(text).matchAll(/href="(.*?)"/g)].map(([, address = '']) => decodeURI(address))
  expect(found.join(' ')).toBe(addresses)
})

test.each([
  ['会议时间：5月\n参会人员：张伟\r\n1、预算', '会议时间：5月|参会人员：张伟|1、预算'],
  ['张伟<br>李娜<BR />\n王芳', '张伟|李娜|王芳'],
  ['<br>\n**地点：**杭州', '|<strong>地点：</strong>杭州'],
  ['一\n\n<br/>\n\n二', '一</p><p>|</p><p>二'],
  ['<b>一</b>\n<!-- 二 -->', '&lt;b&gt;一&lt;/b&gt;|&lt;!-- 二 --&gt;'],
])('lines stay lines, and all HTML but "<br>" is text: %j', (text, html) =>
  expect(
    draw(text)
      .replaceAll(/<br\/>\s*/g, '|')
      .replaceAll(/\s+/g, ' '),
  ).toContain(`<p>${html}</p>`),
)

test.each(['https://a.example/x，', 'https://a中', 'www.a）', 'https://'])(
  'thousands of addresses without a blank are drawn before anybody waits: %s',
  address => {
    const text = address.repeat(40_000 / address.length)
    expect(draw(text).replaceAll(/<.*?>/g, '')).toBe(text)
  },
)
