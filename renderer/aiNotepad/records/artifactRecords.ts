import { z } from 'zod';
import {
  anything,
  nullishText,
  optionalFlag,
  optionalNumber,
  text,
  textList,
} from '../../server/apiSchemas/schemaParts';
import { artifactStatus } from './meetingRecords';
import type { outlineBlockKinds, outlineSources } from './parseOutline';
import type { RecordOf } from './RecordOf';

export const ArtifactSection = z.looseObject({ key: text, label: text, items: textList });
export type ArtifactSection = RecordOf<typeof ArtifactSection>;

/** Replaces a section that couldn't be parsed, so that the other sections can still be shown. */
const unreadSection: ArtifactSection = { key: '', label: '', items: [] };

/** Servers may leave out an empty list, or send null. */
const insights = textList.nullish().transform((list) => list ?? []);

/** Parts of a meeting's notes that the AI has written. */
export const NotepadArtifacts = z.looseObject({
  status: artifactStatus,
  summary: text.nullable(),
  decisions: insights,
  risks: insights,
  themes: insights,
  error_message: text.nullable(),
  /** Used instead of `decisions`, `risks` and `themes` when the notes were written with a template. */
  sections: z
    .array(ArtifactSection.catch(unreadSection))
    .nullable()
    .transform((list) => list ?? undefined)
    .catch([])
    .optional(),
  meeting_type: nullishText,
  meeting_id: optionalNumber,
  stuck: optionalFlag,
  /** Parsed by `parseOutline`. */
  outline: anything,
  /** Parts that are finished while the AI still writes the others. */
  parts_ready: textList.optional(),
});
export type NotepadArtifacts = RecordOf<typeof NotepadArtifacts>;

/** Place in the transcript on which a block of the outline is based. */
export interface OutlineAnchor {
  seq: number;
  start_ms: number | null;
}

export interface OutlineBlock {
  id: string;
  kind: (typeof outlineBlockKinds)[number];
  text: string;
  source: (typeof outlineSources)[number];
  anchors: OutlineAnchor[];
  /** Only set for top-level blocks, because the outline has only two levels. */
  children?: OutlineBlock[];
  /** Original data of a block that this app doesn't support. The block is read-only, and is sent back unchanged. */
  given?: unknown;
  /**
   * Fields of the block that this app doesn't know. They are no longer sent back once the user has changed the text.
   */
  more?: Record<string, unknown>;
}

export interface NotepadOutline {
  version: number;
  blocks: OutlineBlock[];
}
