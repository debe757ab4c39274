/*
 * Tests the simulations against whole companies, with fake timers that make minutes pass at once.
 * The first two tests cover replies and the end of a simulation after a sign-in, the other two the
 * planning of meetings and the flow of conversations. Each test builds its own company and
 * restores the real timers at its end. Which functions are faked differs: where the simulated time
 * itself matters, the clock is faked along with the timers.
 */
import { expect, test, vi } from 'vitest';
import { DAY_MS, MINUTE_MS } from '../../common/durations';
import { meetingsBetween, occurrenceKey } from '../calendar/calendar';
import { simulatePlanning } from '../calendar/simulatePlanning';
import { sendMessage } from '../chat/changeMessages';
import { directRoom } from '../chat/changeRooms';
import { inboxChannel } from '../chat/events';
import { Company } from '../company/Company';
import type { Person } from '../company/records';
import { demoCompanies } from '../demoData/demoCompanies';
import { filesBelow } from '../drive/driveItems';
import { driveOf } from '../drive/driveOf';
import { simulateFileChanges } from '../drive/simulateFileChanges';
import { notepadOf } from '../notepad/notes';
import { simulateNoteChanges } from '../notepad/simulateNoteChanges';
import { makeConnection } from '../push/PushConnection';
import { companies } from '../seed';
import { simulateChats } from './simulateChats';
import { simulateColleagues } from './simulateColleagues';

test('simulated colleagues read messages, type and reply, until someone signs in as them', () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const [seed] = companies;
  if (!seed) throw new Error('no seed');
  const company = new Company(seed, { host: 'acme.localhost:1', secret: 'x', now: Date.now });
  simulateColleagues(company);
  // Relies on the order of the seed: the second person must be a simulated colleague who is online
  // when the simulation starts.
  const [robin, lena] = [...company.people.values()] as [Person, Person];
  const { room } = directRoom(company, robin, lena);
  const events: string[] = [];
  const client = makeConnection(({ event, channel }) => events.push(`${event} ${channel}`));
  company.push.open(client);
  company.push.join(client, `private-room-${room.id}`);
  company.push.join(client, `presence-room-${room.id}`);
  events.length = 0;

  sendMessage(company, room, robin, { text: 'Hallo!' });
  // Enough for an online colleague, who replies after 4,200 ms. An idle one would need 120,000 +
  // 4,200 ms, and the reply would be missing here.
  vi.advanceTimersByTime(60_000);
  expect(events).toEqual([
    `message:created private-room-${room.id}`,
    `message:read private-room-${room.id}`,
    `client-typing presence-room-${room.id}`,
    `message:created private-room-${room.id}`,
  ]);
  expect(room.messages.at(-1)?.author).toBe(lena);

  // Opening and closing a client on the inbox channel stands for a sign-in that is already over.
  // It must still silence the simulation.
  const ofLena = makeConnection(() => {});
  company.push.open(ofLena);
  company.push.join(ofLena, inboxChannel(company, lena));
  company.push.close(ofLena);
  const last = sendMessage(company, room, robin, { text: 'Is it you?' });
  vi.advanceTimersByTime(60_000);
  expect(room.messages.at(-1)).toBe(last);
  vi.useRealTimers();
});

test('after someone has signed in as a simulated colleague, the simulation no longer acts in their name', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval'] });
  const [seed] = demoCompanies({ notes: 5 });
  if (!seed) throw new Error('no seed');
  const company = new Company(seed, { host: 'acme.localhost:1', secret: 'x', now: Date.now });
  const [, ...colleagues] = company.people.values();
  // Snapshot of what the three simulations could change: the text of the notes, the number of
  // versions of each file, and the number of messages.
  const everything = () => {
    const notes = [...notepadOf(company).notes.values()].map(({ html }) => html);
    const files = [...driveOf(company).drives.values()].flatMap(({ root }) => [...filesBelow(root)]);
    return [notes, files.map(({ versions }) => versions.length), company.messages.size];
  };
  const before = everything();
  // Everybody except the first person signs in once, before the simulations begin, so nobody is
  // left for them to act as.
  for (const person of colleagues) {
    const client = makeConnection(() => {});
    company.push.open(client);
    company.push.join(client, inboxChannel(company, person));
    company.push.close(client);
  }
  for (const begin of [simulateChats, simulateNoteChanges, simulateFileChanges]) begin(company);
  // Pauses between chat turns stay below 37,500 ms, so `simulateChats` gets at least 16 turns in
  // these 600,000 ms to do something wrong.
  vi.advanceTimersByTime(10 * MINUTE_MS);
  expect(everything()).toEqual(before);
  vi.useRealTimers();
});

