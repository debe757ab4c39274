import { DAY_MS } from '../../../common/durations';
import { saveCelebratedIds } from './celebratedIds';
import type { CelebrationCandidate, CelebrationView } from './celebrationViews';
import { detectCelebration } from './detectCelebration';
import { isCelebrated } from './hasCelebration';
import { celebrationEffectsOn } from './replayCelebration';

const OPEN_DELAY_MS = 300;
const OWN_LASTS_MS = 120_000;
const OTHERS_LAST_MS = DAY_MS;

/**
 * IDs of the messages whose effect was played. The conversation and the thread share this object, so that an effect
 * isn't played in both.
 */
export interface SeenIds {
  ids: Set<string>;
}

interface Pick {
  effect: string;
  /**
   * IDs of all new messages with an effect. Only the newest effect is played, but all IDs are saved, so that the other
   * effects aren't played later.
   */
  ids: string[];
}

interface Pending extends Pick {
  where: string;
  timer: ReturnType<typeof setTimeout> | null;
}

const isRecent = ({ createdAt, mine }: CelebrationCandidate) =>
  Date.now() - createdAt <= (mine ? OWN_LASTS_MS : OTHERS_LAST_MS);

/** Returns the effect of the newest message that has one. Null when no new message has an effect. */
function pickFrom({ where, messages }: CelebrationView, ids: ReadonlySet<string>): Pick | null {
  if (!where) return null;
  const kept = messages.flatMap((message) => {
    const isOpen = !message.quiet && !isCelebrated(message, ids) && isRecent(message);
    const effect = isOpen ? detectCelebration(message.text) : null;
    return effect ? [{ message, effect }] : [];
  });
  const newest = kept.at(-1);
  return newest
    ? { effect: newest.effect, ids: [...new Set(kept.flatMap(({ message }) => [message.key, message.id]))] }
    : null;
}

/**
 * Watches the messages of the conversation or the thread. If several new ones have an effect, plays only that of the
 * newest.
 */
export function celebrationWatcher(seen: SeenIds, celebrate: (effect: string) => void) {
  let shown: CelebrationView | null = null;
  let pending: Pending | null = null;

  const remember = (ids: readonly string[]) => {
    seen.ids = saveCelebratedIds(new Set([...seen.ids, ...ids]));
  };

  const drop = () => {
    if (pending?.timer) clearTimeout(pending.timer);
    pending = null;
  };

  const fire = () => {
    if (!pending) return;
    pending.timer = null;
    // The window is hidden, so the effect waits until the window is visible again.
    if (document.hidden) return;
    const { effect, ids } = pending;
    pending = null;
    if (!celebrationEffectsOn()) return;
    remember(ids);
    celebrate(effect);
  };

  const onVisibility = () => {
    if (!document.hidden && pending && !pending.timer) fire();
  };
  document.addEventListener('visibilitychange', onVisibility);

  return {
    show(view: CelebrationView): void {
      const previous = shown;
      shown = view;
      if (pending && pending.where !== view.where) drop();
      if (!celebrationEffectsOn()) return;
      // A message gets another ID when it has been sent. The new ID is saved too, so that the effect isn't played
      // again.
      const renamed = view.messages.filter(({ key, id }) => seen.ids.has(key) && !seen.ids.has(id));
      if (renamed.length > 0) remember(renamed.map(({ id }) => id));
      const pick = pickFrom(view, seen.ids);
      if (!pick) return;
      if (pending) {
        Object.assign(pending, pick);
        return;
      }
      const isOpening = previous?.where !== view.where || previous.messages.length === 0;
      pending = { ...pick, where: view.where, timer: isOpening ? setTimeout(fire, OPEN_DELAY_MS) : null };
      if (!isOpening) fire();
    },

    end(): void {
      drop();
      document.removeEventListener('visibilitychange', onVisibility);
    },
  };
}
