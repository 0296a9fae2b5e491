import { createHash } from 'node:crypto'
import { Refusal, signedIn, text, type Capability } from './capability'

export interface PolicyState {
  /** The current texts by type. A changed text has another fingerprint, so users are asked again. */
  texts: Record<string, string>
  agreements: { userId: string; policyType: string; scene: string }[]
}

export const freshPolicies = (): PolicyState => ({
  texts: {
    PRIVACY_POLICY: 'Privacy Policy\n\nThis cloud runs on your own machine, and what it knows stays there.',
    USER_AGREEMENT: 'User Agreement\n\nTry whatever you like: nothing here is real but the program.',
  },
  agreements: [],
})

export const policies: Capability = {
  meetingService: {
    'GET privacy/policies/current'({ state, query, origin }) {
      const type = query.get('policyType') ?? ''
      const policy = state.policies.texts[type]
      if (policy === undefined) throw new Refusal(1001, 'Invalid parameter')
      return {
        policyType: type,
        // Opened in the user's own browser, which doesn't know this cloud's name.
        policyUrl: `http://127.0.0.1:${new URL(origin).port}/policies/${type}`,
        contentHash: createHash('sha256').update(policy).digest('hex'),
      }
    },
    'POST privacy/policies/agree'(call) {
      const { userId } = signedIn(call)
      const { policyType, scene } = call.params
      call.state.policies.agreements.push({ userId, policyType: text(policyType), scene: text(scene) })
      return null
    },
  },
  content: {
    'GET /policies/:type'({ state, path }, response) {
      const policy = state.policies.texts[path.type ?? '']
      response.writeHead(policy === undefined ? 404 : 200, { 'Content-Type': 'text/plain; charset=utf-8' })
      response.end(policy)
    },
  },
}
