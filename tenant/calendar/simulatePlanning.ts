import { DAY_MS, MINUTE_MS } from '../../common/durations';
import { askApproval } from '../chat/cards';
import { hasOwnClient } from '../chat/events';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { meetingsBetween, occurrenceKey, planEvent } from './calendar';
import { changeEvent } from './changeEvents';
import { dateIn, plusDays, plusMinutes } from './zonedTime';

const PAUSE = 150_000;
const invitations = [
  'A word about tents',
  'Coffee, and the catalogue',
  'Can you show me the new shop?',
  'Photos for spring',
  'Before the fair',
  'Questions about the survey',
  'Ten minutes on returns',
];
const requests = [
  'Two more lamps for the photo room',
  'A day at the fair for Emre',
  'New keys for the warehouse',
  'A second screen for Sofia',
  'Train tickets to Lyon',
  'Paint for the workshop',
];

/**
 * Postpones the next meeting of a simulated colleague by half an hour. Each meeting is postponed only once, because it
 * would otherwise never begin.
 */
function moveMeeting(company: Company, me: Person, moved: Set<string>): void {
  const now = company.now();
  const next = meetingsBetween(company, me, now + 60 * MINUTE_MS, now + 3 * DAY_MS).find(
    (each) =>
      each.event.organizer !== me && !hasOwnClient(company, each.event.organizer) && !moved.has(occurrenceKey(each)),
  );
  if (!next) return;
  const { event, day, start, end } = next;
  moved.add(occurrenceKey(next));
  changeEvent(event, day, { start: plusMinutes(start, 30), end: plusMinutes(end, 30) });
}

/** Makes simulated colleagues regularly invite the main user, move meetings and ask for approvals. */
export function simulatePlanning(company: Company): void {
  const [me, ...colleagues] = company.people.values();
  if (!me || !company.seed.calendar) return;
  const moved = new Set<string>();
  let turn = 0;
  /** Number of times that all `steps` have run. Each round uses other texts and times. */
  let round = 0;
  const steps = [
    () => {
      const hosts = colleagues.slice(0, 8).filter((each) => !hasOwnClient(company, each));
      const host = hosts[round % hosts.length];
      if (!host) return;
      const start = `${plusDays(dateIn(company.now(), me.timeZone), 1 + (round % 5))}T${10 + (round % 6)}:30`;
      const title = invitations[round % invitations.length] ?? '';
      const times = { allDay: false, start, end: plusMinutes(start, 30), zone: me.timeZone };
      planEvent(company, host, [me], { title, ...times });
    },
    () => moveMeeting(company, me, moved),
    () => {
      const service = colleagues.find(({ title }) => title === 'Service account');
      if (service) askApproval(company, service, me, { subject: requests[round % requests.length] ?? '' });
    },
  ];
  setInterval(() => {
    steps[turn % steps.length]?.();
    turn += 1;
    round = Math.floor(turn / steps.length);
  }, PAUSE).unref();
}
