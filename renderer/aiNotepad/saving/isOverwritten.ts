import type { Id } from '../../server/endpoints/pathParts';
import { outbox } from '../outbox/outbox';
import { holdsChange } from './mergeNoteTexts';

/**
 * True when `html` lacks text that this user has just saved, because somebody else has saved the note at the same
 * moment.
 */
export async function isOverwritten(userId: string | null, id: Id, html: string): Promise<boolean> {
  const entries = userId ? await outbox.read(userId) : [];
  const saved = entries.flatMap((entry) =>
    entry.kind === 'note_save' && String(entry.meetingId) === String(id) && entry.payload.sent ? entry.payload : [],
  );
  return saved.some((change, at) => holdsChange(change, html, saved.slice(at + 1)) === false);
}
