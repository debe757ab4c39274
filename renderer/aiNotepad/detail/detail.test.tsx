// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { redirectKey } from '../../foundation/inputGuard/writing';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as clipboard from '../../foundation/utils/copyToClipboard';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { failingChanged } from '../../server/connectivity/commonSlice';
import { transactions } from '../../server/transactions';
import {
  artifactsReady,
  askAiPanelToggled,
  audioOverviewGenerateStarted,
  listViewChanged,
  meetingSelected,
  meetingShown,
  meetingStatusUpdated,
  meetingsLoaded,
  meetingUpserted,
  noteDraftChanged,
  noteReadingSettled,
  outboxSynced,
  transcriptDrawerToggled,
  transcriptFocusRequested,
} from '../aiNotepadSlice';
import { notepadReconnectedAsync } from '../outbox/notepadReconnectedAsync';
import type { OutboxEntry } from '../outbox/outbox';
import * as savedRecordings from '../recording/savedRecordings';
import type { ArtifactSection, OutlineBlock } from '../records/artifactRecords';
import type { NotepadMeeting } from '../records/meetingRecords';
import { selectAudioOverviewStatus } from '../selectors/contentSelectors';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { type HeaderActions, headerMenuItems } from './headerMenuItems';
import { insightSections } from './insightSections';
import { MeetingDetailContainer } from './MeetingDetailContainer';
import { processingStepsView } from './processingStepsView';
import { isLockOver, pickReadSection } from './sectionSpy';
import { UnloadedPart } from './UnloadedPart';
import { allowEditorReplacement } from './useKeepActiveEditor';

/**
 * The sections lie end to end at 0, 300 and 600, so the page is 900 high. With a view of 400, the
 * furthest scroll position is 500.
 */
const sections = ['a', 'b', 'c'].map((key, place) => ({ key, top: place * 300, height: 300 }));

// The columns are the scroll position, the lock set by a click, and the expected key. The reading
// line lies below the top edge of the view: at position 210, section b starts 90 further down and
// is selected already. At 500 the view ends at 500 + 400 = 900, the end of the page, so c is
// selected.
test.each([
  ['the first one at the top of the page', 0, null, 'a'],
  ['the one that has reached the reading line', 210, null, 'b'],
  ['the last one at the end of the page, even if it is short', 500, null, 'c'],
  ['the clicked one while the page scrolls to it', 0, { key: 'c', target: 500, until: 2000 }, 'c'],
  ['the clicked one as long as it is visible', 250, { key: 'c', target: 250, until: 500 }, 'c'],
])('selects the tab of the section that the user is reading: %s', (_, top, lock, key) => {
  const scroll = { top, height: 400, contentHeight: 900 };
  // The 1000 is the current time, on the same clock as `until`. A lock until 2000 still holds, so
  // c is selected although it starts at 600 and the view ends at 400. A lock until 500 has run
  // out, but at position 250 the view reaches down to 650 and still shows the top of c.
  expect(pickReadSection(sections, scroll, lock, 1000)).toBe(key);
});

test('keeps the clicked tab selected until the user scrolls away', () => {
  const lock = { key: 'a', target: 100, until: 500 };
  // The arguments after the lock are the scroll position and the time. At time 400 the lock still
  // runs, so a distance of 200 from the target doesn't end it, because the page may still be
  // moving. At 600 the distance decides: 3 pixels are tolerated, 5 end the lock.
  expect([isLockOver(lock, 300, 400), isLockOver(lock, 103, 600), isLockOver(lock, 105, 600)]).toEqual([
    false,
    false,
    true,
  ]);
});

// A missing stage counts as the first step. Within `summarizing`, the finished parts move the step
// on: once `summary` is there, the step is `action_items`.
test.each([
  [undefined, [], 'saving'],
  ['transcribing', [], 'reading'],
  ['summarizing', [], 'summary'],
  ['summarizing', ['summary'], 'action_items'],
])('when the AI is at stage %s and has finished the parts %j, shows the step %s', (stage, parts, current) => {
  const view = processingStepsView(stage, undefined, parts);
  expect([view.current, view.stuck]).toEqual([current, false]);
  // The current step is given twice, as `current` and as a state in the list of steps, and the two
  // must agree.
  expect(view.steps.find(({ state }) => state === 'current')?.step).toBe(current);
});

