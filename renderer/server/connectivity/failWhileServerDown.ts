import { KV } from '../../foundation/KV';

/**
 * For a change that is shown before the server has agreed: while the server is known to be down no request is sent, and
 * none fails either, so the change would stay.
 */
export function failWhileServerDown(): void {
  if (KV.isServerDown) throw new Error('the server is down');
}
