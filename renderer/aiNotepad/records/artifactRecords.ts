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

/** Stands for a section that can't be read: the others show, and `hasUnreadSection` finds it. */
const unreadSection: ArtifactSection = { key: '', label: '', items: [] };

/** Where there are none, a server may say nothing, or null. */
const insights = textList.nullish().transform((list) => list ?? []);

/** What the AI wrote about a meeting. */
export const NotepadArtifacts = z.looseObject({
  status: artifactStatus,
  summary: text.nullable(),
  decisions: insights,
  risks: insights,
  themes: insights,
  error_message: text.nullable(),
  /** In place of the lists above where a template shaped the text. */
  sections: z
    .array(ArtifactSection.catch(unreadSection))
    .nullable()
    .transform((list) => list ?? undefined)
    .catch([])
    .optional(),
  meeting_type: nullishText,
  meeting_id: optionalNumber,
  stuck: optionalFlag,
  /** Read with `parseOutline`. */
  outline: anything,
  /** The parts that are done while the rest is still being written. */
  parts_ready: textList.optional(),
});
export type NotepadArtifacts = RecordOf<typeof NotepadArtifacts>;

/** The place in the transcript that a block rests on. */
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
  /** Only of headings and bullets of the first level; children have none. What is `given` may stand below any block. */
  children?: OutlineBlock[];
  /** Of a block that this client doesn't know: all of it, as it came. It can't be changed here, and goes back so. */
  given?: unknown;
  /** What this client doesn't know of a block that it does know. It goes back with the block's unchanged words. */
  more?: Record<string, unknown>;
}

export interface NotepadOutline {
  version: number;
  blocks: OutlineBlock[];
}
