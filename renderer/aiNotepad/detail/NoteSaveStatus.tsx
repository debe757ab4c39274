/*
 * Shows a small mark and text that tell whether the changes to a note are saved. The status comes
 * from the note's editor in the Redux store, and a table turns it into an icon, a text and
 * sometimes a longer tooltip. Users who can't edit the meeting get an empty element.
 */
import { Check, CloudUpload, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useSelector } from 'react-redux';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { selectNoteEditor } from '../selectors/contentSelectors';
import { selectCanEditMeeting } from '../selectors/permissionSelectors';
import styles from './NoteSaveStatus.module.css';

/**
 * A status without an entry here, such as `idle`, gives undefined and so shows nothing. The
 * strings are translation keys, which are looked up on rendering.
 */
const faces: Record<string, { mark: ReactNode; text: string; hint?: string }> = {
  saving: { mark: <Spinner size={12} />, text: 'ai_notepad_note_saving' },
  saved: { mark: <Icon icon={Check} size={14} />, text: 'ai_notepad_note_saved' },
  queued: {
    mark: <Icon icon={CloudUpload} size={14} />,
    text: 'ai_notepad_note_save_queued',
    hint: 'ai_notepad_note_save_queued_hint',
  },
  failed: { mark: <Icon icon={TriangleAlert} size={14} />, text: 'ai_notepad_note_save_failed' },
};

/**
 * The span is rendered even without a face, because screen readers announce changes reliably only
 * in a live region that already exists.
 */
export function NoteSaveStatus({ meetingId }: { meetingId: Id }) {
  const status = useSelector((state: RootState) => selectNoteEditor(state, meetingId)?.status ?? 'idle');
  const canEdit = useSelector((state: RootState) => selectCanEditMeeting(state, meetingId));
  const face = canEdit ? faces[status] : undefined;
  return (
    <span
      className={styles.status}
      data-status={status}
      title={face && translator.__(face.hint ?? face.text)}
      role="status"
      // Screen readers announce failures only. Otherwise they would report each save while the user types.
      aria-live={status === 'failed' ? 'polite' : 'off'}
    >
      {face?.mark}
      {face && <span>{translator.__(face.text)}</span>}
    </span>
  );
}
