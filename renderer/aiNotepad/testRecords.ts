/*
 * Builds notepad states and notes for tests by running the slice's real reducer.
 */
import type { RootState } from '../foundation/store/store';
import { aiNotepadReducer } from './aiNotepadSlice';
import type { NotepadMeeting } from './records/meetingRecords';
import type { AiNotepadState } from './state/aiNotepadState';

type NotepadAction = Parameters<typeof aiNotepadReducer>[1];

/**
 * Without `before`, the first state is what the reducer returns for an undefined state, so an
 * empty list of actions gives exactly that state.
 */
export const notepadAfter = (actions: readonly NotepadAction[], before?: AiNotepadState): AiNotepadState =>
  actions.reduce<AiNotepadState>(aiNotepadReducer, before ?? aiNotepadReducer(undefined, { type: 'start' }));

/** Redux state that only contains the notepad. */
export const rootOf = (aiNotepad: AiNotepadState): RootState => ({ aiNotepad }) as RootState;

export const aNote = (id: NotepadMeeting['id'], fields: Partial<NotepadMeeting> = {}): NotepadMeeting => ({
  id,
  title: `Note ${id}`,
  ...fields,
});