test('shows the insight sections of the template instead of the default sections, and hides empty sections', () => {
  const lists = { decisions: ['Yes'], risks: [], themes: ['Rent'] };
  expect(insightSections(lists).map(({ label }) => label)).toEqual(['Decisions', 'Themes']);
  // The template's sections win even if they are all empty. The filled `decisions` and `themes`
  // must not come back as a fallback.
  expect(insightSections({ ...lists, sections: [{ key: 'x', label: 'X', items: [] }] })).toEqual([]);
});

/**
 * Hidden items are already gone from the result of `headerMenuItems`. This also drops the disabled
 * ones and those without a callback, which leaves the keys that can be clicked, in menu order.
 */
const offered = (fields: Partial<NotepadMeeting>, actions: HeaderActions = {}) =>
  headerMenuItems(aNote(1, fields), actions)
    .filter(({ disabled, onSelect }) => !disabled && onSelect)
    .map(({ key }) => key);

test('the menu of a note offers only actions that are possible for the note', () => {
  // The callbacks do nothing, but they must exist, because an item without `onSelect` isn't
  // counted as offered. That is why `copy` and `copy-link` are missing from the expected lists.
  const all = { onAskAiAboutMeeting() {}, onConvertToMeetingNote() {}, onTogglePinned() {}, onOpenInWeb() {} };
  expect(offered({ status: 'processing' }, all)).toEqual(['pin']);
  expect(offered({ status: 'completed' }, all)).toEqual(['ask-ai', 'pin', 'open-in-web']);
  // Being offline disables `ask-ai`, but not `open-in-web`, which depends on the status alone.
  expect(offered({ status: 'completed' }, { ...all, isOnline: false })).toEqual(['pin', 'open-in-web']);
  // The status rule for `ask-ai` applies to AI notes, so a typed note offers it in any status.
  // `convert` is shown here but disabled until the note has text, which the next case adds.
  expect(offered({ has_ai_lifecycle: false }, all)).toEqual(['ask-ai', 'pin']);
  expect(offered({ has_ai_lifecycle: false, notes_html: '<p>a</p>' }, all)).toEqual(['ask-ai', 'convert', 'pin']);
});

const { dispatch } = store;
/**
 * Collects the ids of the requested note bundles in order, as strings. A repeated id means that
 * the note was loaded again.
 */
const asked: string[] = [];
/**
 * Opens a note as the app would. The note has to be in the store first, because the mocked
 * `getMeetingBundle` reads it from there. One `act` around the dispatches lets React render and
 * run effects before the test goes on.
 */
const show = (note: NotepadMeeting) =>
  act(async () => {
    dispatch(meetingUpserted(note));
    dispatch(meetingSelected({ meetingId: note.id, outsideList: true }));
    dispatch(meetingShown({ meetingId: note.id }));
  });

// The tests share one store and one `asked` array, so both are put back before each test. Old
// mocks are restored first, because doing so later would remove the new ones. The credentials
// follow `endSession`, so that each test starts signed in.
beforeEach(() => {
  vi.restoreAllMocks();
  // jsdom has neither `CSS.escape` nor `scrollIntoView`. `String` returns the text unescaped,
  // which is enough for ids without special characters.
  vi.stubGlobal('CSS', { escape: String });
  Element.prototype.scrollIntoView = vi.fn();
  endSession();
  asked.length = 0;
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  vi.spyOn(service, 'getMeetingBundle').mockImplementation(async (_token, id) => {
    asked.push(String(id));
    // Answers with the note as the store holds it, so loading a note doesn't change the fields
    // that a test has set.
    const meeting = store.getState().aiNotepad.meetings.byId.get(id) as NotepadMeeting;
    return { meeting, actionItems: [], transcript: { ready: false, speakers: [], segments: [] } };
  });
  // By default a note has no AI-written parts and no audio. A test that needs them mocks the same
  // method again after this.
  vi.spyOn(service, 'getArtifacts').mockResolvedValue(undefined);
  vi.spyOn(service, 'getAudioOverview').mockRejectedValue(new Error('none'));
  vi.spyOn(service, 'getAudioUrl').mockRejectedValue(new Error('none'));
});

