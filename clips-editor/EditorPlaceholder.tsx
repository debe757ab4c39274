/*
 * Displays a text in place of the editor. `isLoading` chooses both the symbol and the ARIA role,
 * so that a failure, the default, is announced at once and loading is not.
 */
import { TriangleAlert } from 'lucide-react';
import { Icon } from '../renderer/foundation/controls/Icon';
import { Spinner } from '../renderer/foundation/controls/Spinner';
import styles from './ClipsEditor.module.css';

interface EditorPlaceholderProps {
  text: string;
  isLoading?: boolean;
}

/** Shown while the capture loads, and if it can't be loaded. */
export function EditorPlaceholder({ text, isLoading = false }: EditorPlaceholderProps) {
  return (
    <div className={styles.placeholder} role={isLoading ? 'status' : 'alert'}>
      {isLoading ? <Spinner /> : <Icon icon={TriangleAlert} size={28} />}
      {text}
    </div>
  );
}
