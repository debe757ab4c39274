import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { SendIdentity } from '../send/buildOptimisticCopy';
import type { SendArguments } from '../send/SendArguments';
import type { PendingSends } from '../send/sendBarSlice';
import { changeComposerDb, currentAccountKey, openComposerDb, type SavedSend } from './composerDb';
import { dropUnusedFiles, fileKeyOf, loadSavedFile, saveUnsentFiles } from './savedFiles';

/** Client UUIDs of the messages that were stored since the sign-in. They must not be restored as well. */
const current = new Set<string>();
atSessionEnd(() => current.clear());

/** Stores a message until the server has it or the user has deleted it. */
export function saveSend(message: SendArguments, identity: SendIdentity, stage: SavedSend['stage']): void {
  const account = currentAccountKey();
  if (!account) return;
  current.add(identity.clientUuid);
  const { attachments = [], ...args } = message;
  const fileKeys = attachments.map(fileKeyOf);
  void changeComposerDb((db) => db.put('sends', { ...identity, account, stage, args, fileKeys }));
  saveUnsentFiles(attachments);
}

export function deleteSavedSend(clientUuid: string, { attachments = [] }: SendArguments): void {
  void changeComposerDb((db) => db.delete('sends', clientUuid));
  if (attachments.length > 0) void dropUnusedFiles();
}

/**
 * Stores new and changed unsent messages, and deletes those that are no longer pending, for example because the server
 * has confirmed them.
 */
export function saveChangedSends(now: PendingSends, earlier: PendingSends): void {
  for (const [clientUuid, send] of Object.entries(now)) {
    if (send === earlier[clientUuid]) continue;
    saveSend(send.args, { clientUuid, createdAt: send.copy.createdAt ?? Date.now() }, send.status);
  }
  for (const [clientUuid, { args }] of Object.entries(earlier)) if (!now[clientUuid]) deleteSavedSend(clientUuid, args);
}

export type RestoredSend = Omit<SavedSend, 'args' | 'fileKeys' | 'account'> & { args: SendArguments };

/** Returns the unsent messages that are stored for an account, oldest first. */
export async function loadSavedSends(account: string): Promise<RestoredSend[]> {
  const all = await (await openComposerDb()).getAll('sends');
  const isEarlier = (send: SavedSend) => send.account === account && !current.has(send.clientUuid);
  const own = all.filter(isEarlier).sort((one, other) => one.createdAt - other.createdAt);
  return Promise.all(
    own.map(async ({ clientUuid, createdAt, stage, args, fileKeys }) => {
      const files = await Promise.all(fileKeys.map(loadSavedFile));
      return { clientUuid, createdAt, stage, args: { ...args, attachments: files.filter((file) => file !== null) } };
    }),
  );
}
