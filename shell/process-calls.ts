/*
 * Carries commands to a forked process and their results back over Node's message channel.
 * `callProcess` sends a numbered command, and `answerParent`, running in the child, replies under
 * the same number with a result or an error text. Calls may overlap and be answered in any order.
 */
import type { ChildProcess } from 'node:child_process'
import { errorText } from '#contract/error-text'

type Answer = { id: number; result: unknown } | { id: number; error: string }

let lastId = 0

/** Runs a command in a forked process. Fails when the process ends before it has answered. */
export function callProcess(child: ChildProcess, command: string, args: unknown[]): Promise<unknown> {
  const id = ++lastId
  return new Promise((resolve, reject) => {
    const stopWaiting = () => {
      child.off('message', receive)
      child.off('exit', fail)
    }
    const fail = () => {
      stopWaiting()
      reject(new Error(`The process ended before it answered '${command}'`))
    }
    const receive = (message: unknown) => {
      const answer = message as Answer
      // Each pending call has its own listener on the child, so it also receives the answers to
      // others.
      if (answer.id !== id) return
      stopWaiting()
      if ('error' in answer) reject(new Error(answer.error))
      else resolve(answer.result)
    }
    child.on('message', receive)
    child.on('exit', fail)
    // A message that can't be sent gets no answer, so its error ends the wait as an exit does.
    child.send({ id, command, args }, error => error && fail())
  })
}

/** Runs the commands that the parent process sends with `callProcess`. */
export function answerParent(commands: object): void {
  const known = commands as Record<string, (...args: unknown[]) => unknown>
  process.on('message', ({ id, command, args }: { id: number; command: string; args: unknown[] }) => {
    // Starting inside a promise turns a synchronous throw, such as for an unknown command, into an
    // error answer.
    Promise.resolve()
      .then(() => {
        const run = known[command]
        if (!run) throw new Error(`There is no command '${command}'`)
        return run(...args)
      })
      .then(
        result => process.send?.({ id, result }),
        (error: unknown) => process.send?.({ id, error: errorText(error) }),
      )
  })
}
