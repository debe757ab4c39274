// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { Conf } from '../../foundation/config/Conf';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { configLoaded, meetingUpserted, sectionDraftChanged } from '../aiNotepadSlice';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { SectionEditControls } from './SectionEditControls';

// The editor calls these functions, which jsdom doesn't have.
Range.prototype.getBoundingClientRect = () => new DOMRect();
// This `escape` only turns its argument into a string. A selector built with it is therefore
// correct just for values without special characters.
vi.stubGlobal('CSS', { escape: String });

const { dispatch, getState } = store;
const groups = [{ key: 'risks', label: 'Risks', items: ['Rain'] }];

// The tests share one store, so each starts with a reset. The login and note 5 are put in after
// it, because the tests below work on that note.
beforeEach(() => {
  vi.restoreAllMocks();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(meetingUpserted(aNote(5, { status: 'completed' })));
});

/**
 * Renders the bar, the editor and the panel together, so `press` can reach the buttons of all
 * three. The meeting ID 5 must match the note from `beforeEach` and the key in `draftOf`.
 */
const show = (artifactType: 'summary' | 'key_insights', content: string | typeof groups) =>
  pageForTest()(
    <SectionEditControls meetingId={5} artifactType={artifactType} content={content} hasContent>
      {({ bar, editor, panel }) => (
        <>
          {bar}
          {editor}
          {panel}
        </>
      )}
    </SectionEditControls>,
  );
/**
 * Clicks the last button whose whole text or title is `name`, so a button further down the page
 * wins over an earlier one with the same name. If there is none, nothing happens and no error is
 * thrown: a wrong name shows up only in a later expectation.
 */
const press = (name: string) =>
  act(async () => {
    const buttons = [...document.querySelectorAll('button')];
    buttons.findLast((button) => [button.textContent, button.title].includes(name))?.click();
  });
/**
 * Gives undefined if the store has no entry for the section. `toBeNull` therefore also checks that
 * the entry exists, and that only its draft is empty.
 */
const draftOf = (section: string) => getState().aiNotepad.sectionEditByKey[`5:${section}`]?.draft;

// `textContent` joins lines without a separator, so the heading "Plan" and the bullet "mine"
// become `Planmine`. In the second row, "Risks" is the label from `groups`, but `next_steps` has
// no group there, so its heading is made from the key.
test.each([
  ['summary', 'summary', 'Old', '# Plan\n\n- mine', 'Planmine'],
  [
    'key_insights',
    'insights',
    groups,
    '{"risks":["Rain","Snow"],"next_steps":["Call"]}',
    'RisksRainSnownext stepsCall',
  ],
] as const)(
  'when the user reopens the editor of the %s, the unsaved text is still there',
  async (type, section, content, draft, shown) => {
    // The draft is in the store before the first render, and no button is pressed. The editor has
    // to open because of the draft alone, and show it instead of `content`.
    dispatch(sectionDraftChanged({ meetingId: 5, section, draft }));
    await show(type, content as string);
    expect(document.querySelector('[role="textbox"]')?.textContent).toBe(shown);
  },
);

test('asks the user before discarding changes to a section', async () => {
  await show('summary', 'Old');
  await press('Edit section');
  // The same button closes the editor again. Nothing has been changed yet, so the draft is gone
  // without a question.
  await press('Edit section');
  expect(draftOf('summary')).toBeNull();
  await press('Edit section');
  await act(async () => dispatch(sectionDraftChanged({ meetingId: 5, section: 'summary', draft: 'Old and new' })));
  // Now the draft differs from the content, so this click only leads to the question. The draft
  // has to survive until "Discard changes" is pressed.
  await press('Cancel');
  expect(draftOf('summary')).toBe('Old and new');
  await press('Discard changes');
  expect(draftOf('summary')).toBeNull();
});

test('asks the user before an earlier version replaces unsaved text', async () => {
  const version = { id: 1, version_number: 1, change_type: 'manual', changed_by: null, content_preview: 'First' };
  const versions = [{ ...version, id: 2, version_number: 2 }, version];
  vi.spyOn(service, 'getSectionVersions').mockResolvedValue({ versions } as never);
  // The expectations only count calls, so it doesn't matter that the request fails.
  const restore = vi.spyOn(service, 'restoreSectionVersion').mockRejectedValue(new Error('down'));
  await show('summary', 'Old');
  await press('Edit section');
  await act(async () => dispatch(sectionDraftChanged({ meetingId: 5, section: 'summary', draft: 'Old and new' })));
  await press('More actions');
  await press('Version history');
  await vi.waitFor(() => expect(document.body.textContent).toContain('First'));
  await press('Restore');
  // Checked between the two clicks: without this, the test would also pass if "Restore" sent the
  // request at once and the question came too late.
  expect(restore).not.toHaveBeenCalled();
  await press('Discard changes');
  expect(restore).toHaveBeenCalledOnce();
});