test('loads the open note, and loads it again once the AI has finished writing it', async () => {
  // A `TypeError` is what `fetch` rejects with when the network fails. It applies to the first
  // call only, so the later calls can get a different error.
  const probe = vi.spyOn(service, 'listLinkableAccounts').mockRejectedValueOnce(new TypeError('offline'));
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote('local-1', { has_ai_lifecycle: false, notes_html: '' }));
  // A note with a local id must not be requested from the server.
  expect(asked).toEqual([]);
  await show(aNote(5, { status: 'processing' }));
  expect(document.querySelector('[data-testid="notepad-steps"]')).not.toBeNull();
  await vi.waitFor(() => expect(asked).toEqual(['5']));
  await act(async () => dispatch(meetingStatusUpdated({ meetingId: 5, status: 'completed' })));
  // The second '5' comes from the change from `processing` to `completed`, as the note wasn't
  // selected again.
  expect(asked).toEqual(['5', '5']);

  // After a network error, the customer accounts are requested again when the next note is opened. After a 403 error,
  // they aren't.
  probe.mockRejectedValue(new AiNotepadApiError('forbidden', 'Not connected', { status: 403 }));
  for (const id of [6, 7]) {
    await show(aNote(id, { status: 'completed' }));
    // Waits for the request of each note before the next one is opened. Otherwise note 7 could
    // replace note 6 before the effects of note 6 have run.
    await vi.waitFor(() => expect(asked.at(-1)).toBe(String(id)));
  }
  // One call ended in the network error and one in the 403. A third would mean that note 7 had
  // asked again in spite of the 403.
  expect(probe).toHaveBeenCalledTimes(2);
});

test('loads the open note again after an outage, because a colleague may have changed it', async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { has_ai_lifecycle: false, notes_html: '<p>a</p>' }));
  await vi.waitFor(() => expect(asked).toEqual(['5']));
  // The outage begins and ends in separate `act` calls. In a single one, React could render just
  // the final state, and the component would see no change.
  for (const isFailing of [true, false]) await act(async () => dispatch(failingChanged({ isFailing })));
  expect(asked).toEqual(['5', '5']);
});

// The second column lists the notes to open after the missed event: either away to note 6 and back
// to 5, or none, in which case the test reconnects instead.
test.each([
  ['the note is opened again', [6, 5]],
  ['the connection is back', []],
])('after a missed push event, shows the audio overview as soon as %s', async (_, opened) => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'completed' }));
  vi.spyOn(service, 'listMeetings').mockResolvedValue({ meetings: [] } as never);
  dispatch(audioOverviewGenerateStarted({ meetingId: 5 }));
  // Until here the request for the audio overview is rejected, so only a request made from now on
  // can find the finished one. The store still says that it is being generated.
  vi.spyOn(service, 'getAudioOverview').mockResolvedValue({ available: true, url: 'https://a/1' } as never);
  for (const id of opened) await show(aNote(id, { status: 'completed' }));
  if (opened.length === 0) await act(() => dispatch(notepadReconnectedAsync()));
  await vi.waitFor(() => expect(selectAudioOverviewStatus(store.getState(), 5)).toBe('ready'));
});

