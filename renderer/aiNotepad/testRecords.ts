import type { RootState } from '../foundation/store/store';
import { aiNotepadReducer } from './aiNotepadSlice';
import type { NotepadMeeting } from './records/meetingRecords';
import type { AiNotepadState } from './state/aiNotepadState';

type NotepadAction = Parameters<typeof aiNotepadReducer>[1];

/** The notepad after some actions. */
export const notepadAfter = (actions: readonly NotepadAction[], before?: AiNotepadState): AiNotepadState =>
  actions.reduce<AiNotepadState>(aiNotepadReducer, before ?? aiNotepadReducer(undefined, { type: 'start' }));

/** A store's state of which only the notepad matters. */
export const rootOf = (aiNotepad: AiNotepadState): RootState => ({ aiNotepad }) as RootState;

export const aNote = (id: NotepadMeeting['id'], fields: Partial<NotepadMeeting> = {}): NotepadMeeting => ({
  id,
  title: `Note ${id}`,
  ...fields,
});
