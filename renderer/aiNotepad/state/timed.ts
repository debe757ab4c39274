import type { PayloadAction } from '@reduxjs/toolkit';
import type { NotepadDraft } from './aiNotepadState';

type TimedAction<Payload> = PayloadAction<Payload, string, { now: number }>;

/** For a change that keeps its time: the action brings it, so that the same actions always give the same state. */
export const timed = <Payload = void>(change: (state: NotepadDraft, payload: Payload, now: number) => void) => ({
  prepare: (payload: Payload) => ({ payload, meta: { now: Date.now() } }),
  reducer: (state: NotepadDraft, { payload, meta }: TimedAction<Payload>) => change(state, payload, meta.now),
});
