import { isRecord } from '../../common/isRecord';
import type { Id } from '../server/endpoints/pathParts';

const CHANNEL = 'dadizi-notepad-notes';

/** "note-pushed" reports a push event to note windows, because only main windows receive these. */
const noteEventTypes = ['note-changed', 'note-deleted', 'note-pushed'] as const;
type NoteEventType = (typeof noteEventTypes)[number];

export interface NoteEvent {
  type: NoteEventType;
  id: string;
  /** ID of the window that has sent the event. */
  from: string;
}

const thisWindow = `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;
let channel: BroadcastChannel | null = null;

/**
 * Listens for notes that other windows change or delete, because every window has its own Redux store. Returns false if
 * the page is already listening, or if the browser doesn't support this.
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
    // If the message can't be sent, the other windows get the change from the server later.
  }
}
