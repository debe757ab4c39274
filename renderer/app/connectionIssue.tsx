import { CloudOff, type LucideIcon, WifiOff } from 'lucide-react';

export type ConnectionProblem = 'network' | 'server';

/**
 * Returns the connection problem to show. Without a network, nothing is known about the servers, so only the network
 * problem is shown.
 */
export function connectionIssue(
  isOnline: boolean,
  messagingDown: boolean,
  serverDown: boolean,
): ConnectionProblem | null {
  if (!isOnline) return 'network';
  return messagingDown || serverDown ? 'server' : null;
}

export const connectionIssueTexts: Record<ConnectionProblem, { icon: LucideIcon; pill: string; detail: string }> = {
  network: { icon: WifiOff, pill: 'connection_offline_pill', detail: 'connection_offline_detail' },
  server: { icon: CloudOff, pill: 'connection_server_pill', detail: 'connection_server_detail' },
};
