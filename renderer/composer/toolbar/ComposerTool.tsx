import type { ReactNode } from 'react';
import { AppTooltip } from '../../foundation/controls/AppTooltip';
import controls from '../../foundation/controls/controls.module.css';
import styles from './ComposerToolbar.module.css';

interface ComposerToolProps {
  id: string;
  /** By default the same as `id`. */
  testId?: string;
  label: string;
  children: ReactNode;
  onClick: () => void;
  /** Undefined when the tool is not a switch. */
  isOn?: boolean;
  isDisabled?: boolean;
  /** Explains why the tool is disabled, if the reason isn't visible elsewhere. */
  disabledReason?: string;
  /** Explains why the room doesn't allow this tool. */
  refusal?: string | null;
  /** True when the tool opens a dialog or menu that returns keyboard focus to the button when it closes. */
  returnsFocus?: boolean;
  /** True when the tool's own picker or menu is open. Undefined when the tool has none. */
  opensDialog?: boolean;
}

/**
 * An icon button of a composer. A disabled button can still get keyboard focus, so that screen readers announce why it
 * is disabled.
 */
export function ComposerTool(props: ComposerToolProps) {
  const { id, label, children, onClick, isOn, isDisabled = false, refusal, returnsFocus, opensDialog } = props;
  const reason = refusal || (isDisabled ? props.disabledReason : null);
  const isOff = isDisabled || Boolean(refusal);
  const marks = [refusal && 'sendbar-icon--refused', isDisabled && 'disabledDiv', isOff && styles.off];
  return (
    <>
      <button
        type="button"
        id={id}
        data-testid={props.testId ?? id}
        className={[controls.iconButton, styles.tool, ...marks].filter(Boolean).join(' ')}
        aria-label={label}
        aria-pressed={isOn === undefined || refusal ? undefined : isOn}
        aria-disabled={isOff}
        aria-haspopup={opensDialog === undefined ? undefined : 'dialog'}
        aria-expanded={opensDialog}
        aria-describedby={reason ? `${id}-reason` : undefined}
        // Keeps keyboard focus in the text after a click on a switch, so that Enter sends the message.
        onMouseDown={returnsFocus ? undefined : (event) => event.preventDefault()}
        onClick={isOff ? undefined : onClick}
      >
        {children}
      </button>
      {reason && (
        <span id={`${id}-reason`} className={styles.reason}>
          {reason}
        </span>
      )}
      {!opensDialog && (
        // Closes on a click, because it would cover the text that the user types next.
        <AppTooltip target={id} suppressRestoredFocus={returnsFocus || !isOff}>
          {reason || label}
        </AppTooltip>
      )}
    </>
  );
}
