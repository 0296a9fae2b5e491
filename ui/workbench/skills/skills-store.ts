import { errorText } from '#contract/error-text'
import type { ClawHubSkillResult, SkillConfigEntry, SkillForm } from '#contract/skills'
import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { toApiRequestError } from '../../base/host/api-error'
import { callRoute } from '../../base/host/host-api'
import { renewableSignal } from '../../base/renewable-signal'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { addInstalledSkills, readRuntimeSkills, type SkillListItem } from './skill-list'

type Operation = 'fetch' | 'search' | 'install'

const initial = {
  skills: [] as readonly SkillListItem[],
  searchResults: [] as readonly ClawHubSkillResult[],
  /** Until the first list is there, nobody knows what it holds. Later it is refreshed without a sign. */
  loading: true,
  searching: false,
  /** Why the last search failed: a key of `toast` in the skills' texts, as is `error`. */
  searchError: undefined as string | undefined,
  /** The slugs that are being installed or removed. */
  installing: {} as Readonly<Record<string, true>>,
  /** Why the last loading failed. */
  error: undefined as string | undefined,
  /** What the service process or the gateway said about that. */
  errorReason: undefined as string | undefined,
}

/** The agent runtime's skills, as it last reported them, and the registry that offers more. */
export const useSkillsStore = create(
  combine(initial, (set, get) => {
    const fetches = renewableSignal()
    const searches = renewableSignal()
    /** Installations and removals under way, by operation and slug. A second click waits for the first one's work. */
    const running = new Map<string, Promise<void>>()
    /** Whether a list has been loaded before. It may have been empty. */
    let isKnown = false

    async function fetchSkills(): Promise<void> {
      const signal = fetches.renew()
      const isFirst = get().skills.length === 0
      set({ loading: !isKnown && isFirst, error: undefined })
      try {
        let before: readonly SkillListItem[]
        let skills: SkillListItem[]
        do {
          const installed = loadInstalled()
          before = get().skills
          const [reported, configs] = await loadReported(before)
          if (signal.aborted) return
          // The runtime's skills are shown first: the registry's tool is slow, and most skills aren't from there.
          if (isFirst && reported.length > 0) set({ skills: (before = reported), loading: false })
          skills = addInstalledSkills(reported, await installed, configs)
          if (signal.aborted) return
          // If a skill was changed while the list was loading, the answer may lack the change.
        } while (get().skills !== before)
        isKnown = true
        set({ skills, loading: false })
      } catch (error) {
        if (signal.aborted) return
        console.error('Failed to fetch skills:', error)
        set({ loading: false, error: skillErrorKey(error, 'fetch'), errorReason: errorText(error) })
      }
    }

    function changeInstalled(
      operation: 'install' | 'uninstall',
      { slug, ...skill }: { slug: string; version?: string; baseDir?: string },
    ): Promise<void> {
      const name = `${operation} ${slug}`
      const work = running.get(name) ?? run()
      running.set(name, work)
      return work

      async function run(): Promise<void> {
        set({ installing: { ...get().installing, [slug]: true } })
        try {
          await callRoute(`POST /api/clawhub/${operation}`, { body: { slug, ...skill } })
          await fetchSkills()
          if (!get().error) return
          // Without the gateway no list will show the change, so it is made here.
          const { skills } = get()
          const others = skills.filter(one => one.slug !== slug)
          set({ skills: operation === 'install' ? addInstalledSkills(skills, [{ slug }], {}) : others })
        } finally {
          running.delete(name)
          const { [slug]: _done, ...installing } = get().installing
          set({ installing })
        }
      }
    }

    const updateSkill = (id: string, changes: Partial<SkillListItem>) =>
      set({ skills: get().skills.map(skill => (skill.id === id ? { ...skill, ...changes } : skill)) })

    async function switchSkill(skillKey: string, enabled: boolean): Promise<void> {
      await useGatewayStore.getState().rpc('skills.update', { skillKey, enabled })
      updateSkill(skillKey, { enabled })
    }

    return {
      /** Never rejects: a failure stands in `error`. */
      fetchSkills,
      /** Never rejects: a failure stands in `searchError`. Without words it finds the newest skills. */
      searchSkills: async (query: string) => {
        const signal = searches.renew()
        set({ searching: true, searchError: undefined })
        try {
          const { results } = await callRoute('POST /api/clawhub/search', { body: { query } })
          if (!signal.aborted) set({ searchResults: results, searching: false })
        } catch (error) {
          if (!signal.aborted) set({ searchError: skillErrorKey(error, 'search'), searching: false })
        }
      },
      /** Rejects with a key of `toast` in the skills' texts. */
      installSkill: async (slug: string, version?: string) => {
        try {
          await changeInstalled('install', { slug, version })
        } catch (error) {
          console.error('Install error:', error)
          throw new Error(skillErrorKey(error, 'install'), { cause: error })
        }
      },
      /** Doesn't wait for the new list, which takes as long as the gateway hangs. */
      saveConfig: async (skillKey: string, form: SkillForm, shown: SkillForm) => {
        await callRoute('PUT /api/skills/config', { body: { skillKey, ...form, shown } })
        const before = get().skills.find(({ id }) => id === skillKey)?.config
        updateSkill(skillKey, { config: { ...before, ...form } })
        void fetchSkills()
      },
      uninstallSkill: ({ slug, baseDir }: Pick<SkillListItem, 'slug' | 'baseDir'>) =>
        changeInstalled('uninstall', { slug, baseDir }),
      enableSkill: (skillKey: string) => switchSkill(skillKey, true),
      disableSkill: async (skillKey: string) => {
        if (get().skills.some(({ id, isCore }) => id === skillKey && isCore)) {
          throw new Error('Cannot disable core skill')
        }
        await switchSkill(skillKey, false)
      },
      setSkills: (skills: readonly SkillListItem[]) => set({ skills }),
      updateSkill,
    }
  }),
)

type Configs = Record<string, SkillConfigEntry>

/** The runtime's skills and their settings. If the runtime gives no list, the `shown` skills stay. */
async function loadReported(shown: readonly SkillListItem[]): Promise<[readonly SkillListItem[], Configs]> {
  const [status, configs] = await Promise.all([
    useGatewayStore.getState().rpc<{ skills?: unknown } | undefined>('skills.status'),
    callRoute('GET /api/skills/configs'),
  ])
  const reported = status?.skills
  return [Array.isArray(reported) ? readRuntimeSkills(reported, configs) : shown, configs]
}

/** The skills installed from the registry; none when the registry's tool fails. */
const loadInstalled = () =>
  callRoute('GET /api/clawhub/list').then(
    ({ results }) => results,
    () => [],
  )

function skillErrorKey(error: unknown, operation: Operation): string {
  const { code } = toApiRequestError(error, { module: 'skills', operation })
  if (code === 'TIMEOUT') return `${operation}TimeoutError`
  if (code === 'RATE_LIMIT') return `${operation}RateLimitError`
  return 'rateLimitError'
}
