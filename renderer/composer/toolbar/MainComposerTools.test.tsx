// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { addChats, updateChat } from '../../chats/lifecycle/chatUpdates';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import type { AttachmentItem, Chat } from '../../server/chatAdapters/records';
import { aChat, aMessage } from '../../server/chatAdapters/testRecords';
import { schedulingFinished } from '../composerSlice';
import { setLocalMessageBody, toggleIsImpMsg } from '../send/draftActions';
import { MainComposerTools } from './MainComposerTools';

const schedule = vi.hoisted(() => vi.fn());
vi.mock('../scheduled/scheduledActions', () => ({
  scheduleMessageAsync: (message: object) => async () => schedule(message),
}));

const find = (testId: string) => document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
const click = (testId: string) => act(async () => find(testId)?.click());
const change = (fields: Partial<Chat>) => act(async () => void store.dispatch(updateChat({ id: 'G5', ...fields })));
const onScheduled = vi.fn();

beforeEach(async () => {
  vi.stubGlobal('CSS', { escape: (name: string) => name });
  vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2026-12-23T14:05:00Z'));
  onScheduled.mockReset();
  schedule.mockReset().mockResolvedValue(true);
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(addChats({ G5: aChat({ id: 'G5', teamId: 5 }), G6: aChat({ id: 'G6', teamId: 6 }) }));
  store.dispatch(navigationSliceActions.selectChat('G5'));
  store.dispatch(setLocalMessageBody('See <b>you</b>'));
  await pageForTest()(<MainComposerTools disabled={false} onScheduled={onScheduled} />);
});

it('schedules the draft for the moment of the click, as a reply where one is open', async () => {
  await change({ replyMessageBody: aMessage({ serverId: 8 }) as never });
  await click('sendbar-schedule');
  vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2026-12-23T14:07:00Z'));
  await click('schedule-preset-in_1_hour');
  const place = { chatId: 'G5', roomId: 5, parentMessageId: 8 };
  expect(schedule).toHaveBeenCalledWith(
    expect.objectContaining({ ...place, sendAtMs: Date.parse('2026-12-23T15:07:00Z') }),
  );
  expect(onScheduled).toHaveBeenCalledWith('G5', 'See <b>you</b>');
  expect(find('schedule-menu')).toBeNull();
});

test.each([
  ['Scheduled messages are text only.', { multimediaMessageBody: [{ id: '1' } as AttachmentItem] }, false],
  ["Important and read-receipt messages can't be scheduled.", {}, true],
])('refuses with "%s"', async (text, fields, isImportant) => {
  await change(fields);
  if (isImportant) await act(async () => store.dispatch(toggleIsImpMsg(true)));
  await click('sendbar-schedule');
  await click('schedule-preset-tomorrow_9');
  expect(find('schedule-error')?.textContent).toContain(text);
  expect([schedule, onScheduled].map((call) => call.mock.calls.length)).toEqual([0, 0]);
});

it('closes the menu with its chat, whose error is not that of another', async () => {
  await click('sendbar-schedule');
  await act(async () => void store.dispatch(schedulingFinished({ chatId: 'G5', error: 'No.' })));
  expect(find('schedule-error')?.textContent).toBe('No.');
  await act(async () => void store.dispatch(navigationSliceActions.selectChat('G6')));
  expect(find('schedule-menu')).toBeNull();
});

test.each([{ archived: true }, { canSendIM: false }, { sendRestriction: { message: 'No' } as never }])(
  'offers nothing in a chat with %j',
  async (fields) => {
    expect(find('sendbar-poll')).not.toBeNull();
    await change(fields);
    expect(find('sendbar-poll')).toBeNull();
  },
);
