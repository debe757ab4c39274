/*
 * Checks the data of the chat about meetings: streamed answers, the stored history and the audio
 * overview. Citations have one loose schema that all three share, so a change to it affects each
 * of them. History messages keep unknown fields, whereas stream events and the audio overview lose
 * theirs when parsed.
 */
import { z } from 'zod';
import {
  flag,
  listOf,
  nullishNumber,
  nullishText,
  number,
  numberOrText,
  optionalNumber,
  optionalNumberOrText,
  optionalText,
  text,
} from '../../server/apiSchemas/schemaParts';
import type { RecordOf } from './RecordOf';

/** Part of a meeting on which an AI response is based. */
export const NotepadCitation = z.looseObject({
  index: optionalNumber,
  meeting_id: nullishNumber,
  meeting_title: optionalText,
  excerpt: optionalText,
  text: optionalText,
  position: nullishNumber,
  transcript_segment_id: nullishNumber,
  t: nullishNumber,
});
export type NotepadCitation = RecordOf<typeof NotepadCitation>;

/**
 * `type` selects the single variant that an event is checked against. A "complete" event with an
 * additional `extra` passes without that field. One that lacks `freshness` is refused, because the
 * value can be null but the field must be there.
 */
export const notepadChatStreamEventSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('delta'), text }),
  z.object({
    type: z.literal('complete'),
    message_id: numberOrText,
    model: text,
    usage: z.object({ input_tokens: number, output_tokens: number }).nullable(),
    answer: text,
    citations: z.array(NotepadCitation),
    grounded: flag,
    coverage_pct: number,
    freshness: text.nullable(),
  }),
  z.object({ type: z.literal('error'), code: text, message: text }),
]);

export const NotepadChatMessage = z.looseObject({
  id: numberOrText,
  role: z.enum(['user', 'assistant']),
  content: text,
  citations: z.array(NotepadCitation).nullish(),
  created_at: nullishText,
});
export type NotepadChatMessage = RecordOf<typeof NotepadChatMessage>;

export const chatHistoryResponse = z.looseObject({
  messages: listOf(NotepadChatMessage),
  meeting_id: optionalNumberOrText,
});

/** Audio file in which two voices talk about a meeting. */
export const AudioOverview = z.object({
  available: flag,
  url: text.nullable(),
  expires_in: number.nullable(),
  script: text.nullable(),
  citations: z.array(NotepadCitation),
  meeting_id: number,
});
export type AudioOverview = RecordOf<typeof AudioOverview>;

export const audioOverviewStarted = z.object({ status: z.literal('generating'), meeting_id: optionalNumber });
