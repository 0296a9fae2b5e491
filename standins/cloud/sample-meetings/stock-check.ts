/*
 * Computes a very long sample meeting instead of spelling it out: four halls of thirteen rows with
 * 31 places each come to 5159 lines. A running index over the places decides counts, gaps and
 * remarks by remainders, so the same lines come out at each start. `timed` then gives the lines
 * their times, and `pointsOf` ties the notes to them by line number. Whatever adds or removes a
 * line therefore moves the notes after it to other lines.
 */
import { pointsOf, timed, type SampleMeeting, type SpokenLine, type Texts } from './sample-meeting'

/**
 * Each row is read by position: English name, Chinese name, English unit, Chinese unit. An
 * article's place in this list is its row in each hall and goes into the running index, so adding
 * or moving one changes counts and line numbers.
 */
const articles = [
  ['folding boxes, small', '小号折叠箱', 'bundles', '捆'],
  ['folding boxes, large', '大号折叠箱', 'bundles', '捆'],
  ['stretch film', '缠绕膜', 'rolls', '卷'],
  ['euro pallets', '欧标托盘', 'pieces', '个'],
  ['half pallets', '半托盘', 'pieces', '个'],
  ['cold packs', '冰袋', 'crates', '箱'],
  ['shipping labels', '运单标签', 'rolls', '卷'],
  ['paper tape', '纸胶带', 'cartons', '箱'],
  ['safety gloves', '防护手套', 'pairs', '双'],
  ['scanner batteries', '扫描枪电池', 'pieces', '块'],
  ['corner guards', '护角', 'bags', '袋'],
  ['lashing straps', '捆绑带', 'pieces', '条'],
  ['roll cages', '笼车', 'pieces', '辆'],
].map(([en = '', zh = '', unit = '', unitZh = '']) => ({ name: { en, zh }, unit: { en: unit, zh: unitZh } }))

/** Remarks between the counts, so that this long meeting isn't all the same. */
const remarks: Texts[] = [
  {
    en: 'Two of them are torn. I put them aside.',
    zh: '有两个破了，我放到一边了。',
  },
  {
    en: 'That shelf is labelled wrong. Can somebody print a new sign?',
    zh: '这个货架的标签贴错了，谁去打一张新的？',
  },
  {
    en: 'We order those far too early every year.',
    zh: '这东西我们每年都订得太早。',
  },
  {
    en: 'Wait, there is a second stack behind the pillar.',
    zh: '等一下，柱子后面还有一摞。',
  },
  {
    en: 'Let me count that again, I was talking.',
    zh: '我重新数一遍，刚才光顾着说话了。',
  },
  {
    en: 'These belong to hall 2. I take them along when we go over.',
    zh: '这些是二号库的，一会儿过去的时候我带上。',
  },
  {
    en: 'Has anybody seen the ladder?',
    zh: '谁看见梯子了？',
  },
]

const HALLS = [1, 2, 3, 4]
/**
 * Also the factor of the running index: each row begins at a multiple of 31, so the remainder by
 * 31 gives back the place within the row.
 */
const PLACES_IN_ROW = 31

/** The lines for one place on a shelf: it is read out, counted and compared with the books. */
function countPlace(index: number, unit: Texts): Omit<SpokenLine, 'at'>[] {
  // The first index is (1 * 13 + 0) * 31 = 403, which gives place 1; 409 gives place 7.
  const place = 1 + (index % PLACES_IN_ROW)
  // Counts lie between 4 and 86. As 37 and 83 share no factor, 83 successive places get different
  // counts. Index 409 gives 4 + 27 = 31.
  const count = 4 + ((index * 37) % 83)
  const missing = index % 9 === 4 ? 1 + (index % 3) : 0
  const remark = index % 6 === 2 ? remarks[(index / 2) % remarks.length] : undefined
  return [
    say('1', `Place ${place}?`, `${place}号位？`),
    say('2', `${count} ${unit.en}.`, `${count}${unit.zh}。`),
    missing
      ? say(
          '3',
          `The books say ${count + missing}. I write down ${missing} missing.`,
          `账上是${count + missing}，少了${missing}，我记一下。`,
        )
      : say('3', 'That matches.', '对得上。'),
    ...(remark ? [{ speaker: index % 4 ? '2' : '4', text: remark }] : []),
  ]
}

