import { sleep } from '../../foundation/utils/timing';
import { fateOf } from '../../server/lostAnswers/fateOf';
import { retryAfterMsOf } from '../../server/transport/rateLimit';

const PAUSES_MS = [1000, 4000];
/** Who has waited for so long is told that nothing is known. */
const LONGEST_MS = 20_000;

interface Patience {
  /** Nobody is held up by the request: it may take as long as a busy server asks. */
  waitsItsTurn?: boolean;
}

/**
 * Makes a post that bears an id of its own again while its answer is lost: the server takes each id once, however often it
 * comes. What it refuses after that may have arrived the first time, so the failure stays that of a lost answer.
 */
export async function postUntilAnswered<Answer>(
  post: () => Promise<Answer>,
  isWanted: () => boolean = () => true,
  { waitsItsTurn = false }: Patience = {},
): Promise<Answer> {
  const pauses = [...PAUSES_MS];
  let givesUpAt = Date.now() + LONGEST_MS;
  let lost: unknown;
  for (;;) {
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
