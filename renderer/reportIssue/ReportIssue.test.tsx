// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import { ReportIssue } from './ReportIssue';

/**
 * vi.mock is moved above the imports, so the mocks that its factories use must be created just as
 * early. vi.hoisted does that.
 */
const prepareReport = vi.hoisted(() => vi.fn());
const submitReport = vi.hoisted(() => vi.fn());
vi.mock('./prepareReport', () => ({ prepareReport }));
vi.mock('./submitReport', () => ({ submitReport }));

/** Returns a function that opens or closes the report dialog. The dialog stays mounted, as in the app. */
function dialog() {
  // Keeps one page for all calls, so the state of the component survives closing and reopening.
  const draw = pageForTest();
  return (isOpen: boolean) =>
    draw(<ReportIssue isOpen={isOpen} requestedKind="question" onClose={() => {}} onOpenWebSupport={() => {}} />);
}

/**
 * Matches the summary, the description and the text about what was tried: three fields for a
 * signed-in user with a question. The email field has the same maxlength, but appears only without
 * a sign-in.
 */
const fields = () => [...document.querySelectorAll<HTMLInputElement>('input[maxlength="200"], textarea')];
const button = (name: string) => [...document.querySelectorAll('button')].find((each) => each.textContent === name);
const press = (name: string) => act(async () => button(name)?.click());

/**
 * Puts the same text into every field. React overrides the value property on the element itself to
 * track changes, so a plain assignment would make the input event look like no change. The setter
 * of the prototype avoids that, and the event must bubble to reach React's listener.
 */
async function write(text: string) {
  for (const field of fields()) {
    const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value') ?? {};
    await act(async () => {
      set?.call(field, text);
      field.dispatchEvent(new Event('input', { bubbles: true }));
    });
  }
}

beforeEach(() => {
  localStorage.clear();
  // jsdom has no ResizeObserver, so a component that creates one would throw.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  store.dispatch({ type: 'auth/setCredentials', payload: { isLoggedIn: true } });
  prepareReport.mockResolvedValue({ screenshot: null, recentCrash: false });
});

// Reopening after the failure brings back the three texts but not the alert. Reopening after a
// successful report brings back empty fields.
test('keeps the text of an unsent report after an error and when the dialog is closed', async () => {
  const show = dialog();
  await show(true);
  await write('Where is it?');
  submitReport.mockResolvedValueOnce({ phase: 'failed', message: 'Closed.' });
  await press('Send');
  expect(document.querySelector('[role=alert]')?.textContent).toBe('Closed.');
  await show(false);
  expect(fields()).toEqual([]);
  await show(true);
  expect(fields().map(({ value }) => value)).toEqual(['Where is it?', 'Where is it?', 'Where is it?']);
  expect(document.querySelector('[role=alert]')).toBeNull();

  submitReport.mockResolvedValueOnce({ phase: 'sent', issueId: 'C-1', duplicate: true, logsOmitted: false });
  await press('Send');
  expect(document.querySelector('[role=status]')?.textContent).toContain('this is the same case, C-1');
  await show(false);
  await show(true);
  expect(fields().map(({ value }) => value)).toEqual(['', '', '']);
});

test('after a restart, restores the text of an unsent report, but only for the user who wrote it', async () => {
  const signIn = (currentUserId: number) =>
    act(async () => {
      store.dispatch({ type: 'auth/setCredentials', payload: { isLoggedIn: true, sessionId: 't', currentUserId } });
    });
  // Mounts a new component with a fresh draft, as after a restart. Any text in it must come from
  // the saved report. Only the last three fields count, because dialogs opened earlier in the test
  // are never closed and may still have theirs in the document.
  const openAnew = async () => {
    await dialog()(true);
    return fields()
      .slice(-3)
      .map(({ value }) => value);
  };
  await signIn(7);
  await openAnew();
  await write('It crashed.');
  await signIn(8);
  expect(await openAnew()).toEqual(['', '', '']);
  await signIn(7);
  expect(await openAnew()).toEqual(['It crashed.', 'It crashed.', 'It crashed.']);
  submitReport.mockResolvedValueOnce({ phase: 'sent', issueId: 'C-2', duplicate: false, logsOmitted: false });
  await act(async () =>
    [...document.querySelectorAll('button')].findLast((each) => each.textContent === 'Send')?.click(),
  );
  expect(await openAnew()).toEqual(['', '', '']);
});

// Holds back each preparation to control the order. The first belongs to an opening that was
// closed again, so finishing it must show nothing. Only the second, for the current opening,
// brings up the three fields.
test('takes a new screenshot each time before the report dialog appears', async () => {
  const resolvers: Array<(preparation: object) => void> = [];
  prepareReport.mockImplementation(() => new Promise((resolve) => resolvers.push(resolve)));
  const show = dialog();
  await show(true);
  await show(false);
  await show(true);
  const preparation = { screenshot: null, recentCrash: false };
  await act(async () => resolvers[0]?.(preparation));
  expect(fields()).toEqual([]);
  await act(async () => resolvers[1]?.(preparation));
  expect(fields()).toHaveLength(3);
});
