// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, type MockInstance, test, vi } from 'vitest';
import { featureEnabledSet, myActionItemReceived } from '../aiNotepad/aiNotepadSlice';
import type { NotepadActionItem } from '../aiNotepad/records/actionItemRecords';
import { AiNotepadApiError } from '../aiNotepad/service/AiNotepadApiError';
import { aiNotepadService } from '../aiNotepad/service/aiNotepadService';
import { authSliceActions } from '../auth/authSlice';
import { store } from '../foundation/store/store';
import { pageForTest } from '../foundation/testing/pageForTest';
import * as timing from '../foundation/utils/timing';
import { transactions } from '../server/transactions';
import { CreateTaskModal } from './CreateTaskModal';
import { createTaskAsync } from './createTaskAsync';
import { loadTasksConfig } from './loadTasksConfig';
import { markTaskNoticeDone } from './markTaskNoticeDone';
import { openTaskComposer } from './openTaskComposer';
import { closeTaskComposer, reopenSavedTask, saveTaskForm } from './savedTask';
import { TaskNoticeCard } from './TaskNoticeCard';
import { selectCanCreateTasks } from './taskSelectors';
import type { TaskInput } from './tasksSlice';

/**
 * The tests share the app's one store, so `beforeEach` has to reset it and sign the user in again.
 */
const { dispatch, getState } = store;
let post: MockInstance<typeof transactions.postRequest>;
let read: MockInstance<typeof transactions.getRequest>;
/**
 * The defaults cover several edge cases at once: spaces around the title, a description of only a
 * space, and a time without a date.
 */
const input = (changes: Partial<TaskInput> = {}): TaskInput => ({
  title: ' Heaters ',
  description: ' ',
  dueOn: '',
  dueTime: '14:00',
  priority: 'normal',
  category: '',
  ...changes,
});
/**
 * Each call opens the dialog with a new key, because `openTaskComposer` creates one on every
 * dispatch.
 */
const open = () => dispatch(openTaskComposer({ title: '', description: '', roomId: 5, messageId: 77 }));
/**
 * The headers are the sixth argument of `postRequest`, as `tasksService.create` passes them. The
 * five before it are skipped.
 */
const keysSent = () => post.mock.calls.map(([, , , , , headers]) => headers?.['Idempotency-Key']);
/**
 * The response as the server sends it. Its `url_in_app` is expected as `urlInApp` in the result of
 * `createTaskAsync`.
 */
const made = { task: { id: 9, title: 'Heaters', url_in_app: '/apps/tasks/my_tasks/9' } };

beforeEach(() => {
  post = vi.spyOn(transactions, 'postRequest');
  read = vi.spyOn(transactions, 'getRequest');
  // Code that waits through `timing.sleep` continues at once, so the tests spend no real time
  // waiting.
  vi.spyOn(timing, 'sleep').mockResolvedValue(undefined);
  dispatch({ type: 'navigation/resetStates' });
  // The restart test relies on user 7 being the one who is signed in here, because the saved form
  // is stored per account.
  dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  // Creating a task takes its source (room 5, message 77) and its key from the open dialog, so
  // each test starts with one.
  open();
});

it('creates only one task when the user sends the form again after a lost response', async () => {
  // This rejects every call until the mock is changed, so the result is the same however often the
  // request is repeated.
  post.mockRejectedValue(new Error('Network Error'));
  expect(await dispatch(createTaskAsync(input()))).toBeNull();
  expect(getState().tasks.composer).toMatchObject({ open: true, errorKey: 'create_task_error_generic' });
  post.mockResolvedValue(made);
  // The dialog stayed open after the failure, so its key is still the old one, although the user
  // has now added a date.
  expect(await dispatch(createTaskAsync(input({ dueOn: '2026-03-13' })))).toEqual({
    id: 9,
    urlInApp: '/apps/tasks/my_tasks/9',
  });
  // A set keeps equal keys once. A size of 1 means that all attempts so far, before and after the
  // change of the date, sent the same key.
  expect(new Set(keysSent()).size).toBe(1);
  const source = { type: 'chat_message', room_id: 5, message_id: 77 };
  // The title is trimmed, and the blank description and empty category are left out. The time
  // 14:00 is left out as well, because there is no date. The source comes from the draft, not from
  // the form.
  expect(post.mock.calls[0]?.[1]).toEqual({ title: 'Heaters', priority: 'normal', source });
  expect(post.mock.calls.at(-1)?.[1]).toMatchObject({ due_on: '2026-03-13', due_time: '14:00' });
  // Opening the dialog again starts another task, so the number of different keys must rise from 1
  // to 2. With the old key, the server would not create the second task.
  open();
  await dispatch(createTaskAsync(input()));
  expect(new Set(keysSent()).size).toBe(2);
});

