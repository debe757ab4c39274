import type { KnownOutline } from '../outline/knownOutlines';
import type { OutlineBlock } from '../records/artifactRecords';
import type { RevisionAction, SectionName, SectionVersion } from '../records/sectionRecords';

export type NoteEditorMode = 'preview' | 'edit';

export interface NoteEditorState {
  draft: string | null;
  /** The text that was last loaded from the server or saved. During a recording, it is saved only on this device. */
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
  /** Only set for the outline, whose blocks are rewritten separately. */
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
   * Outlines that were recently loaded from the server or sent to it, the oldest first. A colleague may still be
   * editing an older one, and overwrite the latest. So while there are several, the app keeps checking the server's
   * outline.
   */
  known: KnownOutline[];
  /**
   * Words that the server had accepted and then lost, in the blocks to which they belong. The app sends them once more.
   * If they disappear again, a colleague has deleted them on purpose.
   */
  missed: OutlineBlock[];
  /** Sequence number of the latest outline from the server. Outlines with a lower number are ignored. */
  confirmedAt: number;
  status: 'idle' | 'saving' | 'saved' | 'failed';
  error: string | null;
  /**
   * Increases when the outline changes for another reason than the user's typing, for example when a colleague has
   * changed it. The editor then loads the outline again.
   */
  revision: number;
  /**
   * The latest `revision` that the user can undo, because it shows a rewrite by the AI that they have asked for, or an
   * earlier version that they have restored.
   */
  ownRevision?: number;
}
