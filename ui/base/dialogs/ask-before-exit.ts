type Exit = () => unknown

/** Whoever would lose something by an exit asks the user first, and lets it happen or not. */
let ask = (exit: Exit): void => void exit()
export function whenAboutToExit(question: typeof ask): void {
  ask = question
}

/** Closes the window or ends the application by `exit`, if the user still wants that. */
export const askBeforeExit: typeof ask = exit => ask(exit)
