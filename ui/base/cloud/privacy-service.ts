import { fieldsOf, text, webAddress } from '../read-record'
import { cloudJsonGet, cloudJsonPost, type CloudJsonOptions } from './cloud-json'
import { HttpApiError, unknownErrorText } from './http-api-error'

const API = '/halvik-fennaro/api'

export type PolicyType = 'PRIVACY_POLICY' | 'USER_AGREEMENT'

export interface Policy {
  policyUrl: string
  /** Changes with the policy's text, and so tells which version the user agreed to. */
  contentHash: string
}

const readPolicy = fieldsOf<Policy>({ policyUrl: webAddress, contentHash: text })

export interface WeeklyDuration {
  date: string
  /** Seconds. */
  totalDuration?: number
}

/** The user's legal agreements, and how much of the service is used. */
export const privacyPolicyService = {
  async getCurrentPolicy(policyType: PolicyType, options?: CloudJsonOptions): Promise<Policy> {
    const params = { policyType }
    const { data } = await cloudJsonGet(`${API}/privacy/policies/current`, { ...options, params })
    const { contentHash, policyUrl = '' } = readPolicy(data) ?? {}
    if (!contentHash) throw new HttpApiError(unknownErrorText())
    return { contentHash, policyUrl }
  },

  agreePolicy: async (policyType: PolicyType, scene = 'APP_START'): Promise<void> => {
    await cloudJsonPost(`${API}/privacy/policies/agree`, { policyType, scene })
  },

  // The cloud offers these, too; no page calls them.
  getDeviceSpaceUsage: async (deviceSn: string): Promise<unknown> =>
    (await cloudJsonGet(`${API}/recordings/device-space-usage`, { params: { deviceSn } })).data,

  getMeetingDurationStatistics: async (): Promise<WeeklyDuration[]> =>
    (await cloudJsonGet<WeeklyDuration[]>(`${API}/sessions/my/weekly-duration`)).data,
}
