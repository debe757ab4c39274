import { sleep } from '../../foundation/utils/timing';
import { isRefused } from '../../server/lostAnswers/fateOf';

const PAUSES_MS = [1000, 4000];
/** Who has waited for so long is told that nothing is known. */
const LONGEST_MS = 20_000;

/**
 * Makes a post that bears an id of its own again while its answer is lost: the server takes each id once, however often it
 * comes. What it refuses after that may have arrived the first time, so the failure stays that of a lost answer.
 */
export async function postUntilAnswered<Answer>(
  post: () => Promise<Answer>,
  isWanted: () => boolean = () => true,
): Promise<Answer> {
  const startedAt = Date.now();
  let lost: unknown;
  for (const pause of [...PAUSES_MS, null]) {
    try {
      return await post();
    } catch (failure) {
      if (isRefused(failure)) throw lost ?? failure;
      lost ??= failure;
    }
    if (pause === null || Date.now() - startedAt > LONGEST_MS || !isWanted()) break;
    await sleep(pause);
    if (!isWanted()) break;
  }
  throw lost;
}
