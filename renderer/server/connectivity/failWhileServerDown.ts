import { KV } from '../../foundation/KV';

/**
 * For what a person does: while the server is known to be down no request is sent, and none fails either. A change that
 * is shown before the server has agreed would stay, and who asked for something would hear nothing.
 */
export function failWhileServerDown(): void {
  if (KV.isServerDown) throw new Error('the server is down');
}
