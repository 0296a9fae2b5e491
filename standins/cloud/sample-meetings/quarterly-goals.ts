/*
 * Supplies a four-speaker sample meeting in English and Chinese, with its transcript, points and
 * notes held in one object. The parsed dialogue feeds both the meeting's `lines` and `pointsOf`,
 * so it has to exist before the object is built. Points are grouped by kind and not by time: the
 * tasks come in the order 3, 11, 5, and only the number ties each one to its place in the
 * conversation. Summaries and mind maps are separate text that nothing here derives from the
 * dialogue, so a changed fact has to be changed in each of them by hand.
 */
import { dialogue, pointsOf, type SampleMeeting } from './sample-meeting'

/**
 * Thirteen spoken lines, which the points address as 1 to 13. `decision 13` and the second
 * headline both rest on the last line, "Everything else", so several points may share one line. An
 * owner needn't be a speaker: `task 11` names Ada, who is only talked about. Tasks hold three
 * fields split by semicolons: what, who, when. Figures use the same split for label, present value
 * and aim, so "7; none" means seven callers now and none wanted. A semicolon inside a field would
 * therefore read as a further field.
 */
const lines = dialogue(
  `
1: Three goals for this quarter, and I'd like each of you to pick one. Fewer empty kilometres, fewer damaged pallets, and a roster that people can read. | 这个季度就三个目标，你们每人认领一个：少跑空车，少坏托盘，再做一份大家看得懂的排班表。
2: I take the pallets. Most of the damage happens at two docks, so I know where to start. | 托盘我来。破损大多出在两个月台，从哪儿下手我心里有数。
3: Then I do the empty kilometres. Could we share return loads with Orrin Freight? They drive the same road, two hours later. | 那空驶里程归我。回程货能不能跟奥林货运拼一拼？他们跑同一条路，就晚两个小时。
1: Ask them. But no contract before legal has read it. | 去问问。不过法务没看过之前，先别签合同。
4: Which leaves me with the roster. I'd simply print it larger and leave out the codes. | 那排班表就归我了。我打算直接放大打印，把代码都去掉。
2: The codes are there because payroll wants them. | 那些代码是薪酬组要的。
4: Payroll can have its own list. The people at the docks want to know when they work, and with whom. | 薪酬组可以单独留一份。月台的人只想知道什么时候上班、跟谁一个班。
1: I like that. How do we measure it? | 这个思路好。怎么衡量效果？
4: By the number of people who call me on Sunday evening. Last week it was seven. | 看周日晚上有多少人给我打电话，上周有七个。
3: For the kilometres I need the tour data since January. Who can export it? | 里程这块，我需要一月以来的线路数据，谁能导出来？
1: Ada can. She'll send it to you by Wednesday. | 艾达可以，她周三之前发给你。
2: And what do we leave out this quarter? Last time we had eleven goals and reached two. | 那这个季度哪些事不做？上次定了十一个目标，只完成了两个。
1: Everything else. If somebody asks for more, send them to me. | 其他的都先不做。谁还要加，让他来找我。
`,
  'en',
  'zh',
)

/**
 * `ready` marks the transcript alone, though translations, points and notes are present too; keep
 * the two apart when editing. The Chinese summary repeats the start as 2025年4月1日周二 09:30, so a new
 * `createdAt` needs the same change there, weekday included. That summary also contains a Markdown
 * table. Its bars are harmless because notes are plain strings, whereas in the dialogue and the
 * points a bar separates the languages. Mind map lines depend on their indentation: "No codes"
 * belongs under "Roster" only because of its two extra spaces.
 */
