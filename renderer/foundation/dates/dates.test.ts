// @vitest-environment jsdom

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DAY_MS, HOUR_MS } from '../../../common/durations';
import { Conf } from '../config/Conf';
import { KV } from '../KV';
import { loadTranslations } from '../text/loadTranslations';
import { DateTime } from './DateTime';
import { twelveHourFormat } from './dateLocale';
import { formatWhen } from './formatWhen';
import { isSameTimeZone, resolveTimeZone, zoneNameTable } from './timeZones';
import { describeWhen, formatUntilTime, whenLabel, whenText } from './whenLabels';

/** Tuesday, 14:07 in New York. */
const moment = Date.parse('2024-03-05T14:07:00-05:00');

/**
 * Call this before creating a `DateTime`, whose constructor reads the language and fixes the zone
 * and formats. An existing object keeps its old formats.
 */
function configure(fields: Partial<Conf>, language = 'en-US') {
  KV.DomainConf = undefined;
  Conf.Get().merge({ UserTimeZone: 'Eastern Time (US & Canada)', ...fields });
  localStorage.setItem('appLanguage', language);
}

beforeEach(() => {
  // Fakes only `Date`. Real timers keep running, so asynchronous loading isn't held up.
  vi.useFakeTimers({ now: moment, toFake: ['Date'] });
  configure({});
});

afterEach(() => {
  vi.useRealTimers();
  // Restores `TZ`, which some tests change to imitate a computer in another time zone.
  vi.unstubAllEnvs();
});

describe('names of time zones', () => {
  it('knows all time zone names that the server uses', () => {
    const names = Object.keys(zoneNameTable);
    expect(names).toHaveLength(152);
    // Comparing with an empty list makes a failure show the names that couldn't be resolved.
    expect(names.filter((name) => !resolveTimeZone(name))).toEqual([]);
  });

  // "constructor" exists on every ordinary object, so a plain property lookup in the name table
  // would wrongly find something.
  it.each([
    ['Eastern Time (US & Canada)', 'America/New_York'],
    [' Kyiv ', 'Europe/Kyiv'],
    ['Asia/Tokyo', 'Asia/Tokyo'],
    ['constructor', null],
    ['  ', null],
    [5, null],
  ])('reads the time zone name %j as %s', (name, zone) => expect(resolveTimeZone(name)).toBe(zone));

  it('recognizes two standard names of the same time zone, such as "Asia/Calcutta" and "Asia/Kolkata", but not the server’s own names, such as "Tokyo"', () => {
    expect(isSameTimeZone('Asia/Calcutta', 'Asia/Kolkata')).toBe(true);
    // `isSameTimeZone` doesn't translate the server's names, so these have to go through
    // `resolveTimeZone` before a comparison.
    expect(isSameTimeZone('Tokyo', 'Asia/Tokyo')).toBe(false);
  });

  it('uses the computer’s time zone when the user’s is unknown', () => {
    vi.stubEnv('TZ', 'Asia/Tokyo');
    configure({ UserTimeZone: 'Atlantis' });
    expect(new DateTime(moment).timeZone).toBe('Asia/Tokyo');
  });
});

