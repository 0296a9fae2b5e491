/*
 * Builds a finished sample meeting from two bilingual text blocks. The dialogue block is parsed
 * once into `lines`; that result goes into the exported meeting and is also handed to `pointsOf`,
 * because the points refer to spoken lines by number. Notes are written out by hand per language
 * as a Markdown summary and a mind map whose nesting is two spaces of indentation. `ready` is
 * empty although lines, points and notes are all filled in, so the presence of content says
 * nothing about the state the meeting is in.
 */
import { dialogue, pointsOf, type SampleMeeting } from './sample-meeting'

/**
 * The number before a spoken line is the speaker, so it repeats; the number after a point's kind
 * is the line's position, counted from 1 without the blank first row. `headline 10` thus means the
 * tenth line, where speaker 2 says "That's decent", and `task 8` the line about the dairy's phone.
 * Inserting or removing a line shifts every later position, so the points below must be renumbered
 * with it. The bar splits English from Chinese, matching the order of the two language arguments,
 * and so can't be used inside a sentence.
 */
const lines = dialogue(
  `
1: Thank you for making time. You wrote that the last three deliveries were late. | 谢谢您抽时间。您邮件里说，最近三次送货都晚到了。
2: Late, and without a call. My people stand at the gate at six in the morning and nobody tells them anything. | 不光晚到，连个电话都没有。我的人早上六点就在门口等着，没人告诉他们是什么情况。
1: That's our fault. The driver has your number, but the night desk changed in March and the new colleague didn't know about the rule. | 这是我们的问题。司机有您的电话，但夜班调度三月份换了人，新同事不知道有这条规定。
2: I don't mind twenty minutes. I mind not knowing. | 晚二十分钟没关系，关键是得让我知道。
3: From tomorrow on you get a message as soon as the truck leaves, with the time of arrival. It comes by itself, so nobody can forget it. | 从明天起，车一出发您就会收到短信，里面有预计到达时间。系统自动发送，不会有人忘。
2: And when the truck stands in a jam? | 那路上堵车呢？
3: Then a second message, whenever the arrival moves by more than fifteen minutes. | 只要到达时间变动超过十五分钟，就再发一条。
2: Good. Send them to the dairy's phone, not to mine. I'd like to sleep. | 好。发到乳品厂的电话上，别发给我，我还想睡个安稳觉。
1: Understood. And the three late deliveries aren't on your invoice. | 明白。那三次晚到的送货，我们不收费。
2: That's decent. Then we go on with you for the summer. We'll need two more trucks a week from June. | 这还像话。那夏天我们继续合作，六月起每周得多加两辆车。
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
headline 10: Brackwater Dairy stays with us for the summer and needs two more trucks a week from June. | 布拉克沃特乳品夏季继续与我们合作，6月起每周需要增加2辆车。
headline 2: The customer complained that the last three deliveries came late and that nobody had called. | 客户投诉最近三次送货迟到，而且没有人电话通知。
done 9: The three late deliveries were taken off the invoice. | 三次迟到的送货费用已从账单中扣除。
decision 5: From now on the dairy gets a message with the time of arrival as soon as a truck leaves. | **发车通知：**今后车辆一出发，就向乳品厂发送带预计到达时间的短信。
decision 7: A second message follows whenever the arrival moves by more than fifteen minutes. | **延误通知：**到达时间变动超过15分钟时，再发一条短信。
risk 3: The night desk changed in March, and the new colleague didn't know the rule about calls. Other customers may wait without a call too. | **交接遗漏：**夜班调度3月换了人，新同事不知道要电话通知，其他客户也可能遇到同样的情况。
task 8: Send the messages to the dairy's phone; Speaker 3; {tomorrow} | 将通知短信发到乳品厂的电话；发言人3；{tomorrow}
task 11: Offer for two more trucks a week; Speaker 3; Friday | 提供每周增加2辆车的报价；发言人3；周五
next 11: The dairy gets an offer for the summer by Friday. | 周五前向乳品厂提交夏季报价。
open 10: Which two trucks are free every week from June on? | 6月起，每周哪两辆车可以调配？
need 10: Two trucks more a week from June. | 6月起每周增加2辆车。
figure 1: Deliveries in a row that came late; 3; none | 连续迟到的送货次数；3次；0次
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
      summary: `# 会议纪要：布拉克沃特乳品客户沟通

**会议时间：**2025年4月9日周三 14:30
**参会人员：**发言人1、发言人2、发言人3

客户反映最近三次送货迟到，而且没有电话通知。双方同意夏季继续合作，6月起每周增加2辆车。

## 会议结论

1. **发车通知：**车辆出发时发送短信；到达时间变动超过15分钟，再发一条。
2. **费用减免：**三次迟到的送货不收费。

## 待办事项

- **发言人3：**从明天起，将通知短信发到乳品厂的电话。
- **发言人3：**周五前提供6月起每周增加2辆车的报价。

## 风险与问题

- 夜班调度不清楚电话通知的规定。`,
      mindMap: `布拉克沃特乳品
  送货迟到
    连续三次
    没有电话通知
    不收费
  短信通知
    车辆出发时
    到达时间变动时
  夏季合作
    每周增加2辆车
    周五前报价`,
    },
  },
}
