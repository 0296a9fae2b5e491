import { dialogue, pointsOf, type SampleMeeting } from './sample-meeting'

const lines = dialogue(
  `
1: Three goals for this quarter, and I'd like each of you to pick one. Fewer empty kilometres, fewer damaged pallets, and a roster that people can read. | 这个季度有三个目标，我希望你们每人认领一个：减少空驶里程，减少托盘破损，还有一份大家看得懂的排班表。
2: I take the pallets. Most of the damage happens at two docks, so I know where to start. | 托盘归我。破损大多发生在两个月台，我知道从哪里下手。
3: Then I do the empty kilometres. Could we share return loads with Orrin Freight? They drive the same road, two hours later. | 那空驶里程归我。我们能不能和奥林货运共享回程货？他们走同一条路，只晚两个小时。
1: Ask them. But no contract before legal has read it. | 去问问他们。但法务看过之前不要签合同。
4: Which leaves me with the roster. I'd simply print it larger and leave out the codes. | 那排班表就剩给我了。我会直接打印大一点，把代码去掉。
2: The codes are there because payroll wants them. | 那些代码是工资部门要求的。
4: Payroll can have its own list. The people at the docks want to know when they work, and with whom. | 工资部门可以另有一份。月台的人只想知道什么时候上班、和谁一起。
1: I like that. How do we measure it? | 我喜欢这个想法。怎么衡量呢？
4: By the number of people who call me on Sunday evening. Last week it was seven. | 看星期天晚上有多少人给我打电话。上周是七个。
3: For the kilometres I need the tour data since January. Who can export it? | 里程这一项我需要一月以来的线路数据。谁能导出？
1: Ada can. She'll send it to you by Wednesday. | 艾达可以。她周三之前发给你。
2: And what do we leave out this quarter? Last time we had eleven goals and reached two. | 那这个季度我们放弃什么？上次我们有十一个目标，只完成了两个。
1: Everything else. If somebody asks for more, send them to me. | 其他全部放弃。如果有人要求更多，让他们来找我。
`,
  'en',
  'zh',
)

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
headline 1: Logistics has three goals this quarter: fewer empty kilometres, fewer damaged pallets, and a roster that people can read. | 物流部门本季度有三个目标：减少空驶里程、减少托盘破损、一份看得懂的排班表。
headline 13: Everything else waits. Last time there were eleven goals, and two were reached. | 其他事项全部推后：上次定了十一个目标，只完成两个。
done 2: Each goal has somebody who looks after it. | 每个目标都有人负责。
decision 2: Damaged pallets are taken on first at the two docks where most of the damage happens. | 托盘破损先从问题最多的两个月台着手。
decision 7: The roster is printed larger and without codes. Payroll gets a list of its own. | 排班表放大打印、去掉代码，工资部门另有一份。
decision 13: Whoever asks for more than the three goals is sent to Speaker 1. | 有人要求更多时，由发言人 1 出面。
risk 4: Sharing return loads needs a contract with Orrin Freight, and legal hasn't read one yet. | 共享回程货需要与奥林货运签合同，法务尚未审阅。
risk 6: Payroll still needs the codes that disappear from the roster. | 工资部门仍然需要排班表上即将去掉的代码。
task 3: Ask Orrin Freight about sharing return loads; Speaker 3; this quarter | 向奥林货运询问共享回程货；发言人 3；本季度
task 11: Export the tour data since January; Ada; Wednesday | 导出一月以来的线路数据；艾达；周三
task 5: Print a roster that people can read; Speaker 4; this quarter | 打印一份看得懂的排班表；发言人 4；本季度
next 11: With the tour data, the empty kilometres since January are counted. | 拿到线路数据后，统计一月以来的空驶里程。
open 10: How many kilometres are driven empty today? Nobody knows before the tour data is there. | 目前空驶多少公里？线路数据出来之前没人知道。
need 4: Legal's opinion on a contract with Orrin Freight. | 请法务就与奥林货运的合同给出意见。
figure 9: People who call about the roster on Sunday evening; 7; none | 星期天晚上来电询问排班的人数；7；0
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

物流部门本季度有三个目标，其他事项全部推后。

## 会议结论

- **减少托盘破损**：发言人 2，先处理问题最多的两个月台。
- **减少空驶里程**：发言人 3，可能与奥林货运共享回程货。
- **看得懂的排班表**：发言人 4，工资部门另有一份。

## 待办事项

- 导出一月以来的线路数据（艾达，周三之前）。
- 向奥林货运询问回程货（发言人 3）。`,
      mindMap: `季度目标
  托盘破损
    先处理两个月台
  空驶里程
    回程货
    一月以来的线路数据
  排班表
    字大一点
    去掉代码`,
    },
  },
}
