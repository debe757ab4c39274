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

/**
 * Placeholder for a section that couldn't be parsed. The other sections are still shown. `hasUnreadSection` finds it.
 */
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
  /** Used instead of the lists above when the notes were written with a template. */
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

/** Position in the transcript to which a block refers. */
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
  /**
   * Blocks on the second level of the outline, which have no children themselves. Only headings and bullets have
   * children that the user can edit.
   */
  children?: OutlineBlock[];
  /** Original data of a block that this app doesn't know. The block can't be edited, and is sent back unchanged. */
  given?: unknown;
  /** Unknown fields of a known block. They are sent back only while the text of the block is unchanged. */
  more?: Record<string, unknown>;
}

export interface NotepadOutline {
  version: number;
  blocks: OutlineBlock[];
}
