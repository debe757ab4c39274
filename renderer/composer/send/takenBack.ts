import { atSessionEnd } from '../../foundation/session/sessionLife';
import { createUuid } from '../createUuid';
import type { FailedMessage } from './failedMessagesSlice';
import type { SendArguments } from './SendArguments';

/** The failed message that each chat's composer was last given back. */
const takenBack = new Map<string, FailedMessage['funcArgs']>();
atSessionEnd(() => takenBack.clear());

export function rememberTakenBack(chatId: string, message: FailedMessage['funcArgs']): void {
  takenBack.set(chatId, message);
}

/**
 * The id of a message that is to be sent. A failed one that is sent again unchanged keeps its own: the server may have it
 * after all, and takes it once.
 */
export function clientUuidFor({ chatId, message = '', attachments = [] }: SendArguments): string {
  const earlier = takenBack.get(chatId ?? '');
  takenBack.delete(chatId ?? '');
  const files = earlier?.attachments ?? [];
  const isSame =
    earlier?.message === message &&
    files.length === attachments.length &&
    files.every((file) => attachments.includes(file));
  return earlier && isSame ? earlier.retryClientUuid : createUuid();
}
