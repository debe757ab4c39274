/*
 * Runs a company with simulated colleagues on fake timers and watches it through an ordinary push
 * connection. The first half checks the order of events after a direct message, the second half
 * that a past sign-in stops the replies. Both halves share the room and the company, so the second
 * depends on the state that the first leaves behind.
 */
import { expect, test, vi } from 'vitest';
import { sendMessage } from '../chat/changeMessages';
import { directRoom } from '../chat/changeRooms';
import { inboxChannel } from '../chat/events';
import { Company } from '../company/Company';
import type { Person } from '../company/records';
import { makeConnection } from '../push/PushConnection';
import { companies } from '../seed';
import { bringToLife } from './bringToLife';

test('a colleague reads, types and answers once, and is silent once somebody has signed in as them', () => {
  // Fakes `setTimeout` alone, so the clock that the company gets below is still the real one.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const [seed] = companies;
  if (!seed) throw new Error('no seed');
  const company = new Company(seed, { host: 'acme.localhost:1', secret: 'x', now: Date.now });
  bringToLife(company);
  const [robin, lena] = [...company.people.values()] as [Person, Person];
  const { room } = directRoom(company, robin, lena);
  const events: string[] = [];
  const client = makeConnection(({ event, channel }) => events.push(`${event} ${channel}`));
  company.push.open(client);
  company.push.join(client, `private-room-${room.id}`);
  company.push.join(client, `presence-room-${room.id}`);
  // Joining may already have delivered events. They are dropped so that the list starts with the
  // message.
  events.length = 0;

  sendMessage(company, room, robin, { text: 'Hallo!' });
  // Far beyond the 4,200 ms after which the answer is sent, so a second answer would show up as
  // well.
  vi.advanceTimersByTime(60_000);
  expect(events).toEqual([
    `message:created private-room-${room.id}`,
    `message:read private-room-${room.id}`,
    `client-typing presence-room-${room.id}`,
    `message:created private-room-${room.id}`,
  ]);
  expect(room.messages.at(-1)?.author).toBe(lena);

  // The connection is closed again before the next message, so this checks that a past sign-in
  // counts, not just an open client.
  const ofLena = makeConnection(() => {});
  company.push.open(ofLena);
  company.push.join(ofLena, inboxChannel(company, lena));
  company.push.close(ofLena);
  const last = sendMessage(company, room, robin, { text: 'Is it you?' });
  vi.advanceTimersByTime(60_000);
  expect(room.messages.at(-1)).toBe(last);
  vi.useRealTimers();
});
