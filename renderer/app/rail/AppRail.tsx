/*
 * Draws the app rail: the account button at the top, then the app buttons or a skeleton, then the
 * footer. The buttons come from `railButtonsShown`, and each one reads its open state, badge,
 * label and activity from the store through the selectors in its slot. A click goes through
 * `openApp` to the slot's own `open` thunk. Mouse down runs before the click and settles the
 * keyboard focus, and both handlers ask the same `wasSeen` function, so they agree on whether the
 * panel had been visible long enough.
 */
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { selectRailSource } from '../../bootstrap/bootstrapSelectors';
import { hideReadChat } from '../../chats/panel/hideReadChat';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import styles from './AppRail.module.css';
import { RailAvatar } from './RailAvatar';
import { RailFooter } from './RailFooter';
import { type RailActivity, type RailSlot, railButtonsShown } from './railSlots';
import { useWasPanelSeen } from './useWasPanelSeen';

function RailSkeleton() {
  return (
    <div className={styles.buttons} role="status" aria-busy="true" data-testid="rail-skeleton">
      {[0, 1, 2].map((slot) => (
        <span key={slot} className={styles.placeholder} />
      ))}
    </div>
  );
}

/**
 * Stands in for slots that have no `activity` selector. The literal type lets the result index
 * `activityTexts`.
 */
const idle = () => 'idle' as const;

/**
 * The values are translation keys, and null means that the button gets no extra text. The `Record`
 * type forces an entry for each new activity.
 */
const activityTexts: Record<RailActivity, string | null> = {
  working: 'ask_ai_answer_working',
  ready: 'ask_ai_answer_ready',
  recording: 'ai_notepad_status_recording',
  idle: null,
};

const openApp =
  ({ key, open }: RailSlot, isSeen: boolean): AppThunk =>
  (dispatch) => {
    // Runs before the slot's thunk, which therefore starts from the state that this leaves. The
    // chat button skips it.
    if (key !== 'chat') dispatch(hideReadChat());
    dispatch(open(isSeen));
  };

/**
 * Removes the keyboard focus from a one-line field, which saves a name that is being edited. Larger text fields keep
 * the focus, so that the user can continue writing.
 */
function leaveControl(): void {
  const { activeElement: focused } = document;
  // Buttons match as well as inputs, while a textarea does not. The `instanceof` check also covers
  // a null `activeElement`.
  if (focused instanceof HTMLElement && focused.matches('input, button')) focused.blur();
}

function RailButton({ slot }: { slot: RailSlot }) {
  const { icon, label, testId, isOpen, badge = () => 0, activity = idle } = slot;
  const dispatch = useDispatch<AppDispatch>();
  const isCurrent = useSelector(isOpen);
  // The click handler passes this result on as `isSeen`. It also drops clicks with a `detail` of 2
  // or more, the later clicks of a double click. A click from the keyboard has a `detail` of 0 and
  // gets through.
  const wasSeen = useWasPanelSeen(isCurrent);
  const count = useSelector(badge);
  const text = useSelector((state: RootState) => (typeof label === 'string' ? label : label(state)));
  const doing = useSelector(activity);
  // For "working" this is a dash followed by the translated text, and it is appended to the label.
  // For "idle" it is empty, so `aria-label` and `title` are left out and the visible label names
  // the button.
  const news = activityTexts[doing] ? ` — ${translator.__(activityTexts[doing])}` : '';
  return (
    <button
      type="button"
      className={styles.button}
      data-testid={testId}
      aria-current={isCurrent ? 'page' : undefined}
      aria-label={news ? translator.__(text) + news : undefined}
      title={news ? translator.__(text) + news : undefined}
      onMouseDown={(event) => {
        if (!isCurrent) return;
        // Keeps the keyboard focus in the open panel. If the button took the focus, the space bar would press the
        // button again.
        event.preventDefault();
        // Because the default action is prevented, a field in the panel would not lose the focus
        // by itself, so this is done by hand.
        if (wasSeen(event)) leaveControl();
      }}
      onClick={(event) => event.detail < 2 && dispatch(openApp(slot, wasSeen(event)))}
    >
      {doing === 'working' ? (
        <Spinner size={20} className={styles.working} testId="askai-working" />
      ) : (
        <Icon icon={icon} size={20} />
      )}
      <span className={styles.label}>{translator.__(text)}</span>
      {count > 0 && <span className={styles.badge}>{count}</span>}
      {doing === 'ready' && <span className={styles.news} data-testid="askai-answer-ready" />}
      {doing === 'recording' && <span className={`${styles.news} ${styles.recording}`} />}
    </button>
  );
}

function RailAppButtons() {
  // `railButtonsShown` builds a new array on each call, but its slots are constant objects.
  // Comparing them one by one avoids a new render until a button appears, disappears or moves.
  const shown = useSelector(railButtonsShown, shallowEqual);
  return (
    <div className={styles.buttons}>
      {shown.map((slot) => (
        <RailButton slot={slot} key={slot.key} />
      ))}
    </div>
  );
}

/** The narrow column with a button for each app. */
export const AppRail = withErrorHandler(function Rail() {
  const isSkeleton = useSelector((state: RootState) => selectRailSource(state) === 'skeleton');
  return (
    <nav className={styles.rail} data-app-rail>
      <RailAvatar />
      {isSkeleton ? <RailSkeleton /> : <RailAppButtons />}
      <RailFooter />
    </nav>
  );
});