describe('dates and times in the user’s format', () => {
  // The unknown setting "DD-MM-YYYY" and the missing one both end at the default, MM/DD/YYYY.
  it.each([
    ['MM/DD/YYYY', '03/05/2024'],
    ['YYYY/MM/DD', '2024/03/05'],
    ['Mon DD, YYYY', 'Mar 05, 2024'],
    ['Day Mon DD, YYYY', 'Tue Mar 05, 2024'],
    ['Day, DD.MM.YYYY', 'Tue, 05.03.2024'],
    ['DD-MM-YYYY', '03/05/2024'],
    [undefined, '03/05/2024'],
  ])('with the date format setting %s, shows the date as %s', (DateFormat, text) => {
    configure({ DateFormat, TimeFormat: '24HRS' });
    expect(new DateTime(moment).showDateAndTime()).toBe(`${text} 14:07`);
    // Arguments of the constructor win over the settings. 14:07 in New York is 19:07 in UTC.
    expect(new DateTime(moment, 'UTC', 'DD.MM.YYYY', '12HRS').showDateAndTime()).toBe('05.03.2024 7:07 PM');
  });

  // Exactly ten digits are read as seconds. The value with nine digits is left as milliseconds.
  it.each([
    [1709665620, 1709665620000],
    ['1709665620', 1709665620000],
    [1709665620123, 1709665620123],
    [170966562, 170966562],
  ])('converts the timestamp %j to %d milliseconds', (stamp, milliseconds) =>
    expect(+new DateTime(stamp)).toBe(milliseconds),
  );

  it('compares days in the user’s time zone', () => {
    // Now is 23:50 in New York and `evening` is 00:10 on the same day. In UTC they fall on March 6
    // and March 5, so comparing UTC days would fail here.
    vi.setSystemTime(new Date('2024-03-05T23:50:00-05:00'));
    const evening = new DateTime(Date.parse('2024-03-05T00:10:00-05:00'));
    expect([evening.isToday(), evening.isYesterday(), evening.getHours()]).toEqual([true, false, 0]);
    expect(new DateTime(Date.parse('2024-03-04T00:10:00-05:00')).isYesterday()).toBe(true);
    // One hour before 00:10 is 23:10 on the previous day, so closeness in time isn't enough.
    expect(evening.isSameDay(new DateTime(+evening - HOUR_MS))).toBe(false);
    // The cast gets a plain `Date` past the type checker to reach the check at run time.
    expect(() => evening.isSameDay(new Date() as never)).toThrow('should be of same instance type');
    // "soon" becomes NaN, which matches no day and must not throw.
    expect(new DateTime('soon').isSameDay()).toBe(false);
  });

  it('shows 2:30 AM in London correctly, even if the computer’s own clock skips 2:30 AM on that day', () => {
    vi.stubEnv('TZ', 'America/New_York');
    // On this date, clocks in New York jump from 2:00 to 3:00. Formatting through the computer's
    // local time would turn 2:30 into another hour.
    expect(new DateTime(Date.parse('2024-03-10T02:30:00Z'), 'London').showTime()).toBe('2:30 AM');
  });

  it('describes how long ago a time was', () => {
    const ago = (time: number) => new DateTime(moment - time);
    expect(ago(5000).getAgo()).toBe('less than a min ago');
    // Part hours are cut off towards zero: 1.5 gives 1, and -1.5 gives -1 rather than -2.
    expect([1.5, -1.5, -0.5].map((hours) => ago(hours * HOUR_MS).diffHours())).toEqual([1, -1, 0]);
    expect([ago(-3 * HOUR_MS).getAgo(), ago(-3 * HOUR_MS).getAgo(true)]).toEqual(['in 3 hours', '3 hours']);
  });

  it('shows dates in the app’s language, but writes them to the log in English', async () => {
    // `setDateLocale` falls back to English for a language whose date texts aren't loaded, so they
    // must be there first.
    await Promise.all(['de', 'zh-CN', 'pt'].map(loadTranslations));
    configure({ DateFormat: 'Day Mon DD, YYYY' }, 'de');
    const german = new DateTime(moment - 2 * HOUR_MS);
    expect([german.showDate(), german.getAgo()]).toEqual(['Di. März 05, 2024', 'vor 2 Stunden']);
    // `toString` and `toLogString` switch only their own date object to English. The German locale
    // stays set for everything else.
    expect(String(german)).toBe('Tue Mar 05 2024 12:07:00 GMT-0500');
    expect(german.toLogString()).toBe('2024-03-05 12:07:00 -05:00 America/New_York');
    configure({}, 'pt');
    expect(new DateTime(moment - HOUR_MS).getAgo()).toBe('há uma hora');
    configure({ TimeFormat: '12HRS' }, 'zh-CN');
    expect([new DateTime(moment).showTime(), twelveHourFormat()]).toEqual(['下午2:07', 'Ah:mm']);
    // No date locale is mapped to "st", so the date returns to English instead of staying Chinese.
    configure({ DateFormat: 'Day Mon DD, YYYY' }, 'st');
    expect(new DateTime(moment).showDate()).toBe('Tue Mar 05, 2024');
  });
});

