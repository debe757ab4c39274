import { atSessionEnd } from '../../foundation/session/sessionLife';

/** The messages that have been posted and not answered. */
const underWay = new Set<string>();
atSessionEnd(() => underWay.clear());

export const isUnderWay = (clientUuid: string): boolean => underWay.has(clientUuid);

export async function whileUnderWay<Answer>(clientUuid: string, request: Promise<Answer>): Promise<Answer> {
  underWay.add(clientUuid);
  try {
    return await request;
  } finally {
    underWay.delete(clientUuid);
  }
}
