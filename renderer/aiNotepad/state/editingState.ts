import type { KnownOutline } from '../outline/knownOutlines';
import type { OutlineBlock } from '../records/artifactRecords';
import type { RevisionAction, SectionName, SectionVersion } from '../records/sectionRecords';

export type NoteEditorMode = 'preview' | 'edit';

export interface NoteEditorState {
  /** What the editor shows. */
  draft: string | null;
  /** What the server has, or has accepted. */
  lastSaved: string | null;
  dirty: boolean;
  /** "queued": kept on the device until the server can be reached. */
  status: 'idle' | 'saving' | 'saved' | 'queued' | 'failed';
  savedAt: string | null;
  error: string | null;
  mode: NoteEditorMode;
}

export interface SectionEditState {
  draft: unknown;
  /** The draft that the person began with; null when nobody knows it. */
  base: string | null;
  status: 'idle' | 'saving' | 'revising' | 'failed';
  error: string | null;
  /** Null when they could not be read. */
  versions: SectionVersion[] | null;
  versionsLoading: boolean;
  versionsOpen: boolean;
}

/** A text that the AI is writing anew, or could not. */
export interface SectionRevision {
  section: SectionName;
  /** The block of the outline; null for other sections. */
  blockId: string | null;
  /** Null until the server has taken the request. */
  revisionId: string | null;
  status: 'pending' | 'failed' | 'conflict';
  action: RevisionAction;
  instructions: string | null;
  error: string | null;
  startedAt: number;
}

export interface OutlineEditState {
  /** The outline that the server has, as far as is known here. */
  confirmed: OutlineBlock[] | null;
  /** What it has had of late, and what it was sent: the oldest first. More than one while it is to be looked at again. */
  known: KnownOutline[];
  /** The words that it had taken and lacked when that last happened, in their lines. */
  missed: OutlineBlock[];
  /** When the newest answer was asked for: an older one says nothing. */
  answeredAt: number;
  status: 'idle' | 'saving' | 'saved' | 'failed';
  error: string | null;
  /** Rises when the outline shown is replaced by anything but typing: the editor then loads it anew. */
  revision: number;
}
