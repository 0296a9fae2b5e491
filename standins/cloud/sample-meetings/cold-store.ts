import { dialogue, pointsOf, type SampleMeeting } from './sample-meeting'

const lines = dialogue(
  `
1: 大家下午好。先过一下上周的温度记录，再定三号冷库的改造时间。 | Good afternoon, everyone. First last week's temperature log, then the date for rebuilding cold store 3.
2: 上周四夜里超温两次，每次二十分钟左右，最高到零下十二度。 | On Thursday night it was too warm twice, about twenty minutes each time, at most minus twelve degrees.
1: 报警短信发出来了吗？ | Did the alarm message go out?
2: 没有。报警用的手机卡欠费停机了，我们到早上交班才发现。 | No. The SIM card had run out of credit. We only noticed at the morning handover.
3: 这种事不能靠人盯着。我建议改成自动扣费，再加一个备用号码。 | We can't rely on somebody remembering that. I suggest automatic payment and a second number.
1: 同意，今天就办。张伟，你来跟进？ | Agreed. Today, please. Zhang Wei, do you take it?
2: 好，我来办，下班前给大家回话。 | I do. You'll hear from me before the end of the day.
3: 货有没有受影响？王强，那天库里放的是青鲤食品的虾仁吧？ | Were the goods affected? Wang Qiang, that day we had Qingli Foods' shrimp in there, didn't we?
4: 对，我抽查了六箱，中心温度都在零下十六度以下，可以正常出库。 | I checked six boxes. All were below minus sixteen at the core, so they can go out as usual.
1: 把抽查记录发给客户，别等人家来问。 | Send the customer the records, before they ask for them.
4: 好，我今天下午就发。 | Right, this afternoon.
1: 再说改造，李娜负责。门封条和两台风机都要换，得停几天？ | Now the rebuilding, which Li Na looks after. The door seal and two fans have to be replaced. How many days without the store?
3: 供应商说三天。我觉得要留四天，因为降温还得一个晚上。 | The supplier says three. I'd plan four, since cooling it down takes another night.
2: 刘总，五一放假那几天进货最少，正好可以停。 | The first of May is a holiday, Mr Liu. Hardly anything comes in on those days, so that would be the time.
4: 可是放假期间施工，人工费要贵三成。 | But the fitters charge thirty per cent more over the holiday.
3: 多出来的钱也比在外面租冷库便宜，租四天得两万多。 | That's still cheaper than renting a store elsewhere. Four days would cost more than twenty thousand.
1: 那就定五月一号到四号。货提前挪到一号库，放得下吗？ | Then it's the first to the fourth of May. The goods move to store 1 beforehand. Is there room?
4: 放得下。不过一号库的货架得先调整，我要用半天叉车。 | Yes, but the racks in store 1 have to be changed first. I need a forklift for half a day.
2: 叉车周五上午有空，我给你留着。 | The forklift is free on Friday morning. I'll keep it for you.
1: 好，下周一我们过一遍进度。散会，辛苦大家。 | Good. We look at the progress next Monday. That's all, thank you.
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
headline 2: Cold store 3 was too warm twice on Thursday night, about twenty minutes each time and minus twelve degrees at worst. | 三号冷库上周四夜里两次超温，每次约20分钟，最高到-12℃。
headline 17: It is rebuilt from **1 to 4 May**, over the holiday, when hardly any goods come in. | 改造定在**5月1日~4日**，正值五一假期，进货最少。
done 9: Six boxes of the goods in the store were checked. All were cold enough and can go out as usual. | 已抽查库内6箱货物，中心温度全部合格，可以正常出库。
decision 17: Cold store 3 closes from 1 to 4 May for a new door seal and two new fans. | **停库改造：**三号冷库5月1日~4日停库，更换门封条和两台风机。
decision 5: The alarm's SIM card is paid automatically from now on and gets a second number. | **报警号码：**手机卡改为自动扣费，并增加一个备用号码。
decision 10: Qingli Foods gets the temperature records before they have to ask. | **客户沟通：**主动把抽查记录发给青鲤食品，不等客户来问。
risk 4: The alarm message wasn't sent because the SIM card had run out of credit. Nobody noticed before the morning. | **报警失效：**手机卡欠费停机，报警短信没有发出，早上交班才发现。
risk 13: The supplier says three days, but cooling the store down takes another night. | **工期偏紧：**供应商说3天，但降温还要一个晚上，需按3~4天准备。
risk 15: Fitters charge thirty per cent more over the holiday. Renting another store would cost more still. | **费用上浮：**假期施工费高30%，但仍比外租冷库便宜（租4天要2万多元）。
task 7: Set up automatic payment and a second number for the alarm; Zhang Wei; {today} | 为报警手机卡办理自动扣费，并增加备用号码；张伟；{today}
task 11: Send Qingli Foods the temperature records; Wang Qiang; {today} | 把抽查记录发给青鲤食品；王强；{today}
task 18: Change the racks in store 1 for the goods from store 3; Wang Qiang; Friday morning | 调整一号库货架，为接收三号冷库的货物腾出位置；王强；周五上午
task 12: Look after the rebuilding of cold store 3; Li Na; 4 May | 跟进三号冷库改造施工；李娜；5月4日
next 20: Progress of the preparations is checked next Monday. | 下周一检查准备进度。
next 19: The racks in store 1 are changed on Friday morning; the forklift is booked. | 周五上午调整一号库货架，叉车已约好。
open 18: Do all goods fit into store 1 once its racks are changed? | 货架调整后，一号库能否放下全部货物？
need 15: Approval of the holiday rate for the fitters. | 批准假期施工加价。
figure 2: Times too warm last week; 2; none | 上周超温次数；2次；0次
`,
  ),
  notes: {
    // Without headings, as some of the service's summaries are.
    zh: {
      summary: `会议纪要：三号冷库改造周会
会议时间：2025年4月7日周一 14:00
参会人员：刘总、张伟、李娜、王强

会议概要：
上周四夜里三号冷库两次超温，报警短信因手机卡欠费没有发出，货物抽查合格。改造定在5月1日~4日，工期3~4天。

重要决策或结论：
1、**停库改造：**5月1日~4日停库，更换门封条和两台风机。
2、**货物安置：**三号冷库的货物提前挪到一号库。
3、**报警号码：**手机卡改为自动扣费，并增加一个备用号码。

待办事项：
（1）张伟：办理报警手机卡的自动扣费和备用号码，今天完成
（2）王强：把抽查记录发给青鲤食品，今天下午完成
（3）王强：调整一号库货架，周五上午用叉车
（4）李娜：跟进改造施工，5月4日完成

风险与问题：
1、假期施工费高30%，但仍比外租冷库便宜。
2、改造后还要一个晚上降温。`,
      mindMap: `三号冷库改造
  超温情况
    上周四夜里两次
    报警短信没有发出
    货物抽查合格
  改造安排
    5月1日~4日停库
    更换门封条
    更换两台风机
  准备工作
    调整一号库货架
    周五上午用叉车
  费用
    假期施工高30%
    比外租冷库便宜`,
    },
    en: {
      summary: `# Summary: rebuilding cold store 3

Cold store 3 was too warm twice on Thursday night, and nobody was told because the alarm's SIM card had run out of credit. The goods are fine. The store is rebuilt from 1 to 4 May.

## Decisions

- Cold store 3 closes from **1 to 4 May** for a new door seal and two fans.
- Its goods move to store 1 beforehand.

## To-do

- Automatic payment and a second number for the alarm (Zhang Wei, today).
- Send Qingli Foods the temperature records (Wang Qiang, this afternoon).
- Change the racks in store 1 on Friday morning (Wang Qiang).
- Look after the rebuilding (Li Na, until 4 May).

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
