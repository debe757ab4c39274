import { KV } from '../../foundation/KV';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { sleep } from '../../foundation/utils/timing';
import { fateOf } from './fateOf';

/** The pauses before the first look after a lost answer and before each further one: what was posted may be on its way. */
const FIRST_LOOK_MS = 500;
const LOOK_MS = 3000;
/** In an outage nobody waits longer. */
const MOST_LOOKS = 10;
/** After so many answers that the server has nothing, it counts as not posted. */
const MOST_ANSWERS = 3;

interface Posting<Answer, Known> {
  /** Names what is posted, so that a second try is known as such. */
  key: string;
  post: () => Promise<Answer>;
  /** What the server had before, as far as the page knows. */
  known: () => Known;
  /** The same before a try that an earlier page has made: it may have arrived. */
  earlier?: Known;
  /** Looks whether the server has it; null when it hasn't. */
  find: (known: Known) => Promise<Answer | null>;
  isWanted?: () => boolean;
}

/** Posts of which nobody knows whether they have arrived, with what was known before the first try. */
const unsure = new Map<string, unknown>();
atSessionEnd(() => unsure.clear());

/**
 * Makes a post that bears no id of its own. When its answer is lost it is looked up, now and before the person tries once
 * more, so that nobody gets it twice and nothing that has arrived is called unsent.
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
  // The request layer sends nothing then.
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
