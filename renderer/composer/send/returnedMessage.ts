import { atSessionEnd } from '../../foundation/session/sessionLife';
import { createUuid } from '../createUuid';
import { fileKeyOf } from '../unsent/savedFiles';
import type { SendArguments } from './SendArguments';
import { placeKeyOf } from './sendPlace';

/** A message that was not sent and was put back into its composer. */
export interface ReturnedMessage {
  clientUuid: string;
  message: string;
  fileKeys: readonly string[];
  /** The message's Important or read receipt setting. Removed when the composer has restored it. */
  switches?: Switches;
}

type Switches = Pick<SendArguments, 'ackType' | 'backup'>;

const takenBack = new Map<string, ReturnedMessage>();
atSessionEnd(() => takenBack.clear());

/** Returns the message that was last put back into the composer of a chat or thread. */
export const returnedMessageOf = (placeKey: string): ReturnedMessage | null => takenBack.get(placeKey) ?? null;

export const restoreReturnedMessage = (placeKey: string, message: ReturnedMessage): unknown =>
  takenBack.set(placeKey, message);

const keysOf = ({ attachments = [] }: SendArguments) => attachments.map(fileKeyOf);

export function rememberReturnedMessage(clientUuid: string, args: SendArguments): void {
  const { message = '', ackType, backup } = args;
  const switches = ackType ? { ackType, backup } : undefined;
  takenBack.set(placeKeyOf(args), { clientUuid, message, fileKeys: keysOf(args), switches });
}

export function takeAckSettings(placeKey: string): Switches | undefined {
  const { switches, ...rest } = takenBack.get(placeKey) ?? {};
  if (switches) takenBack.set(placeKey, rest as ReturnedMessage);
  return switches;
}

/**
 * Returns the ID for a message to be sent. A failed message that is sent again unchanged keeps its ID, so that the
 * server doesn't store it twice.
 */
export function clientUuidFor(args: SendArguments): string {
  const { message = '', msgSubType } = args;
  const placeKey = placeKeyOf(args);
  const earlier = takenBack.get(placeKey);
  // A GIF is a separate message, so it must not get the ID of the message that was put back into the composer.
  if (!earlier || msgSubType === 'GIF') return createUuid();
  takenBack.delete(placeKey);
  const keys = keysOf(args);
  const { fileKeys } = earlier;
  const isSame =
    earlier.message === message && fileKeys.length === keys.length && fileKeys.every((key) => keys.includes(key));
  return isSame ? earlier.clientUuid : createUuid();
}
