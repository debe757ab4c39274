import { atSessionEnd } from '../../foundation/session/sessionLife';

const running = new Map<string, symbol>();
atSessionEnd(() => running.clear());

/** Runs `work`. Does nothing while work with the same name is still running, for example after a double click. */
export async function onceAtATime(name: string, work: () => Promise<void>): Promise<void> {
  if (running.has(name)) return;
  const own = Symbol(name);
  running.set(name, own);
  try {
    await work();
  } finally {
    if (running.get(name) === own) running.delete(name);
  }
}
