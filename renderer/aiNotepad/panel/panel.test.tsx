// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act, createRef } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { meetingPushed, meetingSelected, meetingShown, noteDraftChanged, noteEditorOpened } from '../aiNotepadSlice';
import { uploadEditorImage } from '../editor/uploadEditorImage';
import { copyNoteLink } from '../links/noteLinks';
import { loadDocument } from '../media/openSource';
import { openInOwnWindow } from '../noteWindow/openInOwnWindow';
import type { NotepadMeeting } from '../records/meetingRecords';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { addMeetingMember } from '../sharing/meetingMembers';
import { aNote } from '../testRecords';
import { discardIfEmpty, isBlankNoteHtml } from './discardIfEmpty';
import { NotePane } from './NotePane';
import { NotepadListHeader } from './NotepadListHeader';
import { clampSidebarWidth, loadSidebarWidth } from './panelLayout';
import { notepadPanelKeyHandler } from './useNotepadCommands';

const { dispatch } = store;

// The tests share one store, so each of them starts with a reset and a new sign-in as user 7.
// Restoring the spies keeps calls counted in one test out of the next, and the real timers are
// needed again after a test with fake ones.
beforeEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
});

// Zero-width and non-breaking spaces don't count as text. An image or a horizontal line does count
// as content, although it has no text.
it.each([
  ['', true],
  ['<p><br></p>', true],
  ['<p>\u200b&nbsp;&#xA0;</p>', true],
  ['<p>a</p>', false],
  ['<p><img src="x"></p>', false],
  ['<hr>', false],
])('detects whether %j is an empty note', (html, isBlank) => expect(isBlankNoteHtml(html)).toBe(isBlank));

/**
 * The title is a space rather than an empty string, so the tests also show that a title of white
 * space counts as empty. Each case below overrides one field of this note.
 */
const blank = { title: ' ', has_ai_lifecycle: false, notes_html: '<p><br></p>' };
// The first case overrides nothing and is the only one in which the note may go. Each other case
// changes a single field, so that this field alone must be what keeps the note.
it.each<[string, Partial<NotepadMeeting>, boolean]>([
  ['an empty note', {}, true],
  ['a note whose text has not been loaded', { notes_html: null }, false],
  ['a note with a title', { title: 'Trip' }, false],
  ['a meeting', { has_ai_lifecycle: true }, false],
  ['somebody else’s note', { can_delete: false }, false],
  ['a note with a recording', { has_recording: true }, false],
])('when %s is closed, it is deleted only if it is the user’s own empty note', async (_, fields, isGone) => {
  const remove = vi.spyOn(service, 'deleteMeeting').mockResolvedValue({ id: 5, deleted: true } as never);
  vi.spyOn(service, 'listNotebooks').mockResolvedValue([]);
  dispatch(meetingPushed({ meeting: aNote(5, { ...blank, ...fields }), created: false }));
  dispatch(meetingSelected({ meetingId: 5 }));
  // The note is still selected here, so it has to stay in every case, even in the one where it is
  // empty.
  expect(await dispatch(discardIfEmpty(5))).toBe(false);
  // Selecting another note is what makes note 5 a candidate for deletion.
  dispatch(meetingSelected({ meetingId: 6 }));
  expect(await dispatch(discardIfEmpty(5))).toBe(isGone);
  expect(remove).toHaveBeenCalledTimes(isGone ? 1 : 0);
});

// Each case has an ID of its own, so that what protects the note in one case can't protect it in
// another.
it.each<[string, number, (id: number) => void]>([
  ['the user has opened it in its own window', 8, (id) => openInOwnWindow({ id })],
  ['an image is being uploaded for it', 9, (id) => void dispatch(uploadEditorImage(id, new File([], 'a.png')))],
  ['the user has shared it', 10, (id) => void dispatch(addMeetingMember(id, { userId: 8, role: 'editor' }))],
  ['the user has copied its link', 11, (id) => void dispatch(copyNoteLink(id))],
  ['the user has opened it in the browser', 12, (id) => void dispatch(loadDocument(id))],
])('does not delete an empty note if %s', async (_, id, begin) => {
  // These promises never settle, so the upload and the new member are still pending when the note
  // is checked. The note must therefore be protected from the moment the action begins, not from
  // its completion.
  vi.spyOn(service, 'uploadNoteImage').mockReturnValue(new Promise(() => {}));
  vi.spyOn(service, 'addMember').mockReturnValue(new Promise(() => {}));
  const remove = vi.spyOn(service, 'deleteMeeting');
  dispatch(meetingPushed({ meeting: aNote(id, blank), created: false }));
  begin(id);
  expect(await dispatch(discardIfEmpty(id, { closing: true }))).toBe(false);
  expect(remove).not.toHaveBeenCalled();
});

