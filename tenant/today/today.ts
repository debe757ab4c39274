/*
 * Provides the data of the Today page that doesn't come from a calendar: suggested tasks,
 * documents to review, leave, recognition and celebrations. `todayOf` turns the seed into state
 * for each company, replacing relative ages and deadlines with absolute times. The payload
 * functions then convert this state to the field names that clients receive. `youPayload` combines
 * it with the leaves from `leaveOf`, so a new leave request appears there as pending.
 */
import { DAY_MS } from '../../common/durations';
import type { FocusSeed } from '../CompanySeed';
import { dateIn, plusDays } from '../calendar/zonedTime';
import type { Company } from '../company/Company';
import { duration } from '../company/duration';
import { perCompany } from '../company/perCompany';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Person } from '../company/records';
import { seedPerson } from '../company/seedPerson';
import { leaveOf } from './leave';

/**
 * `todayOf` starts `snoozedUntil` at 0, a time long past, so no item is hidden at first.
 */
export interface FocusItem extends FocusSeed {
  id: number;
  /** Time until which the suggested task is hidden. */
  snoozedUntil: number;
}

interface Review {
  id: number;
  title: string;
  app: string;
  folder: string | null;
  /**
   * A time in milliseconds, like `changedAt`; `reviewPayload` converts both with `isoTime`.
   */
  dueAt: number;
  changedAt: number;
}

interface Recognition {
  id: number;
  from: Person;
  to: Person;
  text: string;
  at: number;
}

/** Sample focus items, reviews and recognitions for the main user's Today page. */
export const todayOf = perCompany((company) => {
  const { focus = [], reviews = [], recognitions = [] } = company.seed.today ?? {};
  // Read once, so that all times derive from the same moment. A review with `dueIn` 2 is due in
  // two days and 3 hours, and one with `dueIn` 0 is still 3 hours ahead.
  const now = company.now();
  // The first person of the company is the main user, and receives all seeded recognitions.
  // `isMainUser` relies on the same order.
  const [me] = company.people.values();
  return {
    focus: focus.map((item, place): FocusItem => ({ ...item, id: place + 1, snoozedUntil: 0 })),
    reviews: reviews.map(
      ({ title, app, folder = null, dueIn, changedAgo }, place): Review => ({
        id: place + 1,
        title,
        app,
        folder,
        dueAt: now + dueIn * DAY_MS + duration('3h'),
        changedAt: now - duration(changedAgo),
      }),
    ),
    recognitions: recognitions.map(
      ({ from, ago, text }, place): Recognition => ({
        id: place + 1,
        from: seedPerson(company, from),
        to: me as Person,
        text,
        at: now - duration(ago),
      }),
    ),
    /** Users who have turned off the weekly summary. */
    withoutWeek: new Set<Person>(),
  };
});

/**
 * Compares the objects themselves, so `person` must come from this company's `people`, not be a
 * copy.
 */
export const isMainUser = (company: Company, person: Person): boolean =>
  company.people.values().next().value === person;

/**
 * Fields that the seed omits become null, false or an empty list, so clients find every key. For
 * example, an item without `isUrgent` has no priority label and `high_priority` false.
 */
export const focusPayload = (item: FocusItem) => ({
  id: item.id,
  title: item.title,
  summary: item.summary,
  description: item.description ?? null,
  source: item.source,
  priority_label: item.isUrgent ? 'Urgent' : null,
  high_priority: item.isUrgent ?? false,
  deadline: item.deadline ?? null,
  waiting_label: item.waiting ?? null,
  sample_data: false,
  factors: item.factors ?? [],
  action: item.action ?? null,
  current_stage: null,
  next_step: item.nextStep ?? null,
  automation_note: null,
  plan: item.plan ?? [],
  evidence: item.evidence ?? [],
  can_snooze: true,
  can_dismiss: true,
  ai_home_path: `/apps/ai-home/items/${item.id}`,
});

