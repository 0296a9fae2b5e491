import { dialogue, pointsOf, type SampleMeeting } from './sample-meeting'

const lines = dialogue(
  `
1: 大家下午好。今天先看上周的温度记录，再定三号冷库的改造时间。 | Good afternoon, everyone. First last week's temperature log, then the date for rebuilding cold store 3.
2: 上周四夜里超温两次，每次大约二十分钟，最高到零下十二度。 | On Thursday night it was too warm twice, about twenty minutes each time, at most minus twelve degrees.
1: 报警短信发出来了吗？ | Did the alarm message go out?
2: 没有。手机卡欠费停机了，我们到早上交班才发现。 | No. The SIM card had run out of credit. We only noticed at the morning handover.
3: 这个不能靠人记。我建议改成自动扣款，再加一个备用号码。 | We can't rely on somebody remembering that. I suggest automatic payment and a second number.
1: 同意。今天就办，谁来负责？ | Agreed. Today, please. Who takes it?
2: 我来办，下班前告诉大家结果。 | I do. You'll hear from me before the end of the day.
3: 货物有没有受影响？那天库里放的是青鲤食品的虾仁。 | Were the goods affected? That day we had Qingli Foods' shrimp in there.
4: 我抽查了六箱，中心温度都在零下十六度以下，可以正常出库。 | I checked six boxes. All were below minus sixteen at the core, so they can go out as usual.
1: 把抽查记录发给客户，不要等他们来问。 | Send the customer the records, before they ask for them.
4: 好，我今天下午发。 | Right, this afternoon.
1: 那么说改造。门封条和两台风机都要换，需要停库几天？ | Now the rebuilding. The door seal and two fans have to be replaced. How many days without the store?
3: 供应商说三天。我觉得要留四天，因为降温还要一个晚上。 | The supplier says three. I'd plan four, since cooling it down takes another night.
2: 五月一号放假，那几天进货最少，正好可以停。 | The first of May is a holiday. Hardly anything comes in on those days, so that would be the time.
4: 可是放假期间装修队的价格要高三成。 | But the fitters charge thirty per cent more over the holiday.
3: 多出来的钱比租外面的冷库便宜。租四天要两万多。 | That's still cheaper than renting a store elsewhere. Four days would cost more than twenty thousand.
1: 那就定五月一号到四号。货提前搬到一号库，够放吗？ | Then it's the first to the fourth of May. The goods move to store 1 beforehand. Is there room?
4: 够。不过一号库的货架要先调整，我需要叉车半天。 | Yes, but the racks in store 1 have to be changed first. I need a forklift for half a day.
2: 叉车周五上午有空，我给你留着。 | The forklift is free on Friday morning. I'll keep it for you.
1: 好。下周一我们检查进度。散会，谢谢大家。 | Good. We look at the progress next Monday. That's all, thank you.
`,
  'zh',
  'en',
)

export const coldStore: SampleMeeting = {
  name: '三号冷库改造周会',
  createdAt: '2025-04-07 14:00',
  language: 'zh',
  ready: { transcript: true, notes: 'zh' },
  lines,
  points: pointsOf(
    lines,
    `
topic 1: Cold store 3 | 三号冷库
headline 2: Cold store 3 was too warm twice on Thursday night, about twenty minutes each time and minus twelve degrees at worst. | 三号冷库上周四夜里两次超温，每次约二十分钟，最高到零下十二度。
headline 17: It is rebuilt from **1 to 4 May**, over the holiday, when hardly any goods come in. | 改造定在**5月1日至4日**，正值假期，进货最少。
done 9: Six boxes of the goods in the store were checked. All were cold enough and can go out as usual. | 抽查了库内六箱货物，中心温度全部合格，可以正常出库。
decision 17: Cold store 3 closes from 1 to 4 May for a new door seal and two new fans. | 三号冷库5月1日至4日停库，更换门封条和两台风机。
decision 5: The alarm's SIM card is paid automatically from now on and gets a second number. | 报警手机卡改为自动扣款，并增加备用号码。
decision 10: Qingli Foods gets the temperature records before they have to ask. | 主动把抽查记录发给青鲤食品，不等客户来问。
risk 4: The alarm message wasn't sent because the SIM card had run out of credit. Nobody noticed before the morning. | 报警短信因手机卡欠费没有发出，到早上交班才发现。
risk 13: The supplier says three days, but cooling the store down takes another night. | 供应商说三天，但降温还需要一个晚上。
risk 15: Fitters charge thirty per cent more over the holiday. Renting another store would cost more still. | 假期施工价格高三成，不过仍比租用外面的冷库便宜。
task 7: Set up automatic payment and a second number for the alarm; Speaker 2; {today} | 为报警号码办理自动扣款和备用号码；发言人 2；{today}
task 11: Send Qingli Foods the temperature records; Speaker 4; {today} | 把抽查记录发给青鲤食品；发言人 4；{today}
task 18: Change the racks in store 1 for the goods from store 3; Speaker 4; Friday morning | 调整一号库货架，接收三号库的货物；发言人 4；周五上午
next 20: Progress of the preparations is checked next Monday. | 下周一检查准备进度。
next 19: The racks in store 1 are changed on Friday morning; the forklift is booked. | 周五上午调整一号库货架，叉车已预留。
open 18: Do all goods fit into store 1 once its racks are changed? | 货架调整后，一号库能否放下全部货物？
need 15: Approval of the holiday rate for the fitters. | 批准假期施工的加价。
figure 2: Times too warm last week; 2; none | 上周超温次数；2；0
`,
  ),
  notes: {
    // Plain text, since some of the service's summaries have no Markdown.
    zh: {
      summary: `会议纪要：三号冷库改造

会议概要：
上周四夜间三号冷库两次超温，报警短信因欠费未发出。货物抽查合格。改造定于五月一日至四日进行。

重要决策或结论：
- 三号冷库五月一日至四日停库改造，更换门封条和两台风机。
- 停库期间货物存放在一号库。

待办事项：
- 报警号码改为自动扣款，并增加备用号码（发言人 2，今天）
- 把抽查记录发给青鲤食品（发言人 4，今天下午）
- 调整一号库货架，周五上午使用叉车（发言人 4）

风险与问题：
- 假期施工价格高三成
- 改造后需要一个晚上降温`,
      mindMap: `三号冷库改造
  超温
    周四夜里两次
    报警短信没有发出
    货物抽查合格
  改造
    五月一日至四日
    门封条
    两台风机
  准备
    一号库货架
    周五上午用叉车
  费用
    假期施工高三成
    比租冷库便宜`,
    },
    en: {
      summary: `# Summary: rebuilding cold store 3

Cold store 3 was too warm twice on Thursday night, and nobody was told because the alarm's SIM card had run out of credit. The goods are fine. The store is rebuilt from 1 to 4 May.

## Decisions

- Cold store 3 closes from **1 to 4 May** for a new door seal and two fans.
- Its goods move to store 1 beforehand.

## To-do

- Automatic payment and a second number for the alarm (Speaker 2, today).
- Send Qingli Foods the temperature records (Speaker 4, this afternoon).
- Change the racks in store 1 on Friday morning (Speaker 4).

## Risks

- Fitters charge 30 % more over the holiday.`,
      mindMap: `Cold store 3
  Too warm
    Twice on Thursday night
    The alarm message wasn't sent
    The goods are fine
  Rebuilding
    1 to 4 May
    Door seal
    Two fans
  Preparation
    Racks in store 1
    Forklift on Friday morning`,
    },
  },
}