// The columns are the title, the saved text, the unsaved draft, and the number of separate title
// elements. The title is left out if it matches the first line of the saved text or of the draft,
// or if it is the beginning of the draft's first line, as 'Ro' is of 'Rooms'.
test.each([
  ['a title that the text doesn’t contain', 'Plan', '<h1>Rooms</h1>', '<h1>Rooms</h1>', 1],
  ['no second title while the text is being saved', 'Rooms', '', '<h1>Rooms</h1>', 0],
  ['no second title while a new title is being saved', 'Rooms', '<h1>Rooms</h1>', '<h1>Rooms in May</h1>', 0],
  ['no half-typed first line while the rest is being saved', 'Ro', '', '<h1>Rooms</h1>', 0],
])('a typed note shows %s', async (_, title, saved, draft, count) => {
  // The draft is stored before the note is shown, so the first render already has both texts to
  // compare with the title.
  dispatch(noteDraftChanged({ meetingId: 5, draft }));
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { has_ai_lifecycle: false, title, notes_html: saved }));
  expect(document.querySelectorAll('#notepad-title')).toHaveLength(count);
});

test('a typed note whose first line somebody has changed shows its title only once', async () => {
  await pageForTest()(<MeetingDetailContainer />);
  const note = aNote(5, { has_ai_lifecycle: false, title: 'Rooms in May', notes_html: '<h1>Rooms</h1>' });
  await show(note);
  // Searches the page on each call, because the title element comes and goes as the text changes.
  const titles = () => document.querySelectorAll('#notepad-title').length;
  expect(titles()).toBe(1);
  // The id is the same, so this updates the open note. Its first line now equals the title, and
  // the separate title must disappear.
  await show({ ...note, notes_html: '<h1>Rooms in May</h1>' });
  expect(titles()).toBe(0);
});

test('a request to show a transcript line opens the transcript, unless the line belongs to another note', async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'completed' }));
  const ask = (meetingId: number) =>
    act(async () => dispatch(transcriptFocusRequested({ meetingId, seq: 1, text: '' })));
  // Note 5 is open, so a request for note 6 must leave the drawer closed.
  await ask(6);
  expect(store.getState().aiNotepad.transcriptDrawer.open).toBe(false);
  await ask(5);
  expect(document.querySelector('[data-testid="notepad-transcript"]')).not.toBeNull();
  // Opening a transcript closes the AI panel. A typed note has no transcript, so the panel stays open.
  await show(aNote(7, { has_ai_lifecycle: false, title: 'Milk', notes_html: '' }));
  await act(async () => dispatch(askAiPanelToggled(true)));
  await ask(7);
  // The request must also be cleared. If it stayed in the store, it could still take effect later.
  expect(store.getState().aiNotepad).toMatchObject({ askAiPanelOpen: true, transcriptFocus: null });
  expect(document.querySelector('h1')?.textContent).toBe('Milk');
});

test('keeps the editor of a typed note when a colleague turns it into an AI note', async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { has_ai_lifecycle: false, notes_html: '<p>Milk</p>' }));
  const editor = document.querySelector('[role="textbox"]') as HTMLElement;
  expect(editor.textContent).toBe('Milk');
  // Changes the record of the open note without selecting it again, as an update from elsewhere
  // would.
  await act(async () => dispatch(meetingUpserted(aNote(5, { has_ai_lifecycle: true, status: 'processing' }))));
  expect(document.querySelector('[data-testid="notepad-steps"]')).not.toBeNull();
  // `toBe` compares the element itself. A new editor with the same text would fail here, and would
  // cost the user the caret and the undo history.
  expect(document.querySelector('[role="textbox"]')).toBe(editor);
});

/**
 * Selects the open note again and asks for the keyboard focus in its text. The editor gets the
 * focus without a pointer event, which the tests below must tell apart from a click.
 */
const giveCaretBack = () => dispatch(meetingSelected({ meetingId: 5, outsideList: true, focusNote: true }));

