import type { PptThemePage } from '#contract/meeting-workspace'
import { signedIn, type Capability } from '../capability'

/** The colours of a presentation (`paper` behind, `ink` in front) and the look of its first slide. */
export interface Theme {
  id: string
  title: string
  paper: string
  ink: string
  look: 'plain' | 'band' | 'bars'
}

const LOOKS = ['plain', 'band', 'bars'] as const

const themes: readonly Theme[] = [
  ['Nordic light', 'f2f4f1', '54716b'],
  ['Blueprint', '17375e', 'd6e4f5'],
  ['Paper and ink', 'faf7ef', '2c2a26'],
  ['Harbour', 'dfe9ec', '1d5a6b'],
  ['Klare Kante, für technische Berichte', 'ffffff', 'b23b33'],
  ['Moss', '2f3d32', 'cfdcc4'],
  ['Quarter', 'f6f1fa', '6a4f9b'],
  ['Sand', 'f0e6d6', '8a5a22'],
  ['Slate', '2a303a', 'aebbd0'],
  ['Signal', 'fff7e0', 'a86500'],
  ['Meadow', 'eaf3e6', '3b7240'],
  ['Evening', '3a2c45', 'e5c8d8'],
  ['Glacier', 'eef6fa', '2b6c8f'],
  ['Brick', 'f7ece7', '9a4a32'],
  ['Chalkboard', '26332f', 'f0efe6'],
  ['Linen', 'f5f1ea', '6b5b45'],
  ['Copper', 'fbf1ea', 'a04e1c'],
  ['Night shift', '171c26', '8fb8ff'],
  ['Lemon', 'fdfbe4', '6d6a00'],
  ['Rosewood', 'f8eef0', '8c2f45'],
  ['Fog', 'e9ecef', '3d4852'],
  ['Orchard', 'f4f6e4', '5d7426'],
  ['Ultramarine', 'e8ebfb', '2b3fa0'],
  ['Kiln', '3b2620', 'f2c9a8'],
  ['Seaweed', 'e3f1ee', '146356'],
  ['Graphite', 'f4f4f5', '27272a'],
  ['水墨', 'f6f5f1', '23211e'],
].map(([title = '', paper = '', ink = ''], index) => ({
  id: `theme-${index + 1}`,
  title,
  paper,
  ink,
  look: LOOKS[index % LOOKS.length] ?? 'plain',
}))

/** The chosen theme; without a choice "Harbour". */
export const themeOf = (id: unknown): Theme | undefined =>
  id ? themes.find(theme => theme.id === id) : themes.find(({ title }) => title === 'Harbour')

const ORNAMENTS: Record<Theme['look'], string> = {
  plain: 'M16 34h84v9H16zM16 50h52v4H16z',
  band: 'M0 0h52v90H0zM68 30h70v8H68zM68 46h48v4H68z',
  bars: 'M16 16h60v7H16zM16 70V52h20v18zM44 70V40h20v30zM72 70V46h20v24zM100 70V34h20v36z',
}

export const workspaceThemes: Capability = {
  meetingService: {
    'GET meeting-workspace/ppt/themes'(call): PptThemePage {
      signedIn(call)
      const { query, origin } = call
      const wanted = (query.get('keywords') ?? '').toLowerCase()
      const found = themes.filter(({ title }) => title.toLowerCase().includes(wanted))
      const start = Number(query.get('start') ?? 0)
      return {
        items: found.slice(start, start + Number(query.get('size') ?? 12)).map(({ id, title }) => ({
          id,
          title,
          thumbnail: `${origin}/presentation-themes/${id}.svg`,
        })),
        total: found.length,
      }
    },
  },
  content: {
    'GET /presentation-themes/:file'({ path }, response) {
      const theme = themes.find(({ id }) => `${id}.svg` === path.file)
      if (!theme) return void response.writeHead(404).end()
      response.writeHead(200, { 'Content-Type': 'image/svg+xml' })
      response.end(
        `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 90"><path fill="#${theme.paper}" d="M0 0h160v90H0z"/><path fill="#${theme.ink}" d="${ORNAMENTS[theme.look]}"/></svg>`,
      )
    },
  },
}
