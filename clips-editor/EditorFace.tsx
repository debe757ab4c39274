/*
 * Fills the window with a message when there is nothing to edit: a spinner that screen readers
 * announce politely, or a warning icon with an alert that interrupts them.
 */
import { TriangleAlert } from 'lucide-react';
import { Icon } from '../renderer/foundation/controls/Icon';
import { Spinner } from '../renderer/foundation/controls/Spinner';
import styles from './ClipsEditor.module.css';

interface EditorFaceProps {
  text: string;
  isLoading?: boolean;
}

/** What the window shows while there is nothing to edit. */
export function EditorFace({ text, isLoading = false }: EditorFaceProps) {
  return (
    <div className={styles.face} role={isLoading ? 'status' : 'alert'}>
      {isLoading ? <Spinner /> : <Icon icon={TriangleAlert} size={28} />}
      {text}
    </div>
  );
}
