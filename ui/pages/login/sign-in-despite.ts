import { authApi } from '../../base/cloud/auth-api'
import { isAbortError } from '../../base/cloud/request-failures'

/**
 * When an answer gets lost, the network layer may send the request again. The second one is refused with one of
 * `codes`, though the first has given the account its password. If the password works, this signs in.
 */
export async function signInDespite(
  refusal: unknown,
  codes: number[],
  credential: { email: string; password: string },
): Promise<{ accessToken: string }> {
  const { businessStatus } = refusal as { businessStatus?: number }
  if (businessStatus === undefined || !codes.includes(businessStatus)) throw refusal
  try {
    return await authApi.loginByEmailPassword(credential, { showError: false })
  } catch (error) {
    throw isAbortError(error) ? error : refusal
  }
}
