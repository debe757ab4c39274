import { z } from 'zod';
import {
  anything,
  listOf,
  nullishNumberOrText,
  nullishText,
  number,
  numberOrText,
  optionalNumberOrText,
  optionalText,
  text,
} from '../../server/apiSchemas/schemaParts';
import { NotepadActionItem } from './actionItemRecords';
import { NotepadArtifacts } from './artifactRecords';
import type { RecordOf } from './RecordOf';

export const sectionNames = ['summary', 'action_items', 'insights', 'outline'] as const;
export type SectionName = (typeof sectionNames)[number];
const sectionName = z.enum(sectionNames);

export type RevisionAction = 'rewrite' | 'expand' | 'refine' | 'simplify' | 'shorten' | 'custom';

/** Response after a section has been saved, restored or rewritten. */
export const SectionSaveResult = z.looseObject({
  meeting_id: numberOrText,
  section: sectionName,
  artifacts: NotepadArtifacts,
  saved_at: text,
  action_items: z.array(NotepadActionItem).optional(),
});
export type SectionSaveResult = RecordOf<typeof SectionSaveResult>;

/** Response when the AI will rewrite the section later. A push event then reports the result. */
export const revisionAcceptedResponse = z.looseObject({
  revision_id: numberOrText,
  meeting_id: anything,
  section: anything,
  block_id: nullishNumberOrText,
  status: optionalText,
});

/** Response when the AI has already rewritten the section. */
export const revisionAppliedResponse = SectionSaveResult.extend({ content: anything });
export type RevisionAppliedResponse = RecordOf<typeof revisionAppliedResponse>;

export type ReviseOutcome =
  | { kind: 'accepted'; revisionId: string; blockId: string | null }
  | { kind: 'applied'; response: RevisionAppliedResponse };

export const SectionRevisionStatus = z.looseObject({
  revision_id: numberOrText,
  status: text,
  meeting_id: optionalNumberOrText,
  section: optionalText,
  block_id: nullishNumberOrText,
  error_code: nullishText,
  error_message: nullishText,
});
export type SectionRevisionStatus = RecordOf<typeof SectionRevisionStatus>;

/** Status of a rewrite by the AI, or "unsupported" for older servers, which can't return it. */
export type RevisionStatusRead = { kind: 'status'; revision: SectionRevisionStatus } | { kind: 'unsupported' };

export const SectionVersion = z.looseObject({
  id: numberOrText,
  version_number: number,
  change_type: text,
  changed_by: z
    .looseObject({
      id: numberOrText,
      name: optionalText,
      initials: optionalText,
      color: optionalText,
      avatar_url: nullishText,
    })
    .nullable(),
  content_preview: text,
  created_at: nullishText,
  /** Set for a proposal of the AI that nobody has accepted yet. */
  proposal: z.looseObject({ revision_id: nullishNumberOrText, block_id: nullishNumberOrText }).nullish(),
});
export type SectionVersion = RecordOf<typeof SectionVersion>;

export const sectionVersionsResponse = z.looseObject({
  meeting_id: numberOrText,
  section: sectionName,
  versions: listOf(SectionVersion),
});

/** The outline is parsed later, by `parseOutline`. */
export const outlineSaveResponse = z.looseObject({ meeting_id: numberOrText, outline: z.unknown() });
