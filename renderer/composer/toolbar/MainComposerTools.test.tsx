// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { driveActions } from '../../drive/state/driveSlice';
import { driveServer } from '../../drive/testing/driveServer';
import { aDriveConfig } from '../../drive/testing/testRecords';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { configLoaded, featureEnabledSet } from '../../recorder/recorderSlice';
import * as clips from '../../screencapture/requests/startClipReplyAsync';
import type { AttachmentItem, Chat } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import * as service from '../../server/chatService/composerExtras';
import { schedulingFinished } from '../composerSlice';
import { setLocalMessageBody, toggleIsImpMsg } from '../send/draftActions';
import { MainComposerTools } from './MainComposerTools';

/**
 * Takes the place of the scheduling request, so that a test can choose its answer and inspect its
 * calls.
 */
const schedule = vi.fn<typeof service.createScheduledMessage>();

const find = (testId: string) => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
/**
 * Gives undefined when there is no menu, so `true` means that the menu exists and also has
 * keyboard focus.
 */
const isInMenu = () => find('schedule-menu')?.contains(document.activeElement);
/**
 * Does nothing if the element is missing, so a test must notice that through a later expectation.
 */
const click = (testId: string) => act(async () => find(testId)?.click());
/**
 * Changes G5 even when another chat is open.
 */
const change = (fields: Partial<Chat>) => act(async () => void store.dispatch(updateChat({ id: 'G5', ...fields })));
const emptyInput = vi.fn();
/**
 * Calling it again draws the tools with other props, as the outage test does.
 */
let draw: ReturnType<typeof pageForTest>;
const draft = () => store.getState().chats.byId.get('G5')?.messageBody;

// The tests share one store, so its state is set up again before each of them. The order matters:
// `setLocalMessageBody` names no chat, so G5 must be selected before the draft is written.
beforeEach(async () => {
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  // Fixes only `Date.now`. Timers keep running, which `vi.waitFor` needs.
  vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2026-12-23T14:05:00Z'));
  emptyInput.mockReset();
  // `mockReset` also drops an answer that an earlier test has set, such as a promise that gets
  // rejected.
  schedule.mockReset().mockResolvedValue({ scheduled_message: { id: 1, room_id: 5, body: 'See you' } });
  vi.spyOn(service, 'createScheduledMessage').mockImplementation(schedule);
  vi.spyOn(service, 'listScheduledMessages').mockResolvedValue({ scheduled_messages: [] });
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }), G6: aChat({ id: 'G6', teamId: 6 }) }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
  store.dispatch(setLocalMessageBody('See <b>you</b>'));
  draw = pageForTest();
  await draw(<MainComposerTools disabled={false} emptyInput={emptyInput} />);
});

it('schedules a message "in 1 hour" from the time of the click, not from the time when the menu was opened', async () => {
  await change({ replyMessageBody: aMessage({ serverId: 8 }) as never });
  await click('sendbar-schedule');
  // Two minutes pass while the menu is open. One hour after the click is 15:07; a time calculated
  // at the opening would be 15:05.
  vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2026-12-23T14:07:00Z'));
  await click('schedule-preset-in_1_hour');
  const sendAt = '2026-12-23T15:07:00.000Z';
  // The draft `See <b>you</b>` is sent as plain text. The room number comes from `teamId`, and the
  // parent from `serverId` of the quoted message.
  expect(schedule).toHaveBeenCalledWith('t', 5, { body: 'See you', sendAt, parentMessageId: 8 });
  expect([emptyInput.mock.calls.length, find('schedule-menu')]).toEqual([1, null]);
});

it('if the user double-clicks a time for scheduling and the server refuses, the text returns to the composer only once', async () => {
  // Replaced by the promise's own `reject`, so the request stays unanswered until the test calls
  // this.
  let refuse = (_reason: object) => {};
  schedule.mockReturnValue(
    new Promise((_resolve, reject) => {
      refuse = reject;
    }),
  );
  // In the app, clearing the composer takes keyboard focus away from the menu, so the mock does the same.
  emptyInput.mockImplementation(() => (document.activeElement as HTMLElement).blur());
  await click('sendbar-schedule');
  await vi.waitFor(() => expect(isInMenu()).toBe(true));
  await click('schedule-preset-in_1_hour');
  // Comes while the first request is still unanswered, and must not cause a second one.
  await click('schedule-preset-in_1_hour');
  // The user types on while waiting. The refused text must come back in front of the new text,
  // separated by a line break.
  await change({ messageBody: 'And then' });
  await act(async () => refuse({ status: 422, error: { message: 'Too many.' } }));
  expect([schedule.mock.calls.length, emptyInput.mock.calls.length, draft()]).toEqual([1, 1, 'See you<br>And then']);
  expect(find('schedule-error')?.textContent).toBe('Too many.');
  // The blur above took focus out of the menu, so this shows that focus returns together with the
  // error.
  await vi.waitFor(() => expect(isInMenu()).toBe(true));
});

