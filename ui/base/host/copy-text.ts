/** Rejects when nothing was copied: say "Copied" only after it. */
export async function copyText(text: string): Promise<void> {
  await navigator.clipboard.writeText(text)
}
