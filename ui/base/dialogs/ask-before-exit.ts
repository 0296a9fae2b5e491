type Exit = () => unknown

/** An exit happens at once, unless `whenAboutToExit` has set a function that asks the user first. */
let ask = (exit: Exit): void => void exit()
export function whenAboutToExit(question: typeof ask): void {
  ask = question
}

/** Runs `exit`, which closes the window, signs out or installs an update, unless the user decides against it. */
export const askBeforeExit: typeof ask = exit => ask(exit)
