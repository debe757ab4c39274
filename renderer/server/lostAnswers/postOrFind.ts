import { KV } from '../../foundation/KV';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { sleep } from '../../foundation/utils/timing';
import { fateOf } from './fateOf';

/**
 * Milliseconds before the first check whether a post has arrived, and before each further check. The post may still be
 * on its way.
 */
const FIRST_LOOK_MS = 500;
const LOOK_MS = 3000;
/** Maximum number of these checks, so that users don't wait longer in an outage. */
const MOST_LOOKS = 10;
/** After this many responses without the post, it counts as not sent. */
const MOST_ANSWERS = 3;

interface Posting<Answer, Known> {
  /** Identifies the post, so that a second attempt is recognised. */
  key: string;
  post: () => Promise<Answer>;
  /** Returns what the server had before the post, as far as the page knows. */
  known: () => Known;
  /**
   * The result of `known` from before an attempt that was made before the page was reloaded. That attempt may have
   * arrived.
   */
  earlier?: Known;
  /** Checks whether the post is on the server. Null when it isn't. */
  find: (known: Known) => Promise<Answer | null>;
  isWanted?: () => boolean;
}

/** Posts that may or may not have arrived. Keyed by `key`, with the result of `known` from before the first attempt. */
const unsure = new Map<string, unknown>();
atSessionEnd(() => unsure.clear());

/**
 * Sends a post that has no ID of its own. If the response is lost, checks whether the post arrived, and does so again
 * before the user's next attempt. This prevents duplicates, and error messages for posts that did arrive.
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
