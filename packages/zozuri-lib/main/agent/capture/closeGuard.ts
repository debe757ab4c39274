/*
 * Builds the callback that decides whether the capture panel may close. It asks the panel for its
 * transcript and notes, and closes without a question when both are empty or the meeting already
 * has a note. Otherwise a message box decides: cancelling keeps the panel open and the capture
 * untouched, while the other two answers stop the capture first. Saving also waits for the note
 * before the panel goes.
 */
import { dialog } from 'electron';
import { messageOf } from '../../../../../common/messageOf';
import type { CloseGuard, ManagerContext } from '../managerContext';
import type { MeetingRecord, NoteFinalizer } from './finalizeNote';

/**
 * These are positions in the `buttons` array below, so both must change together.
 */
const CANCEL = 0;
const DISCARD = 1;
const SAVE = 2;

interface Capture {
  meeting: () => MeetingRecord;
  stop: (options: { reason: string; callEndAutoGenerate?: boolean }) => void;
}

/** Asks the user before the capture panel closes and its recording gets lost. */
export function createCloseGuard(
  context: ManagerContext,
  finalizer: NoteFinalizer,
  { meeting, stop }: Capture,
): CloseGuard {
  const { log } = context;
  return async () => {
    // Held from before the first wait, so the note is later finished for this record even if
    // another meeting becomes current.
    const closing = meeting();
    const content = await finalizer.requestPanelContent();
    const held = [content?.transcript && 'a transcript', content?.notes && 'your notes'].filter(Boolean).join(' and ');
    if (!held) {
      log('log', '[zozuri] panel close — nothing captured, closing without prompt');
      stop({ reason: 'panel-close-empty' });
      return 'close';
    }
    if (closing.hasNote) {
      const done = 'this session already produced a note';
      log('log', `[zozuri] panel close — ${done}; closing without prompting or saving again`);
      stop({ reason: 'panel-close-already-saved' });
      return 'close';
    }
    const question = {
      type: 'warning' as const,
      title: 'Keep this meeting?',
      message: 'Keep this meeting?',
      detail: `This recording has ${held}. Closing discards it — nothing is saved on this device.`,
      buttons: ['Cancel', 'Discard', 'Save & close'],
      defaultId: SAVE,
      cancelId: CANCEL,
    };
    const panel = context.surface.getWindow();
    const { response } = await (panel ? dialog.showMessageBox(panel, question) : dialog.showMessageBox(question));
    if (response === DISCARD) {
      log('log', '[zozuri] panel close — user chose to DISCARD the capture');
      stop({ reason: 'panel-close-discard' });
      return 'close';
    }
    if (response !== SAVE) {
      log('log', '[zozuri] panel close cancelled by user');
      return 'keep-open';
    }
    log('log', '[zozuri] panel close — user chose to SAVE; finalizing note');
    // Must come before `stop`, which starts a new finalization and stores its promise here. The
    // `finalizeNote` call below then gets that same promise, so one note is made, not two.
    closing.finalizing = null;
    stop({ callEndAutoGenerate: true, reason: 'panel-close-save' });
    try {
      await finalizer.finalizeNote(closing);
    } catch (error) {
      log('error', `[zozuri] finalize on save-and-close failed: ${messageOf(error)}`);
    }
    return 'close';
  };
}
