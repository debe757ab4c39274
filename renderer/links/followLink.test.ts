// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { listViewChanged } from '../aiNotepad/aiNotepadSlice';
import { selectShownMeeting } from '../aiNotepad/selectors/meetingSelectors';
import { aiNotepadService } from '../aiNotepad/service/aiNotepadService';
import { aNote } from '../aiNotepad/testRecords';
import { authSliceActions } from '../auth/authSlice';
import { bootstrapLoaded } from '../bootstrap/desktopBootstrapSlice';
import { store } from '../foundation/store/store';
import * as browser from '../foundation/utils/openInBrowser';
import { followLink } from './useInAppLinkRouter';

const { dispatch, getState } = store;
/**
 * Takes the place of `openInBrowser`, so that the tests can see which addresses would leave the
 * app.
 */
const opened = vi.fn(async () => {});

// All tests share the one real store, so the account, the access rights and the recorded calls are
// set up again before each of them.
beforeEach(() => {
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setDomainUrl({ url: 'acme.example.com' }));
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // The tests depend on this mix: `people` is not accessible, so its link must go to the browser,
  // while the calendar and notepad links can open in the app.
  const apps = [
    { key: 'calendar', accessible: true },
    { key: 'people', accessible: false },
    { key: 'ai_notepad', accessible: true },
  ];
  dispatch(bootstrapLoaded({ rail: { landing: null, apps }, business: { name: 'A' } } as never));
  opened.mockClear();
  vi.spyOn(browser, 'openInBrowser').mockImplementation(opened as never);
});

it('opens a link in the app if the user has access to its target', async () => {
  await dispatch(followLink('/apps/calendar/events/42?occurrence_id=7'));
  expect(getState().navigation.showCalendarPanel).toBe(true);
  // The account joins the domain and the user ID from the setup. The occurrence ID is also 7, but
  // it comes from the query of the link.
  expect(getState().calendar).toMatchObject({
    account: 'acme.example.com:7',
    intent: { eventId: '42', occurrenceId: '7' },
  });
  expect(opened).not.toHaveBeenCalled();
});

it('opens a note that is new to this device, whatever list the notepad shows', async () => {
  // Starts from a list of another kind than `view`, so that the last check proves that following
  // the link changed the list.
  dispatch(listViewChanged({ selection: { kind: 'surface', key: 'my_action_items' } }));
  vi.spyOn(aiNotepadService, 'getMeeting').mockResolvedValue(aNote(5));
  await dispatch(followLink('/apps/ai-notepad/meetings/5'));
  // Waits for the note, because it may be shown only after the dispatch has finished.
  await vi.waitFor(() => expect(selectShownMeeting(getState())?.id).toBe(5));
  expect(getState().aiNotepad).toMatchObject({ selectedOutsideList: true, listView: { selection: { kind: 'view' } } });
});

it('opens a link in the browser if the user can’t open its target in the app, and ignores links that don’t lead to a web page', async () => {
  await dispatch(followLink('/people'));
  // The calendar is accessible, so here it is the second argument that sends the link to the
  // browser.
  await dispatch(followLink('/apps/calendar', 'browser'));
  for (const link of ['mailto:ann@acme.example.com', 'javascript:alert(1)', 'http://'])
    await dispatch(followLink(link));
  // Comparing the complete list of calls also proves that none of the three links in the loop was
  // opened.
  expect(opened.mock.calls.map(([address]: unknown[]) => new URL(String(address)).pathname)).toEqual([
    '/people',
    '/apps/calendar',
  ]);
  expect(getState().navigation).toMatchObject({ showPeoplePanel: false, showCalendarPanel: false });
});
