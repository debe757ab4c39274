/*
 * Watches the conversation and the thread for something to celebrate and shows the effects in a
 * layer on the page body. Two watchers, one for each panel, receive the current view after a paint
 * and call back with the name of an effect, while replay requests arrive through a set of
 * listeners. Both ways end in `play`, which adds a burst to the state and sets a timer that
 * removes it when its last piece is done.
 */
import { useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useSelector } from 'react-redux';
import { afterPaint } from '../../foundation/afterPaint';
import type { RootState } from '../../foundation/store/store';
import { buildCelebrationPieces, type CelebrationPiece } from './buildCelebrationPieces';
import { CelebrationBurst } from './CelebrationBurst';
import { loadCelebratedIds } from './celebratedIds';
import { type CelebrationArea, celebrationArea } from './celebrationArea';
import {
  type CelebrationView,
  sameCelebrationView,
  selectConversationCelebrationView,
  selectThreadCelebrationView,
} from './celebrationViews';
import { celebrationWatcher, type SeenIds } from './celebrationWatcher';
import { celebrationEffectsOn, celebrationReplayListeners } from './replayCelebration';

interface Burst {
  n: number;
  effect: string;
  pieces: CelebrationPiece[];
  area: CelebrationArea;
}

const MOST_BURSTS = 3;
const AFTER_MS = 100;

const panels = { conversation: '.chat-panel', thread: '.thread-panel' } as const;

function useBursts() {
  const [bursts, setBursts] = useState<readonly Burst[]>([]);
  // Created once and kept in state, so `play` stays the same function and the effects that depend
  // on it don't restart with each render.
  const [player] = useState(() => {
    const timers = new Set<ReturnType<typeof setTimeout>>();
    let count = 0;
    return {
      play(effect: string, where: keyof typeof panels): void {
        count += 1;
        const pieces = buildCelebrationPieces(effect);
        const burst = { n: count, effect, pieces, area: celebrationArea(panels[where]) };
        // With a limit of 3, this is `slice(-2)`: the two newest bursts stay and the new one joins
        // them. The timer of a dropped burst still fires, but finds nothing to remove.
        setBursts((shown) => [...shown.slice(1 - MOST_BURSTS), burst]);
        // The piece that finishes last decides. A delay of 200 and a duration of 1500 give 1800 ms
        // with the extra time. The 0 covers an effect without pieces, for which Math.max would
        // return -Infinity.
        const lasts = Math.max(0, ...pieces.map(({ delay, duration }) => delay + duration)) + AFTER_MS;
        const timer = setTimeout(() => {
          timers.delete(timer);
          setBursts((shown) => shown.filter(({ n }) => n !== burst.n));
        }, lasts);
        timers.add(timer);
      },
      end(): void {
        for (const timer of timers) clearTimeout(timer);
        timers.clear();
      },
    };
  });
  useEffect(() => () => player.end(), [player]);
  return { bursts, play: player.play };
}

function useWatcher(
  select: (state: RootState) => CelebrationView,
  seen: SeenIds,
  celebrate: (effect: string) => void,
): void {
  const view = useSelector(select, sameCelebrationView);
  const watcher = useRef<ReturnType<typeof celebrationWatcher> | null>(null);
  // Must stay above the next effect. React runs them in this order, so a watcher exists before the
  // first view is handed over.
  useEffect(() => {
    const watching = celebrationWatcher(seen, celebrate);
    watcher.current = watching;
    return () => watching.end();
  }, [seen, celebrate]);
  useEffect(() => afterPaint(() => watcher.current?.show(view)), [view]);
}

/**
 * Plays a short effect over the conversation or the thread when a new message contains a phrase such as
 * "congratulations".
 */
export function CelebrationOverlay() {
  const { bursts, play } = useBursts();
  // Both watchers share this object. It must stay the same one, because a new object would end
  // both watchers and start them again.
  const [seen] = useState<SeenIds>(() => ({ ids: loadCelebratedIds() }));
  // These functions are kept in state for the same reason: useWatcher depends on their identity.
  const [celebrate] = useState(() => ({
    conversation: (effect: string) => play(effect, 'conversation'),
    thread: (effect: string) => play(effect, 'thread'),
  }));
  useWatcher(selectConversationCelebrationView, seen, celebrate.conversation);
  useWatcher(selectThreadCelebrationView, seen, celebrate.thread);

  useEffect(() => {
    const replay: Parameters<typeof celebrationReplayListeners.add>[0] = ({ effect, where }) => {
      if (celebrationEffectsOn()) play(effect, where);
    };
    celebrationReplayListeners.add(replay);
    return () => void celebrationReplayListeners.delete(replay);
  }, [play]);

  // The hooks above run even while no burst is shown, so new messages and replay requests are
  // still noticed.
  if (bursts.length === 0) return null;
  return createPortal(
    bursts.map(({ n, ...burst }) => <CelebrationBurst key={n} {...burst} />),
    document.body,
  );
}
