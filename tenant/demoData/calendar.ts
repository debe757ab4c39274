/*
 * Builds the calendar of one user, Robin, as a single list of event seeds. Fixed lists hold the
 * repeating events, hand-written dates and holidays, and `makeCalendar` appends random meetings
 * made by `meeting`. A `day` counts from today, so 0 is today and -1 yesterday, and these events
 * move along with the clock. The random part draws from the `Chance` that the caller passes in.
 * Since each draw changes its state, adding or reordering a draw changes the meetings that come
 * after it.
 */
import type { EventSeed } from '../CompanySeed';
import type { Chance } from './chance';

/** Repeating events. Some of them differ on single days. */
const series: EventSeed[] = [
  {
    title: 'Launch stand-up',
    from: 'robin',
    with: ['lena', 'noah', 'priya'],
    repeat: { every: 'week', weekdays: [1, 2, 3, 4, 5] },
    at: '09:30',
    minutes: 15,
    online: true,
    changes: { 2: { at: '10:15' }, 6: 'cancelled', 9: { title: 'Launch stand-up, with cake' } },
  },
  {
    title: 'Product weekly',
    from: 'lena',
    with: ['robin', 'noah', 'amara', 'priya', 'chloe'],
    repeat: { every: 'week', weekdays: [1] },
    at: '11:00',
    minutes: 60,
    online: true,
    html: '<p>Please add your points <b>before</b> Monday.</p>\n<p>Numbers first, then plans.</p>',
    changes: { 1: { moveDays: 1, at: '15:00' } },
  },
  {
    title: 'Robin and Amara',
    from: 'amara',
    with: ['robin'],
    repeat: { every: 'week', interval: 2, weekdays: [2] },
    at: '14:00',
    minutes: 30,
    location: 'Kitchen table',
  },
  {
    title: 'Store managers',
    from: 'max',
    with: ['robin', 'ivan', 'karim'],
    repeat: { every: 'week', weekdays: [3] },
    at: '15:30',
    minutes: 45,
    online: true,
  },
  {
    title: 'Design review',
    from: 'chloe',
    with: ['robin', 'lena'],
    repeat: { every: 'week', weekdays: [4] },
    at: '13:00',
    minutes: 60,
    online: true,
  },
  {
    title: 'Week in five minutes',
    from: 'robin',
    with: ['lena', 'noah', 'max', 'amara'],
    repeat: { every: 'week', weekdays: [5] },
    at: '16:00',
    minutes: 30,
    online: true,
  },
  // A sample event in another time zone. For users in Berlin, it begins an hour earlier during some weeks, because
  // Denver and Berlin change their clocks on different days.
  {
    title: 'Denver store, opening hours',
    from: 'oliviacarter',
    with: ['robin', 'max'],
    repeat: { every: 'week', weekdays: [4] },
    at: '08:30',
    minutes: 45,
    zone: 'America/Denver',
    online: true,
  },
  // A sample event in another time zone. For users in Berlin, it begins an hour later in summer, because Japan has no
  // daylight saving time.
  {
    title: 'Osaka orders',
    from: 'yuki',
    with: ['robin', 'tomas'],
    repeat: { every: 'month', week: 2, weekdays: [3] },
    at: '17:00',
    minutes: 60,
    zone: 'Asia/Tokyo',
    online: true,
  },
  {
    title: 'All hands',
    from: 'amara',
    with: ['robin', 'lena', 'noah', 'priya', 'max', 'chloe', 'ivan', 'karim'],
    repeat: { every: 'month', week: -1, weekdays: [5] },
    at: '12:00',
    minutes: 60,
    location: 'Canteen',
  },
  {
    title: 'Stock count through the night',
    from: 'ivan',
    with: ['robin', 'tomas'],
    repeat: { every: 'month', week: -1, weekdays: [6] },
    at: '22:00',
    minutes: 480,
    location: 'Warehouse',
  },
  {
    title: 'Salsa',
    from: 'robin',
    source: 'private',
    repeat: { every: 'week', weekdays: [2] },
    at: '19:30',
    minutes: 90,
    location: 'Old mill',
  },
  {
    title: 'Bins out',
    from: 'robin',
    source: 'private',
    repeat: { every: 'week', interval: 2, weekdays: [0] },
    at: '20:00',
    minutes: 15,
  },
];

/**
 * Events placed by `day`. Not all of them happen once, because the repair workshop also has a
 * weekly `repeat`. An event may run past midnight: the night train leaves at 21:40 and takes 655
 * minutes, so it ends at 08:35 on the next day.
 */
