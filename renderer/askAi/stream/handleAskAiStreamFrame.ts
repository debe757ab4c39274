/*
 * Translates raw messages from the server into typed events. The `type` of a message selects a
 * reader, which takes only values of the expected kind and fills in or omits the rest, so
 * malformed fields don't throw. Null means that there is nothing to pass on: the message isn't an
 * object, its type is unknown or ignored, or required ids are missing.
 */
import { log } from '../../foundation/log/log';
import { toAiAffordances } from '../../server/chatAdapters/aiAffordances';
import type { Citation } from '../../server/chatAdapters/records';
import { isPayload, type Payload } from '../../server/chatAdapters/valueRules';

/** The events that the server sends during an answer and shortly after it. */
export type AskAiStreamEvent =
  | { type: 'answer_extras'; conversationId: string; turnId: string; followUps: unknown }
  | { type: 'delta'; text: string }
  | { type: 'status'; status: string; message?: string }
  | { type: 'tool'; event: string; tool: string; message: string }
  | { type: 'complete'; answer: string; metadata?: Payload; citations?: Citation[] }
  | { type: 'error'; message: string }
  | { type: 'cancelled' }
  | { type: 'confirmation'; confirmationId: string; action?: string; message?: string; entryTitle?: string };

const TAG = '[ai/askAiStreamEvents]';

const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

function citationsOf({ ai_affordances: affordances, citations, metadata }: Payload): Citation[] | undefined {
  // The places are tried in this order, and the first that yields a list wins, even if that list
  // is empty. Lists are not merged.
  const places = [affordances, { citations }, isPayload(metadata) && { citations: metadata.citations }];
  for (const place of places) {
    const found = toAiAffordances(place)?.citations;
    if (found) return found;
  }
  return undefined;
}

type Reader = (frame: Payload) => AskAiStreamEvent | null;

const readers: Record<string, Reader> = {
  answer_extras(frame) {
    const conversationId = textOf(frame.conversation_id);
    const turnId = textOf(frame.turn_id);
    // Both ids are needed to find the finished answer to which the extras belong, so a message
    // without them is dropped.
    return conversationId && turnId
      ? { type: 'answer_extras', conversationId, turnId, followUps: frame.follow_ups }
      : null;
  },
  // Content that isn't text becomes '', which the reducer for deltas ignores.
  chunk: ({ content }) => ({ type: 'delta', text: textOf(content) ?? '' }),
  status({ details, message, status }) {
    // The message in `details` takes precedence. With 'Searching' in `details` and 'Working'
    // beside it, the event says 'Searching'. An empty string in `details` also wins, because `??`
    // skips only null and undefined.
    const told = (isPayload(details) ? textOf(details.message) : undefined) ?? textOf(message);
    return { type: 'status', status: textOf(status) ?? 'working', ...(told !== undefined && { message: told }) };
  },
  tool_progress: ({ event, tool_name, tool, message }) => ({
    type: 'tool',
    event: textOf(event) ?? 'executing',
    tool: textOf(tool_name) ?? textOf(tool) ?? 'tool',
    message: textOf(message) ?? '',
  }),
  complete(frame) {
    const citations = citationsOf(frame);
    return {
      type: 'complete',
      answer: textOf(frame.content) ?? '',
      ...(isPayload(frame.metadata) && { metadata: frame.metadata }),
      ...(citations && { citations }),
    };
  },
  // The text may be in either field, and `message` is preferred. The fixed sentence makes sure
  // that the event has a message when neither field holds a string.
  error: ({ message, content }) => ({
    type: 'error',
    message: textOf(message) ?? textOf(content) ?? 'Something went wrong.',
  }),
  cancelled: () => ({ type: 'cancelled' }),
  confirmation_request(frame) {
    const action = textOf(frame.action);
    const message = textOf(frame.message);
    const entryTitle = textOf(frame.entry_title);
    return {
      type: 'confirmation',
      confirmationId: textOf(frame.confirmation_id) ?? '',
      ...(action !== undefined && { action }),
      ...(message !== undefined && { message }),
      ...(entryTitle !== undefined && { entryTitle }),
    };
  },
  // These messages are meant for the company's website, so the app ignores them.
  follow_up_action: () => null,
  // Listing these types keeps them from being logged as unknown.
  turbo_stream: () => null,
};

/** Converts a message from the server to an event. Null when the message is irrelevant or invalid. */
export function handleAskAiStreamFrame(frame: unknown): AskAiStreamEvent | null {
  if (!isPayload(frame)) {
    log.warn(TAG, 'non-object frame', frame);
    return null;
  }
  const type = textOf(frame.type) ?? '';
  // `hasOwn` ignores inherited properties. A message of type 'toString' would otherwise find the
  // method of the object prototype and call it as a reader.
  if (Object.hasOwn(readers, type)) return (readers[type] as Reader)(frame);
  log.warn(TAG, 'unknown frame type', frame.type);
  return null;
}