test('shows times of earlier versions such as 15:30 if the company has chosen them', async () => {
  // With a fixed time zone, the expected text doesn't depend on the computer that runs the test.
  Conf.Get().merge({ TimeFormat: '24HRS', UserTimeZone: 'UTC' });
  const version = { id: 1, version_number: 1, change_type: 'manual', created_at: '2027-01-02T15:30:00Z' };
  vi.spyOn(service, 'getSectionVersions').mockResolvedValue({ versions: [version] } as never);
  await show('summary', 'Old');
  await press('More actions');
  await press('Version history');
  await vi.waitFor(() => expect(document.body.textContent).toContain('Jan 2, 2027, 15:30'));
  // `beforeEach` has no step for `Conf`, so the values are taken back here. Otherwise, the tests
  // below would run with them.
  Conf.Get().merge({ TimeFormat: undefined, UserTimeZone: undefined });
});

test('instructions for the AI are kept while the user looks at another section', async () => {
  dispatch(configLoaded({ content_revision_enabled: true }));
  // Undefined means that there is no field at all, while an open but empty field would give an
  // empty string.
  const typed = () => document.querySelector('textarea')?.value;
  await show('summary', 'Old');
  await press('Rewrite');
  await press('With my instructions…');
  await press('Reorganize into Goals, Success Measures and Risks');
  // Removes the elements of the first section, so that `typed` can't find its field after the next
  // `show`.
  document.body.replaceChildren();
  await show('key_insights', groups);
  expect(typed()).toBeUndefined();
  await show('summary', 'Old');
  expect(typed()).toMatch(/^Reorganize/);
  // Cancelling must also forget the text. If it only hid the field, the next `show` would bring
  // the instructions back, as it did above.
  await press('Cancel');
  await show('summary', 'Old');
  expect(typed()).toBeUndefined();
});

test('a second click does not start a second rewrite while the app checks for edits by the user', async () => {
  dispatch(configLoaded({ content_revision_enabled: true }));
  // Collects the functions that answer the version requests. The check for edits stays open until
  // the test calls them, which leaves time for a second click.
  const responses: Array<() => void> = [];
  vi.spyOn(service, 'getSectionVersions').mockImplementation(
    () => new Promise((resolve) => responses.push(() => resolve({ versions: [] } as never))),
  );
  const revise = vi.spyOn(service, 'reviseMeetingSection').mockResolvedValue({ kind: 'accepted' } as never);
  await show('summary', 'Old');
  await press('Rewrite');
  await press('With my instructions…');
  await press('Reorganize into Goals, Success Measures and Risks');
  await press('Rewrite with AI');
  // A disabled field would lose the keyboard focus.
  expect(document.querySelector('textarea')?.disabled).toBe(false);
  await press('Rewrite with AI');
  // Answers all requests, including one that a second click might have caused. A second rewrite
  // would then go ahead too and be counted below.
  await act(async () => {
    for (const respond of responses) respond();
  });
  expect(revise).toHaveBeenCalledOnce();
});

test('the error of a failed rewrite is gone when the user opens the instructions for the AI again', async () => {
  dispatch(configLoaded({ content_revision_enabled: true }));
  // The version check succeeds, so the error can only come from the rewrite itself.
  vi.spyOn(service, 'getSectionVersions').mockResolvedValue({ versions: [] } as never);
  vi.spyOn(service, 'reviseMeetingSection').mockRejectedValue(new Error('down'));
  await show('summary', 'Old');
  const open = async () => {
    await press('Rewrite');
    await press('With my instructions…');
  };
  const hasError = () => document.body.textContent?.includes("Couldn't rewrite this section.");
  await open();
  await press('Reorganize into Goals, Success Measures and Risks');
  await press('Rewrite with AI');
  // Waits until the error is really there. Otherwise, its absence at the end would prove nothing.
  await vi.waitFor(() => expect(hasError()).toBe(true));
  await press('Cancel');
  await open();
  expect(hasError()).toBe(false);
});

test('after the user has cancelled instructions for the AI, the Rewrite button has the keyboard focus again', async () => {
  dispatch(configLoaded({ content_revision_enabled: true }));
  await show('summary', 'Old');
  await press('Rewrite');
  // `click()` doesn't move the focus, so the test moves it into the menu itself, as a keyboard
  // user would. The focus then has to be brought back to the button.
  document.querySelector<HTMLElement>('[role="menuitem"]')?.focus();
  await press('With my instructions…');
  await press('Cancel');
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Rewrite'));
});

test('if the earlier versions of a section can’t be loaded, shows an error instead of an empty list', async () => {
  const read = vi.spyOn(service, 'getSectionVersions').mockRejectedValue(new Error('down'));
  await show('summary', 'Old');
  await press('More actions');
  await press('Version history');
  const said = () => document.body.textContent ?? '';
  await vi.waitFor(() => expect(said()).toContain("This couldn't be loaded."));
  // This comes after the wait for the error. Before the answer arrived, the text for an empty list
  // could be missing for another reason.
  expect(said()).not.toContain('No earlier versions yet');
  // The next request succeeds with no versions, so the same view must now show the text for an
  // empty list.
  read.mockResolvedValue({ versions: [] } as never);
  await press('Try again');
  await vi.waitFor(() => expect(said()).toContain('No earlier versions yet'));
});
