/*
 * Zod schemas for the server's answers about a meeting transcript, with the types derived from
 * them, so that a changed schema changes its type too. Speakers and segments come as two separate
 * lists, joined by the speaker ID in a segment.
 */
import { z } from 'zod';
import {
  flag,
  listOf,
  nullishNumber,
  nullishText,
  number,
  optionalFlag,
  optionalNumber,
  optionalText,
  text,
  textList,
} from '../../server/apiSchemas/schemaParts';
import { NotepadListMeta } from './meetingRecords';
import type { RecordOf } from './RecordOf';

export const TranscriptSpeaker = z.looseObject({ id: text, name: text });
export type TranscriptSpeaker = RecordOf<typeof TranscriptSpeaker>;

/**
 * Only `id` has to be there. Code that shows a segment must cope with one that has no text, times
 * or speaker, while fields not named here pass through.
 */
export const TranscriptSegment = z.looseObject({
  id: number,
  seq: optionalNumber,
  t: nullishNumber,
  start_ms: nullishNumber,
  end_ms: nullishNumber,
  /** ID of a `TranscriptSpeaker`. */
  speaker: nullishText,
  text: optionalText,
  is_final: optionalFlag,
  confidence: nullishNumber,
  highlights: textList.optional(),
});
export type TranscriptSegment = RecordOf<typeof TranscriptSegment>;

/** A transcript, or one page of a long transcript. */
export const NotepadTranscript = z.looseObject({
  meeting_id: optionalNumber,
  status: optionalText,
  ready: flag,
  speakers: listOf(TranscriptSpeaker),
  segments: listOf(TranscriptSegment),
  meta: NotepadListMeta.optional(),
});
export type NotepadTranscript = RecordOf<typeof NotepadTranscript>;

export const speakersResponse = z.looseObject({ speakers: listOf(TranscriptSpeaker) });
