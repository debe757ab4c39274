// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import * as toasts from '../../foundation/utils/showToast';
import { meetingUpserted, zedavCsAvailable } from '../aiNotepadSlice';
import type { LinkableAccount } from '../records/accountRecords';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { CustomerAccountModal } from './CustomerAccountModal';
import { LogActivityModal } from './LogActivityModal';

const { dispatch, getState } = store;
/**
 * The second account has neither a name nor a mine flag, so it is listed as "2" in the group of
 * other accounts.
 */
const known: LinkableAccount[] = [
  { id: 1, name: 'Alpine', mine: true },
  { id: 2, name: null },
];
/**
 * The text must match in full. Despite the cast, the result is undefined if no button matches,
 * which one test relies on.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name) as HTMLButtonElement;
/**
 * The async act lets promises and state updates settle before the test goes on.
 */
const click = (name: string) => act(async () => button(name).click());
const rows = () => [...document.querySelectorAll('[data-arrow-row]')].map(({ textContent }) => textContent);
async function type(words: string) {
  const input = document.querySelector('[role=dialog] input') as HTMLInputElement;
  await act(async () => {
    // React puts its own value property on the input to track changes. Calling the prototype's
    // setter goes around it; with a plain assignment React would see no difference and ignore the
    // input event.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, words);
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
}

let toast: ReturnType<typeof vi.spyOn>;
// The store is shared by the tests, so each starts by ending the session and resetting the state.
// Signing in and adding the accounts come afterwards, or the reset could wipe them out. The toast
// spy is likewise created after the old mocks are restored.
beforeEach(() => {
  vi.restoreAllMocks();
  endSession();
  dispatch({ type: 'navigation/resetStates' });
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  dispatch(zedavCsAvailable({ accounts: known }));
  toast = vi.spyOn(toasts, 'showToast').mockReturnValue('');
});

test('links a note to a customer account that was found by a search, and ignores late results of earlier searches', async () => {
  dispatch(meetingUpserted(aNote(5)));
  // Holds the resolver of each search under its query, so that the test decides when a search is
  // answered and in which order.
  const resolvers = new Map<string, (found: LinkableAccount[] | undefined) => void>();
  vi.spyOn(service, 'listLinkableAccounts').mockImplementation(
    (_token, query) => new Promise((resolve) => resolvers.set(query ?? '', resolve)),
  );
  const link = vi
    .spyOn(service, 'linkMeetingAccount')
    .mockResolvedValue(aNote(5, { account: { id: 3, name: 'Sierra' } }));
  const onClose = vi.fn();
  await pageForTest()(<CustomerAccountModal meetingId={5} isOpen onClose={onClose} />);
  expect(rows()).toEqual(['Alpine', '2']);
  await type('a');
  // The request need not start at once after typing, so the test waits until the service has been
  // called.
  await vi.waitFor(() => expect(resolvers.has('a')).toBe(true));
  await type('');
  // This answer belongs to a query that has since been cleared. If it were used, its empty result
  // would replace the two known accounts.
  await act(async () => resolvers.get('a')?.([]));
  expect(rows()).toEqual(['Alpine', '2']);
  await type('down');
  await vi.waitFor(() => expect(resolvers.has('down')).toBe(true));
  // An undefined answer stands for a failed search, unlike an empty list, which means that nothing
  // was found.
  await act(async () => resolvers.get('down')?.(undefined));
  expect(document.body.textContent).toContain("Couldn't load accounts.");
  await type('s');
  await vi.waitFor(() => expect(resolvers.has('s')).toBe(true));
  await act(async () => resolvers.get('s')?.([{ id: 3, name: 'Sierra', domain: 'sierra.example' }]));
  // The note has no account and no row has been clicked, so there is nothing to link yet.
  expect(button('Link account').disabled).toBe(true);
  // A row's text is the name directly followed by the domain, with no space between them.
  await click('Sierrasierra.example');
  await click('Link account');
  expect(link).toHaveBeenCalledExactlyOnceWith('t', 5, 3);
  expect([selectMeetingById(getState(), 5)?.account?.name, onClose.mock.calls.length]).toEqual(['Sierra', 1]);
});

test('a user who may not link notes to customer accounts can still try to unlink one, and sees the error from the server after confirming', async () => {
  dispatch(meetingUpserted(aNote(5, { account: { id: 9, name: '' }, can_change_notebook: false })));
  const unlink = vi
    .spyOn(service, 'unlinkMeetingAccount')
    .mockRejectedValue(new AiNotepadApiError('locked', 'Locked.'));
  await pageForTest()(<CustomerAccountModal meetingId={5} isOpen onClose={() => {}} />);
  // Without the right to link, both the account list and the link button are absent.
  expect([rows(), button('Link account')]).toEqual([[], undefined]);
  await click('Unlink');
  // The account's name is empty, so the question uses its id. The service must not have been
  // called at this point.
  expect(document.body.textContent).toContain('Unlink this note from 9?');
  expect(unlink).not.toHaveBeenCalled();
  // This is the confirming button, which has the same text as the one it replaced.
  await click('Unlink');
  expect(toast).toHaveBeenCalledExactlyOnceWith('Locked.', 'error');
  // The dialog is still there after the failure, and its button says "Close" because the user
  // cannot link.
  expect(button('Close')).toBeDefined();
});

test('if an activity for a customer account lacks required fields, the user can finish it on the web', async () => {
  const account = { id: 9, name: 'Harbour' };
  dispatch(meetingUpserted(aNote(5, { account, can_log_activity: true, log_activity_url: 'https://crm.example/5' })));
  const activity = { id: 1, url: 'https://crm.example/a', account };
  // The first attempt is refused and later ones succeed, so one open dialog goes through both
  // outcomes.
  vi.spyOn(service, 'logMeetingActivity')
    .mockRejectedValueOnce(new AiNotepadApiError('required_fields', 'Say more.'))
    .mockResolvedValue({ activity });
  await pageForTest()(<LogActivityModal meetingId={5} isOpen onClose={() => {}} />);
  // Harbour is not among the known accounts and is added because the note is linked to it. Alpine
  // still comes first as the user's own account; Harbour leads the other group.
  expect(rows()).toEqual(['Alpine', 'Harbour Linked to this note', '2']);
  // No row is clicked before this, because the linked account is already selected.
  await click('Log activity');
  const opens = (label: string) => ({ action: expect.objectContaining({ label }) });
  expect(toast).toHaveBeenLastCalledWith('Say more.', 'error', opens('ai_notepad_log_activity_finish_on_web'));
  await click('Log activity');
  expect(toast).toHaveBeenLastCalledWith(
    'Logged as an activity on Harbour.',
    'success',
    opens('ai_notepad_log_activity_open'),
  );
  // The service returned just the activity, so the note in the store must have been updated with
  // it and barred from logging again.
  expect(selectMeetingById(getState(), 5)).toMatchObject({ logged_activity: activity, can_log_activity: false });
});