export const quarterlyGoals: SampleMeeting = {
  name: 'Quarterly goals, logistics',
  createdAt: '2025-04-01 09:30',
  language: 'en',
  pinned: true,
  ready: { transcript: true },
  lines,
  points: pointsOf(
    lines,
    `
topic 1: Quarterly goals | 季度目标
headline 1: Logistics has three goals this quarter: fewer empty kilometres, fewer damaged pallets, and a roster that people can read. | 物流部门本季度聚焦三个目标：减少空驶里程、减少托盘破损、做一份看得懂的排班表。
headline 13: Everything else waits. Last time there were eleven goals, and two were reached. | 其他事项一律延后：上次定了11个目标，只完成2个。
done 2: Each goal has somebody who looks after it. | 三个目标都已落实负责人。
decision 2: Damaged pallets are taken on first at the two docks where most of the damage happens. | **托盘破损：**先从破损最多的两个月台入手。
decision 7: The roster is printed larger and without codes. Payroll gets a list of its own. | **排班表：**放大打印并去掉代码，薪酬组单独留一份。
decision 13: Whoever asks for more than the three goals is sent to Speaker 1. | **目标范围：**如有人要求增加目标，由发言人1 出面沟通。
risk 4: Sharing return loads needs a contract with Orrin Freight, and legal hasn't read one yet. | **合同风险：**共享回程货需要与奥林货运签合同，法务尚未审阅。
risk 6: Payroll still needs the codes that disappear from the roster. | **数据需求：**排班表去掉代码后，薪酬组仍需要这些代码。
task 3: Ask Orrin Freight about sharing return loads; Speaker 3; this quarter | 与奥林货运沟通共享回程货；发言人3；本季度
task 11: Export the tour data since January; Ada; Wednesday | 导出1月以来的线路数据；艾达；周三
task 5: Print a roster that people can read; Speaker 4; this quarter | 制作一份看得懂的排班表；发言人4；本季度
next 11: With the tour data, the empty kilometres since January are counted. | 拿到线路数据后，统计1月以来的空驶里程。
open 10: How many kilometres are driven empty today? Nobody knows before the tour data is there. | 目前空驶里程是多少？要等线路数据出来才知道。
need 4: Legal's opinion on a contract with Orrin Freight. | 请法务对奥林货运的合同出具意见。
figure 9: People who call about the roster on Sunday evening; 7; none | 周日晚上来电询问排班的人数；7人；0人
`,
  ),
  notes: {
    en: {
      summary: `# Summary: quarterly goals

Logistics has three goals this quarter. Everything else waits.

## Decisions

- **Fewer damaged pallets**: Speaker 2, starting with the two worst docks.
- **Fewer empty kilometres**: Speaker 3, perhaps with return loads from Orrin Freight.
- **A roster that people can read**: Speaker 4. Payroll gets a list of its own.

## To-do

- Export the tour data since January (Ada, by Wednesday).
- Ask Orrin Freight about return loads (Speaker 3).

## Risks

- No contract with Orrin Freight before legal has read it.`,
      mindMap: `Goals of the quarter
  Damaged pallets
    Two docks first
  Empty kilometres
    Return loads
    Tour data since January
  Roster
    Larger print
    No codes
    Calls on Sunday evening`,
    },
    zh: {
      summary: `# 会议纪要：季度目标

**会议时间：**2025年4月1日周二 09:30
**参会人员：**发言人1、发言人2、发言人3、发言人4

物流部门本季度聚焦三个目标，其他事项一律延后。

## 会议结论

1. **减少托盘破损：**先从破损最多的两个月台入手。
2. **减少空驶里程：**考虑与奥林货运共享回程货，合同须先经法务审阅。
3. **优化排班表：**放大打印并去掉代码，薪酬组单独留一份。

## 待办事项

| 事项 | 负责人 | 完成时间 |
|---|---|---|
| 导出1月以来的线路数据，用于统计空驶里程 | 艾达 | 周三 |
| 与奥林货运沟通共享回程货 | 发言人3 | 本季度 |`,
      mindMap: `季度目标
  托盘破损
    先抓两个月台
  空驶里程
    共享回程货
    1月以来的线路数据
  排班表
    放大打印
    去掉代码
    周日晚上的来电`,
    },
  },
}