it('closes the dialog if an earlier attempt has already created the task, even if the user has changed the text since', async () => {
  // The server already knows the key, but with other content. That proves that the task exists, so
  // this error counts as success. `isAsFirstSent` tells the caller that the task has the text of
  // the earlier attempt.
  post.mockRejectedValue({ error: { code: 'idempotency_conflict', message: 'Known' }, status: 409 });
  expect(await dispatch(createTaskAsync(input()))).toMatchObject({ isAsFirstSent: true });
  expect(getState().tasks.composer.open).toBe(false);
});

// The last row stands for codes that the app does not know: they lead to the generic message.
test.each([
  ['tasks_not_enabled', 'create_task_error_not_allowed'],
  ['invalid_due_date', 'create_task_error_due_date'],
  ['missing_params', 'create_task_error_title'],
  ['something_else', 'create_task_error_generic'],
])('keeps the dialog open after the error %s and shows %s', async (code, errorKey) => {
  post.mockRejectedValue({ error: { code, message: 'No' }, status: 422 });
  expect(await dispatch(createTaskAsync(input()))).toBeNull();
  expect(getState().tasks.composer).toMatchObject({ open: true, submitting: false, errorKey });
  // An error that the server has answered with status 422 is final, so the request is not
  // repeated.
  expect(post).toHaveBeenCalledOnce();
});

const config = { enabled: true, can_create: true, priority_enabled: true, priorities: ['normal'], categories: [] };
// Each row has the response, the expected status, and whether the user can create tasks. Settings
// without the required fields, or no response at all, count as failed; only the 404 means that the
// server does not support tasks. The second row shows that settings can be ready although this
// user may not create tasks.
test.each([
  [() => Promise.resolve({ tasks: config }), 'ready', true],
  [() => Promise.resolve({ tasks: { ...config, can_create: false } }), 'ready', false],
  [() => Promise.resolve({ tasks: {} }), 'failed', false],
  [() => Promise.resolve(undefined), 'failed', false],
  [() => Promise.reject({ status: 404 }), 'unsupported', false],
])('after the response %s, the status of the company’s task settings is "%s"', async (respond, status, canCreate) => {
  read.mockImplementation(respond as never);
  await dispatch(loadTasksConfig());
  expect([getState().tasks.configStatus, selectCanCreateTasks(getState())]).toEqual([status, canCreate]);
});

it('after a restart, shows an unfinished task to the same user again, until they create or discard it', async () => {
  // Imitates a restart: the reset empties the dialog's state in the store, while the persistent
  // storage keeps the form. After signing in, `reopenSavedTask` can only find what was stored for
  // that account.
  const comeBackAs = async (currentUserId: number) => {
    dispatch({ type: 'navigation/resetStates' });
    dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId, isLoggedIn: true }));
    await dispatch(reopenSavedTask());
    return getState().tasks.composer;
  };
  // The key must be read before the first reset, which removes it from the store.
  const { idempotencyKey } = getState().tasks.composer;
  const written = input({ title: 'Heaters for the hall' });
  dispatch(saveTaskForm(written));
  // User 8 comes first, to show that another account neither sees the form of user 7 nor deletes
  // it.
  expect((await comeBackAs(8)).open).toBe(false);
  // The key must survive too. With a new one, a task whose response was lost before the restart
  // could be created twice.
  expect(await comeBackAs(7)).toMatchObject({ open: true, input: written, idempotencyKey, draft: { messageId: 77 } });
  // This deletes the form of whoever is signed in now, which is user 7 again after the line above.
  dispatch(closeTaskComposer());
  expect((await comeBackAs(7)).open).toBe(false);
  open();
  dispatch(saveTaskForm(written));
  post.mockResolvedValue(made);
  // A created task must also remove its stored form, or the user would be offered the same task
  // again after the next restart.
  await dispatch(createTaskAsync(written));
  expect((await comeBackAs(7)).open).toBe(false);
});