// Empty settings leave both formats to the language. Of these languages, English and traditional
// Chinese use the 12-hour clock, and Chinese puts the AM or PM text before the time.
it.each([
  ['en-US', '03/05/2024 2:07 PM'],
  ['de', '05.03.2024 14:07'],
  ['fr', '05/03/2024 14:07'],
  ['zh-CN', '2024/03/05 14:07'],
  ['zh-TW', '2024/03/05 下午2:07'],
])('uses the usual date format of %s when the tenant sets none', async (language, text) => {
  await loadTranslations(language);
  configure({ DateFormat: '', TimeFormat: '' }, language);
  expect(new DateTime(moment).showDateAndTime()).toBe(text);
});

// Missing, unreadable and zero times give an empty text. A time from today appears without its
// date, while 12:00 UTC on March 4 appears as 7:00 AM in New York with the date.
it.each([
  [null, ''],
  ['', ''],
  ['soon', ''],
  [0, ''],
  [String(moment), '2:07 PM'],
  ['2024-03-04T12:00:00Z', '03/04/2024 7:00 AM'],
])('shows the time %j as "%s"', (time, text) => expect(formatWhen(time)).toBe(text));

describe('times in words, such as "tomorrow at 12:07 AM"', () => {
  // Ten hours after 14:07 is already the next day. Six days ahead shows 3:07 instead of 2:07,
  // because daylight saving time starts on March 10. The weekday alone is used only for a coming
  // day, so three days ago gets a full date.
  it.each([
    [2 * HOUR_MS, '4:07 PM'],
    [10 * HOUR_MS, 'tomorrow at 12:07 AM'],
    [3 * DAY_MS, 'Fri 2:07 PM'],
    [6 * DAY_MS, '03/11/2024 3:07 PM'],
    [-3 * DAY_MS, '03/02/2024 2:07 PM'],
  ])('describes something that ends in %d ms as "%s"', (ahead, text) =>
    expect(formatUntilTime(moment + ahead, moment)).toBe(text),
  );

  // The day is named only if it differs from the day of the reference time, which is now by
  // default. An hour ago is just "at 1:07 PM", but "today at 1:07 PM" when the reference is three
  // days old. The year appears for the date in 2023.
  it.each([
    [-HOUR_MS, undefined, 'at 1:07 PM'],
    [-HOUR_MS, moment - 3 * DAY_MS, 'today at 1:07 PM'],
    [-DAY_MS, undefined, 'yesterday at 2:07 PM'],
    [-DAY_MS, moment - DAY_MS, 'at 2:07 PM'],
    [6 * DAY_MS, undefined, 'on Mon at 3:07 PM'],
    [-7 * DAY_MS, undefined, 'on Feb 27 at 2:07 PM'],
    [-70 * DAY_MS, undefined, 'on Dec 26, 2023 at 2:07 PM'],
  ])('describes a time %d ms from now, with the reference time %s, as "%s"', (distance, reference, text) => {
    expect(whenText(describeWhen(moment + distance, reference))).toBe(text);
    // The label must contain the same words that `whenText` returns, set into the translated
    // sentence.
    expect(whenLabel('chat_reminder_set_for', moment + distance, reference)).toBe(`Reminder set for ${text}.`);
  });

  it('keeps the user’s time zone when the stored language is invalid', () => {
    // `Intl` throws a RangeError for a malformed language tag. That must not make the text fall
    // back to another time zone.
    configure({ UserTimeZone: 'Tokyo' }, 'not a language');
    // 14:07 on Tuesday in New York is 4:07 on Wednesday in Tokyo, and three days later it is
    // Saturday.
    expect(formatUntilTime(moment + 3 * DAY_MS, moment)).toBe('Sat 4:07 AM');
  });
});
