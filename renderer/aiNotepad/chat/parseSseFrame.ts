/*
 * Turns the name and data text of one streamed event into a typed event. The text is parsed as
 * JSON, must be an object, and is then checked against the schema. A failure at any step logs a
 * warning and gives null instead of throwing, so one bad event doesn't end the caller's loop.
 */
import { isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import { safeParseResponse } from '../../server/apiSchemas/schemaParts';
import { type NotepadCitation, notepadChatStreamEventSchema } from '../records/chatRecords';

/** Events of an AI response. The app itself adds "done" when the user cancels. */
export type NotepadChatEvent =
  | { type: 'delta'; text: string }
  | {
      type: 'complete';
      messageId: string;
      model: string;
      answer: string;
      citations: NotepadCitation[];
      grounded: boolean;
      coveragePct: number;
      freshness: string | null;
    }
  | { type: 'error'; code: string; message: string }
  | { type: 'done' };

function parseJson(data: string): unknown {
  try {
    return JSON.parse(data);
  } catch {
    // JSON can't contain undefined, so this result always means a failure. The valid text "null"
    // gives null and is rejected by the object check instead.
    return undefined;
  }
}

function skip(reason: string): null {
  log.warn('[ai/streaming]', reason);
  return null;
}

/** Parses one event of an AI response. Null when the event is invalid or unknown. */
export function parseSseFrame(name: string, data: string): NotepadChatEvent | null {
  const payload = parseJson(data);
  if (payload === undefined) return skip('Unparsable SSE data frame');
  if (!isRecord(payload)) return skip('Non-object SSE data frame');
  // `type` comes after the spread, so the event name wins over a type in the data, which counts
  // only when the name is empty. The name "delta" with {"text":"Hi"} gives { text: "Hi", type:
  // "delta" }.
  const event = safeParseResponse(notepadChatStreamEventSchema, { ...payload, type: name || payload.type }).data;
  if (!event) return skip('Unknown/invalid SSE frame');
  if (event.type !== 'complete') return event;
  const { type, model, answer, citations, grounded, freshness } = event;
  return {
    type,
    model,
    answer,
    citations,
    grounded,
    freshness,
    messageId: String(event.message_id),
    coveragePct: event.coverage_pct,
  };
}