// The second column is what happens before the result arrives, and the third is whether a click
// into the text follows it. A click takes back the permission given by `allowEditorReplacement`.
test.each([
  ['the result replaces the editor if the user has requested it', allowEditorReplacement, false],
  ['the editor stays if the user has clicked into the text since the request', allowEditorReplacement, true],
  ['the result replaces the editor if the text got the keyboard focus without a click', giveCaretBack, false],
])('when the AI has turned a typed note into an outline, %s', async (_, begin, isClicked) => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'completed', notes_html: '<p>Milk</p>' }));
  const editor = document.querySelector('[aria-label="Note"] [role="textbox"]') as HTMLElement;
  editor.focus();
  await act(async () => void begin());
  // React listens at the root of the page, so the event has to bubble to reach its handlers.
  if (isClicked) await act(async () => editor.dispatchEvent(new Event('pointerdown', { bubbles: true })));
  const block: OutlineBlock = { id: 'b', kind: 'summary', text: 'Buy milk.', source: 'ai', anchors: [] };
  const outline = { version: 1, blocks: [block] };
  const summary = { id: 's', meeting_id: '5', type: 'summary', content: 'Buy it.', status: 'ready' } as const;
  const sections = { summary, decisions: [], risks: [], themes: [], outline };
  await act(async () => dispatch(artifactsReady({ meetingId: 5, ...sections })));
  // `editor` still refers to the old element, and `isConnected` tells whether that element is in
  // the page. It must stay exactly in the case with the click.
  expect(editor.isConnected).toBe(isClicked);
  // The outline would replace the summary's editor as soon as this editor gets the keyboard focus.
  expect(document.querySelector('[aria-label="Edit section"]')).toBeNull();
  // When the AI rewrites the note, the editor replaces the outline, but doesn't take the keyboard focus.
  await act(async () => dispatch(meetingStatusUpdated({ meetingId: 5, status: 'processing' })));
  // `document.body` is the active element when nothing has the focus. After a click the old editor
  // has kept the focus, so the comparison is false; without one, the new editor must not have
  // taken it.
  expect(document.activeElement === document.body).toBe(!isClicked);
});

test('the outline does not replace the editor while the user thinks about the next line of a recorded meeting', async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'completed', notes_html: '<p>Milk</p>' }));
  const editor = document.querySelector('[aria-label="Note"] [role="textbox"]') as HTMLElement;
  editor.focus();
  // The last key is Enter, so the user has started a line but not written it yet. In the test
  // above, `giveCaretBack` alone lets the outline in; here the keys pressed before it must prevent
  // that.
  for (const key of ['a', 'Enter']) redirectKey(new KeyboardEvent('keydown', { key }));
  // When a recording has ended by itself, the note gets a new editor, which takes the keyboard focus.
  await act(async () => void giveCaretBack());
  const block: OutlineBlock = { id: 'b', kind: 'summary', text: 'Buy milk.', source: 'ai', anchors: [] };
  const sections = { summary: null, decisions: [], risks: [], themes: [], outline: { version: 1, blocks: [block] } };
  await act(async () => dispatch(artifactsReady({ meetingId: 5, ...sections })));
  expect(editor.isConnected).toBe(true);
  // The outline also waits while the user renames the note. It appears when they turn to something else.
  const isKept = [];
  // The first selector is a button in the note's header, where the note is renamed, and the second
  // lies in another section of the page.
  for (const selector of ['article > header button', '#ai-section-action_items button']) {
    await act(async () => document.querySelector<HTMLElement>(selector)?.focus());
    // Gives a slightly delayed replacement 50 ms to happen. Without the wait, the first check
    // could pass just because it came too early.
    await act(async () => void (await new Promise((resolve) => setTimeout(resolve, 50))));
    isKept.push(editor.isConnected);
  }
  expect(isKept).toEqual([true, false]);
});

test('the outline does not replace the text while the user renames the note, because they may continue the text', async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'completed', notes_html: '<p>Milk</p>' }));
  // The editor isn't focused in this test, so it is the renaming alone that has to hold the
  // outline back.
  const editor = document.querySelector('[aria-label="Note"] [role="textbox"]') as HTMLElement;
  await act(async () => document.querySelector<HTMLElement>('article > header h2 button')?.click());
  // Makes sure that the click has opened the title field and moved the focus there. Otherwise the
  // rest would prove nothing about renaming.
  expect(document.activeElement?.matches('input')).toBe(true);
  const block: OutlineBlock = { id: 'b', kind: 'summary', text: 'Buy milk.', source: 'ai', anchors: [] };
  const sections = { summary: null, decisions: [], risks: [], themes: [], outline: { version: 1, blocks: [block] } };
  await act(async () => dispatch(artifactsReady({ meetingId: 5, ...sections })));
  expect(editor.isConnected).toBe(true);
});

