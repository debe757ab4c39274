/*
 * Measures how long it takes to validate a chat or message payload and convert it to the client's
 * own object, compared with a shallow copy of the same payload. `adapting` prepares the payloads
 * before either side is timed, and `timeEach` runs the same loop for both.
 */
import { chatMessageSchema } from '../../renderer/server/apiSchemas/messages';
import { chatRoomSchema } from '../../renderer/server/apiSchemas/rooms';
import { chatPayload, messagePayload } from '../../renderer/server/chatAdapters/testRecords';
import { toChat } from '../../renderer/server/chatAdapters/toChat';
import { toMessage } from '../../renderer/server/chatAdapters/toMessage';
import type { Payload } from '../../renderer/server/chatAdapters/valueRules';
import { validate } from '../../renderer/server/chatService/serviceAnswers';
import type { Comparison } from '../compare';

const CALLS = 10_000;

/** Returns the average duration of a call to `take`, in microseconds. */
function timeEach(payloads: readonly Payload[], take: (payload: Payload) => object | null): number {
  // Counting the results also makes the run fail if `take` returned null even once, since a
  // refusal would take a different time than a conversion.
  let taken = 0;
  const start = performance.now();
  for (let call = 0; call < CALLS; call += 1) {
    // 100 payloads are used 100 times each, and 10,000 payloads once each.
    if (take(payloads[call % payloads.length] as Payload)) taken += 1;
  }
  const time = performance.now() - start;
  if (taken < CALLS) throw new Error('A payload was refused.');
  // A total of 25 ms, for example, is 0.0025 ms per call, or 2.5 µs.
  return (time / CALLS) * 1000;
}

function adapting(
  name: string,
  count: number,
  makePayload: (members: Payload) => Payload,
  adapt: (payload: Payload) => object | null,
): Comparison {
  // The payloads are parsed from JSON, like those from the server.
  const payloads = Array.from({ length: count }, (_, id) => JSON.parse(JSON.stringify(makePayload({ id: id + 1 }))));
  return {
    name: `${name} with its check, ${count.toLocaleString('en')} payloads`,
    unit: 'µs each',
    floorName: 'bare copy',
    measure: () => timeEach(payloads, adapt),
    measureFloor: () => timeEach(payloads, (payload) => ({ ...payload })),
  };
}

/**
 * A function, so that the payloads aren't created until this subject is asked for.
 */
export const adapters = () =>
  [100, CALLS].flatMap((count) => [
    adapting('toChat', count, chatPayload, (payload) => toChat(validate('room', chatRoomSchema, payload))),
    adapting('toMessage', count, messagePayload, (payload) =>
      toMessage(validate('message', chatMessageSchema, payload)),
    ),
  ]);
