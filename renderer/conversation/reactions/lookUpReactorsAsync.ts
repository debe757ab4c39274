import { MINUTE_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { getPeopleDataAsync } from '../../people/loadPeople';

const ASK_AGAIN_MS = 5 * MINUTE_MS;
const AT_ONCE = 6;

/** The latest request for each person's data, and the time at which it was sent. Keyed by user ID. */
const asked = new Map<number, { at: number; reading: Promise<void> }>();
let running = 0;
const waiting: (() => void)[] = [];

atSessionEnd(() => asked.clear());

async function inTurn(read: () => Promise<void>): Promise<void> {
  if (running >= AT_ONCE) await new Promise<void>((start) => waiting.push(start));
  running += 1;
  try {
    await read();
  } finally {
    running -= 1;
    waiting.shift()?.();
  }
}

/** Loads the people whose names are missing. Resolves when all requests have ended. */
export const lookUpReactorsAsync =
  (userIds: readonly (string | number)[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { peopleById } = getState().peopleData;
    const unknown = [...new Set(userIds.map(Number))].filter((id) => id > 0 && !peopleById.get(id)?.name);
    const readings = unknown.map((id) => {
      const known = asked.get(id);
      if (known && isWithin(ASK_AGAIN_MS, known.at)) return known.reading;
      const reading = inTurn(() => dispatch(getPeopleDataAsync(id)));
      asked.set(id, { at: Date.now(), reading });
      return reading;
    });
    await Promise.all(readings);
  };
