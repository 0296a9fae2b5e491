import type { TFunction } from 'i18next'

export interface MindMapNode {
  /** "-" when the cloud gave none. */
  Title: string
  Topic: MindMapNode[]
}

export interface MindMapParseResult {
  nodes: MindMapNode[]
  /** Why there is nothing to draw. */
  error?: string
}

/** Reads the cloud's JSON, whose field names differ with the model that wrote it. */
export function parseMindMapJson(text: string, t: TFunction): MindMapParseResult {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch (error) {
    return { nodes: [], error: (error as SyntaxError).message }
  }
  if (typeof value !== 'object' || !value) return { nodes: [], error: t('devices.ipc.dataFormatInvalid') }
  const nodes = mergeMindMapRoots(toNodes(Array.isArray(value) ? value : [value], MAX_DEPTH))
  return nodes.length > 0 ? { nodes } : { nodes, error: t('devices.ipc.mindMapEmptyOrUnsupported') }
}

/** Deeper branches are cut off: nobody could read them. */
const MAX_DEPTH = 100
/** Pieces that name each other could grow without end, and nobody reads a larger map. */
const MAX_NODES = 3000

const TITLE_FIELDS = ['Title', 'title', 'name', 'text']
const CHILDREN_FIELDS = ['Topic', 'topic', 'children', 'nodes', 'child']

const toNodes = (values: unknown[], depth: number): MindMapNode[] =>
  depth === 0 ? [] : values.flatMap(value => normalizeMindMapNode(value, depth) ?? [])

function normalizeMindMapNode(value: unknown, depth: number): MindMapNode | undefined {
  if (typeof value === 'string') return value.trim() ? { Title: value.trim(), Topic: [] } : undefined
  if (typeof value !== 'object' || !value) return undefined
  const record = value as Record<string, unknown>
  const title = TITLE_FIELDS.map(field => record[field]).find(field => typeof field === 'string')
  const Topic = toNodes(CHILDREN_FIELDS.map(field => record[field]).find(Array.isArray) ?? [], depth - 1)
  const Title = title?.trim() ?? ''
  return Title || Topic.length > 0 ? { Title: Title || '-', Topic } : undefined
}

/** Some maps come in pieces: a child then only names the root that belongs in its place. */
function mergeMindMapRoots(roots: MindMapNode[]): MindMapNode[] {
  const [first] = roots
  if (!first || roots.length === 1) return roots
  const rootOf = new Map(roots.map(root => [root.Title, root]))
  const named = new Set(roots.flatMap(({ Topic }) => Topic.map(({ Title }) => Title)))

  let count = 0
  const expand = ({ Title, Topic }: MindMapNode, above: readonly string[]): MindMapNode => ({
    Title,
    Topic: Topic.flatMap(child => {
      if (++count > MAX_NODES) return []
      const root = rootOf.get(child.Title)
      // Pieces may name each other in a circle.
      if (root && !above.includes(child.Title)) return expand(root, [...above, child.Title])
      return child.Topic.length > 0 ? expand(child, above) : child
    }),
  })
  const tops = roots.filter(({ Title }) => !named.has(Title))
  return (tops.length > 0 ? tops : [first]).map(root => expand(root, []))
}