test('when the AI finishes a meeting during an outage, the editor stays while the user is typing in it', async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  vi.spyOn(service, 'getMeetingBundle').mockRejectedValue(new TypeError('offline'));
  const artifacts = vi.spyOn(service, 'getArtifacts').mockRejectedValue(new TypeError('offline'));
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'processing', notes_html: '<p>Milk</p>' }));
  // The attempt to load the AI-written parts must have been made before the status changes, so
  // that the meeting is completed while these parts are missing.
  await vi.waitFor(() => expect(artifacts).toHaveBeenCalled());
  const editor = document.querySelector('[aria-label="Note"] [role="textbox"]') as HTMLElement;
  // The changed draft stands for the typing. The editor has no focus here, so the unsaved text
  // itself has to keep it in place.
  await act(async () => dispatch(noteDraftChanged({ meetingId: 5, draft: '<p>Milk and</p>' })));
  await act(async () => dispatch(meetingStatusUpdated({ meetingId: 5, status: 'completed' })));
  expect(editor.isConnected).toBe(true);
});

test('if the AI-written parts of a meeting cannot be loaded, the user can retry, and read their own text', async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  const note = aNote(5, { status: 'completed', notes_html: '<p>Milk</p>' });
  // The bundle fails, while the note, its action items and its transcript can be read one by one.
  // That leaves the AI-written parts as the ones that can't be loaded.
  vi.spyOn(service, 'getMeetingBundle').mockRejectedValue(new Error('500'));
  vi.spyOn(service, 'getMeeting').mockResolvedValue(note);
  vi.spyOn(service, 'listActionItems').mockResolvedValue([]);
  vi.spyOn(service, 'getTranscript').mockResolvedValue({ ready: true, speakers: [], segments: [] });
  const artifacts = vi.spyOn(service, 'getArtifacts').mockRejectedValue(new Error('500'));
  await pageForTest()(<MeetingDetailContainer />);
  await show(note);
  await vi.waitFor(() => expect(artifacts).toHaveBeenCalled());
  // The order matters: the user's own text comes first, and the Retry button follows it.
  await vi.waitFor(() => expect(document.querySelector('article')?.textContent).toMatch(/Milk.*Retry/));
});

// The columns are the text on the server, the draft, and the copied texts. In the second case the
// draft is an empty string, which must count as a draft. Treating it as missing would copy the
// deleted 'Milk'.
test.each([
  ['includes text that the server does not have yet', '', '<p>Milk</p>', [expect.stringMatching(/## Notes\n\nMilk$/)]],
  ['copies nothing if the user has just deleted all text', 'Milk', '', []],
])('copying a note %s', async (_, notes, draft, copied) => {
  const copy = vi.spyOn(clipboard, 'copyToClipboard').mockResolvedValue();
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { has_ai_lifecycle: false, notes_html: notes && `<p>${notes}</p>`, notes }));
  await act(async () => dispatch(noteDraftChanged({ meetingId: 5, draft })));
  await act(async () => document.querySelector<HTMLElement>('[aria-label="More actions"]')?.click());
  // The menu appears some time after the click. The `expect` inside throws as long as there are no
  // items, which makes `waitFor` try again.
  const entries = await vi.waitFor(() => {
    const found = [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')];
    expect(found).not.toEqual([]);
    return found;
  });
  await act(async () => entries.find(({ textContent }) => textContent === 'Copy notes')?.click());
  // `flat` joins the arguments of all calls, so an empty list means that nothing was copied, and a
  // single text means exactly one call.
  expect(copy.mock.calls.flat()).toEqual(copied);
});

test("while the user's latest text can't be saved, it is shown above the AI outline", async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'completed', notes_html: '<p>The tent costs 300</p>' }));
  const summary: OutlineBlock = { id: 'b', kind: 'summary', text: 'A fair.', source: 'ai', anchors: [] };
  const outline = { version: 1, blocks: [summary] };
  const sections = { summary: null, decisions: [], risks: [], themes: [], outline };
  await act(async () => dispatch(artifactsReady({ meetingId: 5, ...sections })));
  const text = () => document.body.textContent;
  // Once the outline is there, the user's own text is hidden. This shows that its later return is
  // caused by the failed saving.
  expect(text()).not.toContain('The tent');
  // Two things come together here: a save of note 5 is waiting in the outbox, and the server can't
  // be reached.
  await act(async () => {
    dispatch(outboxSynced({ entries: [{ kind: 'note_save', meetingId: 5 } as OutboxEntry] }));
    dispatch(failingChanged({ isFailing: true }));
  });
  await vi.waitFor(() => expect(text()).toMatch(/The tent.*A fair/));
  // The store is shared between tests, so the outage is ended here.
  await act(async () => dispatch(failingChanged({ isFailing: false })));
});

