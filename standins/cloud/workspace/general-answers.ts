import type { LanguageCode } from '#contract/app-settings'
import { textsIn } from '../languages/texts'
import { asksFor } from '../languages/questions'

/** What a question without a meeting or file may ask for. The first whose words are in it counts. */
const SUBJECTS = (
  [
    'greeting',
    'zeroTrust',
    'dayPlan',
    'priorities',
    'comparison',
    'steps',
    'risk',
    'decision',
    'actionList',
  ] as const
).map(subject => ({ subject, words: asksFor(subject) }))

/** The order to make a list of actions, up to the text that it is to be made of. */
const ACTION_LIST = new RegExp(`^[^\\n:：]*(${asksFor('actionList').source})[^\\n:：]*([:：\\n]|$)\\s*`, 'iu')

const actionList = (text: string): string =>
  text
    .split(/\n+|(?<=[.!?])\s+|(?<=[。！？；])/)
    .map(sentence => sentence.replace(/^[\s*•-]+/, '').trim())
    .filter(Boolean)
    .map(sentence => `- [ ] ${sentence}`)
    .join('\n')

/** If `before`, the previous question, asked for an action list without giving a text, this question is the text. */
export function generalAnswer(question: string, language: LanguageCode, before = ''): string {
  const [order] = ACTION_LIST.exec(question) ?? []
  if (order && order.length < question.length) return actionList(question.slice(order.length))
  const { general, assistant } = textsIn(language)
  const known = SUBJECTS.find(({ words }) => words.test(question))
  if (!known && ACTION_LIST.exec(before)?.[0] === before) return actionList(question)
  return known ? general[known.subject] : assistant.cannotAnswer
}
