import { clamp } from '../../../common/clamp';
import { MINUTE_MS } from '../../../common/durations';
import { lateBound } from '../../foundation/lateBound';
import type { AppThunk } from '../../foundation/store/store';
import { Table } from '../../foundation/store/Table';
import type { Chat } from '../../server/chatAdapters/records';
import { updateChat } from '../lifecycle/chatUpdates';
import { isChatMuted } from './unreadRules';

/**
 * Milliseconds. A single timer for a mute of 24 hours would fire a night too late, because timers don't run while the
 * computer is asleep.
 */
const LONGEST_TIMER_MS = MINUTE_MS;

/**
 * Unmutes each chat when its mute ends, because no event reports this. Returns a function that stops watching the
 * mutes.
 */
export const followMutes = (): AppThunk<() => void> => (dispatch, getState) => {
  /** The times at which mutes end, keyed by chat ID. Mutes without an end are left out. */
  const ends = new Map<string, number>();
  let seen = Table.empty<Chat>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const endDue = () => {
    const over = [...ends.keys()].filter((id) => !isChatMuted(getState().chats.byId.get(id)));
    for (const id of over) dispatch(updateChat({ id, isMuted: false, muteEndTime: null }));
    wait();
  };
  const wait = () => {
    clearTimeout(timer);
    const next = Math.min(...ends.values());
    if (ends.size > 0) timer = setTimeout(endDue, clamp(next - Date.now(), 0, LONGEST_TIMER_MS));
  };
  const follow = () => {
    const { byId } = getState().chats;
    if (byId === seen) return;
    let hasChanged = false;
    for (const id of byId.keysChangedSince(seen)) {
      const { isMuted, muteEndTime } = byId.get(id) ?? {};
      const end = isMuted && muteEndTime ? new Date(muteEndTime).getTime() : Number.NaN;
      if (ends.get(id) === (Number.isNaN(end) ? undefined : end)) continue;
      hasChanged = true;
      if (Number.isNaN(end)) ends.delete(id);
      else ends.set(id, end);
    }
    seen = byId;
    if (hasChanged) wait();
  };
  follow();
  const stop = lateBound.getStore().subscribe(follow);
  return () => {
    stop();
    clearTimeout(timer);
  };
};
