// @vitest-environment jsdom
import { act, type ReactElement } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { MINUTE_MS } from '../../../common/durations';
import { Conf } from '../../foundation/config/Conf';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { ThreadMessageRow } from '../../threads/ThreadMessageRow';
import { MentionRow } from './mentions/MentionRow';
import { ReminderRow } from './saved/ReminderRow';
import { UnreadRow } from './unreads/UnreadRow';

const evening = Date.parse('2026-12-31T23:50:00Z');
const sent = { text: 'Happy New Year', createdAt: evening };
const noop = () => {};

beforeEach(() => {
  vi.useFakeTimers({ now: evening });
  Conf.Get().merge({ UserTimeZone: 'UTC' });
});

afterEach(() => {
  vi.useRealTimers();
});

it.each<[view: string, row: ReactElement, before: string, after: string]>([
  [
    'a reminder',
    <ReminderRow
      key="row"
      row={{ remindAt: evening + 600 * MINUTE_MS } as never}
      isBusy={false}
      onOpen={noop}
      onCancel={noop}
    />,
    'Tomorrow 9:50 AM',
    'Today 9:50 AM',
  ],
  [
    'an unread message',
    <UnreadRow key="row" row={sent as never} myName="" domain="" onOpenLink={noop} onOpen={noop} />,
    '11:50 PM',
    '12/31/2026 11:50 PM',
  ],
  [
    'a mention',
    <MentionRow key="row" row={sent as never} myName="" onOpen={noop} />,
    '11:50 PM',
    '12/31/2026 11:50 PM',
  ],
  [
    'a reply in a thread',
    <ThreadMessageRow key="row" message={aMessage(sent) as never} chatId="G5" roomId={5} onRequestDelete={noop} />,
    '11:50 PM',
    '12/31/2026 11:50 PM',
  ],
])('updates the day of %s that is still visible after midnight', async (_view, row, before, after) => {
  await pageForTest()(row);
  const shown = () => document.body.textContent;
  expect(shown()).toContain(before);
  expect(shown()).not.toContain(after);
  await act(async () => void vi.advanceTimersByTime(11 * MINUTE_MS));
  expect(shown()).toContain(after);
});
