import { atSessionEnd } from '../../foundation/session/sessionLife';
import { createUuid } from '../createUuid';
import { fileKeyOf } from '../kept/keptFiles';
import type { SendArguments } from './SendArguments';

/** A message that was not sent, as the composer got it back. */
export interface TakenBack {
  clientUuid: string;
  message: string;
  fileKeys: readonly string[];
}

const takenBack = new Map<string, TakenBack>();
atSessionEnd(() => takenBack.clear());

/** What the composer of a chat was given back last. */
export const takenBackOf = (chatId: string): TakenBack | null => takenBack.get(chatId) ?? null;

export const restoreTakenBack = (chatId: string, message: TakenBack): unknown => takenBack.set(chatId, message);

const keysOf = ({ attachments = [] }: SendArguments) => attachments.map(fileKeyOf);

export function rememberTakenBack(chatId: string, clientUuid: string, args: SendArguments): void {
  takenBack.set(chatId, { clientUuid, message: args.message ?? '', fileKeys: keysOf(args) });
}

/**
 * The id of a message that is to be sent. A failed one that is sent again unchanged keeps its own: the server may have it
 * after all, and takes it once.
 */
export function clientUuidFor(args: SendArguments): string {
  const { chatId, message = '', msgSubType } = args;
  const earlier = takenBack.get(chatId ?? '');
  // A GIF leaves the draft where it is.
  if (!earlier || msgSubType === 'GIF') return createUuid();
  takenBack.delete(chatId ?? '');
  const keys = keysOf(args);
  const { fileKeys } = earlier;
  const isSame =
    earlier.message === message && fileKeys.length === keys.length && fileKeys.every((key) => keys.includes(key));
  return isSame ? earlier.clientUuid : createUuid();
}
