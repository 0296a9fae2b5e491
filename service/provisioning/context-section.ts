const TERNWICK_BEGIN = '<!-- pendrix:begin -->'
const TERNWICK_END = '<!-- pendrix:end -->'

/** Puts the product's section in the place of the former one, or behind the user's text, which stays as it is. */
export function mergeTernWickSection(text: string, section: string): string {
  const around = textAroundSection(text)
  // Those of the former section, or of the file: an editor may have turned them all into those of Windows.
  const [lineBreak] = /\r?\n/.exec(text.slice(around?.[0].length)) ?? ['\n']
  const block = [TERNWICK_BEGIN, ...section.trim().split(/\r?\n/), TERNWICK_END].join(lineBreak)
  return around ? around.join(block) : [text.trimEnd(), '', block, ''].join(lineBreak)
}

/** What stands before and behind the product's section, when there is one. */
export function textAroundSection(text: string): [before: string, behind: string] | undefined {
  const firstBegin = text.indexOf(TERNWICK_BEGIN)
  const end = firstBegin < 0 ? -1 : text.indexOf(TERNWICK_END, firstBegin)
  if (end < 0) return undefined
  // Behind a begin marker that lost its end stands text of the user's.
  const begin = text.lastIndexOf(TERNWICK_BEGIN, end)
  return [text.slice(0, begin), text.slice(end + TERNWICK_END.length)]
}
