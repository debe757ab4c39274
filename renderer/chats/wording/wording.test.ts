// @vitest-environment jsdom

import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { DAY_MS } from '../../../common/durations';
import { Conf } from '../../foundation/config/Conf';
import { DateTime } from '../../foundation/dates/DateTime';
import type { Escalation } from '../../server/chatAdapters/records';
import { deletedByLabel, deletedRoomName, restoreStatus } from './deletedRoomLabels';
import { durationLabel } from './durationLabel';
import { dontTellLabel, escalationStatusLabel } from './escalationStatusLabel';
import { historyStartLabel, retentionLine } from './historyStartLabel';
import { memberCountLabel } from './memberCountLabel';
import { pinnedByLabel, pinnedCountLabel } from './pinnedLabels';
import { pollMyVotesLabel, pollOptionPercent, pollVoterLabel } from './pollLabels';
import { reminderSetLabel, reminderWhenLabel, scheduledCountsLabel, scheduledTimeLabel } from './reminderLabels';
import { forwardResultLabel, sendResultLabel } from './sendResultLabel';

it('uses the singular and the plural in labels with a number', () => {
  expect([pinnedCountLabel(3), pinnedByLabel('Ann'), pinnedByLabel(null)]).toEqual([
    '3 pinned',
    'Pinned by Ann',
    'Pinned',
  ]);
  expect([memberCountLabel(1), memberCountLabel(12), memberCountLabel(null)]).toEqual(['1 member', '12 members', null]);
  expect([scheduledCountsLabel(1, 2), scheduledCountsLabel(0, 0)]).toEqual(['1 scheduled message · 2 not sent', null]);
  // The names are trimmed before duplicates are removed, so ' a ' and 'a' appear once, in the
  // place of the first. The empty name adds nothing to the text.
  expect(forwardResultLabel(2, [' a ', 'b', 'a', ''])).toBe('Forwarded to 2 conversations. a b');
  expect([sendResultLabel(0), sendResultLabel(1)]).toEqual(['Nothing was sent.', 'Sent to 1 conversation.']);
  // One millisecond less than an hour gives 59:59, so seconds are rounded down. Negative and
  // invalid durations give 0:00.
  expect([3_599_999, 65_000, -5, Number.NaN].map(durationLabel)).toEqual(['59:59', '1:05', '0:00', '0:00']);
});

it('shows a due time as today, tomorrow or a date', () => {
  // The real clock is used here, so the expected times are formatted from the same timestamps
  // instead of being written out.
  const now = Date.now();
  const time = (stamp: number) => new DateTime(stamp).showTime();
  expect(reminderWhenLabel(now)).toBe(`Today ${time(now)}`);
  expect(scheduledTimeLabel(now + DAY_MS)).toBe(`Tomorrow ${time(now + DAY_MS)}`);
  // The month is counted from 0, so 4 is May. Noon in UTC is still May 5 in zones less than 12
  // hours away.
  const later = Date.UTC(2090, 4, 5, 12);
  expect(reminderWhenLabel(later)).toBe(new DateTime(later).showDateAndTime());
  expect(scheduledTimeLabel(later)).toBe(`Fri, May 5 ${time(later)}`);
  // The text from the server is trimmed and wins over the time. With neither of them, the general
  // confirmation is used.
  expect([reminderSetLabel(' Done ', now), reminderSetLabel('', null)]).toEqual(['Done', 'Reminder set.']);
  expect(reminderSetLabel(null, now)).toBe(`Reminder set for Today ${time(now)}.`);
  // Registered before the language changes, so the setting is removed even if the expectation
  // below fails.
  onTestFinished(() => localStorage.removeItem('appLanguage'));
  localStorage.setItem('appLanguage', 'de');
  // The same call returned English above, so the language is not fixed when the modules are
  // loaded.
  expect(scheduledTimeLabel(later)).toBe(`Fr., 5. Mai ${time(later)}`);
});

it('shows a due time as tomorrow also on the evening before the clocks change', () => {
  new Conf({}, { UserTimeZone: 'America/New_York' }).Save();
  // Only `Date` is faked. The clocks go forward in the night after this moment, so March 10 has
  // just 23 hours. Adding 24 hours to 23:30 would give 0:30 on March 11 and skip the day that has
  // to be called tomorrow.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2024-03-09T23:30-05:00') });
  onTestFinished(() => {
    vi.useRealTimers();
    Conf.DeleteAll();
  });
  expect(reminderWhenLabel(Date.parse('2024-03-10T09:00-04:00'))).toBe('Tomorrow 9:00 AM');
});

it("shows the percentage of a poll option, the number of voters and the user's own choices", () => {
  // The numbers of voters and votes differ, so the results show which one was the base: 3 of 4
  // voters are 75 percent, and 2 of 7 votes are 29.
  const poll = { allowMultiple: true, voterCount: 4, totalVotes: 7 };
  expect(pollOptionPercent(poll, 3)).toBe(75);
  expect(pollOptionPercent({ ...poll, allowMultiple: false }, 2)).toBe(29);
  expect(pollOptionPercent({ ...poll, voterCount: 0 }, 2)).toBe(0);
  expect([0, 1, 2].map((voterCount) => pollVoterLabel({ voterCount }))).toEqual([
    'No votes yet',
    '1 person voted',
    '2 people voted',
  ]);
  const options = [
    { text: 'Tea', votes: 1 },
    { text: ' ', votes: 0 },
    { text: 'Milk', votes: 1 },
  ];
  // Option 1 has a blank text and option 9 doesn't exist, so only Tea and Milk remain. If no
  // choice remains, the result is null.
  expect([pollMyVotesLabel({ options, myVotes: [0, 1, 2, 9] }), pollMyVotesLabel({ options, myVotes: [1] })]).toEqual([
    'You voted Tea, Milk',
    null,
  ]);
});

