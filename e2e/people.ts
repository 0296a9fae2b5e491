import type { Page } from '@playwright/test'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'

/** Signs in through the dialog, as on any start but the first. */
export async function signIn(page: Page, { email, password } = SAMPLE_ACCOUNT): Promise<void> {
  await page.getByRole('textbox', { name: 'Email', exact: true }).fill(email)
  await page.getByRole('textbox', { name: 'Password', exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign In', exact: true }).click()
}
