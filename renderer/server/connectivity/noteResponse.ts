import { MINUTE_MS } from '../../../common/durations';
import { isWithin } from '../../../common/isWithin';
import { currentDomain } from '../../foundation/addresses';
import { KV } from '../../foundation/KV';
import { lateBound } from '../../foundation/lateBound';
import { atSessionEnd, sessionNumber, startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { checkDomainHealth } from '../transport/checkDomainHealth';
import { failingChanged } from './commonSlice';

const TIMER = 'server answers';
/**
 * After an outage, the views wait for at least this many milliseconds before they repeat their failed requests.
 * Requests from the outage that fail during this time are then repeated too.
 */
const SETTLE_MS = 500;
const LONGEST_WAIT = 5;

type Course = 'answering' | 'failing' | 'recovering';
let course: Course = 'answering';
let isAskedInVain = false;
let recoveredAt = 0;
/**
 * How many times in a row the server has failed again within a minute after an outage, for example because one of its
 * services is down.
 */
let relapses = 0;
atSessionEnd(() => {
  recoveredAt = relapses = 0;
  // When the session ends, the checks of the server stop, and nothing would notice the end of an outage. The server
  // therefore counts as working again.
  if (course !== 'answering') setCourse('answering');
});

const waitMs = (count: number) => retryDelaySeconds(Math.min(count, LONGEST_WAIT)) * 1000;

function setCourse(next: Course): void {
  course = next;
  isAskedInVain = false;
  if (next !== 'recovering') lateBound.getStore().dispatch(failingChanged({ isFailing: next === 'failing' }));
}

/**
 * Checks the server later, because there may be no other request that would notice the end of an outage. While the
 * server is marked down, `keepProbing` checks it instead.
 */
function askLater(count: number): void {
  startSessionTimer(TIMER, waitMs(count), async () => {
    const isThere = !KV.isServerDown && (await checkDomainHealth(currentDomain()).catch(() => false));
    if (isThere) noteResponse(true);
    else if (course === 'failing') {
      isAskedInVain = true;
      askLater(count + 1);
    }
  });
}

/** True when the server is marked down, or when a check has confirmed that it can't be reached. */
export const isServerUnreachable = (): boolean => KV.isServerDown || isAskedInVain;

/**
 * Called when a response is slow. Checks if the server can be reached, because a request on a dead connection takes a
 * minute to fail.
 */
export async function checkServerReachable(): Promise<void> {
  const startedIn = sessionNumber();
  const isThere = await checkDomainHealth(currentDomain()).catch(() => false);
  if (isThere || sessionNumber() !== startedIn) return;
  noteResponse(false);
  isAskedInVain = course === 'failing';
}

/**
 * Records whether the server responded. Reports to the views when the server fails and when it works again, so that
 * they can repeat failed requests (`useIsReachable`). Doesn't block any requests.
 */
export function noteResponse(isThere: boolean): void {
  if (isThere && course === 'failing') {
    setCourse('recovering');
    stopSessionTimer(TIMER);
    startSessionTimer(TIMER, relapses > 0 ? waitMs(relapses) : SETTLE_MS, () => {
      recoveredAt = Date.now();
      setCourse('answering');
    });
  } else if (!isThere && course === 'answering') {
    relapses = isWithin(MINUTE_MS, recoveredAt) ? relapses + 1 : 0;
    setCourse('failing');
    askLater(1);
  }
}