/** The lines for one hall, in which each row of shelves holds one article. */
const countHall = (hall: number) =>
  articles.flatMap(({ name, unit }, row) => [
    say('1', `Hall ${hall}, row ${row + 1}: ${name.en}.`, `${hall}号库第${row + 1}排，${name.zh}。`),
    ...Array.from({ length: PLACES_IN_ROW }, (_, place) =>
      countPlace((hall * articles.length + row) * PLACES_IN_ROW + place, unit),
    ).flat(),
  ])

/**
 * A const can't be used before its line has run. The functions above may name this one because
 * they are first called for `lines`, below.
 */
const say = (speaker: string, en: string, zh: string) => ({ speaker, text: { en, zh } })

/**
 * The English text sets the times. The opening has 62 characters, so the second line begins at 600
 * + 62 * 72 + 600 = 5664 ms.
 */
const lines = timed(
  [
    say(
      '1',
      'Then let us begin. I read the place, you count, Mira compares.',
      '那我们开始吧。我报位置，你来数，米拉对账。',
    ),
    ...HALLS.flatMap(countHall),
    say(
      '1',
      'That was the last one. Three hours, and nobody fell off the ladder.',
      '这是最后一个了。三个小时，没人从梯子上摔下来。',
    ),
  ],
  'en',
)

/**
 * The number after a note's kind counts lines from 1, and 5159 is the closing line. For a number
 * beyond the end, `pointsOf` throws while this module is being loaded.
 */
export const stockCheck: SampleMeeting = {
  name: 'Stock check, halls 1 to 4',
  createdAt: '2025-03-29 08:00',
  language: 'en',
  ready: { transcript: true, translation: 'zh' },
  lines,
  points: pointsOf(
    lines,
    `
topic 1: Stock check | 库存盘点
headline 5159: All shelves in halls 1 to 4 were counted and compared with the books, in three hours. | 一至四号库的全部货架已完成清点，并与账目核对，用时3小时。
headline 24: About one shelf in nine holds less than it should, never by more than three. | 约九分之一的货架账实不符，每处最多少3件。
done 5159: The count is complete. | 盘点已全部完成。
decision 66: Shelves that are labelled wrong get a new sign. | **货架标签：**贴错标签的货架更换新标签。
risk 28: Packaging is ordered far too early every year and fills the shelves. | **包装材料积压：**每年都订得太早，占用货架。
risk 105: Some of the goods on the shelves are torn and can't be used. | **货物破损：**部分货物破损，无法使用。
task 24: Correct the books where pieces are missing; Speaker 3; Monday | 更正缺货货架的账目；发言人3；周一
task 66: Print new signs for the shelves that are labelled wrong; Speaker 1; this week | 为贴错标签的货架打印新标签；发言人1；本周
next 24: The books are corrected by Monday. | 周一前更正账目。
open 9: Where is the ladder of hall 1? | 一号库的梯子在哪里？
need 28: A later date for the yearly order of packaging. | 推迟每年订购包装材料的时间。
figure 24: Shelves that hold less than the books say; 1 in 9; none | 账实不符的货架；九分之一；0
`,
  ),
  notes: {
    en: {
      summary: `# Summary: stock check

All shelves in halls 1 to 4 were counted and compared with the books. About one shelf in nine holds less than it should, never by more than three.

## Conclusions

- The books are right for eight of nine shelves.
- Packaging is ordered too early every year.

## To-do

- Correct the books by Monday (Speaker 3).
- Print new signs for the shelves that are labelled wrong (Speaker 1).
- Bring the ladder back to hall 1.`,
      mindMap: `Stock check
  Halls
    Hall 1
    Hall 2
    Hall 3
    Hall 4
  Differences
    One shelf in nine
    Three pieces at most
  Afterwards
    Correct the books
    Print new signs
    Order packaging later`,
    },
    zh: {
      summary: `# 会议纪要：库存盘点

**会议时间：**2025年3月29日周六 08:00
**参会人员：**发言人1、发言人2、发言人3、发言人4

一至四号库的全部货架已完成清点，并与账目核对。约九分之一的货架账实不符，每处少1~3件。

## 会议结论

- **账目核对：**九个货架中有八个账实相符。
- **包装材料：**每年都订得太早。

## 待办事项

- **发言人3：**周一前更正账目。
- **发言人1：**为贴错标签的货架打印新标签。
- 把梯子放回一号库。`,
      mindMap: `库存盘点
  盘点范围
    一号库
    二号库
    三号库
    四号库
  差异
    约九分之一的货架
    最多少3件
  后续工作
    更正账目
    打印新标签
    推迟订购包装材料`,
    },
  },
}
