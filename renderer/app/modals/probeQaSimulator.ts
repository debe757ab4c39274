import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';

/** True when the load tester's dashboard is running on this computer. */
export async function probeQaSimulator(): Promise<boolean> {
  try {
    const response = (await platform.ipc.invoke('qaSimulator:probe')) as { reachable?: unknown } | null;
    return Boolean(response?.reachable);
  } catch (failure) {
    log.debug('[QaSimulatorModal]', 'probe failed', failure);
    return false;
  }
}
