import type { Page } from '@playwright/test'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import type { Application } from './application'

/** Signs in through the dialog, as on any start but the first. */
export async function signIn(page: Page, { email, password } = SAMPLE_ACCOUNT): Promise<void> {
  await page.getByRole('textbox', { name: 'Email', exact: true }).fill(email)
  await page.getByRole('textbox', { name: 'Password', exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign In', exact: true }).click()
}

/** The first start of somebody who has an account: agrees to the policies and signs in. */
export async function startSignedIn(application: Application): Promise<Page> {
  const page = await application.start()
  await page.getByRole('button', { name: 'Agree', exact: true }).click()
  await signIn(page)
  return page
}