it('can schedule a message in one chat while a message in another chat is still being scheduled', async () => {
  await click('sendbar-schedule');
  // Applies to the first request only, which never ends. The request for G6 gets the normal answer
  // from `beforeEach`.
  schedule.mockReturnValueOnce(new Promise(() => {}));
  await click('schedule-preset-in_1_hour');
  await act(async () => void store.dispatch(navigationSliceActions.selectChat('G6')));
  await act(async () => void store.dispatch(setLocalMessageBody('Another')));
  await click('sendbar-schedule');
  await click('schedule-preset-in_1_hour');
  expect(schedule.mock.calls.map(([, room, { body }]) => [room, body])).toEqual([
    [5, 'See you'],
    [6, 'Another'],
  ]);
});

test.each([
  ['Scheduled messages are text only.', { multimediaMessageBody: [{ id: '1' } as AttachmentItem] }, false],
  ["Important and read-receipt messages can't be scheduled.", {}, true],
])('refuses to schedule a message, and shows the error "%s"', async (text, fields, isImportant) => {
  await change(fields);
  if (isImportant) await act(async () => store.dispatch(toggleIsImpMsg(true)));
  await click('sendbar-schedule');
  await click('schedule-preset-tomorrow_9');
  expect(find('schedule-error')?.textContent).toContain(text);
  // Neither a request nor an emptied input: the refusal comes before both, so the user keeps the
  // draft.
  expect([schedule, emptyInput].map((call) => call.mock.calls.length)).toEqual([0, 0]);
});

it('when the user opens another chat, closes the schedule menu even if it shows an error', async () => {
  await click('sendbar-schedule');
  // Puts the error into the store directly, without a request.
  await act(async () => void store.dispatch(schedulingFinished({ chatId: 'G5', error: 'No.' })));
  expect(find('schedule-error')?.textContent).toBe('No.');
  await act(async () => void store.dispatch(navigationSliceActions.selectChat('G6')));
  expect(find('schedule-menu')).toBeNull();
});

it('closes the schedule menu when an outage begins, and does not reopen it afterwards', async () => {
  await click('sendbar-schedule');
  expect(find('schedule-menu')).not.toBeNull();
  // A menu that is merely hidden during the outage would show up again in the second drawing, so
  // the expectation comes after both.
  for (const disabled of [true, false]) await draw(<MainComposerTools disabled={disabled} emptyInput={emptyInput} />);
  expect(find('schedule-menu')).toBeNull();
});

it('a click on the drive button opens the drive picker for the open chat', async () => {
  driveServer({});
  // The button must be absent until the drive configuration has been loaded.
  expect(find('sendbar-drive')).toBeNull();
  await act(async () => {
    store.dispatch(driveActions.bootStarted('a'));
    store.dispatch(driveActions.configLoaded({ account: 'a', config: aDriveConfig() }));
  });
  await click('sendbar-drive');
  const roomName = `#${store.getState().chats.byId.get('G5')?.name}`;
  // The picker takes the room as a string, whereas the clip recording below takes a number.
  await vi.waitFor(() => expect(store.getState().drive.picker).toEqual({ kind: 'send', roomId: '5', roomName }));
});

it('a click on the video clip button starts a recording for the open chat', async () => {
  const start = vi.spyOn(clips, 'startClipReplyAsync');
  // Turns G5 into a chat with one person, whose name is expected without a `#`.
  await change({ isGroupChat: false, isChannel: false, convSubType: null, name: 'Ben Ode' });
  await act(async () => {
    store.dispatch(featureEnabledSet(true));
    store.dispatch(configLoaded({ capabilities: { sendToChat: true } } as never));
  });
  await click('sendbar-clip');
  expect(start).toHaveBeenCalledExactlyOnceWith({ roomId: 5, roomName: 'Ben Ode' });
});

test.each([{ archived: true }, { canSendIM: false }, { sendRestriction: { message: 'No' } as never }])(
  'hides the tools of the composer in a chat with the properties %j',
  async (fields) => {
    // Proves that the tools were visible before, so that their absence below results from the
    // changed property.
    expect(find('sendbar-poll')).not.toBeNull();
    await change(fields);
    expect(find('sendbar-poll')).toBeNull();
  },
);
