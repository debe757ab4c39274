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
/** A view that has failed at the same time has said so by then. */
const SETTLE_MS = 500;
const LONGEST_WAIT = 5;

type Course = 'answering' | 'failing' | 'recovering';
let course: Course = 'answering';
let isAskedInVain = false;
let recoveredAt = 0;
/** How often it has failed again soon after it answered, as when one of its services stays away. */
let relapses = 0;
atSessionEnd(() => {
  recoveredAt = relapses = 0;
  // The timer that would ask again has ended with the session.
  if (course !== 'answering') setCourse('answering');
});

const waitMs = (count: number) => retryDelaySeconds(Math.min(count, LONGEST_WAIT)) * 1000;

function setCourse(next: Course): void {
  course = next;
  isAskedInVain = false;
  if (next !== 'recovering') lateBound.getStore().dispatch(failingChanged({ isFailing: next === 'failing' }));
}

/** Asks again by itself, since nobody else may. While the server is marked down, others find out. */
function askLater(count: number): void {
  startSessionTimer(TIMER, waitMs(count), async () => {
    const isThere = !KV.isServerDown && (await checkDomainHealth(currentDomain()).catch(() => false));
    if (isThere) noteAnswer(true);
    else if (course === 'failing') {
      isAskedInVain = true;
      askLater(count + 1);
    }
  });
}

/** Whether the server answers nobody. A single request may fail by itself: only once the server was asked again is it sure. */
export const isCutOff = (): boolean => KV.isServerDown || isAskedInVain;

/** For who waits for an answer: a network that swallows everything says nothing, and a request runs for a minute. */
export async function askWhetherCutOff(): Promise<void> {
  const startedIn = sessionNumber();
  const isThere = await checkDomainHealth(currentDomain()).catch(() => false);
  if (isThere || sessionNumber() !== startedIn) return;
  noteAnswer(false);
  isAskedInVain = course === 'failing';
}

/**
 * Tells the page that the server fails to answer, and when it answers again: what has failed is then asked for once more
 * (`useIsReachable`). All else is still sent meanwhile.
 */
export function noteAnswer(isThere: boolean): void {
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