test('the user can edit key insights only when all their sections could be parsed', async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'completed', can_edit: true }));
  const content = { summary: null, decisions: [], risks: [], themes: [], outline: null };
  const edits = async (...sections: ArtifactSection[]) => {
    await act(async () => dispatch(artifactsReady({ meetingId: 5, ...content, sections })));
    // The item must be visible in both cases. Otherwise a count of 0 could simply mean that
    // nothing was rendered.
    expect(document.body.textContent).toContain('Rent a tent');
    return document.querySelectorAll('#ai-section-key_insights [aria-label^="Edit"]').length;
  };
  // The second section has no key, label or items, which is how a section that couldn't be parsed
  // arrives.
  const [known, unread] = [
    { key: 'a', label: 'A', items: ['Rent a tent'] },
    { key: '', label: '', items: [] },
  ];
  // The calls run one after the other, so the second list replaces the first. One unparsed section
  // removes the edit button from the readable one too, hence 1 and then 0.
  expect([await edits(known), await edits(known, unread)]).toEqual([1, 0]);
});

test('a meeting that is stored only on this device has a transcript, and Retry saves it', async () => {
  const post = vi.spyOn(transactions, 'postRequest').mockRejectedValue(new Error('offline'));
  const facts = { title: 'Fair', titleIsStandIn: false, startedAt: 0, endsAt: null, calendarEventId: null };
  const pending = { transcript: 'Them: hello', segments: [] };
  // The recording is stored under the same id, 'local-9', as the note shown below, which is how
  // the two are connected.
  savedRecordings.keepRecording({
    noteId: 'local-9',
    ...facts,
    calendarProvider: null,
    notebookId: null,
    html: '',
    pending,
  });
  await pageForTest()(<MeetingDetailContainer />);
  const line = { id: 's1', source: 'system' as const, text: 'hello', atMs: 0 };
  vi.spyOn(savedRecordings, 'loadTranscriptLines').mockResolvedValue([line]);
  // The drawer is opened before the note, so the transcript has to load as soon as the note is
  // shown.
  await act(async () => dispatch(transcriptDrawerToggled(true)));
  await show(aNote('local-9', { status: 'failed', can_edit: false }));
  const transcript = () => document.querySelector('[data-testid="notepad-transcript"]')?.textContent;
  await vi.waitFor(() => expect(transcript()).toContain('hello'));
  const retry = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Retry');
  await act(async () => retry?.click());
  // Retry sends the stored transcript, 'Them: hello', and not the text of the displayed line,
  // which is just 'hello'.
  await vi.waitFor(() => expect(post.mock.calls[0]?.[1]).toMatchObject({ text: 'Them: hello' }));
});

