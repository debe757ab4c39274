import { KV } from '../../foundation/KV';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { sleep } from '../../foundation/utils/timing';
import { fateOf } from './fateOf';

/**
 * Milliseconds before the first check whether the server has received a post. The post may still be on its way.
 * `LOOK_MS` is the time before each further check.
 */
const FIRST_LOOK_MS = 500;
const LOOK_MS = 3000;
/**
 * Maximum number of checks whether the server has received a post. In an outage, the user would otherwise wait too long
 * for the error.
 */
const MOST_LOOKS = 10;
/** After this many responses that don't contain the post, it counts as not sent. */
const MOST_ANSWERS = 3;

interface Posting<Answer, Known> {
  /** Identifies the post, so that another attempt to send it is recognised. */
  key: string;
  post: () => Promise<Answer>;
  /**
   * Returns what this page had loaded from the server before the post. `find` compares with it to recognise the new
   * post.
   */
  known: () => Known;
  /**
   * The result of `known` before an earlier attempt, if the page was reloaded since then. The server may have received
   * that attempt.
   */
  earlier?: Known;
  /** Returns the post if the server has received it, or else null. */
  find: (known: Known) => Promise<Answer | null>;
  isWanted?: () => boolean;
}

/**
 * Posts that the server may or may not have received. Keyed by `key`. The values are the results of `known` before the
 * first attempt.
 */
const unsure = new Map<string, unknown>();
atSessionEnd(() => unsure.clear());

/**
 * Sends a post that has no ID by which the server would recognise a duplicate. If the response is lost, `find` checks
 * whether the server has received the post, and checks again before the user's next attempt. This prevents duplicates,
 * and error messages for posts that were received.
 */
export async function postOrFind<Answer, Known>(posting: Posting<Answer, Known>): Promise<Answer> {
  const { key, post, find, isWanted = () => true } = posting;
  const { earlier } = posting;
  if (earlier !== undefined && !unsure.has(key)) unsure.set(key, earlier);
  const isSecondTry = unsure.has(key);
  const known = isSecondTry ? (unsure.get(key) as Known) : posting.known();
  const found = (answer: Answer) => {
    unsure.delete(key);
    return answer;
  };
  if (isSecondTry) {
    const arrived = await find(known);
    if (arrived !== null) return found(arrived);
  }
  // While the server is marked down, the request layer sends nothing, so the post can't have arrived.
  const isHeldBack = KV.isServerDown;
  try {
    return found(await post());
  } catch (failure) {
    if (isHeldBack || fateOf(failure) !== 'unknown' || !isWanted()) throw failure;
    unsure.set(key, known);
    for (let looks = 0, answers = 0; looks < MOST_LOOKS && answers < MOST_ANSWERS; looks += 1) {
      await sleep(looks === 0 ? FIRST_LOOK_MS : LOOK_MS);
      if (!isWanted()) break;
      const arrived = await find(known).catch(() => undefined);
      if (arrived) return found(arrived);
      if (arrived === null) answers += 1;
    }
    throw failure;
  }
}
