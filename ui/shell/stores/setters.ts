/** One action for each field: `theme` gets `setTheme`. */
export type Setters<State, Field extends keyof State & string> = {
  [F in Field as `set${Capitalize<F>}`]: (value: State[F]) => void
}

export function createSetters<State, Field extends keyof State & string>(
  fields: readonly Field[],
  set: (change: Partial<State>) => void,
): Setters<State, Field> {
  return Object.fromEntries(
    fields.map(field => [
      `set${field.charAt(0).toUpperCase()}${field.slice(1)}`,
      (value: State[Field]) => set({ [field]: value } as unknown as Partial<State>),
    ]),
  ) as unknown as Setters<State, Field>
}
