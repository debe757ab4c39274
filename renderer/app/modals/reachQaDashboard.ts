/*
 * Probes for a running dashboard, requests a start if there is none, and then polls until the
 * dashboard answers, the time runs out or the caller loses interest. Failures become return
 * values, so callers get an outcome rather than an exception.
 */
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { sleep } from '../../foundation/utils/timing';
import { probeQaSimulator } from './probeQaSimulator';

const START_MS = 15_000;
const PAUSE_MS = 800;

async function askForStart(): Promise<string> {
  try {
    const response = await platform.ipc.invoke('qaSimulator:start');
    const { started, reason } = (response ?? {}) as { started?: boolean; reason?: string };
    // A refusal doesn't stop the polling. Its reason is kept and returned if the dashboard never
    // answers.
    return started === false ? (reason ?? '') : '';
  } catch (failure) {
    log.error('[QaSimulatorModal]', failure);
    return '';
  }
}

export type QaDashboardOutcome = { phase: 'ready' } | { phase: 'unavailable'; reason: string };

/**
 * Connects to the load tester's dashboard, and starts the dashboard if necessary. Gives up after 15 seconds, or when
 * `isWanted` returns false.
 */
export async function reachQaDashboard(isWanted: () => boolean): Promise<QaDashboardOutcome> {
  if (await probeQaSimulator()) return { phase: 'ready' };
  const reason = await askForStart();
  const end = Date.now() + START_MS;
  // The limit is checked before a pause, not during it. The pause that begins at 14,400 ms still
  // runs, so giving up takes about 15.2 seconds plus the time of the probes.
  while (isWanted() && Date.now() < end) {
    await sleep(PAUSE_MS);
    if (await probeQaSimulator()) return { phase: 'ready' };
  }
  return { phase: 'unavailable', reason };
}
