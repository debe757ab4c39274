import { useEffect, useRef, useState } from 'react';
import { acceleratorFromKeyEvent, formatAcceleratorLabel } from '../../../common/accelerators';
import { isReservedAccelerator } from '../../../common/shortcutRules';
import { translator } from '../../foundation/text/translator';
import styles from '../preferences.module.css';

interface ShortcutRecorderFieldProps {
  value: string;
  label: string;
  /** Returns the reason why the keys can't be used. Null when they can. */
  validate: (accelerator: string) => string | null;
  /** An empty string removes the shortcut. */
  onChange: (accelerator: string) => void;
  /**
   * Called with true while the field is waiting for keys. All shortcuts must then be disabled. Otherwise, the field
   * would not receive their keys.
   */
  onListening: (on: boolean) => void;
}

const modifiers = ['Control', 'Meta', 'Alt', 'Shift', 'CapsLock'];
const isPlain = ({ ctrlKey, metaKey, altKey }: KeyboardEvent) => !ctrlKey && !metaKey && !altKey;

/**
 * A field in which the user sets a shortcut by pressing its keys. Other parts of the window don't receive these keys.
 */
export function ShortcutRecorderField(props: ShortcutRecorderFieldProps) {
  const { value, label } = props;
  const [isRecording, setIsRecording] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const latest = useRef(props);
  latest.current = props;
  const stop = () => {
    setIsRecording(false);
    setError(null);
  };

  useEffect(() => {
    if (!isRecording) return undefined;
    const end = (accelerator?: string) => {
      setIsRecording(false);
      setError(null);
      if (accelerator !== undefined) latest.current.onChange(accelerator);
    };
    const refusal = (accelerator: string | null): string | null => {
      if (!accelerator) return translator.__('shortcut_error_needs_modifier');
      if (isReservedAccelerator(accelerator)) return translator.__('shortcut_error_reserved');
      return latest.current.validate(accelerator);
    };
    const onKey = (event: KeyboardEvent) => {
      // For the Print Screen key, the system reports only the release, not the press.
      if ((event.key === 'PrintScreen') !== (event.type === 'keyup')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (event.key === 'Escape') end();
      else if ((event.key === 'Backspace' || event.key === 'Delete') && isPlain(event)) end('');
      else if (!modifiers.includes(event.key)) {
        const accelerator = acceleratorFromKeyEvent(event);
        const refused = refusal(accelerator);
        setError(refused);
        if (!refused) end(accelerator ?? '');
      }
    };
    latest.current.onListening(true);
    addEventListener('keydown', onKey, true);
    addEventListener('keyup', onKey, true);
    return () => {
      removeEventListener('keydown', onKey, true);
      removeEventListener('keyup', onKey, true);
      latest.current.onListening(false);
    };
  }, [isRecording]);

  const shown = isRecording
    ? translator.__('shortcut_press_keys')
    : formatAcceleratorLabel(value) || translator.__('shortcut_not_set');
  return (
    <span className={styles.recording}>
      <button
        type="button"
        className={styles.recorder}
        aria-label={`${label}: ${shown}`}
        aria-pressed={isRecording}
        // While the field is waiting for keys, Escape only ends the waiting. It must not close the dialog.
        data-mantine-stop-propagation={isRecording}
        // Starts before the click: if another field has been waiting, its hint disappears now, and this field moves
        // away from the pointer before the user releases the mouse button.
        onMouseDown={({ currentTarget }) => {
          currentTarget.focus();
          setIsRecording(true);
        }}
        onClick={() => setIsRecording(true)}
        onBlur={stop}
      >
        {shown}
      </button>
      {isRecording && <small className={styles.hint}>{translator.__('shortcut_press_esc_to_cancel')}</small>}
      {error && (
        <small className={styles.conflict} role="alert">
          {error}
        </small>
      )}
    </span>
  );
}
