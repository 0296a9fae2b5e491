type Outcome<T> = ({ success: true } & T) | { success: false; error: string }

/** For channels that answer `{ success: false, error }` when the work fails, in the place of a failed request. */
export async function outcomeOf<T extends object = object>(
  work: () => Promise<T | void>,
): Promise<Outcome<T>> {
  try {
    return { success: true, ...(await work()) } as Outcome<T>
  } catch (error) {
    return { success: false, error: String(error) }
  }
}
