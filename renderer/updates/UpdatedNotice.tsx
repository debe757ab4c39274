/*
 * Shows a small notice naming the version to which the app was updated, and removes it after a
 * while. The store decides whether it exists: `updatedTo` mounts the inner component, and each way
 * of closing it dispatches the same action, which clears that value. The timer belongs to the
 * mounted component, so it ends with it.
 */
import { CloseButton } from '@mantine/core';
import { useDocumentVisibility, useFocusWithin, useHover, useMergedRef } from '@mantine/hooks';
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import controls from '../foundation/controls/controls.module.css';
import type { AppDispatch } from '../foundation/store/store';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import { updatedNoticeDismissed } from './appUpdateSlice';
import { openWhatsNew } from './updateActions';
import { selectCurrentRelease, selectWhatsNew } from './updateSelectors';
import styles from './updates.module.css';

const SHOWN_MS = 20_000;

function Notice({ version }: { version: string }) {
  const dispatch = useDispatch<AppDispatch>();
  // Without release notes for the current version there is nothing to open, so the link is left
  // out.
  const hasNotes = useSelector(selectCurrentRelease) !== null;
  const { hovered, ref: hoverRef } = useHover<HTMLDivElement>();
  const { focused, ref: focusRef } = useFocusWithin<HTMLDivElement>();
  const isHidden = useDocumentVisibility() === 'hidden';
  const isWaiting = hovered || focused || isHidden;

  // The timer is cancelled when waiting begins and starts from zero when it ends. If the pointer
  // enters after 15 seconds and leaves later, the notice stays for another full 20 seconds. The
  // cleanup also stops the timer when the notice is closed by hand.
  useEffect(() => {
    if (isWaiting) return;
    const timer = setTimeout(() => dispatch(updatedNoticeDismissed()), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isWaiting, dispatch]);

  return (
    <div ref={useMergedRef(hoverRef, focusRef)} className={styles.notice} role="status">
      <span>{fillTemplate('updated_notice_text', { version })}</span>
      {hasNotes && (
        <button
          type="button"
          className={controls.link}
          onClick={() => {
            // Following the link counts as having read the notice, so it does not remain behind
            // the dialog.
            dispatch(updatedNoticeDismissed());
            void dispatch(openWhatsNew());
          }}
        >
          {translator.__('updated_notice_see_whats_new')}
        </button>
      )}
      <CloseButton
        size="sm"
        aria-label={translator.__('close_word')}
        onClick={() => dispatch(updatedNoticeDismissed())}
      />
    </div>
  );
}

/**
 * Shown after an update. Disappears after 20 seconds, unless the window is hidden or the pointer or the keyboard focus
 * is on the notice.
 */
export function UpdatedNotice() {
  // Null means that there is no notice, and React then renders nothing.
  const { updatedTo } = useSelector(selectWhatsNew);
  return updatedTo && <Notice version={updatedTo} />;
}
