import { setTimeout as sleep } from 'node:timers/promises'
import { GOOGLE_SIGN_IN } from '#contract/build-settings'
import { findObject, objectsIn, textOf, type JsonObject } from '../core/json-object'
import { askProvider, type ProviderAnswer } from './ask-provider'
import type { SignInContext } from './sign-in'

const CODE_ASSIST_ENDPOINT = GOOGLE_SIGN_IN.split(' ')[3]
const METADATA = { ideType: 'IDE_UNSPECIFIED', platform: 'PLATFORM_UNSPECIFIED', pluginType: 'GEMINI' }

const TIER_FREE = 'free-tier'
const TIER_LEGACY = 'legacy-tier'

const POLL_INTERVAL_MS = 5000
const MAX_POLLS = 24

type Ask = (path: string, body?: JsonObject) => Promise<ProviderAnswer>

/** The id of the Google project that the user's models run in. A user without one gets one, if Google allows it. */
export async function discoverProject(accessToken: string, context: SignInContext): Promise<string> {
  const ownProject = process.env.GOOGLE_CLOUD_PROJECT || process.env.GOOGLE_CLOUD_PROJECT_ID
  const ask: Ask = (path, body) =>
    askProvider(`${CODE_ASSIST_ENDPOINT}/v1internal${path}`, context, {
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
      headers: {
        Authorization: `Bearer ${accessToken}`,
        'Content-Type': 'application/json',
        'User-Agent': 'google-api-nodejs-client/9.15.1',
        'X-Goog-Api-Client': 'gl-node/pendrix',
      },
    })
  const inProject = (project: string | undefined) => ({
    metadata: { ...METADATA, duetProject: project },
    cloudaicompanionProject: project,
  })

  const user = await loadUser(ask, inProject(ownProject))
  const known = user.currentTier ? idOf(user.cloudaicompanionProject) || ownProject : undefined
  if (known) return known

  const tierId = user.currentTier ? TIER_FREE : getDefaultTier(user.allowedTiers)
  if (tierId !== TIER_FREE && !ownProject) {
    throw new Error(
      'Your Google account requires a Cloud project. Please create one and set GOOGLE_CLOUD_PROJECT.',
    )
  }
  const begun = await ask(':onboardUser', {
    tierId,
    ...inProject(tierId === TIER_FREE ? undefined : ownProject),
  })
  if (!begun.ok) throw new Error('Google project provisioning failed. Please try again later.')
  const { response } = await finish(begun.fields ?? {}, ask, context.signal)
  const project = idOf(findObject(response)?.cloudaicompanionProject) || ownProject
  if (project) return project
  throw new Error(
    'Could not discover or provision a Google Cloud project. Set GOOGLE_CLOUD_PROJECT or GOOGLE_CLOUD_PROJECT_ID.',
  )
}

async function loadUser(ask: Ask, body: JsonObject): Promise<JsonObject> {
  const answer = await ask(':loadCodeAssist', body)
  if (answer.ok && answer.fields) return answer.fields
  if (isVpcScAffected(answer.fields)) return { currentTier: {} }
  throw new Error(`loadCodeAssist failed: ${answer.ok ? 'no JSON' : answer.statusLine}`)
}

/** Some companies have Google refuse this question outside their network. Their users have a project all the same. */
function isVpcScAffected(refusal: JsonObject | undefined): boolean {
  const details = findObject(refusal, 'error')?.details
  return (
    Array.isArray(details) &&
    details.some(detail => findObject(detail)?.reason === 'SECURITY_POLICY_VIOLATED')
  )
}

function getDefaultTier(tiers: unknown): string {
  const standard = objectsIn(tiers).find(({ isDefault }) => isDefault === true)
  return standard ? textOf(standard.id) || TIER_FREE : TIER_LEGACY
}

/** Waits until Google has made the project, which happens in the background. */
async function finish(operation: JsonObject, ask: Ask, signal: AbortSignal): Promise<JsonObject> {
  const name = textOf(operation.name)
  if (operation.done === true || !name) return operation
  for (let polls = 0; polls < MAX_POLLS; polls++) {
    await sleep(POLL_INTERVAL_MS, undefined, { signal })
    // A request that fails may well succeed the next time.
    const answer = await ask(`/${name}`).catch(() => undefined)
    if (answer?.ok && answer.fields?.done === true) return answer.fields
  }
  throw new Error('Operation polling timeout')
}

/** Google names a project by its id or by a record that holds it. */
const idOf = (project: unknown): string => textOf(project) || textOf(findObject(project)?.id)
