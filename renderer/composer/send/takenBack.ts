import { atSessionEnd } from '../../foundation/session/sessionLife';
import { createUuid } from '../createUuid';
import { fileKeyOf } from '../kept/keptFiles';
import type { SendArguments } from './SendArguments';
import { placeKeyOf } from './sendPlace';

/** A message that was not sent, as the box where it was written got it back. */
export interface TakenBack {
  clientUuid: string;
  message: string;
  fileKeys: readonly string[];
  /** "Important" or the read receipt, until its box has them switched on again. */
  switches?: Switches;
}

type Switches = Pick<SendArguments, 'ackType' | 'backup'>;

const takenBack = new Map<string, TakenBack>();
atSessionEnd(() => takenBack.clear());

/** What the box of a place was given back last. */
export const takenBackOf = (placeKey: string): TakenBack | null => takenBack.get(placeKey) ?? null;

export const restoreTakenBack = (placeKey: string, message: TakenBack): unknown => takenBack.set(placeKey, message);

const keysOf = ({ attachments = [] }: SendArguments) => attachments.map(fileKeyOf);

export function rememberTakenBack(clientUuid: string, args: SendArguments): void {
  const { message = '', ackType, backup } = args;
  const switches = ackType ? { ackType, backup } : undefined;
  takenBack.set(placeKeyOf(args), { clientUuid, message, fileKeys: keysOf(args), switches });
}

export function takeSwitches(placeKey: string): Switches | undefined {
  const { switches, ...rest } = takenBack.get(placeKey) ?? {};
  if (switches) takenBack.set(placeKey, rest as TakenBack);
  return switches;
}

/**
 * The id of a message that is to be sent. A failed one that is sent again unchanged keeps its own: the server may have it
 * after all, and takes it once.
 */
export function clientUuidFor(args: SendArguments): string {
  const { message = '', msgSubType } = args;
  const placeKey = placeKeyOf(args);
  const earlier = takenBack.get(placeKey);
  // A GIF leaves the draft where it is.
  if (!earlier || msgSubType === 'GIF') return createUuid();
  takenBack.delete(placeKey);
  const keys = keysOf(args);
  const { fileKeys } = earlier;
  const isSame =
    earlier.message === message && fileKeys.length === keys.length && fileKeys.every((key) => keys.includes(key));
  return isSame ? earlier.clientUuid : createUuid();
}
