/*
 * Shows a popover for sending a message later, with preset times and a button that turns into a
 * date field. The props go through Choices to PickedTime, and the user's choice leaves through
 * onPreset or onCustom. The parent decides when the menu is open, whether it is submitting and
 * which error it shows, so a choice alone doesn't close it. Only the typed time and whether the
 * date field is visible are kept here.
 */
import { Button } from '@mantine/core';
import { CalendarPlus } from 'lucide-react';
import { type SubmitEvent, useEffect, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { dateFieldLanguage } from '../../foundation/dates/dateFieldLanguage';
import { translator } from '../../foundation/text/translator';
import { AnchoredPopover } from '../focus/AnchoredPopover';
import styles from './ScheduleMenu.module.css';
import { schedulePresetIcons } from './schedulePresetLooks';
import { LATEST_LOCAL, type SchedulePreset } from './scheduleTimes';

interface ScheduleMenuProps {
  /** ID of the button that opens the menu. */
  target: string;
  isOpen: boolean;
  /**
   * Shown in this order. Each preset may occur only once, because it is also the React key of its
   * button.
   */
  presets: readonly { preset: SchedulePreset; label: string; detail?: string }[];
  zoneLabel: string;
  /** Earliest time that the user can choose, for example 2024-06-03T08:00. */
  minLocal: string;
  submitting: boolean;
  /**
   * A changed error also brings keyboard focus back into the menu, see Choices.
   */
  error: string | null;
  onPreset: (preset: SchedulePreset) => void;
  onCustom: (localTime: string) => void;
  onClose: () => void;
}

/**
 * Connects the popover with the heading inside Choices, which names it for screen readers. The ID
 * is fixed, so only one open menu can be on the page at a time.
 */
const HEAD = 'schedule-menu-head';

/**
 * Appears only after the user has asked for a custom time. The typed time is lost when the menu
 * content is removed, but it survives an error.
 */
function PickedTime({
  minLocal,
  submitting,
  onCustom,
}: Pick<ScheduleMenuProps, 'minLocal' | 'submitting' | 'onCustom'>) {
  const [time, setTime] = useState('');
  const input = useRef<HTMLInputElement>(null);
  // The button that the user clicked has just been replaced by this form, so the field takes the
  // focus once when it appears.
  useEffect(() => input.current?.focus(), []);
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    // Without a time, the button only looks disabled and still submits the form. This check
    // ignores such a submission.
    if (time) onCustom(time);
  };
  return (
    <form className={styles.picked} noValidate onSubmit={submit}>
      <input
        ref={input}
        type="datetime-local"
        lang={dateFieldLanguage()}
        aria-label={translator.__('chat_schedule_send_at')}
        data-testid="schedule-at"
        min={minLocal}
        max={LATEST_LOCAL}
        required
        disabled={submitting}
        value={time}
        onChange={({ currentTarget }) => setTime(currentTarget.value)}
      />
      <Button
        type="submit"
        size="xs"
        className={time ? undefined : `disabledDiv ${styles.off}`}
        aria-disabled={!time}
        disabled={submitting}
        data-testid="schedule-at-submit"
      >
        {translator.__('chat_schedule_button')}
      </Button>
    </form>
  );
}

/** Content of the menu. This is a separate component, so that its state is reset each time the menu opens. */
function Choices(props: ScheduleMenuProps) {
  const { presets, zoneLabel, submitting, error, onPreset } = props;
  // Nothing sets this back to false, so the date field stays until the menu closes. The presets
  // remain available above it.
  const [isPicking, setPicking] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  // If scheduling fails, the text returns to the composer, which has keyboard focus. Enter would then send the text
  // immediately, so the focus moves back to the menu.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the menu opens and after each error
  useEffect(() => {
    // The timer runs after the current task, so a focus change made in that task is already
    // visible in document.activeElement.
    const timer = setTimeout(() => {
      const { current: box } = list;
      // Focus that is already in the menu stays where it is, for example on a preset that the user
      // has reached with the keyboard.
      if (!box || box.contains(document.activeElement)) return;
      // The date field comes first if it is visible, so the user can correct the time. Otherwise
      // the first preset gets the focus.
      (box.querySelector('input') ?? box.querySelector('button'))?.focus({ preventScroll: true });
    });
    // Stops a waiting timer from moving the focus after the menu has closed or the error has
    // changed again.
    return () => clearTimeout(timer);
  }, [error]);
  return (
    <div ref={list} className={styles.choices}>
      <h2 id={HEAD}>{translator.__('chat_schedule_message')}</h2>
      {presets.map(({ preset, label, detail }) => (
        <button
          key={preset}
          type="button"
          className={styles.choice}
          disabled={submitting}
          data-testid={`schedule-preset-${preset}`}
          onClick={() => onPreset(preset)}
        >
          <Icon icon={schedulePresetIcons[preset]} size={16} />
          <span>{label}</span>
          {detail && <small>{detail}</small>}
        </button>
      ))}
      <hr />
      {isPicking ? (
        <PickedTime {...props} />
      ) : (
        <button
          type="button"
          className={styles.choice}
          disabled={submitting}
          data-testid="schedule-pick"
          onClick={() => setPicking(true)}
        >
          <Icon icon={CalendarPlus} size={16} />
          <span>{translator.__('chat_schedule_pick')}</span>
        </button>
      )}
      {error && (
        <p role="alert" className={styles.error} data-testid="schedule-error">
          {error}
        </p>
      )}
      <p className={styles.zone} data-testid="schedule-zone">
        {zoneLabel}
      </p>
    </div>
  );
}

/**
 * The position and the open state matter only to the popover. Choices reads the remaining props.
 */
export function ScheduleMenu(props: ScheduleMenuProps) {
  const { target, isOpen, onClose } = props;
  return (
    <AnchoredPopover target={target} isOpen={isOpen} onClose={onClose} labelledBy={HEAD} testId="schedule-menu">
      <Choices {...props} />
    </AnchoredPopover>
  );
}
