import type { SendIdentity } from '../send/buildOptimisticCopy';
import type { SendArguments } from '../send/SendArguments';
import type { PendingSends } from '../send/sendBarSlice';
import { type KeptSend, keep, keptAccount, openKeptDb } from './keptDb';
import { dropUnusedFiles, fileKeyOf, keepFiles, readKeptFile } from './keptFiles';

/** Stores a message until the server has it or the user has deleted it. */
export function keepSend(message: SendArguments, identity: SendIdentity, stage: KeptSend['stage']): void {
  const account = keptAccount();
  if (!account) return;
  const { attachments = [], ...args } = message;
  const fileKeys = attachments.map(fileKeyOf);
  void keep((db) => db.put('sends', { ...identity, account, stage, args, fileKeys }));
  keepFiles(attachments);
}

export function forgetSend(clientUuid: string, { attachments = [] }: SendArguments): void {
  void keep((db) => db.delete('sends', clientUuid));
  if (attachments.length > 0) void dropUnusedFiles();
}

/**
 * Stores new and changed unsent messages, and deletes those that are no longer pending, for example because the server
 * has confirmed them.
 */
export function keepChangedSends(now: PendingSends, earlier: PendingSends): void {
  for (const [clientUuid, send] of Object.entries(now)) {
    if (send === earlier[clientUuid]) continue;
    keepSend(send.args, { clientUuid, createdAt: send.copy.createdAt ?? Date.now() }, send.status);
  }
  for (const [clientUuid, { args }] of Object.entries(earlier)) if (!now[clientUuid]) forgetSend(clientUuid, args);
}

export type RestoredSend = Omit<KeptSend, 'args' | 'fileKeys' | 'account'> & { args: SendArguments };

/** Returns the unsent messages that are stored for an account, oldest first. */
export async function readKeptSends(account: string): Promise<RestoredSend[]> {
  const all = await (await openKeptDb()).getAll('sends');
  const own = all.filter((send) => send.account === account).sort((one, other) => one.createdAt - other.createdAt);
  return Promise.all(
    own.map(async ({ clientUuid, createdAt, stage, args, fileKeys }) => {
      const files = await Promise.all(fileKeys.map(readKeptFile));
      return { clientUuid, createdAt, stage, args: { ...args, attachments: files.filter((file) => file !== null) } };
    }),
  );
}