export const reviewPayload = ({ id, title, app, folder, dueAt, changedAt }: Review) => ({
  subject_type: 'document',
  id,
  title,
  app_name: app,
  container_name: folder,
  review_state: 'due',
  due_at: isoTime(dueAt),
  changed_at: isoTime(changedAt),
  url: `/documents/${id}`,
  can_mark: true,
});

const face = (company: Company, person: Person) => ({
  user_id: person.id,
  name: person.name,
  photo: avatarOf(company, person).url,
});

/** Returns a part of the Today page: the user's leave, recognition from colleagues, and birthdays. */
export function youPayload(company: Company, me: Person) {
  const { types, leaves } = leaveOf(company);
  const { celebrations = [], recognize } = company.seed.today ?? {};
  // Uses the user's own time zone, so a leave stays listed until its last day is over for this
  // user.
  const today = dateIn(company.now(), me.timeZone);
  // `filter` makes a new array, so `sort` doesn't reorder the shared list of leaves. Text order is
  // also time order for ISO dates.
  const own = leaves
    .filter(({ person, end }) => person === me && end >= today)
    .sort((one, other) => one.start.localeCompare(other.start));
  // The list is sorted by start, so this is the earliest approved leave, possibly one that has
  // already begun.
  const next = own.find(({ isApproved }) => isApproved);
  const { recognitions } = todayOf(company);
  const thanks = recognitions.filter(({ to }) => to === me);
  // The seeded celebrations and the suggested colleague belong to the main user. Others get an
  // empty list and null.
  const isShown = isMainUser(company, me);
  const colleague = recognize && isShown ? seedPerson(company, recognize.who) : null;
  // One recognition from the user to this colleague is enough to remove the suggestion. Without a
  // colleague, `to` never equals null, so this is false.
  const isThanked = recognitions.some(({ from, to }) => from === me && to === colleague);
  return {
    time_off: {
      balances: types.map(({ id, name, available }) => ({ leave_type_id: id, name, available, unit: 'days' })),
      pending: own
        .filter(({ isApproved }) => !isApproved)
        .map(({ id, type, start, end }) => ({
          id,
          leave_type: type.name,
          start_date: start,
          end_date: end,
          approver_name: 'Amara Okafor',
        })),
      next_approved: next ? { leave_type: next.type.name, start_date: next.start, end_date: next.end } : null,
      types: types.map(({ id, name, halfDay, documentAfterDays }) => ({
        id,
        name,
        half_day: halfDay,
        documentation_required: documentAfterDays !== null,
        documentation_threshold_days: documentAfterDays,
      })),
      web_path: '/time_off',
    },
    recognition: {
      count: thanks.length,
      items: thanks.map(({ id, from, text, at }) => ({
        id,
        from_name: from.name,
        from_photo: avatarOf(company, from).url,
        message: text,
        at: isoTime(at),
      })),
    },
    celebrations: {
      items: (isShown ? celebrations : []).map(({ of: key, years }) => ({
        ...face(company, seedPerson(company, key)),
        kind: years ? 'anniversary' : 'birthday',
        years: years ?? null,
      })),
      more: 0,
    },
    recognize:
      recognize && colleague && !isThanked
        ? {
            ...face(company, colleague),
            reason: 'not_lately',
            days_since: recognize.daysSince,
          }
        : null,
    degraded: [],
  };
}

/**
 * Returns the Monday of the week that contains `date`, where weeks end on Sunday. `getUTCDay`
 * gives 0 for Sunday, and `(weekday + 6) % 7` turns this into the days since Monday: 0 for Monday
 * (1), 2 for Wednesday (3) and 6 for Sunday (0).
 */
export function mondayOf(date: string): string {
  // Both the parsing and the reading use UTC, so the time zone of the machine can't shift the
  // weekday.
  const weekday = new Date(`${date}T00:00:00Z`).getUTCDay();
  return plusDays(date, -((weekday + 6) % 7));
}
