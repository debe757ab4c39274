import type { KnownOutline } from '../outline/knownOutlines';
import type { OutlineBlock } from '../records/artifactRecords';
import type { RevisionAction, SectionName, SectionVersion } from '../records/sectionRecords';

export type NoteEditorMode = 'preview' | 'edit';

export interface NoteEditorState {
  /** The text in the editor. */
  draft: string | null;
  /** The text that the server has last sent or accepted. */
  lastSaved: string | null;
  dirty: boolean;
  /** "queued" means that the text is kept on the device until the server can be reached. */
  status: 'idle' | 'saving' | 'saved' | 'queued' | 'failed';
  savedAt: string | null;
  error: string | null;
  mode: NoteEditorMode;
}

export interface SectionEditState {
  draft: unknown;
  /** The section's text when the user began to edit it. Null when it is unknown. */
  base: string | null;
  status: 'idle' | 'saving' | 'revising' | 'failed';
  error: string | null;
  /** Null when the versions couldn't be loaded. */
  versions: SectionVersion[] | null;
  versionsLoading: boolean;
  versionsOpen: boolean;
}

/** A text that the AI is rewriting, or has failed to rewrite. */
export interface SectionRevision {
  section: SectionName;
  /** ID of the block in the outline. Null for other sections, which are rewritten as a whole. */
  blockId: string | null;
  /** ID of the rewrite. Null until the server has accepted the request for it. */
  revisionId: string | null;
  status: 'pending' | 'failed' | 'conflict';
  action: RevisionAction;
  instructions: string | null;
  error: string | null;
  startedAt: number;
}

export interface OutlineEditState {
  /** The latest outline that the server is known to have. */
  confirmed: OutlineBlock[] | null;
  /**
   * The outlines that the server recently had or was sent, the oldest first. If there are several, somebody who had
   * loaded an older one may overwrite the latest. So the server's outline must be checked again.
   */
  known: KnownOutline[];
  /**
   * Words that the server had accepted and then lost, in the blocks to which they belong. They are sent once more. If
   * they are missing again, somebody has deleted them.
   */
  missed: OutlineBlock[];
  /** When the newest response was requested. Responses to earlier requests are ignored. */
  lastReadAt: number;
  status: 'idle' | 'saving' | 'saved' | 'failed';
  error: string | null;
  /** Increases when anything but typing replaces the outline. The editor then loads it again. */
  revision: number;
}