it('the form for a new task sends the priority that it shows, and asks before Escape discards the typed text', async () => {
  const draw = pageForTest();
  const onSubmit = vi.fn();
  const draft = { title: 'Heaters', description: '', roomId: 5, messageId: 77 };
  const none = {
    categories: [],
    submitting: false,
    errorKey: null,
    written: null,
    onWrite: vi.fn(),
    onCancel: vi.fn(),
  };
  // The list has no "normal", so a form that used it as a fixed default would send a priority that
  // the user cannot see. The test therefore compares the sent value with the one shown in the
  // field.
  const priorities = ['important', 'critical'];
  await draw(<CreateTaskModal isOpen priorityEnabled {...{ draft, priorities, onSubmit, ...none }} />);
  const shown = document.querySelector<HTMLSelectElement>('#create-task-priority')?.value;
  await act(async () => document.querySelector('form')?.requestSubmit());
  expect(onSubmit.mock.calls[0]?.[0].priority).toBe(shown);

  const title = document.querySelector<HTMLInputElement>('#create-task-title') as HTMLInputElement;
  await act(async () => {
    title.focus();
    // React remembers the last value that was set through the element's own `value` property, and
    // ignores an input event that brings no change. Calling the setter of the prototype goes
    // around this, so React sees "Two heaters" as typed text.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(title, 'Two heaters');
    title.dispatchEvent(new Event('input', { bubbles: true }));
  });
  // The event must bubble, because React listens at the root of the page and not at the field.
  const key = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
  await act(async () => void title.dispatchEvent(key));
  // Comparing both at once shows that Escape has not closed the dialog, but has led to the
  // question about discarding.
  expect([none.onCancel.mock.calls.length, document.body.textContent]).toEqual([0, expect.stringContaining('Discard')]);
});

it('the form for a new task sends no time without a date, but restores the time when the user enters a new date', async () => {
  const draw = pageForTest();
  const calls = { onWrite: vi.fn(), onCancel: vi.fn(), onSubmit: vi.fn() };
  const draft = { title: 'Heaters', description: '', roomId: 5, messageId: 77 };
  // The form starts with text from before a restart: the date 2026-12-30 and the default time
  // 14:00.
  const written = input({ title: 'Heaters', description: '', dueOn: '2026-12-30' });
  const rest = { priorityEnabled: true, priorities: [], categories: [], submitting: false, errorKey: null };
  await draw(<CreateTaskModal isOpen {...{ draft, written, ...rest, ...calls }} />);
  const field = (part: string) => document.querySelector(`#create-task-due-${part}`) as HTMLInputElement;
  // Sets the date in the same way as the title in the test above, so that React notices the
  // change.
  const typeDate = (date: string) =>
    act(async () => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field('date'), date);
      field('date').dispatchEvent(new Event('input', { bubbles: true }));
    });
  await typeDate('');
  await act(async () => document.querySelector('form')?.requestSubmit());
  // Without a date, the time is empty both in the field and in what is sent.
  expect([field('time').value, calls.onSubmit.mock.calls[0]?.[0].dueTime]).toEqual(['', '']);
  await typeDate('2027-01-15');
  // The form has kept 14:00 while the date was empty, so the user need not type it again.
  expect(field('time').value).toBe('14:00');
  await typeDate('');
  const key = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
  await act(async () => void field('date').dispatchEvent(key));
  // With the date gone, the form holds nothing beyond the draft. The hidden time does not count as
  // typed, so Escape closes the dialog without a question.
  expect(calls.onCancel).toHaveBeenCalledOnce();
});

/**
 * The action item has the ID "3", but the task it belongs to has the ID 12. Notices and
 * `markTaskNoticeDone` use the ID of the task.
 */
