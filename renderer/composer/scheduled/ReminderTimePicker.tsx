/*
 * Asks for a date and time in a dialog and hands the result to onSave as a local time without a
 * zone. The typed time is the only state kept here; limits, zone text, progress and errors come
 * from the parent. While saving is true, the field, both buttons and the dialog's ways of closing
 * are switched off. An error leaves the typed time in place, so the user can try again.
 */
import { Button, TextInput } from '@mantine/core';
import { type SubmitEvent, useState } from 'react';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { dateFieldLanguage } from '../../foundation/dates/dateFieldLanguage';
import { Dialog } from '../../foundation/dialogs/Dialog';
import dialogStyles from '../../foundation/dialogs/Dialog.module.css';
import { translator } from '../../foundation/text/translator';
import styles from './ReminderTimePicker.module.css';

interface ReminderTimePickerProps {
  /** Earliest time that the user can choose, for example 2024-06-03T08:00. */
  minLocal: string;
  /**
   * Latest time offered by the field, in the same format. The form has noValidate, so the browser
   * doesn't stop a typed time outside the limits from reaching onSave.
   */
  maxLocal: string;
  zoneLabel: string;
  saving: boolean;
  error: string | null;
  onSave: (localTime: string) => void;
  onClose: () => void;
}

/** Dialog that asks when the user wants to be reminded of a message. Render it only while it should be open. */
export function ReminderTimePicker(props: ReminderTimePickerProps) {
  const { minLocal, maxLocal, zoneLabel, saving, error, onSave, onClose } = props;
  // A datetime-local field reports an empty string until date and time are both complete, which
  // keeps the save button disabled.
  const [time, setTime] = useState('');
  useReturnFocus();
  const submit = (event: SubmitEvent) => {
    // Without this, the browser would submit the form itself and load a new page.
    event.preventDefault();
    // Repeats the conditions of the save button, so that no other way of submitting can save an
    // empty time or save twice.
    if (time && !saving) onSave(time);
  };
  return (
    <Dialog
      opened
      onClose={onClose}
      size="sm"
      data-testid="reminder-time-modal"
      closeOnEscape={!saving}
      closeOnClickOutside={!saving}
      withCloseButton={!saving}
      title={<span id="reminder-time-title">{translator.__('chat_remind_me')}</span>}
    >
      <form className={styles.form} noValidate onSubmit={submit}>
        <p>{translator.__('chat_remind_pick_intro')}</p>
        <TextInput
          id="reminder-time-at"
          data-testid="reminder-time-at"
          data-autofocus
          type="datetime-local"
          lang={dateFieldLanguage()}
          label={translator.__('chat_remind_pick_label')}
          withAsterisk={false}
          required
          min={minLocal}
          max={maxLocal}
          disabled={saving}
          aria-describedby="reminder-time-zone"
          value={time}
          onChange={({ currentTarget }) => setTime(currentTarget.value)}
        />
        <small id="reminder-time-zone" data-testid="reminder-time-zone">
          {zoneLabel}
        </small>
        {error && (
          <p className={styles.error} role="alert" data-testid="reminder-time-error">
            {error}
          </p>
        )}
        <div className={dialogStyles.buttons}>
          <Button variant="default" disabled={saving} onClick={onClose}>
            {translator.__('cancel_word')}
          </Button>
          <Button type="submit" disabled={saving || !time} data-testid="reminder-time-save">
            {translator.__(saving ? 'chat_saving' : 'chat_remind_pick_button')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
