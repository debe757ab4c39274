/*
 * Assembles the list of companies for the mock server by extending the first seeded company with
 * generated people, rooms, notes, events and drives, and passing the others through unchanged.
 * Colleagues are made first, because their keys serve as members, speakers and authors in the
 * rest. Rooms share one generator, while notes, calendar and drives each get their own, so that
 * changing the amount of one doesn't change the content of another.
 */
import type { CompanySeed, RoomSeed } from '../CompanySeed';
import { companies } from '../seed';
import { makeCalendar } from './calendar';
import { Chance } from './chance';
import { makeChatter, makeWarehouseLog } from './chatter';
import { makeColleagues, makeDirectory } from './colleagues';
import { makeDrives } from './drives';
import { makeNotes, notebooks } from './notes';
import { recordings } from './recordings';
import { showcaseRooms } from './showcase';
import { createTalkPicker, type Talk } from './talks';
import { today } from './today';

const LOG_MESSAGES = 20_000;
const USUAL_NOTES = 200;

function busyRooms(chance: Chance, colleagues: string[], talks: Talk[]): RoomSeed[] {
  const groups = ['Winter campaign', 'Lunch?', 'Store opening Lyon', 'Würfelrunde 🎲', 'Budget 2027', 'Carpool north'];
  const channels = [
    { name: 'customer-voice', topic: 'What people write to us', emoji: '💌', color: 'red' },
    { name: 'it-help', topic: 'Have you tried turning it off and on again?', emoji: '🛟', color: 'blue' },
    { name: 'sustainability', topic: 'Repair, reuse, recycle', emoji: '♻️', color: 'green' },
    { name: 'stores', topic: 'All 34 of them', emoji: '🏬', color: 'amber' },
    { name: 'denver-store', topic: 'Who opens, who closes', emoji: '🏔️', color: 'teal' },
  ];
  // One `latestTalk` picker serves all the rooms below. A new picker for each room would lose
  // track of what the other rooms ended with.
  const chatter = { chance, latestTalk: createTalkPicker(chance, talks) };
  // The histories differ in length on purpose of the index: direct rooms reach back 3 to 55 days,
  // groups 10 to 55, and channels 90 days with three talks a day.
  return [
    ...colleagues.slice(0, 14).map(
      (other, index): RoomSeed => ({
        kind: 'direct',
        members: ['robin', other],
        ...(index === 3 && { unread: 1 }),
        messages: makeChatter(chatter, ['robin', other], 3 + index * 4),
      }),
    ),
    ...groups.map((name, index): RoomSeed => {
      const others = chance.some(colleagues, 3 + index);
      return {
        kind: 'group',
        name,
        members: ['robin', ...others],
        ...(index === 1 && { unread: 12 }),
        messages: makeChatter(chatter, ['robin', ...others], 10 + index * 9),
      };
    }),
    ...channels.map(({ name, topic, emoji, color }, index): RoomSeed => {
      const others = chance.some(colleagues, 12 + index * 6);
      const messages = makeChatter(chatter, ['robin', ...others], 90, 3);
      return { kind: 'channel', name, topic, look: { emoji, color }, members: ['robin', ...others], messages };
    }),
  ];
}

const manyRooms = (chance: Chance, colleagues: string[], count: number): RoomSeed[] =>
  Array.from({ length: count }, (_, index) => {
    const others = chance.some(colleagues, 2 + (index % 4));
    // Each third room, starting with the first, is a channel with a hyphenated name. Each other
    // member writes one message, and a later step is a minute newer: step 1 of the first project
    // is 5h 10m old, step 2 is 5h 9m.
    return {
      kind: index % 3 ? 'group' : 'channel',
      name: index % 3 ? `Project ${index + 1}` : `project-${index + 1}`,
      members: ['robin', ...others],
      messages: others.map((from, turn) => ({
        from,
        ago: `${5 + index}h ${10 - turn}m`,
        text: `Step ${turn + 1} of project ${index + 1} is done.`,
      })),
    };
  });

/**
 * Returns the companies that `npm start` opens, with realistic data. The options change the number of rooms, people,
 * notes and events.
 */
export function demoCompanies({ rooms = 0, people = 0, notes = USUAL_NOTES, events = 0 } = {}): CompanySeed[] {
  const [acme, ...others] = companies;
  if (!acme) return others;
  const chance = new Chance(7);
  const colleagues = makeColleagues();
  const keys = Object.keys(colleagues);
  // 'ivan' must stay first: the log room lists him by name and adds the others with `slice(1)`, so
  // another order would list a member twice.
  const crew = ['ivan', 'tomas', ...keys.slice(20, 26)];
  // This one array goes through `busyRooms` to the talk picker and later into the returned
  // company. Both must get the same object, not a copy.
  const talks: Talk[] = [];
  const own: RoomSeed[] = [
    ...acme.rooms,
    ...showcaseRooms,
    ...busyRooms(chance, keys, talks),
    {
      kind: 'channel',
      name: 'warehouse-log',
      topic: 'Every box that comes and goes',
      look: { emoji: '📦', color: 'amber' },
      members: ['ivan', 'robin', ...crew.slice(1)],
      muted: true,
      messages: makeWarehouseLog(chance, crew, LOG_MESSAGES),
    },
  ];
  // `rooms` is a total, not an addition. These rooms are drawn last from the shared generator, so
  // the ones above stay the same for any value.
  const more = manyRooms(chance, keys, Math.max(0, rooms - own.length));
  const approvals = { name: 'Approvals', email: 'approvals@acme.example', title: 'Service account', isApart: true };
  const known = { ...acme.people, ...colleagues, approvals };
  // `people` is a total as well. The default of 0 gives a negative count here, for which
  // `makeDirectory` returns nobody.
  const everybody = { ...known, ...makeDirectory(people - Object.keys(known).length) };
  const apps = { ...acme.apps, ai_notepad: true, ask_ai: true, home: true, calendar: true, drive: true };
  const notepad = { notes: makeNotes(new Chance(31), keys, notes), notebooks: [...notebooks] };
  const days = { calendar: makeCalendar(new Chance(43), keys, events), today };
  return [
    {
      ...acme,
      apps,
      people: everybody,
      rooms: [...own, ...more],
      recordings,
      ...notepad,
      ...days,
      // A function, so the many entries are built only when it is called. The generator is created
      // inside it, so that each call starts from the same seed and gives the same drives.
      drives: () => makeDrives(new Chance(43), keys),
      talks,
      firstMessageId: Date.now(),
    },
    ...others,
  ];
}
