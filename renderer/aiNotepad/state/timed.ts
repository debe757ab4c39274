import type { PayloadAction } from '@reduxjs/toolkit';
import type { NotepadDraft } from './aiNotepadState';

type TimedAction<Payload> = PayloadAction<Payload, string, { now: number }>;

/**
 * For reducers that store the current time. The action contains the time, so that the same actions always lead to the
 * same state.
 */
export const timed = <Payload = void>(change: (state: NotepadDraft, payload: Payload, now: number) => void) => ({
  prepare: (payload: Payload) => ({ payload, meta: { now: Date.now() } }),
  reducer: (state: NotepadDraft, { payload, meta }: TimedAction<Payload>) => change(state, payload, meta.now),
});
