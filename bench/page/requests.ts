/*
 * Measures how many room requests per second the client's own function completes, against a bare
 * fetch with `JSON.parse`. Six senders share one countdown, so a sender starts its next request as
 * soon as its last one has been answered.
 */
import { AppNav } from '../../renderer/foundation/session/AppNav';
import { listRooms } from '../../renderer/server/chatService/rooms';
import { chatV1 } from '../../renderer/server/endpoints/chatV1';
import type { Comparison } from '../compare';

/** The number of requests that a browser sends to a server at the same time. */
const AT_ONCE = 6;

async function requestsPerSecond(count: number, readRooms: () => Promise<unknown[] | undefined>): Promise<number> {
  let left = count;
  const send = async () => {
    while (left > 0) {
      // Nothing is awaited between the check and this step, so two senders can't claim the same
      // request and exactly `count` are sent.
      left -= 1;
      if (!(await readRooms())?.length) throw new Error('The server gave no rooms.');
    }
  };
  const start = performance.now();
  await Promise.all(Array.from({ length: AT_ONCE }, send));
  // For example, 300 requests in 1500 ms give 300 / 1500 * 1000 = 200 per second.
  return (count / (performance.now() - start)) * 1000;
}

function requestsFor(rooms: number, count: number): Comparison {
  AppNav.Set('domain', location.host);
  const address = `${chatV1.rooms}?per_page=${rooms}`;
  return {
    name: `requests that read ${rooms} rooms, checked`,
    unit: '/s',
    floorName: 'fetch and parse',
    measure: () => requestsPerSecond(count, async () => (await listRooms('token', { perPage: rooms }))?.rooms),
    measureFloor: () => requestsPerSecond(count, async () => JSON.parse(await (await fetch(address)).text()).rooms),
  };
}

export const requests = () => [requestsFor(10, 300), requestsFor(1000, 18)];
