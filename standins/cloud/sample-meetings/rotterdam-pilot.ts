import { dialogue, type SampleMeeting } from './sample-meeting'

export const rotterdamPilot: SampleMeeting = {
  name: 'Rotterdam pilot: go or no-go',
  createdAt: '2025-04-08 10:00',
  language: 'en',
  ready: { transcript: true, translation: 'zh', notes: 'en' },
  lines: dialogue(
    `
1: Good morning. We have forty minutes and one question: do we start the Rotterdam pilot on the 22nd as planned, or do we move it? | 早上好。我们有四十分钟，只有一个问题：鹿特丹试点是按计划 22 号开始，还是推迟？
2: I'd move it. The scanners arrive that same morning, and the night shift hasn't seen them yet. Nobody learns a new dock routine in an afternoon. | 我倾向推迟。扫描枪当天早上才到货，夜班的人还没见过。没有人能用一个下午学会新的月台流程。
3: Agreed on the training. But if we go past the middle of May we run into the dairy season, and then no one will want to touch how the docks work. | 培训这一点我同意。但如果拖到五月中旬以后，就赶上乳制品旺季，到时候没有人愿意改动月台的做法。
1: So the window is the first two weeks of May. What would you need to say yes to the 5th? | 那么窗口就是五月的前两周。要你们同意 5 号开始，需要什么条件？
2: A trainer on site from the 28th, and one dock that stays on paper until the Friday, in case the scanners let us down. | 28 号起要有一名培训师驻场，另外留一个月台用纸质单据到周五，以防扫描枪出问题。
4: I can keep dock 4 on paper. It costs us two people for a week. I'd take them from returns, they're quiet until the holiday. | 4 号月台可以继续用纸质单据。这要占用两个人一个星期，我从退货组调，他们在假期前比较空。
3: Then the only thing left is the label printer. The supplier still hasn't confirmed the firmware for the small labels. I'll call them after this. | 那就只剩标签打印机了。供应商还没有确认小标签的固件。会后我给他们打电话。
1: Good. If the printer isn't confirmed by Thursday, we talk again. Otherwise it's the 5th. | 好。如果周四前打印机还没确认，我们再谈。否则就定在 5 号。
4: One more thing about the docks. The charging rack for the scanners needs its own socket, and the electrician only comes on Wednesdays. | 关于月台还有一件事。扫描枪的充电架需要单独的插座，而电工只有周三来。
1: Which Wednesday can we still get? | 最近还能约到哪个周三？
4: The 30th. I'll book him today, before somebody else does. | 30 号。我今天就约，免得被别人抢先。
2: What happens to the drivers who arrive in the middle of the change? On the first evening we'll have both routines running side by side. | 换流程的时候到的司机怎么办？第一个晚上两套流程会同时运行。
3: I'd put one person at the gate who knows both. Just for the first three evenings. | 我会在门口安排一个两套流程都懂的人，只要前三个晚上。
2: That could be Jonas. He drew the old dock plan and he has seen the scanners in Antwerp. | 可以让约纳斯来。旧的月台图是他画的，他在安特卫普也见过这些扫描枪。
1: Then ask him, please. And how will we know after a week whether the pilot is any good? | 那请你问问他。一周之后，我们怎么判断试点好不好？
3: Minutes from gate to dock. Today it's nineteen on average. If we don't get below fifteen, the scanners aren't worth their money. | 看从大门到月台的分钟数。现在平均十九分钟。如果降不到十五分钟以下，扫描枪就不值这个钱。
4: And count the pallets that end up at the wrong dock. Last week there were eleven. | 还要统计送错月台的托盘。上周有十一个。
1: Fine, two numbers, every morning, on the board next to the coffee machine. | 好，就两个数字，每天早上写在咖啡机旁边的白板上。
2: Does the customer know that we're moving the date? | 客户知道我们要改日期吗？
1: Not yet. I'll write to them this afternoon, as soon as the printer is settled. They care more about the dairy season than about the 22nd. | 还不知道。打印机的事一定下来，我今天下午就写信给他们。比起 22 号，他们更在意乳制品旺季。
3: Then we're done, and it took us less than forty minutes. | 那就结束了，还没用到四十分钟。
1: Write that on the board as well. Thank you, everybody. | 这一条也写到白板上。谢谢大家。
`,
    'en',
    'zh',
  ),
  notes: {
    en: {
      summary: `# Summary: Rotterdam pilot

The pilot in Rotterdam starts on 5 May instead of 22 April, so that the night shift can be trained before the first delivery. One dock stays on paper for the first week.

## Decisions

- The pilot starts on **5 May**.
- Dock 4 stays on paper until Friday, 9 May.
- If the label printer isn't confirmed by Thursday, the date is discussed again.

## To-do

- Call the printer supplier about the firmware for the small labels (Speaker 3, today).
- Book a trainer on site from 28 April (Speaker 2).
- Move two people from returns to dock 4 for one week (Speaker 4).
- Book the electrician for 30 April (Speaker 4).
- Tell the customer about the new date (Speaker 1, this afternoon).

## Obstacles

- From the middle of May the dairy season leaves no room for changes at the docks.
- The firmware for the small labels is still not confirmed.

## How we measure it

| What | Today | Goal |
|---|---|---|
| Minutes from gate to dock | 19 | below 15 |
| Pallets at the wrong dock, per week | 11 | fewer |

The dock plan is at [docks.rotterdam.example](https://docks.rotterdam.example/plan).`,
      mindMap: `Rotterdam pilot
  Start date
    5 May instead of 22 April
    Before the dairy season
  Training
    Night shift first
    Trainer on site from 28 April
    Electrician for the charging rack
  Fallback
    Dock 4 stays on paper until Friday
    Two people from returns
  Label printer
    Firmware not confirmed
    Call the supplier today
  Measure
    Gate to dock below 15 minutes
    Pallets at the wrong dock`,
    },
    zh: {
      summary: `# 会议纪要：鹿特丹试点

鹿特丹试点从 4 月 22 日推迟到 5 月 5 日，以便夜班在首次送货前完成培训。第一周保留一个月台使用纸质单据。

## 会议结论

- 试点于 **5 月 5 日**开始。
- 4 号月台在 5 月 9 日（周五）前继续使用纸质单据。
- 如果周四前标签打印机仍未确认，重新讨论日期。

## 待办事项

- 就小标签的固件致电打印机供应商（发言人 3，今天）。
- 预约 4 月 28 日起驻场的培训师（发言人 2）。
- 从退货组抽调两人支援 4 号月台一周（发言人 4）。
- 预约 4 月 30 日的电工（发言人 4）。

## 风险与问题

- 五月中旬起是乳制品旺季，月台无法再做改动。
- 小标签的固件仍未确认。`,
      mindMap: `鹿特丹试点
  开始日期
    5 月 5 日，原定 4 月 22 日
    赶在乳制品旺季之前
  培训
    夜班优先
    4 月 28 日起培训师驻场
  备用方案
    4 号月台保留纸质单据
    从退货组抽调两人
  标签打印机
    固件未确认
    今天致电供应商`,
    },
  },
}
