import { ipcMain } from 'electron';
import { bridgeServiceChannels as channels } from '../../common/bridgeServices';
import { hostLog } from '../hostLog';
import { canUseChannel, fromMainPage, type PageEvent } from '../ipc/pageMessages';
import { bridgeCalls } from './bridgeCalls';
import { fileRequests } from './bridgeFiles';
import { logBridgeFailure } from './logBridgeFailure';
import { shellRequests } from './shellRequests';

type Operation = (...values: unknown[]) => unknown;

const requests: Record<string, Operation> = { ...fileRequests, ...shellRequests };

function operationOf(operations: Record<string, Operation>, name: unknown): Operation | undefined {
  return typeof name === 'string' && Object.hasOwn(operations, name) ? operations[name] : undefined;
}

async function handleCall(name: unknown, values: unknown[]): Promise<{ value: unknown } | null> {
  try {
    const operation = operationOf(bridgeCalls, name);
    return operation ? { value: await operation(...values) } : null;
  } catch (error) {
    logBridgeFailure(String(name), error);
    return null;
  }
}

const isLogLevel = (level: unknown) => level === 'info' || level === 'warn' || level === 'error' || level === 'debug';

const isRequestAllowed = (channel: string, event: PageEvent) => canUseChannel(channel, fromMainPage, event);

/**
 * Handles requests of the main page's bridge for things that a sandboxed page can't do itself, such as reading files.
 * Requests from other pages are rejected.
 */
export function installBridgeServices(): void {
  // The page is blocked until `returnValue` is set, so a rejected request must set it too.
  ipcMain.on(channels.call, async (event, name: unknown, ...values: unknown[]) => {
    event.returnValue = isRequestAllowed(channels.call, event) ? await handleCall(name, values) : null;
  });
  ipcMain.handle(channels.request, async (event, name: unknown, ...values: unknown[]) => {
    const operation = isRequestAllowed(channels.request, event) ? operationOf(requests, name) : undefined;
    if (!operation) throw new Error('Not allowed');
    return operation(...values);
  });
  ipcMain.on(channels.log, (event, level: unknown, line: unknown) => {
    if (isRequestAllowed(channels.log, event) && isLogLevel(level) && typeof line === 'string') hostLog[level](line);
  });
}