// The saved text in the store is still blank, so a check of `notes_html` alone would delete what
// the user has typed.
it('does not delete a note whose text is in the editor but not saved yet', async () => {
  const remove = vi.spyOn(service, 'deleteMeeting');
  dispatch(meetingPushed({ meeting: aNote(5, blank), created: false }));
  dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>x</p>' }));
  expect(await dispatch(discardIfEmpty(5, { closing: true }))).toBe(false);
  expect(remove).not.toHaveBeenCalled();
});

// Both cases change something while the note is being fetched again. In the first, the answer
// contains text. In the second, the text is still blank, but the notepad panel has been opened in
// the meantime.
it.each([
  ['somebody has just written in it on another device', '<p>x</p>', false],
  ['the user has just opened the notepad again', blank.notes_html, true],
])('does not delete an empty note if %s', async (_, text, isReopened) => {
  const remove = vi.spyOn(service, 'deleteMeeting');
  vi.spyOn(service, 'getMeeting').mockImplementation(async () => {
    // Dispatching inside the fake request puts the change between the first checks and the
    // deletion, so the state has to be looked at again after the answer.
    dispatch(navigationSliceActions.toggleNotepadPanel(isReopened));
    return aNote(5, { ...blank, notes_html: text });
  });
  dispatch(meetingPushed({ meeting: aNote(5, blank), created: false }));
  dispatch(meetingSelected({ meetingId: 5 }));
  // The editor gets the same text as the saved note, so typing by this user can't be the reason
  // why the note is kept.
  dispatch(noteEditorOpened({ meetingId: 5, notes: blank.notes_html }));
  expect(await dispatch(discardIfEmpty(5, { closing: true }))).toBe(false);
  expect(remove).not.toHaveBeenCalled();
});

it('closes an empty note before deleting it, so that a user who returns at once doesn’t type in it', async () => {
  vi.spyOn(service, 'getMeeting').mockResolvedValue(aNote(5, blank));
  vi.spyOn(service, 'listNotebooks').mockResolvedValue([]);
  // Collects the selected note at the moment of each deletion request. Looking at the store after
  // the whole operation wouldn't show which of the two steps came first.
  const open: unknown[] = [];
  vi.spyOn(service, 'deleteMeeting').mockImplementation(async () => {
    open.push(store.getState().aiNotepad.selectedMeetingId);
    return { id: 5, deleted: true } as never;
  });
  dispatch(meetingPushed({ meeting: aNote(5, blank), created: false }));
  dispatch(meetingSelected({ meetingId: 5 }));
  // With `closing`, the note is deleted although it is selected at the time of the call. Without
  // it, a selected note stays, as the test with the table of notes shows.
  await dispatch(discardIfEmpty(5, { closing: true }));
  // A single null proves two things: there was one deletion request, and no note was selected when
  // it was made.
  expect(open).toEqual([null]);
});

it('the notepad handles its shortcuts when it or the app rail has the keyboard focus, but not another part of the page', () => {
  const panel = document.body.appendChild(document.createElement('div'));
  const rail = document.body.appendChild(document.createElement('nav'));
  // The handler recognizes the rail by this attribute, on the target or on an element around it.
  rail.toggleAttribute('data-app-rail');
  const other = document.body.appendChild(document.createElement('input'));
  const commands = {
    newNote: vi.fn(),
    askAi: vi.fn(() => false),
    focusSearch: vi.fn(() => true),
    showShortcuts: vi.fn(),
    find: vi.fn(),
  };
  // Returns whether the handler took the key press, which it signals by preventing the default
  // action. `more` replaces the default modifiers instead of adding to them, so a caller that
  // passes it must repeat `ctrlKey`.
  const press = (key: string, target: HTMLElement, more: KeyboardEventInit = { ctrlKey: true }) => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more });
    // The listener sits on the target itself and runs once, so one press can't reach the handler
    // again through a listener left by an earlier press.
    target.addEventListener('keydown', () => notepadPanelKeyHandler(event, panel, commands), { once: true });
    target.dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect(press('N', panel)).toBe(true);
  // The body is the target when no element has the focus, and the notepad treats that as its own.
  expect(press('f', document.body)).toBe(true);
  expect(press('f', rail)).toBe(true);
  // Ctrl+J asks the AI about the open note. No note is open here, so the key press isn't handled.
  expect(press('j', panel)).toBe(false);
  expect(press('n', other)).toBe(false);
  expect(press('n', panel, { ctrlKey: true, shiftKey: true })).toBe(false);
  // Only the first press, with the capital N, got through. The two later ones were refused because
  // of their target and the Shift key.
  expect(commands.newNote).toHaveBeenCalledOnce();
});