const single: EventSeed[] = [
  { title: 'Trade fair Munich', from: 'max', with: ['robin', 'lena'], day: 8, days: 3, location: 'Hall B4' },
  { title: 'Photo day at the lake', from: 'chloe', with: ['robin', 'amara'], day: 3, location: 'Boathouse' },
  { title: 'Night train to Trondheim', from: 'robin', day: 5, at: '21:40', minutes: 655, location: 'Platform 3' },
  { title: 'Dentist', from: 'robin', source: 'private', day: 2, at: '08:15', minutes: 45 },
  { title: 'Parents visit', from: 'robin', source: 'private', day: 10, days: 2 },
  {
    title: 'Budget for spring',
    from: 'amara',
    with: ['robin', 'max', 'noah'],
    day: 1,
    at: '10:00',
    minutes: 90,
    online: true,
    isOpen: true,
    html: '<p>We decide what the spring campaign may cost.</p>',
  },
  {
    title: 'Repair workshop',
    from: 'tomas',
    with: ['robin'],
    repeat: { every: 'week', weekdays: [4] },
    day: 0,
    at: '17:00',
    minutes: 60,
    location: 'Workshop',
    isOpen: true,
  },
  {
    title: 'Dinner with Alpine Outfitters',
    from: 'max',
    with: ['robin'],
    day: 4,
    at: '19:00',
    minutes: 120,
    isOpen: true,
  },
  {
    title: 'Prices for the Gulf',
    from: 'karim',
    with: ['robin', 'eleni'],
    day: 2,
    at: '09:00',
    minutes: 60,
    zone: 'Asia/Dubai',
    online: true,
    isOpen: true,
  },
];

/**
 * `on` holds the month and then the day, so '05-01' is the first of May.
 */
const holidays: EventSeed[] = [
  ['New Year', '01-01'],
  ['Labour Day', '05-01'],
  ['Day of German Unity', '10-03'],
  ['Christmas Day', '12-25'],
  ['Boxing Day', '12-26'],
].map(([title = '', on]) => ({ title, from: 'robin', source: 'holidays', on, repeat: { every: 'year' } }));

const subjects = [
  'tents',
  'the newsletter',
  'returns',
  'repairs',
  'the price list',
  'stock',
  'photos',
  'the catalogue',
];
/**
 * A title is one occasion, a space and one subject. Six times eight gives 48 titles, so the 150
 * meetings of a year must repeat some.
 */
const occasions = ['Talk about', 'Decide on', 'Questions on', 'Numbers for', 'Interview:', 'First look at'];

function meeting(chance: Chance, colleagues: string[], day: number): EventSeed {
  // Draws two to five different people, or fewer if `colleagues` is shorter. With an empty list,
  // `from` falls back to 'lena' and `others` is empty.
  const [from = 'lena', ...others] = chance.some(colleagues, 2 + chance.below(4));
  // Robin is in the meeting either way: in about 40 percent as the organizer, with the drawn
  // `from` moved to the guests, otherwise as the first guest.
  const isOwn = chance.next() < 0.4;
  const isOnline = chance.next() < 0.6;
  // Hours run from 08 to 17, so the latest start is 17:45. Half an hour is listed twice to make it
  // twice as likely as each other length. A room is drawn only for a meeting that isn't online, so
  // the number of draws differs between meetings.
  return {
    title: `${chance.pick(occasions)} ${chance.pick(subjects)}`,
    from: isOwn ? 'robin' : from,
    with: isOwn ? [from, ...others] : ['robin', ...others],
    day,
    at: `${String(8 + chance.below(10)).padStart(2, '0')}:${chance.pick(['00', '15', '30', '45'])}`,
    minutes: chance.pick([30, 30, 45, 60, 90]),
    ...(isOnline ? { online: true } : { location: chance.pick(['Room Alder', 'Room Birch', 'Canteen']) }),
  };
}

const HALF_A_YEAR = 183;

/**
 * Creates a year of sample events for the main user, half of them in the past. `busy` is the number of additional
 * meetings in the current month.
 */
export function makeCalendar(chance: Chance, colleagues: string[], busy: number): EventSeed[] {
  // The offsets run from -183 to 182. These meetings are drawn before the additional ones, so
  // another `busy` value leaves them unchanged.
  const year = Array.from({ length: 150 }, () =>
    meeting(chance, colleagues, chance.below(2 * HALF_A_YEAR) - HALF_A_YEAR),
  );
  const today = new Date();
  // Day 0 of the next month is the last day of this one. In December, month 12 rolls over into
  // January, which still gives 31.
  const daysInMonth = new Date(today.getFullYear(), today.getMonth() + 1, 0).getDate();
  // Fills the month day by day and starts again at the 1st. On the 10th, place 0 gives -9, which
  // is the 1st; in a month of 30 days, place 30 gives -9 again.
  const more = Array.from({ length: busy }, (_, place) =>
    meeting(chance, colleagues, 1 + (place % daysInMonth) - today.getDate()),
  );
  return [...series, ...single, ...holidays, ...year, ...more];
}
