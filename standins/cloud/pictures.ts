import type { ServerResponse } from 'node:http'
import type { Call } from './capability'

/** The signs of a captcha, each turned and moved a little, under a line. */
export function captchaPicture(answer: string): string {
  const jitter = (range: number) => Math.round((Math.random() - 0.5) * range)
  const signs = answer.split('').map((sign, index) => {
    const [x, y] = [18 + index * 26 + jitter(6), 29 + jitter(8)]
    return `<text x="${x}" y="${y}" transform="rotate(${jitter(40)} ${x} ${y})">${sign}</text>`
  })
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="40" font-family="sans-serif" font-size="25" font-weight="600" fill="#3b5b8c" text-anchor="middle"><rect width="120" height="40" fill="#eef3fa"/>${signs.join('')}<path d="M4 ${20 + jitter(20)}Q60 ${20 + jitter(50)} 116 ${20 + jitter(20)}" fill="none" stroke="#7f9cc4" stroke-width="1.5"/></svg>`
  return `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`
}

/** The pictures a user may choose from: a face in one of these colours. */
const AVATAR_COLORS: Record<string, string> = {
  sky: '#5aa9e6',
  coral: '#f28482',
  moss: '#7fb069',
  plum: '#9a7aa0',
  amber: '#e6a23c',
  slate: '#6b7a8f',
}

export const avatarUrls = (origin: string): string[] =>
  Object.keys(AVATAR_COLORS).map(name => `${origin}/avatars/${name}.svg`)

export function sendAvatar({ path }: Call, response: ServerResponse): void {
  const color = AVATAR_COLORS[path.name?.replace('.svg', '') ?? '']
  if (!color) return void response.writeHead(404).end()
  response.writeHead(200, { 'Content-Type': 'image/svg+xml' })
  response.end(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="${color}"/><g fill="#fff" fill-opacity=".92"><circle cx="48" cy="38" r="17"/><path d="M14 96c2-23 16-34 34-34s32 11 34 34z"/></g></svg>`,
  )
}
