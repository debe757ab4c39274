/*
 * Lays out the page of a note window: it shows either the children it is given or, when
 * `signedOut` is set, only a status message, in which case the children aren't rendered at all.
 */
import { StickyNote } from 'lucide-react';
import type { ReactNode } from 'react';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { translator } from '../../foundation/text/translator';
import styles from './NoteWindowFrame.module.css';

export function NoteWindowFrame({ signedOut = false, children }: { signedOut?: boolean; children?: ReactNode }) {
  return (
    <main className={styles.window}>
      {signedOut ? (
        <div className={styles.signedOut} role="status">
          <ListPlaceholder state="empty" icon={StickyNote} text={translator.__('ai_notepad_window_signed_out')} />
        </div>
      ) : (
        children
      )}
    </main>
  );
}
