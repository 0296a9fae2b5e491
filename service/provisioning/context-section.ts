const TERNWICK_BEGIN = '<!-- pendrix:begin -->'
const TERNWICK_END = '<!-- pendrix:end -->'

/** Puts the product's section in the place of the former one, or behind the user's text, which stays as it is. */
export function mergeTernWickSection(text: string, section: string): string {
  const around = textAroundSection(text)
  // The section gets the line breaks of the former one, or of the file: an editor may have changed them to Windows'.
  const [lineBreak] = /\r?\n/.exec(text.slice(around?.[0].length)) ?? ['\n']
  const block = [TERNWICK_BEGIN, ...section.trim().split(/\r?\n/), TERNWICK_END].join(lineBreak)
  return around ? around.join(block) : [text.trimEnd(), '', block, ''].join(lineBreak)
}

/** The text before and behind the product's section; undefined when there is no section. */
export function textAroundSection(text: string): [before: string, behind: string] | undefined {
  const firstBegin = text.indexOf(TERNWICK_BEGIN)
  const end = firstBegin < 0 ? -1 : text.indexOf(TERNWICK_END, firstBegin)
  if (end < 0) return undefined
  // The last begin marker counts: an earlier one has lost its end, and the user's text stands behind it.
  const begin = text.lastIndexOf(TERNWICK_BEGIN, end)
  return [text.slice(0, begin), text.slice(end + TERNWICK_END.length)]
}
