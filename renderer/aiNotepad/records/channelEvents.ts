/*
 * Defines the zod schemas of three events about the AI's work on notes, each exported with a type
 * of the same name that is derived from it. The outer objects are loose, so event fields that
 * aren't listed here survive parsing.
 */
import { z } from 'zod';
import {
  nullishNumberOrText,
  nullishText,
  numberOrText,
  optionalNumberOrText,
  optionalText,
  text,
  textList,
} from '../../server/apiSchemas/schemaParts';
import { artifactStatus } from './meetingRecords';
import type { RecordOf } from './RecordOf';

/** Push event that reports which parts of the notes the AI has written, and which have failed. */
export const ArtifactsReadyEvent = z.looseObject({
  artifacts: z
    .array(
      z.object({
        type: z.enum(['summary', 'key_insights', 'action_items']),
        status: z.enum(['ok', 'failed']),
        reason: optionalText,
      }),
    )
    .optional(),
  meeting_id: optionalNumberOrText,
  artifacts_status: artifactStatus.optional(),
});
export type ArtifactsReadyEvent = RecordOf<typeof ArtifactsReadyEvent>;

export const ArtifactsPartialEvent = z.looseObject({
  meeting_id: optionalNumberOrText,
  parts_ready: textList.optional(),
  processing_stage: nullishText,
});
export type ArtifactsPartialEvent = RecordOf<typeof ArtifactsPartialEvent>;

/**
 * `status` is plain text and not an enum, so an event with a status that this app doesn't know is
 * still accepted.
 */
export const SectionRevisedEvent = z.looseObject({
  section: text,
  revision_id: numberOrText,
  status: text,
  meeting_id: optionalNumberOrText,
  block_id: nullishNumberOrText,
});
export type SectionRevisedEvent = RecordOf<typeof SectionRevisedEvent>;