// The 'notified' state has no fixed text and so reaches the wording with a number. A
// `pendingCount` of null is shown as 0 and takes the plural.
it.each<[Partial<Escalation>, string]>([
  [{ state: 'pending' }, "If it isn't confirmed in time, Bo will be told."],
  [{ state: 'barred', backupName: null }, "between you and your backup, so they weren't told."],
  [{ state: 'notified', pendingCount: 1, escalatedAt: 5 }, ': 1 person had not confirmed.'],
  [{ state: 'notified', pendingCount: null }, ': 0 people had not confirmed.'],
])(
  'says whether the backup person was told that an important message was not confirmed in time: %j',
  (fields, words) => {
    // Compares only a part of the text, so the expected words don't have to include the formatted
    // time.
    expect(escalationStatusLabel({ backupName: 'Bo', ...fields } as Escalation)).toContain(words);
    expect([dontTellLabel('  Bo  Lee'), dontTellLabel('')]).toEqual(["Don't tell Bo", "Don't tell your backup"]);
  },
);

describe('the list of deleted rooms shows the name of each room and whether it can be restored', () => {
  // Passed to each call as the current time, so the results don't depend on the clock.
  const now = 100 * DAY_MS;
  // Half a day counts as a full one, so this row has 2 days left. With `canRestore` null, the
  // deadline alone decides.
  const row = { restorableUntil: now + 1.5 * DAY_MS, canRestore: null, legalHold: false };
  // Each case changes this row or the options. One minute still counts as a day, and 90 days are
  // limited to the default window of 30. A deadline equal to the current time has already passed.
  it.each([
    [{}, {}, 'days', '2 days left'],
    [{ restorableUntil: now + 60_000 }, {}, 'days', '1 day left'],
    [{ restorableUntil: now + 90 * DAY_MS }, {}, 'days', '30 days left'],
    [{ restorableUntil: null }, {}, 'none', ''],
    [{ legalHold: true }, {}, 'hold', 'On legal hold'],
    [{ legalHold: true }, { admin: false }, 'days', '2 days left'],
    [{ restorableUntil: now }, {}, 'lapsed', "Can't be restored"],
    [{ restorableUntil: now, canRestore: true }, {}, 'any-day', 'Any day now'],
  ])(
    'for a deleted room with the fields %j and the options %j, shows the restore status %s',
    (fields, terms, kind, text) => {
      const status = restoreStatus({ ...row, ...fields }, { now, ...terms });
      expect(status).toMatchObject({ kind, text });
      // Both of these kinds occur here only with a passed deadline, which is what the hint needs.
      expect(status.hint !== null).toBe(kind === 'lapsed' || kind === 'any-day');
    },
  );

  it("shows no hint about the time limit if a deleted room can't be restored for another reason", () => {
    // The deadline is still ahead, so a hint about the time limit would give the wrong reason.
    expect(restoreStatus({ ...row, canRestore: false }, { now })).toMatchObject({ kind: 'lapsed', hint: null });
  });

  it('if a deleted room has no name, shows the names of its members instead', () => {
    // The empty `name` has to count as missing, like null. Two of the 5 members are named, which
    // leaves 3 more. A direct chat ignores the member count.
    const room = { displayName: null, name: '', kind: 'group' as const, participants: ['Ann', 'Bo'], memberCount: 5 };
    expect(deletedRoomName(room)).toBe('Ann, Bo and 3 more');
    expect(deletedRoomName({ ...room, kind: 'direct' })).toBe('Ann & Bo');
    expect(deletedRoomName({ ...room, participants: [] })).toBe('Untitled group');
    // The ids match although one is a number and the other a string.
    expect(deletedByLabel({ deletedBy: { id: 4, name: 'Ann' } }, '4')).toBe('Deleted by you');
  });
});

it('says after how long the company deletes messages', () => {
  // 730 is exactly two times 365 and is shown in years. 400 is not a multiple, so it stays in
  // days. 0 means that nothing is deleted.
  expect([retentionLine(730), retentionLine(400), retentionLine(0)]).toEqual([
    'Messages older than 2 years are deleted.',
    'Messages older than 400 days are deleted.',
    null,
  ]);
  const start = (roomCreatedAt: number | null) =>
    historyStartLabel({ retentionDays: 365, roomCreatedAt, now: 400 * DAY_MS });
  // On day 400, the room from day 0 is older than the 365 days, so messages may be gone. The one
  // from day 50 is 350 days old and still complete. A creation time of 0 is valid, and only the
  // missing one gives null.
  expect([start(0), start(50 * DAY_MS), start(null)]).toEqual([
    "Older messages are deleted after 1 year (your company's retention setting).",
    'This is the beginning of the conversation.',
    null,
  ]);
});
