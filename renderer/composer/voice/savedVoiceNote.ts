import { type DBSchema, openDB } from 'idb';
import { reopening } from '../../foundation/database/reopening';
import { log } from '../../foundation/log/log';
import type { VoiceNoteState } from '../composerSlice';
import type { KnownMessages } from '../send/findPosted';
import type { RecordedNote } from './voiceRecorder';

/** A recorded voice note that was not sent. It is stored for the user who recorded it, and survives a restart. */
export interface SavedVoiceNote extends RecordedNote {
  account: string;
  place: Pick<VoiceNoteState, 'chatId' | 'chatName' | 'roomId' | 'threadRootId'>;
  /**
   * The chat's newest message when the note was first sent. Before a retry, the messages after it are searched for the
   * note, so that it isn't sent twice.
   */
  sentAfter?: KnownMessages;
}

interface VoiceNoteSchema extends DBSchema {
  notes: { key: string; value: SavedVoiceNote };
}

const openNotes = reopening((terminated) =>
  openDB<VoiceNoteSchema>('VoiceNoteDB', 1, {
    upgrade: (db) => void db.createObjectStore('notes', { keyPath: 'account' }),
    terminated,
  }),
);

const logged = (failure: unknown) => log.error('[composer/savedVoiceNote]', (failure as Error)?.message ?? failure);

export async function saveVoiceNote(note: SavedVoiceNote): Promise<void> {
  try {
    const change = (await openNotes()).transaction('notes', 'readwrite');
    void change.store.put(note);
    // Commits the transaction now, because the page may close before the browser commits by itself.
    change.commit();
    await change.done;
  } catch (failure) {
    logged(failure);
  }
}

export const deleteSavedVoiceNote = async (account: string): Promise<void> =>
  openNotes()
    .then((db) => db.delete('notes', account))
    .catch(logged);

export const loadSavedVoiceNote = async (account: string): Promise<SavedVoiceNote | undefined> =>
  openNotes()
    .then((db) => db.get('notes', account))
    .catch(logged) as Promise<SavedVoiceNote | undefined>;
