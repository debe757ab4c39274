/*
 * Keeps the leave types and leaves of each company, and answers questions about them. `leaveOf`
 * builds both lists from the seed, with dates relative to today, and the other functions read or
 * extend these same lists. A leave added by `requestLeave` therefore blocks overlapping requests
 * at once, but shows up in `awayOn` and `leaveEvents` only if it is approved. Dates are ISO
 * strings, so comparing them as text also compares them in time.
 */
import type { CalendarEvent } from '../calendar/events';
import { dateIn, dayNumber, plusDays, weekdayOf } from '../calendar/zonedTime';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Person } from '../company/records';
import { seedPerson } from '../company/seedPerson';
import { refuse } from '../http/refuse';

export interface LeaveType {
  id: number;
  name: string;
  /** Days of this type of leave that each person can still take this year. */
  available: number;
  halfDay: boolean;
  /** A leave of more than this number of days needs a document, which can only be uploaded on the website. */
  documentAfterDays: number | null;
}

/** `end` is the last day of the leave. */
export interface Leave {
  id: number;
  person: Person;
  type: LeaveType;
  start: string;
  end: string;
  isHalfDay: boolean;
  isApproved: boolean;
}

export const leaveOf = perCompany((company) => {
  const { leaveTypes = [], leave = [] } = company.seed.today ?? {};
  const today = dateIn(company.now(), company.seed.timeZone);
  // The defaults come before `...type`, so the seed can override them. The id comes last and is
  // the place in the list, starting at 1.
  const types = leaveTypes.map(
    (type, place): LeaveType => ({ halfDay: false, documentAfterDays: null, ...type, id: place + 1 }),
  );
  const leaves = leave.map(({ of: key, type, day, days, isPending = false }, place): Leave => {
    // `day` counts from today. With today 2024-05-06, `day` 2 and `days` 3, the leave starts on
    // 2024-05-08 and ends on 2024-05-10, because `end` is itself a day of leave.
    const start = plusDays(today, day);
    const found = types.find(({ name }) => name === type) as LeaveType;
    const person = seedPerson(company, key);
    return {
      id: place + 1,
      person,
      type: found,
      start,
      end: plusDays(start, days - 1),
      isHalfDay: false,
      isApproved: !isPending,
    };
  });
  return { types, leaves };
});

export const awayOn = (company: Company, date: string): Leave[] =>
  leaveOf(company).leaves.filter(({ isApproved, start, end }) => isApproved && start <= date && date <= end);

/**
 * Counts both ends, hence the `+ 1`. Friday to Monday is a difference of 3, so 4 dates, of which 2
 * remain without the weekend. Public holidays count as working days.
 */
function workingDays(start: string, end: string): number {
  const dates = Array.from({ length: dayNumber(end) - dayNumber(start) + 1 }, (_, days) => plusDays(start, days));
  return dates.filter((date) => ![0, 6].includes(weekdayOf(date))).length;
}

export function requestLeave(
  company: Company,
  person: Person,
  wish: Omit<Leave, 'id' | 'person' | 'isApproved'>,
): Leave {
  const { leaves } = leaveOf(company);
  const { start, end, type, isHalfDay } = wish;
  // Must come first: a reversed range has no dates, so it would need 0 days and pass the check of
  // the balance.
  if (end < start) return refuse(422, 'invalid_dates', 'The last day is before the first one.');
  // Both ranges include their last day, so a leave from the 3rd to the 5th blocks one from the 5th
  // to the 7th, but not one from the 6th. Pending leaves block too.
  if (leaves.some((leave) => leave.person === person && leave.start <= end && leave.end >= start)) {
    return refuse(422, 'overlapping_leave', 'You have already asked for some of these days.');
  }
  const needed = isHalfDay ? 0.5 : workingDays(start, end);
  if (needed > type.available) {
    return refuse(422, 'not_enough_days', `You have ${type.available} days of ${type.name.toLowerCase()} left.`);
  }
  const made = { ...wish, id: leaves.length + 1, person, isApproved: false };
  leaves.push(made);
  return made;
}

/** Returns the approved absences of colleagues as events for the calendar "Team leave". */
export const leaveEvents = (company: Company, reader: Person): CalendarEvent[] =>
  leaveOf(company)
    .leaves.filter(({ isApproved, person }) => isApproved && person !== reader)
    .map(({ id, person, type, start, end }) => ({
      id,
      source: 'leave',
      organizer: person,
      guests: new Map(),
      content: {
        title: `${person.name}: ${type.name}`,
        html: '',
        location: '',
        joinUrl: null,
        visibility: 'public',
        allDay: true,
        start,
        end,
        zone: company.seed.timeZone,
      },
      repeat: null,
      changes: new Map(),
      answers: new Map(),
      revision: 1,
      isCancelled: false,
    }));
