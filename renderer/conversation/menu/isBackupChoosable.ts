import { DAY_MS } from '../../../common/durations';
import type { Message } from '../../server/chatAdapters/records';

const TOO_OLD_MS = 14 * DAY_MS;

/**
 * True when the user can still choose a backup person for an important message. This person is notified if not everyone
 * confirms the message in time.
 */
export function isBackupChoosable(
  {
    isImportant,
    isDeleted,
    escalation,
    createdAt,
  }: Pick<Message, 'isImportant' | 'isDeleted' | 'escalation' | 'createdAt'>,
  now = Date.now(),
): boolean {
  const isOpen = !escalation || escalation.state === 'pending';
  return isImportant && !isDeleted && isOpen && (createdAt === null || now - createdAt <= TOO_OLD_MS);
}
