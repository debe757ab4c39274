import { isRecord } from '../../common/isRecord';
import type { Id } from '../server/endpoints/pathParts';

const CHANNEL = 'dadizi-notepad-notes';

const noteEventTypes = ['note-changed', 'note-deleted'] as const;
type NoteEventType = (typeof noteEventTypes)[number];

export interface NoteEvent {
  type: NoteEventType;
  id: string;
  /** The window that tells it. */
  from: string;
}

const thisWindow = `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;
let channel: BroadcastChannel | null = null;

/**
 * Every window has a store of its own: this is how one learns that another has changed or deleted a note. The channel stays
 * open for as long as the page. False when it was open already, or can't be had.
 */
export function listenForNoteEvents(hear: (event: NoteEvent) => void): boolean {
  if (channel || typeof BroadcastChannel === 'undefined') return false;
  channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<unknown>) => {
    if (!isRecord(data) || data.from === thisWindow || typeof data.id !== 'string') return;
    const type = noteEventTypes.find((name) => name === data.type);
    if (type) hear({ type, id: data.id, from: typeof data.from === 'string' ? data.from : '' });
  };
  return true;
}

export function broadcastNoteEvent(type: NoteEventType, id: Id): void {
  try {
    channel?.postMessage({ type, id: String(id), from: thisWindow });
  } catch {
    // The other windows learn of the change from the server.
  }
}
