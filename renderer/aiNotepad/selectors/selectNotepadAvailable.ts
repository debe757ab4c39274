import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { AppNav } from '../../foundation/session/AppNav';
import type { RootState } from '../../foundation/store/store';
import { notepadOf } from './readers';

/**
 * True when the user can use the notepad. Until the list of the user's apps has been loaded, the notepad's own
 * configuration decides.
 */
export const selectNotepadAvailable = (state: RootState): boolean =>
  AppNav.Get().useAiNotepad && (selectAppAccessible('ai_notepad')(state) ?? notepadOf(state).featureEnabled === true);

/**
 * True when the user can't use the notepad, for example because the company has disabled it. False while that is
 * unknown.
 */
export const selectNotepadSwitchedOff = (state: RootState): boolean =>
  !AppNav.Get().useAiNotepad || (selectAppAccessible('ai_notepad')(state) ?? notepadOf(state).featureEnabled) === false;