// The second column selects the field that has the keyboard focus when the search starts. With
// null, nothing has it.
test.each([
  ['closes the open note', null],
  ['leaves the note open in which the user is typing again', '[contenteditable="true"]'],
  ['leaves the note open about which the user is asking the AI', 'textarea'],
])('a search that loads slowly %s', async (_, field) => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { has_ai_lifecycle: false, notes_html: '<p>Stove</p>' }));
  await act(async () => dispatch(askAiPanelToggled(true)));
  if (field) document.querySelector<HTMLElement>(field)?.focus();
  else (document.activeElement as HTMLElement).blur();
  await act(async () => {
    // Unlike `show`, this doesn't pass `outsideList`, so the note depends on the list, and a
    // search result without it can close it.
    dispatch(meetingSelected({ meetingId: 5 }));
    dispatch(listViewChanged({ selection: { kind: 'view', key: 'all' }, query: 'tent' }));
  });
  const note = () => document.querySelector('article');
  // The results aren't there yet, so the note must stay open in all three cases.
  expect(note()).not.toBeNull();
  // The result has the same query as the search and contains note 6 but not the open note 5.
  const found = { meetings: [aNote(6)], page: 1, hasMore: false, scope: { q: 'tent' } };
  await act(async () => dispatch(meetingsLoaded(found)));
  expect(note() !== null).toBe(field !== null);
});

test("asks before the AI replaces the user's changes", async () => {
  vi.spyOn(service, 'listLinkableAccounts').mockResolvedValue([]);
  const versions = vi.spyOn(service, 'getSectionVersions');
  // One version with the type `manual` is enough to count as a change by the user.
  versions.mockResolvedValue({ versions: [{ change_type: 'manual' }] } as never);
  // The request fails, so the note keeps its content and 'Redo notes' can be pressed again further
  // down.
  const regenerate = vi.spyOn(service, 'regenerate').mockRejectedValue(new Error('offline'));
  await pageForTest()(<MeetingDetailContainer />);
  await show(aNote(5, { status: 'completed' }));
  // Compares the whole label, so 'Start over' doesn't match 'Start over anyway'. If there is no
  // such button, nothing is clicked, and a later expectation fails.
  const press = async (text: string) => {
    const found = [...document.querySelectorAll('button')].find((button) => button.textContent === text);
    await act(async () => found?.click());
  };
  await press('Redo notes');
  await press('Start over');
  // The question must appear before anything is sent, so the number of requests is still 0.
  expect([document.body.textContent?.includes('Replace your edits?'), regenerate.mock.calls.length]).toEqual([true, 0]);
  await press('Start over anyway');
  expect(regenerate).toHaveBeenCalledOnce();

  // In an outline, the AI keeps the user's changes, so the app doesn't ask about them.
  const outline = { version: 1, blocks: [{ id: 'a', kind: 'summary', text: 'S', source: 'ai', anchors: [] }] };
  const content = { summary: null, decisions: [], risks: [], themes: [], outline };
  await act(async () => dispatch(artifactsReady({ meetingId: 5, ...content } as never)));
  await press('Redo notes');
  await press('Start over');
  // The first request came after the confirmation. The second is sent by 'Start over' directly.
  expect(regenerate).toHaveBeenCalledTimes(2);
});

test('loads a missing part of the note once the app is online again', async () => {
  const read = vi.spyOn(service, 'getMeetingBundle').mockRejectedValue(new Error('down'));
  // Marks note 5 as not fully loaded, which is the state that `UnloadedPart` is meant for.
  store.dispatch(noteReadingSettled({ meetingId: 5, isUnread: true }));
  const setOnline = (isOnline: boolean) =>
    act(async () => void store.dispatch(navigationSliceActions.setOnlineStatus(isOnline)));
  // The app goes offline before the component is rendered, so the later change to online is what
  // triggers the request.
  await setOnline(false);
  await pageForTest()(<UnloadedPart meetingId={5} offlineText="" />);
  expect(read).not.toHaveBeenCalled();
  await setOnline(true);
  // The request fails, and the failure must not start another one at once.
  expect(read).toHaveBeenCalledOnce();
});
