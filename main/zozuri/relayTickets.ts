import { randomBytes } from 'node:crypto';
import { isRecord } from '../../common/isRecord';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import { hostLog } from '../hostLog';
import { liveMainWindow, pushToMainWindow } from './zozuriState';

const LONGEST_WAIT_MS = 8000;

const pending = new Map<string, (ticket: string | null) => void>();

/**
 * Asks the page for a ticket, with which the host can send audio to the tenant's transcription server. Null when there
 * is no ticket. A capture that begins without a ticket is transcribed on this computer.
 */
export function requestRelayTicket({ sessionId = null }: { sessionId?: string | null } = {}): Promise<string | null> {
  if (!liveMainWindow()) return Promise.resolve(null);
  const requestId = `tkt-${Date.now().toString(36)}-${randomBytes(4).readUInt32LE().toString(36).padStart(6, '0').slice(-6)}`;
  return new Promise((resolve) => {
    const settle = (ticket: string | null) => {
      pending.delete(requestId);
      clearTimeout(timer);
      resolve(ticket);
    };
    const timer = setTimeout(() => {
      hostLog.warn('[zozuri] relay ticket request timed out — capture stays on the device');
      settle(null);
    }, LONGEST_WAIT_MS);
    pending.set(requestId, settle);
    pushToMainWindow(channels.requestRelayTicket, { requestId, sessionId });
  });
}

export function handleRelayTicket(payload: unknown): void {
  const { requestId, ticket } = isRecord(payload) ? payload : {};
  const settle = typeof requestId === 'string' ? pending.get(requestId) : undefined;
  settle?.(typeof ticket === 'string' && ticket ? ticket : null);
}
