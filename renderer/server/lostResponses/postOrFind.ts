import { KV } from '../../foundation/KV';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { sleep } from '../../foundation/utils/timing';
import { outcomeOfChange } from './outcomeOfChange';

/**
 * Milliseconds before the first check whether the server has received a POST request. The request may still be on its
 * way. `LOOK_MS` is the time before each further check.
 */
const FIRST_LOOK_MS = 500;
const LOOK_MS = 3000;
/**
 * Maximum number of checks whether the server has received a POST request. In an outage, the user would otherwise wait
 * too long for the error.
 */
const MOST_LOOKS = 10;
/** When this many checks have shown that the server hasn't received the POST request, the request counts as failed. */
const MOST_MISSES = 3;

interface Posting<Result, Known> {
  /**
   * Identifies the request by its content, for example a poll by its question. A second attempt with the same key first
   * checks whether the server has received the first one.
   */
  key: string;
  post: () => Promise<Result>;
  /**
   * Returns what this page knew before the POST request, for example the IDs of all scheduled messages. `find` compares
   * the server's data with this to recognise what the request has created.
   */
  known: () => Known;
  /**
   * What `known` returned before an earlier attempt whose outcome is unknown. Needed if the page was reloaded since,
   * because `unsure` is then empty.
   */
  earlier?: Known;
  /** Returns what the POST request has created. Null if the server hasn't received the request. */
  find: (known: Known) => Promise<Result | null>;
  isWanted?: () => boolean;
}

/** For each POST request whose outcome is unknown: what `known` returned before the first attempt. Keyed by `key`. */
const unsure = new Map<string, unknown>();
atSessionEnd(() => unsure.clear());

/**
 * Sends a POST request that must not create something twice, for example a poll. If the response is lost, `find` checks
 * whether the server has received the request. The user's next attempt checks this again first, because the request may
 * have arrived late.
 */
export async function postOrFind<Result, Known>(posting: Posting<Result, Known>): Promise<Result> {
  const { key, post, find, isWanted = () => true } = posting;
  const { earlier } = posting;
  if (earlier !== undefined && !unsure.has(key)) unsure.set(key, earlier);
  const isSecondTry = unsure.has(key);
  const known = isSecondTry ? (unsure.get(key) as Known) : posting.known();
  const found = (result: Result) => {
    unsure.delete(key);
    return result;
  };
  if (isSecondTry) {
    const arrived = await find(known);
    if (arrived !== null) return found(arrived);
  }
  // While the server is marked down, the request layer sends nothing, so the server can't have received the request.
  const isHeldBack = KV.isServerDown;
  try {
    return found(await post());
  } catch (failure) {
    if (isHeldBack || outcomeOfChange(failure) !== 'unknown' || !isWanted()) throw failure;
    unsure.set(key, known);
    for (let looks = 0, misses = 0; looks < MOST_LOOKS && misses < MOST_MISSES; looks += 1) {
      await sleep(looks === 0 ? FIRST_LOOK_MS : LOOK_MS);
      if (!isWanted()) break;
      const arrived = await find(known).catch(() => undefined);
      if (arrived) return found(arrived);
      if (arrived === null) misses += 1;
    }
    throw failure;
  }
}
