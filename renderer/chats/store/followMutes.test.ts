// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../../common/durations';
import { store } from '../../foundation/store/store';
import { aChat } from '../../server/chatAdapters/testRecords';
import { addChats, updateChat } from '../lifecycle/chatUpdates';
import { followMutes } from './followMutes';

const { dispatch, getState } = store;
const muted = () => ['G1', 'G2', 'G3'].filter((id) => getState().chats.byId.get(id)?.isMuted);

afterEach(() => void vi.useRealTimers());

it('unmutes a chat when its mute ends, and not earlier if the user has extended the mute', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const mute = (id: string, muteEndTime: string | number | null) => aChat({ id, isMuted: true, muteEndTime });
  // G1 is due after 60 seconds, while G2 has no end and must stay muted throughout.
  dispatch(addChats({ G1: mute('G1', 1_060_000), G2: mute('G2', null) }));
  const stop = dispatch(followMutes());
  // Arrives after the watching has begun, and with its end as ISO text, 30 seconds from the start.
  dispatch(addChats({ G3: mute('G3', new Date(1_030_000).toISOString()) }));
  expect(muted()).toEqual(['G1', 'G2', 'G3']);
  vi.advanceTimersByTime(30_000);
  expect(muted()).toEqual(['G1', 'G2']);
  // Moves the end from 60 to 90 seconds while a timer is already running, so that timer must check
  // the mute again before ending it.
  dispatch(updateChat({ id: 'G1', muteEndTime: 1_090_000 }));
  vi.advanceTimersByTime(30_000);
  expect(muted()).toEqual(['G1', 'G2']);
  vi.advanceTimersByTime(30_000);
  expect(muted()).toEqual(['G2']);
  stop();
});

it('unmutes a chat on time although the computer has slept during the mute', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  dispatch(addChats({ G1: aChat({ id: 'G1', isMuted: true, muteEndTime: 1_000_000 + 24 * HOUR_MS }) }));
  const stop = dispatch(followMutes());
  // Moves the clock without firing timers, as when a computer sleeps. A single timer of 24 hours
  // would still have 23 hours left.
  vi.setSystemTime(1_000_000 + 23 * HOUR_MS);
  vi.advanceTimersByTime(HOUR_MS - 1);
  expect(muted()).toContain('G1');
  // Allows a delay of up to a minute, the longest time between two checks.
  vi.advanceTimersByTime(MINUTE_MS);
  expect(muted()).not.toContain('G1');
  stop();
});
