/** Rejects when nothing was copied, so tell the user "Copied" only after awaiting it. */
export async function copyText(text: string): Promise<void> {
  await navigator.clipboard.writeText(text)
}
