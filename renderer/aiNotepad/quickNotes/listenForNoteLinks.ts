import { isRecord } from '../../../common/isRecord';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';

const READY = 'notepad:note-link-ready';

/** Opens a note when the user clicks a link to it outside the app. Returns a function that removes the listener. */
export function listenForNoteLinks(open: (noteId: string) => unknown): () => void {
  const stop = platform.ipc.on('notepad:open-note', async (message: unknown) => {
    const noteId = isRecord(message) ? String(message.noteId) : '';
    if (!/^\d+$/.test(noteId)) return;
    try {
      await open(noteId);
    } catch (failure) {
      log.error('[noteLink] opening threw', failure);
    }
  });
  const tell = (isReady: boolean) => {
    try {
      platform.ipc.send(READY, isReady);
    } catch (failure) {
      log.warn('[noteLink] could not tell main', failure);
    }
  };
  tell(true);
  return () => {
    tell(false);
    stop();
  };
}
