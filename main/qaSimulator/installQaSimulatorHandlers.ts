import { execFileSync } from 'node:child_process';
import { app } from 'electron';
import { z } from 'zod';
import { hostLog } from '../hostLog';
import { handlePageRequest } from '../ipc/pageMessages';
import { isQaBuild, probeQaDashboard, startQaDashboard, stopQaDashboard } from './qaDashboard';

const read = (command: string, ...values: string[]): string =>
  execFileSync(command, values, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'], windowsHide: true });

/**
 * Ends a QA dashboard that was left open by an earlier development run. Other programs on the same port keep running.
 */
function clearOrphanDashboard(): void {
  let listeners: string[];
  try {
    listeners = read('lsof', '-ti', 'tcp:3000', '-sTCP:LISTEN').split(/\s+/).filter(Boolean);
  } catch {
    return;
  }
  for (const pid of listeners) {
    try {
      if (!/qa-chat-simulator|qa-sim/.test(read('ps', '-o', 'command=', '-p', pid))) continue;
      process.kill(Number(pid), 'SIGTERM');
      hostLog.info(`[qaSimulator] cleared orphaned dashboard from a previous session (pid ${pid})`);
    } catch {
      // The process has already ended, or it belongs to another user and can't be ended.
    }
  }
}

export function installQaSimulatorHandlers(): void {
  if (isQaBuild() && !app.isPackaged && process.platform !== 'win32') clearOrphanDashboard();
  const nothing = z.tuple([]);
  handlePageRequest('qaSimulator:probe', nothing, async () =>
    isQaBuild() ? { reachable: await probeQaDashboard() } : { reachable: false, reason: 'not-qa' },
  );
  handlePageRequest('qaSimulator:start', nothing, () => startQaDashboard());
  handlePageRequest('qaSimulator:stop', nothing, async () => {
    await stopQaDashboard();
    return { stopped: true };
  });
  app.on('will-quit', () => void stopQaDashboard());
  hostLog.info(`[qaSimulator] handlers installed (qa=${isQaBuild()})`);
}
