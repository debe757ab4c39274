import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { AppNav } from '../../foundation/session/AppNav';
import type { RootState } from '../../foundation/store/store';
import { notepadOf } from './readers';

/** The person has the notepad. While the rail isn't known, the notepad's own configuration tells. */
export const selectNotepadAvailable = (state: RootState): boolean =>
  AppNav.Get().useAiNotepad && (selectAppAccessible('ai_notepad')(state) ?? notepadOf(state).featureEnabled === true);

/** The company has said so: what isn't known yet is no refusal. */
export const selectNotepadSwitchedOff = (state: RootState): boolean =>
  !AppNav.Get().useAiNotepad || (selectAppAccessible('ai_notepad')(state) ?? notepadOf(state).featureEnabled) === false;
