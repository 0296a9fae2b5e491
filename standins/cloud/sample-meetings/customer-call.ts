import { dialogue, pointsOf, type SampleMeeting } from './sample-meeting'

const lines = dialogue(
  `
1: Thank you for making time. You wrote that the last three deliveries were late. | 谢谢您抽时间。您来信说最近三次送货都迟到了。
2: Late, and without a call. My people stand at the gate at six in the morning and nobody tells them anything. | 不但迟到，而且没有打电话。我的人早上六点站在门口，没有人告诉他们任何消息。
1: That's our fault. The driver has your number, but the night desk changed in March and the new colleague didn't know about the rule. | 这是我们的错。司机有您的电话，但夜班调度三月换了人，新同事不知道这条规定。
2: I don't mind twenty minutes. I mind not knowing. | 晚二十分钟我不介意。我介意的是不知道情况。
3: From tomorrow on you get a message as soon as the truck leaves, with the time of arrival. It comes by itself, so nobody can forget it. | 从明天起，卡车一出发您就会收到短信，里面有到达时间。短信自动发送，没有人会忘记。
2: And when the truck stands in a jam? | 那卡车堵在路上呢？
3: Then a second message, whenever the arrival moves by more than fifteen minutes. | 那就再发一条，只要到达时间变化超过十五分钟就发。
2: Good. Send them to the dairy's phone, not to mine. I'd like to sleep. | 好。发到乳品厂的电话，不要发给我，我想睡觉。
1: Understood. And the three late deliveries aren't on your invoice. | 明白。那三次迟到的送货不会算在账单上。
2: That's decent. Then we go on with you for the summer. We'll need two more trucks a week from June. | 这样很好。那夏天我们继续合作。六月起每周要多加两辆车。
3: I'll send you an offer by Friday. | 周五之前我把报价发给您。
`,
  'en',
  'zh',
)

/** A meeting that was recorded but hasn't been transcribed yet. */
export const customerCall: SampleMeeting = {
  name: 'Customer call: Brackwater Dairy',
  createdAt: '2025-04-09 14:30',
  language: 'en',
  ready: {},
  lines,
  points: pointsOf(
    lines,
    `
topic 1: Brackwater Dairy | 布拉克沃特乳品
headline 10: Brackwater Dairy stays with us for the summer and needs two more trucks a week from June. | 布拉克沃特乳品夏天继续合作，六月起每周需要多加两辆车。
headline 2: The customer complained that the last three deliveries came late and that nobody had called. | 客户投诉最近三次送货迟到，而且没有人打电话。
done 9: The three late deliveries were taken off the invoice. | 三次迟到的送货已不计入账单。
decision 5: From now on the dairy gets a message with the time of arrival as soon as a truck leaves. | 今后卡车一出发，乳品厂就会收到带到达时间的短信。
decision 7: A second message follows whenever the arrival moves by more than fifteen minutes. | 到达时间变化超过十五分钟时，再发一条短信。
risk 3: The night desk changed in March, and the new colleague didn't know the rule about calls. Other customers may wait without a call too. | 夜班调度三月换了人，新同事不知道要打电话。其他客户也可能遇到同样的情况。
task 8: Send the messages to the dairy's phone; Speaker 3; {tomorrow} | 把短信发到乳品厂的电话；发言人 3；{tomorrow}
task 11: Offer for two more trucks a week; Speaker 3; Friday | 每周增加两辆车的报价；发言人 3；周五
next 11: The dairy gets an offer for the summer by Friday. | 周五之前向乳品厂提交夏季报价。
open 10: Which two trucks are free every week from June on? | 六月起每周哪两辆车有空？
need 10: Two trucks more a week from June. | 六月起每周增加两辆车。
figure 1: Deliveries in a row that came late; 3; none | 连续迟到的送货次数；3；0
`,
  ),
  notes: {
    en: {
      summary: `# Summary: Brackwater Dairy

Three deliveries came late and without a call. The customer stays, and needs more trucks in summer.

## Conclusions

- The dairy gets a message when the truck leaves, and another when the arrival moves by more than 15 minutes.
- The three late deliveries aren't charged.

## To-do

- Send messages to the dairy's phone from tomorrow on (Speaker 3).
- Offer for two more trucks a week from June (Speaker 3, by Friday).

## Issues

- The night desk doesn't know the rule about calls.`,
      mindMap: `Brackwater Dairy
  Late deliveries
    Three times
    Nobody called
    Not charged
  Messages
    When the truck leaves
    When the arrival moves
  Summer
    Two more trucks a week
    Offer by Friday`,
    },
    zh: {
      summary: `# 会议纪要：布拉克沃特乳品

三次送货迟到且没有电话通知。客户继续合作，夏天需要更多车辆。

## 会议结论

- 卡车出发时发送短信，到达时间变化超过 15 分钟时再发一条。
- 三次迟到的送货不收费。

## 待办事项

- 六月起每周增加两辆车的报价（发言人 3，周五之前）。`,
      mindMap: `布拉克沃特乳品
  送货迟到
    三次
    没有电话
  短信
    卡车出发时
    到达时间变化时
  夏天
    每周多两辆车`,
    },
  },
}