it('blocks the previous note while the next one is loading, and focuses the next one if the user clicks too early', async () => {
  // Note 21 has no text yet, which is the state of a note that is still loading.
  const [typed, unloaded] = [aNote(20, { title: 'First' }), aNote(21, { has_ai_lifecycle: false, notes_html: null })];
  for (const meeting of [typed, unloaded]) dispatch(meetingPushed({ meeting, created: false }));
  dispatch(meetingSelected({ meetingId: 20 }));
  const nothing = () => {};
  await pageForTest()(
    <NotePane isHidden isRecorded={false} isBesideItems={false} onOpenNotebook={nothing} onNewNote={nothing} />,
  );
  // An inert element takes neither clicks nor the keyboard focus, so the old note can't be edited
  // by mistake while it is still visible.
  const isBlocked = () => document.querySelector('section > [inert]') !== null;
  // The event goes to the section, which lies outside the inert part and can therefore notice a
  // click while its content is blocked.
  const click = () =>
    act(async () => document.querySelector('section')?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })));
  const focused = () => store.getState().aiNotepad.noteEditorFocusFor;
  // Checks the starting point: when nothing is loading, a click on the pane neither blocks it nor
  // requests the focus.
  await click();
  expect([isBlocked(), focused()]).toEqual([false, null]);
  // Note 21 is now selected, but `holdUntilLoaded` keeps the pane waiting. The click that follows
  // is remembered for note 21, not for the one still on the screen.
  await act(async () => dispatch(meetingSelected({ meetingId: 21, holdUntilLoaded: true })));
  await click();
  expect([isBlocked(), focused()]).toEqual([true, 21]);
  await act(async () => dispatch(meetingShown({ meetingId: 21 })));
  expect(isBlocked()).toBe(false);
});

it('limits the width of the list of notes', () => {
  // The results show, in order, the lower limit, rounding, the upper limit and the usual width for
  // a value that isn't a number.
  expect([90, 333.4, 900, Number.NaN].map(clampSidebarWidth)).toEqual([220, 333, 500, 280]);
  // Parsing stops at the unit and yields 90, which is then raised to 220. The text 'wide' below
  // yields no number at all and gives 280.
  localStorage.setItem('aiNotepadSidebarWidth', '90px');
  expect(loadSidebarWidth()).toBe(220);
  localStorage.setItem('aiNotepadSidebarWidth', 'wide');
  expect(loadSidebarWidth()).toBe(280);
});

it('searches notes when the user stops typing, and shows the whole list as soon as they press Escape', async () => {
  // The timers must be replaced before the user types, or the delay of the search would run in
  // real time.
  vi.useFakeTimers();
  const calls = {
    onToggleNav: vi.fn(),
    onQueryChange: vi.fn(),
    onDraftQueryChange: vi.fn(),
    onSortChange: vi.fn(),
    onNewNote: vi.fn(),
    onCreateAction: vi.fn(),
    onLeaveSearch: vi.fn(),
  };
  const reasons = { recordDisabledReason: null, recordMeetingDisabledReason: null, recordMeetingHint: null };
  const state = {
    title: 'All Notes',
    isTrash: false,
    loadedCount: 1,
    hasMore: false,
    sort: 'edited',
    query: '',
  } as const;
  const draw = pageForTest();
  const searchRef = createRef<HTMLInputElement>();
  await draw(<NotepadListHeader {...state} {...calls} {...reasons} navCollapsed={false} searchRef={searchRef} />);
  expect(document.body.textContent).toContain('1 note');
  const field = searchRef.current as HTMLInputElement;
  const type = async (text: string) => {
    // React replaces the `value` setter on the element to keep track of the last value. Calling
    // the setter of the prototype goes around that, so React sees a difference and reports the
    // input event as a change.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
    await act(async () => field.dispatchEvent(new Event('input', { bubbles: true })));
  };
  await type('te');
  await act(async () => vi.advanceTimersByTime(200));
  await type('tent');
  // By now 499 ms have passed since 'te' but only 299 since 'tent'. No search yet means that
  // typing restarts the delay, and the next millisecond completes the 300.
  await act(async () => vi.advanceTimersByTime(299));
  expect(calls.onQueryChange).not.toHaveBeenCalled();
  expect(calls.onDraftQueryChange).toHaveBeenLastCalledWith('tent');
  await act(async () => vi.advanceTimersByTime(1));
  expect(calls.onQueryChange).toHaveBeenCalledExactlyOnceWith('tent');
  // The timers aren't advanced after this key, so the empty query must be reported without the
  // delay.
  await act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  expect(calls.onQueryChange).toHaveBeenLastCalledWith('');
  expect(field.value).toBe('');
});
