// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { AppNav } from '../../foundation/session/AppNav';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as toast from '../../foundation/utils/showToast';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { consentGrantedSet, preferencesLoaded, uploadFailed } from '../aiNotepadSlice';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { CaptureBarContainer } from './CaptureBarContainer';
import * as uploads from './uploadAudioAsync';

const { dispatch } = store;
/**
 * One PDF, one image that notes don't support, and a Markdown file without a MIME type, which is
 * recognised by its extension.
 */
const files = [
  new File(['a'], 'plan.pdf', { type: 'application/pdf' }),
  new File(['b'], 'cat.png', { type: 'image/png' }),
  new File(['c'], 'notes.md'),
];
/**
 * Does nothing if there is no such button, so a missing button shows up in the checks that follow.
 */
const press = (name: string) =>
  act(async () => [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)?.click());

let upload: ReturnType<typeof vi.spyOn>;
// The store is shared by all tests here, so the navigation state and the sign-in are set up again
// each time.
beforeEach(() => {
  vi.restoreAllMocks();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  AppNav.Set('useAiNotepad', 'true');
  vi.spyOn(toast, 'showToast').mockReturnValue('');
  vi.spyOn(service, 'updatePreferences').mockResolvedValue(undefined);
  // Replaces the upload with an action that does nothing. The tests check only which files and
  // options the bar passes on.
  upload = vi.spyOn(uploads, 'uploadAudioAsync').mockReturnValue(async () => {});
});

function drawBar() {
  const draw = pageForTest();
  const handled = { onRequestedActionHandled: vi.fn(), onDroppedFilesHandled: vi.fn() };
  const show = (droppedFiles: File[] | null) =>
    draw(<CaptureBarContainer requestedAction={null} notebookId={3} droppedFiles={droppedFiles} {...handled} />);
  return { show, handled };
}

it('creates notes from dropped files only after the user has accepted the company’s notice about recording', async () => {
  dispatch(preferencesLoaded({ consent_notice_required: true } as never));
  dispatch(consentGrantedSet(false));
  const { show, handled } = drawBar();
  await show(files);
  // The drop is reported as handled before the user has answered the notice.
  expect(handled.onDroppedFilesHandled).toHaveBeenCalledOnce();
  // No button has the keyboard focus, so that the user can't accept the notice by accident while typing.
  await vi.waitFor(() => expect(document.activeElement?.textContent).toMatch(/record/i));
  expect(document.activeElement?.closest('button')).toBeNull();
  await press('Not now');
  expect(upload).not.toHaveBeenCalled();
  // The copy is a new array with the same files, so it differs by identity from the first drop.
  await show([...files]);
  await press('Accept');
  // Three files lead to two uploads, because the image is refused. The notice was declined for the
  // first drop, and those files must not be uploaded now.
  await vi.waitFor(() => expect(upload).toHaveBeenCalledTimes(2));
  expect(upload.mock.calls.map(([, options]: unknown[]) => options)).toEqual([
    { sourceType: 'pdf', notebookId: 3 },
    { sourceType: 'text', notebookId: 3 },
  ]);
  // A single toast in the whole test: the refused image is named once, and declining the notice
  // shows no message.
  expect(toast.showToast).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("cat.png can't be added."), 'error');
});

it('dropping several files while offline shows a single message and uploads nothing', async () => {
  dispatch(navigationSliceActions.setOnlineStatus(false));
  const { show } = drawBar();
  await show(files);
  expect(upload).not.toHaveBeenCalled();
  // One message for all three files, not one for each.
  expect(toast.showToast).toHaveBeenCalledExactlyOnceWith('ai_notepad_offline_action_hint', 'error');
});

it('the capture bar is empty when there is neither a call nor an upload', async () => {
  const { show } = drawBar();
  await show(null);
  expect(document.querySelector('[role="alert"], button')).toBeNull();
  // `void` drops the result of the dispatch, so the callback returns nothing to `act`.
  await act(async () => void dispatch(uploadFailed({ reason: 'too_large' })));
  // No limit was loaded here, so the message names the default of 500 MB.
  expect(document.body.textContent).toContain('File too large — maximum 500 MB.');
});