const item = (changes: Partial<NotepadActionItem> = {}) =>
  ({ id: '3', title: 'Heaters', status: 'pending', task: { id: 12 }, ...changes }) as NotepadActionItem;

it('marking a task as done searches all pages of action items, and succeeds if the item is already done', async () => {
  const list = vi.spyOn(aiNotepadService, 'getMyActionItems');
  // The first page is empty but announces more, so the search must not stop at an empty page. The
  // second page has the item, and its remaining pages need not be loaded.
  list.mockResolvedValueOnce({ action_items: [], meta: { has_more: true, next_cursor: 50 } });
  list.mockResolvedValueOnce({ action_items: [item()], meta: { has_more: true, next_cursor: 100 } });
  const update = vi.spyOn(aiNotepadService, 'updateActionItem');
  // The first attempt completes the action item, but its response is lost. So the server responds to the second attempt
  // that there is nothing to change.
  update.mockRejectedValueOnce(new AiNotepadApiError('network', ''));
  update.mockRejectedValueOnce(new AiNotepadApiError('no_changes', '', { status: 422 }));
  expect(await dispatch(markTaskNoticeDone(12))).toBe('done');
  expect(getState().aiNotepad.myActionItems.byId['3']).toMatchObject({ done: true, status: 'completed' });
  expect(await dispatch(markTaskNoticeDone(12))).toBe('done');
  // The first call needed two pages and two updates. The second call found the item loaded and
  // done, so it added no request.
  expect([list.mock.calls.length, update.mock.calls.length]).toEqual([2, 2]);

  // Now each page returns the same cursor, 50. The search must notice that it makes no progress
  // and stop after two more requests, 4 in total, instead of running forever.
  list.mockResolvedValue({ action_items: [], meta: { has_more: true, next_cursor: 50 } });
  expect(await dispatch(markTaskNoticeDone(13))).toBe('not_found');
  expect(list).toHaveBeenCalledTimes(4);
  // A failed search must differ from a finished one without a match, because only the latter says
  // that the item was not found.
  list.mockRejectedValue(new Error('down'));
  expect(await dispatch(markTaskNoticeDone(13))).toBe('failed');
});

/**
 * The month 00 does not exist. The expected card texts below therefore contain no due date.
 */
const notice = { taskId: 12, title: 'Heaters', dueOn: '2026-00-13', fromUserId: 4, noteId: 8, noteTitle: 'Winter' };
const cardText = () => document.querySelector('[data-testid="notepad-task-card"]')?.textContent;

it('offers "Mark done" only to the recipient of the task', async () => {
  const draw = pageForTest();
  await draw(<TaskNoticeCard notice={notice} senderName="Max" isMine />);
  expect(cardText()).toBe("A task you sentHeatersFrom Max's notes: WinterOpen in Tasks");
  // The new `key` makes React build a new card instead of updating the first one.
  await draw(<TaskNoticeCard key="2" notice={notice} senderName="Max" isMine={false} />);
  expect(cardText()).toBe("A task for youHeatersFrom Max's notes: WinterMark doneOpen in Tasks");
  // The item belongs to task 12, like the notice, so the card that is already on screen changes.
  // The comparison is case-sensitive: "Mark done" would not match "Done".
  await act(async () => dispatch(myActionItemReceived({ item: item({ status: 'completed' }) })));
  expect(cardText()).toContain('DoneOpen in Tasks');
});

it('shows that a task is already done, even if the notepad becomes available only after the chat was opened', async () => {
  vi.spyOn(aiNotepadService, 'getMyActionItems').mockResolvedValue({
    action_items: [item({ status: 'completed' })],
    meta: { has_more: false, next_cursor: null },
  });
  const draw = pageForTest();
  await draw(<TaskNoticeCard notice={notice} senderName="Max" isMine={false} />);
  // The server already has the item as completed, but the card cannot know this while the notepad
  // is not enabled.
  expect(cardText()).toContain('Mark done');
  await act(async () => dispatch(featureEnabledSet(true)));
  // The items are loaded asynchronously after the notepad is enabled, so the test has to wait for
  // the text to change.
  await vi.waitFor(() => expect(cardText()).toContain('DoneOpen in Tasks'));
});
