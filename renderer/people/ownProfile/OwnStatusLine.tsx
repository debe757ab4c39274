/*
 * Renders the user's custom status, a button to change it, and an entry that either pauses or
 * resumes notifications. Everything shown is worked out from `own` and one point in time, and each
 * click goes to the parent through a callback. The only state kept here is whether the list of
 * pause durations is unfolded. A change becomes visible when the parent passes in a new `own`.
 */
import { Bell, BellOff, ChevronDown, ChevronRight, Smile } from 'lucide-react';
import { type RefObject, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { useFocusAfterAction } from '../../foundation/controls/useFocusAfterAction';
import { translator } from '../../foundation/text/translator';
import type { OwnStatus } from '../../server/chatAdapters/records';
import { type PauseChoice, pauseChoices } from '../status/statusChoices';
import { pausedLabel, statusLineText } from '../status/statusLabels';
import { activeCustomStatus, isDndActive } from '../status/statusSelectors';
import styles from './ProfilePreviewPanel.module.css';

interface OwnStatusLineProps {
  own: OwnStatus | null;
  /** True while a request to pause or resume notifications is running. */
  pausing: boolean;
  /**
   * The time in milliseconds at which the status and the pause are evaluated. The time of
   * rendering is used when this is left out.
   */
  now?: number;
  onSetStatus: () => void;
  onPause: (choice: PauseChoice) => void;
  onResume: () => void;
}

interface PauseEntryProps extends Pick<OwnStatusLineProps, 'pausing' | 'onPause'> {
  buttonRef: RefObject<HTMLButtonElement | null>;
}

/**
 * The unfolded state lives in this component, so it is lost when "Resume" takes its place. After
 * the next switch back, the list of durations starts folded.
 */
function PauseEntry({ buttonRef, pausing, onPause }: PauseEntryProps) {
  const [isUnfolded, setUnfolded] = useState(false);
  return (
    <li>
      <button ref={buttonRef} type="button" aria-expanded={isUnfolded} onClick={() => setUnfolded(!isUnfolded)}>
        <Icon icon={BellOff} />
        <span className={styles.label}>{translator.__('chat_pause_notifications')}</span>
        <Icon icon={isUnfolded ? ChevronDown : ChevronRight} size={16} />
      </button>
      {isUnfolded && (
        <ul className={styles.choices}>
          {pauseChoices.map(({ value, labelKey }) => (
            <li key={value}>
              <button type="button" disabled={pausing} onClick={() => onPause(value)}>
                {translator.__(labelKey)}
              </button>
            </li>
          ))}
        </ul>
      )}
    </li>
  );
}

/** Shows the user's status and whether notifications are paused, with buttons to change both. */
export function OwnStatusLine(props: OwnStatusLineProps) {
  // The clock is read once per render, so the status text, the paused state and the label below
  // all refer to the same moment.
  const { own, pausing, now = Date.now(), onSetStatus, onPause, onResume } = props;
  const status = statusLineText(activeCustomStatus(own, now), now);
  const isPaused = isDndActive(own, now);
  const entries = useRef<HTMLUListElement>(null);
  // After a click, "Resume" replaces the "Pause" button, or the other way round. The new button then gets the keyboard
  // focus.
  const pauseButton = useRef<HTMLButtonElement>(null);
  // One ref serves both buttons, since only one of them is rendered at a time. The returned props
  // go on the surrounding list, which stays in place while its entry is swapped.
  const keepFocus = useFocusAfterAction(entries, pauseButton);
  // Both `aria-live` elements are rendered even when they are empty. Screen readers announce a
  // change reliably only if the live region was on the page before its content changed.
  return (
    <>
      <div className={styles.current} aria-live="polite">
        {status && (
          <p dir="auto" className={styles.status}>
            {status}
          </p>
        )}
      </div>
      <ul ref={entries} className={styles.entries} {...keepFocus}>
        <li>
          <button type="button" onClick={onSetStatus}>
            <Icon icon={Smile} /> {translator.__('chat_set_a_status')}
          </button>
        </li>
        {isPaused ? (
          <li>
            <button ref={pauseButton} type="button" disabled={pausing} onClick={onResume}>
              <Icon icon={Bell} /> {translator.__('chat_resume_notifications')}
            </button>
          </li>
        ) : (
          <PauseEntry buttonRef={pauseButton} pausing={pausing} onPause={onPause} />
        )}
      </ul>
      {/* Below "Resume", which would otherwise move under the pointer after "30 minutes". A second click would hit it. */}
      <div className={styles.current} aria-live="polite">
        {isPaused && (
          <p>
            <Icon icon={BellOff} size={14} /> {pausedLabel(own?.dndUntil, now)}
          </p>
        )}
      </div>
    </>
  );
}
