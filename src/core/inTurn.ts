import { sleep } from './comDriver'

/** Nobody waits for longer: a tab that the phone has put to sleep keeps its turn. */
const PATIENCE = 60_000

const turns = new Map<string, Promise<unknown>>()

/** One after the other in this tab, for browsers without locks. */
function request<Result>(name: string, act: () => Promise<Result>): Promise<Result> {
  const turn = (turns.get(name) ?? Promise.resolve()).then(act)
  turns.set(
    name,
    turn.catch(() => {}),
  )
  return turn
}

/** Does one thing after the other under a name, in all tabs. */
export function inTurn<Result>(name: string, act: () => Promise<Result>): Promise<Result> {
  let begun: Promise<Result> | undefined
  const begin = () => (begun ??= act())
  const turn = navigator.locks ? navigator.locks.request(name, begin) : request(name, begin)
  return Promise.race([turn, sleep(PATIENCE).then(begin)])
}
