import controls from '../../foundation/controls/controls.module.css';
import { DriveWarning } from '../text/DriveWarning';
import { driveText } from '../text/driveText';
import styles from './DrivePreviewModal.module.css';

interface PreviewWarningProps {
  text: string;
  action?: 'retry' | 'open_web';
  onAction?: () => void;
}

/** Explains why a file can't be previewed, with a button to retry or to open the file on the web. */
export const PreviewWarning = ({ text, action, onAction }: PreviewWarningProps) => (
  <div className={styles.warning}>
    <DriveWarning>
      {text}{' '}
      {action && (
        <button type="button" className={controls.link} onClick={onAction}>
          {driveText(action)}
        </button>
      )}
    </DriveWarning>
  </div>
);
