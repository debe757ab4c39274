import { useEffect, useEffectEvent } from 'react';
import { letterOf } from '../../foundation/controls/letterOf';
import { isDialogOpen } from '../../foundation/dialogs/useIsTopDialog';
import { platform } from '../../foundation/platform/platform';
import type { DrivePanelModel } from './drivePanelModel';

export const DRIVE_SEARCH_ID = 'drive-search';

const searchField = () => document.getElementById(DRIVE_SEARCH_ID) as HTMLInputElement | null;

/** Shortcuts that work anywhere in the window while `view` is "library", unless a dialog or a preview is open. */
export function useDriveWindowKeys(model: DrivePanelModel): void {
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    const { gate, view, dialog, previewOpen, detailVisible, detail } = model.state;
    const isCovered = dialog !== null || previewOpen || isDialogOpen();
    if (event.defaultPrevented || gate !== 'ready' || view !== 'library' || isCovered) return;
    const { key, altKey, ctrlKey, metaKey, target } = event;
    // Alt with an arrow key goes back or forward. In text fields on macOS, it moves the cursor by words instead.
    const isWriting = platform.env.isMac && target instanceof HTMLInputElement;
    if ((ctrlKey || metaKey) && !altKey && letterOf(event) === 'f') {
      event.preventDefault();
      if (!searchField() && detail && detailVisible) model.closeDetails();
      // Waits until the details pane has closed and returned the keyboard focus. Otherwise, the search field would lose
      // the focus again.
      requestAnimationFrame(() => requestAnimationFrame(() => searchField()?.select()));
    } else if (altKey && !isWriting && (key === 'ArrowLeft' || key === 'ArrowRight')) {
      event.preventDefault();
      void model.history(key === 'ArrowLeft' ? 'back' : 'forward');
    }
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => onKey(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}
