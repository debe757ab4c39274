import { KV } from '../../foundation/KV';
import { sleep } from '../../foundation/utils/timing';
import { fateOf } from '../../server/lostAnswers/fateOf';
import { retryAfterMsOf } from '../../server/transport/rateLimit';

const PAUSES_MS = [1000, 4000];
/** Nobody waits for a message in a dialog: it outlasts a connection that comes and goes. */
const PATIENT_PAUSES_MS = [1000, 2000, 3000, 4000, 5000];
/** Who has waited for so long is told that nothing is known. */
const LONGEST_MS = 20_000;
/** The page sends nothing while it takes the server for down, and may notice its return late. */
const LONGEST_HELD_MS = 90_000;
const LOOK_MS = 250;

interface Patience {
  /** Nobody is held up by the request: it may take as long as a busy server asks. */
  waitsItsTurn?: boolean;
  /** When it was sent: what was written during an outage is told of together, however many go one after the other. */
  since?: number;
}

/**
 * Makes a post that bears an id of its own again while its answer is lost: the server takes each id once, however often it
 * comes. What it refuses after that may have arrived the first time, so the failure stays that of a lost answer.
 */
export async function postUntilAnswered<Answer>(
  post: () => Promise<Answer>,
  isWanted: () => boolean = () => true,
  { waitsItsTurn = false, since = Date.now() }: Patience = {},
): Promise<Answer> {
  let pauses = [...(waitsItsTurn ? PATIENT_PAUSES_MS : PAUSES_MS)];
  let givesUpAt = since + LONGEST_MS;
  let lost: unknown;
  for (;;) {
    while (waitsItsTurn && KV.isServerDown && isWanted() && Date.now() < since + LONGEST_HELD_MS) {
      await sleep(LOOK_MS);
      if (KV.isServerDown) continue;
      pauses = [...PATIENT_PAUSES_MS];
      givesUpAt = Date.now() + LONGEST_MS;
    }
    try {
      return await post();
    } catch (failure) {
      const fate = fateOf(failure);
      if (fate === 'unknown') lost ??= failure;
      const asked = retryAfterMsOf(failure);
      if (waitsItsTurn && asked !== null) givesUpAt = Date.now() + asked + LONGEST_MS;
      const pause = asked ?? pauses.shift() ?? Number.POSITIVE_INFINITY;
      if (fate === 'refused' || Date.now() + pause > givesUpAt || !isWanted()) throw lost ?? failure;
      await sleep(pause);
      if (!isWanted()) throw lost ?? failure;
    }
  }
}
