import { dialogue, type SampleMeeting } from './sample-meeting'

/** A meeting that was recorded but hasn't been transcribed yet. */
export const customerCall: SampleMeeting = {
  name: 'Customer call: Brackwater Dairy',
  createdAt: '2025-04-09 14:30',
  language: 'en',
  ready: {},
  lines: dialogue(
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
