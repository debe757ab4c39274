import type { ReactNode } from 'react';
import { AppTooltip } from '../../foundation/controls/AppTooltip';
import controls from '../../foundation/controls/controls.module.css';
import styles from './ComposerToolbar.module.css';

interface ComposerToolProps {
  /** Its element and test id. */
  id: string;
  label: string;
  /** The icon. */
  children: ReactNode;
  onClick: () => void;
  /** Of a switch. */
  isOn?: boolean;
  isDisabled?: boolean;
  /** Why it is disabled, where the person can't see it. */
  disabledReason?: string;
  /** Why the room's rules forbid it. */
  refusal?: string | null;
  /** Opens something that later gives the focus back. */
  returnsFocus?: boolean;
  /** Whether the small dialog that it opens is open. */
  opensDialog?: boolean;
}

/** One icon button of a composer. While it can't be used it stays in reach of the keyboard, and says why. */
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
        data-testid={id}
        className={[controls.iconButton, styles.tool, ...marks].filter(Boolean).join(' ')}
        aria-label={label}
        aria-pressed={isOn === undefined || refusal ? undefined : isOn}
        aria-disabled={isOff}
        aria-haspopup={opensDialog === undefined ? undefined : 'dialog'}
        aria-expanded={opensDialog}
        aria-describedby={reason ? `${id}-reason` : undefined}
        // A switch leaves the focus in the text, where Enter sends.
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
        <AppTooltip target={id} suppressRestoredFocus={returnsFocus}>
          {reason || label}
        </AppTooltip>
      )}
    </>
  );
}