test('simulated colleagues postpone each meeting at most once', () => {
  // Without a list, `Date` is faked too. This must happen before the company is created, because
  // `Date.now` is handed over as a function there.
  vi.useFakeTimers();
  const [seed] = demoCompanies({ notes: 5 });
  if (!seed) throw new Error('no seed');
  const company = new Company(seed, { host: 'acme.localhost:1', secret: 'x', now: Date.now });
  const [me] = company.people.values();
  if (!me) throw new Error('nobody');
  // Maps each occurrence to its start. The window begins at the current time, so the second call
  // looks at a range that lies 55 minutes later.
  const starts = () => {
    const meetings = meetingsBetween(company, me, Date.now(), Date.now() + 7 * DAY_MS);
    return new Map(meetings.map((each) => [occurrenceKey(each), each.startsAt]));
  };
  const before = starts();
  simulatePlanning(company);
  vi.advanceTimersByTime(55 * MINUTE_MS);
  // Compares just the occurrences found both times, as some drop out of the window or enter it.
  const moves = [...starts()].flatMap(([key, at]) => (before.has(key) ? [at - (before.get(key) ?? 0)] : []));
  // A meeting moved from 10:00 to 10:30 gives 30 minutes, and one postponed twice would add 60 to
  // the set. The comparison also demands that at least one meeting moved and one stayed.
  expect(new Set(moves)).toEqual(new Set([0, 30 * MINUTE_MS]));
  vi.useRealTimers();
});

test('simulated conversations don’t overlap, and nobody answers their own question', () => {
  vi.useFakeTimers();
  const [seed] = demoCompanies({});
  if (!seed) throw new Error('no seed');
  const company = new Company(seed, { host: 'acme.localhost:1', secret: 'x', now: Date.now });
  const before = company.messages.size;
  simulateChats(company);
  vi.advanceTimersByTime(60 * MINUTE_MS);
  // A map keeps the order of insertion, so everything after the first `before` entries was written
  // by the simulation.
  const said = [...company.messages.values()].slice(before);
  // Makes sure that the checks below have enough messages to work on.
  expect(said.length).toBeGreaterThan(60);
  // No text is repeated within twenty messages. The newest sample messages count too.
  const written = (seed.talks ?? []).slice(-8).flatMap((talk) => talk.map(({ text }) => text));
  const texts = [...written, ...said.map(({ text }) => text)];
  // Compares each text with the next 19, which makes a window of twenty together with itself.
  const soonAgain = texts.filter((text, index) => texts.slice(index + 1, index + 20).includes(text));
  expect(soonAgain).toEqual([]);
  for (const [index, { room, author, text, createdAt }] of said.entries()) {
    const earlier = said[index - 1];
    // Tells conversations apart by time. Within one, messages come 9,000 ms apart, while at least
    // 9,000 + 12,500 = 21,500 ms lie between the last message of one and the first of the next.
    // Closer neighbours must therefore share a room.
    if (!earlier || createdAt - earlier.createdAt > 10_000) continue;
    expect(room).toBe(earlier.room);
    // The text is passed along so that a failure shows which message was wrong.
    if (earlier.text.endsWith('?')) expect(author, text).not.toBe(earlier.author);
  }
  vi.useRealTimers();
});
