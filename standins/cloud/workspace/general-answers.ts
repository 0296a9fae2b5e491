import type { LanguageCode } from '#contract/app-settings'
import { textsIn } from '../languages/texts'
import type { Texts } from '../sample-meetings/sample-meeting'

/** Answers to questions without a meeting or file. The first pattern that fits the question counts. */
const ANSWERS: [question: RegExp, answer: Texts][] = [
  [
    /^\W*(hi|hello|hey|good (morning|evening)|你好|您好|早上好)\b|^(你好|您好)/i,
    {
      en: `Hello! Ask me anything, or tick a meeting below and ask what was decided in it.`,
      zh: `你好！可以直接提问，也可以在下方勾选一场会议，问我会上做了哪些决定。`,
    },
  ],
  [
    /zero.?trust|零信任/i,
    {
      en: `Zero trust means that **no request is trusted because of where it comes from**. Being inside the office network proves nothing.

## The principles

1. **Verify every time.** Who asks, from which device, and is that device healthy? A password once in the morning isn't enough.
2. **Give as little as possible.** Everybody reaches what the task needs, for as long as it needs it.
3. **Expect the break-in.** Networks are cut into small parts, so that somebody who gets into one of them doesn't get into the next.
4. **Watch and write down.** Unusual access is noticed within minutes and can be traced afterwards.

## Where to begin

Start with a second factor for everybody, then list who may reach what. Most companies find accounts in that list that nobody has used for years. Closing them costs nothing.`,
      zh: `零信任的意思是：**不因为请求来自哪里就信任它**。身处公司内网并不能证明什么。

## 核心原则

1. **每次都验证。** 谁在访问、用什么设备、设备是否安全？早上输一次密码是不够的。
2. **只给必要的权限。** 每个人只能访问当前任务需要的内容，任务结束权限也随之结束。
3. **假设已经被攻破。** 把网络分成小块，进入其中一块的人进不了下一块。
4. **持续监控并留痕。** 异常访问几分钟内就能发现，事后也能追溯。

## 从哪里开始

先为所有人启用双重验证，再列出谁能访问什么。多数公司会在这张清单里发现多年没人用的账号，关掉它们不花一分钱。`,
    },
  ],
  [
    /plan.*(day|today|work)|(今天|今日|工作).*(计划|安排|规划)|(计划|安排|规划).*(今天|今日|工作)/i,
    {
      en: `Let's keep it small: a day has room for **one big thing, two middle ones** and whatever is quick.

| When | What |
|---|---|
| First 90 minutes | The big thing, before you open your mail |
| Late morning | Calls and questions that others are waiting for |
| After lunch | The two middle tasks, one after the other |
| Last half hour | Quick answers, and tomorrow's big thing on a note |

Three questions help to find the big one:

- What will somebody ask you about this week?
- What blocks another person until you have done it?
- What have you moved to the next day twice already?

If your tasks come from meetings, tick those meetings below and ask me again. I then build the day from what you promised there.`,
      zh: `安排得简单一点：一天只放得下**一件大事、两件中等的事**，其余是随手能做完的小事。

| 时间 | 内容 |
|---|---|
| 最早的 90 分钟 | 那件大事，先不要打开邮箱 |
| 上午后半段 | 别人正在等你答复的电话和问题 |
| 午饭后 | 两件中等的事，一件做完再做下一件 |
| 最后半小时 | 快速回复，并写下明天的大事 |

用三个问题找出那件大事：

- 这周会有人向你问起什么？
- 哪件事没做完，别人就没法继续？
- 哪件事已经被你推迟过两次？

如果任务来自会议，请在下方勾选这些会议后再问一次，我会按你在会上答应的事情来安排。`,
    },
  ],
  [
    /prioriti[sz]e|priority|优先/i,
    {
      en: `Sort twice, not once.

1. **By what happens if you don't do it.** Strike out everything where the honest answer is "nothing".
2. **By who is waiting.** A task that holds up three people comes before one that holds up you.

What remains goes into four boxes:

| | Soon | Later |
|---|---|---|
| **Matters** | Do it today | Give it a fixed day |
| **Matters little** | Hand it on, or do it in ten minutes | Leave it out |

Then look at the top five only. A list that is longer is a record, not a plan.`,
      zh: `排序要排两次。

1. **先看不做会怎样。** 如果答案是"不会怎样"，就划掉。
2. **再看谁在等。** 耽误三个人的事，排在只耽误你自己的事前面。

剩下的放进四个格子：

| | 紧急 | 不紧急 |
|---|---|---|
| **重要** | 今天就做 | 定一个固定的日子 |
| **不太重要** | 交给别人，或十分钟内做完 | 不做 |

最后只看前五项。再长的清单只是记录，不是计划。`,
    },
  ],
  [
    /compar|strengths|pros and cons|比较|对比|优缺点|优劣/i,
    {
      en: `This comparison decides most cases:

| Question | Approach A | Approach B |
|---|---|---|
| What does it cost in the first month? | | |
| What does it cost in the third year? | | |
| What happens on the day it fails? | | |
| Who has to learn something new? | | |
| How hard is the way back? | | |

Fill in the last row first. If one way back is easy and the other isn't, try the easy one for two weeks: a trial tells more than another meeting.

If both are written down, add them with **Files** below and ask again: I then put side by side what each of them says.`,
      zh: `这张表能解决大多数情况：

| 问题 | 方案 A | 方案 B |
|---|---|---|
| 第一个月要花多少？ | | |
| 第三年要花多少？ | | |
| 出故障那天会怎样？ | | |
| 谁需要学新东西？ | | |
| 想退回去有多难？ | | |

先填最后一行。如果一种容易退回、另一种不容易，就先把容易的试两周：试一次比再开一次会更有用。

如果两份方案都写成了文件，请用下方的**文件**添加后再问一次，我会把它们的内容并列出来。`,
    },
  ],
  [
    /break .*(down|into)|executable steps|complex problem|拆解|分解|复杂问题/i,
    {
      en: `Work backwards, from the end to tomorrow morning.

1. **Write the end as something that can be seen.** Not "better deliveries", but "no truck waits longer than 15 minutes".
2. **Ask what must be true just before.** Write down two or three conditions.
3. **Ask the same of each condition**, until you reach something that one person can do in a day.
4. **Mark what you don't know.** Those are the first steps: a question costs an hour, a wrong guess costs a month.
5. **Give each step one name.** A step with two names has none.

Was the problem discussed in a meeting? Tick it below and ask what has to happen next.`,
      zh: `从终点倒着推，一直推到明天早上。

1. **把终点写成看得见的结果。** 不是"送货更好"，而是"没有卡车等待超过 15 分钟"。
2. **问自己：在那之前必须满足什么？** 写下两三个条件。
3. **对每个条件再问一遍**，直到变成一个人一天能做完的事。
4. **标出还不知道的部分。** 它们就是第一步：问一句只要一小时，猜错要花一个月。
5. **每一步只写一个负责人。** 写两个名字等于没有人负责。

如果开会讨论过这个问题，请在下方勾选那场会议，再问接下来要做什么。`,
    },
  ],
  [
    /risk|风险/i,
    {
      en: `I don't see the plan yet. Add it with **Files** below, or tick the meeting in which it was discussed, and I list its risks with the place where each of them stands.

These are the five that most plans forget:

- **One person knows it all.** What happens when they are ill for two weeks?
- **A date that somebody else decides.** Suppliers, approvals and holidays.
- **Everything begins on the same day.** Leave one part as it was, so that there is a way back.
- **Nobody has asked those who will work with it.**
- **No number tells whether it works.** Measure once before you begin.`,
      zh: `我还没有看到方案。请用下方的**文件**添加，或勾选讨论过它的会议，我会列出其中的风险并标明出处。

多数计划会忘记这五点：

- **只有一个人全都懂。** 他病两周怎么办？
- **日期由别人决定。** 供应商、审批和假期。
- **所有改动同一天开始。** 留一部分保持原样，才有退路。
- **没有问过将来使用它的人。**
- **没有数字能说明是否有效。** 开始之前先测一次。`,
    },
  ],
  [
    /decision|decid|决策|决定/i,
    {
      en: `Gladly, but I need to know which meetings. Past meetings aren't read by themselves.

Click **Meetings** below, tick those of the week and ask again. You get each decision in one sentence, with a number that leads to the words in the recording.`,
      zh: `没问题，不过需要先知道是哪些会议。过去的会议不会自动读取。

请点击下方的**会议**，勾选这一周的会议后再问一次。每项决定会用一句话列出，编号可以跳到录音中的原话。`,
    },
  ],
  [
    /action list|action items|行动(清单|列表)|待办(清单|列表)/i,
    {
      en: `Send me the text, or add it as a file. I turn each sentence into one task that can be ticked off.`,
      zh: `请把文字发给我，或作为文件添加。我会把每句话变成一项可以勾选的任务。`,
    },
  ],
]

const ACTION_LIST = /^[^\n:：]*(?:action list|action items|行动清单|待办清单)[^\n:：]*(?:[:：\n]|$)\s*/i

const actionList = (text: string): string =>
  text
    .split(/\n+|(?<=[.!?])\s+|(?<=[。！？；])/)
    .map(sentence => sentence.replace(/^[\s*•-]+/, '').trim())
    .filter(Boolean)
    .map(sentence => `- [ ] ${sentence}`)
    .join('\n')

/** If `before`, the previous question, asked for an action list without giving a text, this question is the text. */
export function generalAnswer(question: string, language: LanguageCode, before = ''): string {
  const [known] = ACTION_LIST.exec(question) ?? []
  if (known && known.length < question.length) return actionList(question.slice(known.length))
  const [, answer] = ANSWERS.find(([words]) => words.test(question)) ?? []
  if (!answer && ACTION_LIST.exec(before)?.[0] === before) return actionList(question)
  return answer?.[language] ?? answer?.en ?? textsIn(language).assistant.cannotAnswer
}
