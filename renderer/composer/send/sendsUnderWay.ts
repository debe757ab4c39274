import { atSessionEnd } from '../../foundation/session/sessionLife';

/** Client UUIDs of the messages that are being sent, or are waiting for earlier ones. */
const underWay = new Set<string>();
atSessionEnd(() => underWay.clear());

export const isUnderWay = (clientUuid: string): boolean => underWay.has(clientUuid);

export async function whileUnderWay<Result>(clientUuid: string, request: Promise<Result>): Promise<Result> {
  underWay.add(clientUuid);
  try {
    return await request;
  } finally {
    underWay.delete(clientUuid);
  }
}
