import { Button } from '@mantine/core';
import { type SubmitEvent, useEffect, useRef } from 'react';
import { dateFieldLanguage } from '../../foundation/dates/dateFieldLanguage';
import { hasKeptTextFocus } from '../../foundation/inputGuard/keptTextFocus';
import { editorHtmlToMarkup, markupToEditorHtml } from '../../foundation/messageText/editorHtml';
import { translator } from '../../foundation/text/translator';
import { type MentionWiring, RichTextInput, type RichTextInputHandle } from '../input/RichTextInput';
import styles from './ScheduledMessages.module.css';
import type { ScheduledEdit } from './scheduledSlice';
import { LATEST_LOCAL } from './scheduleTimes';

export interface EditorWiring {
  mentions: MentionWiring;
  zoneLabel: string;
  /** Earliest time that the user can choose, for example 2024-06-03T08:00. */
  minLocal: string;
  onEditChange: (change: Partial<Pick<ScheduledEdit, 'text' | 'sendAtLocal'>>) => void;
  onEditSave: () => void;
  onEditCancel: () => void;
}

export function ScheduledMessageEditor({ edit, ...wiring }: EditorWiring & { edit: ScheduledEdit }) {
  const { mentions, zoneLabel, minLocal, onEditChange, onEditSave, onEditCancel } = wiring;
  const { id, saving, error } = edit;
  const input = useRef<RichTextInputHandle>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: sets the text only once, because the user edits it afterwards
  useEffect(() => {
    const { current: editor } = input;
    editor?.setContent(markupToEditorHtml(edit.text));
    // A click on "Edit" leaves keyboard focus in the composer if the user was typing there. So the editor must take the
    // focus itself.
    if (hasKeptTextFocus()) editor?.placeCaretAtEnd();
    // When the editor closes, its text has been saved or discarded. If it still contained words, it would count as a
    // half-written text that is covered, and the next letters would be ignored instead of going to the composer.
    return () => editor?.clear();
  }, []);
  const labelId = `scheduled-edit-label-${id}`;
  const timeId = `scheduled-edit-at-${id}`;
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    if (!saving) onEditSave();
  };
  return (
    <form className={styles.editor} noValidate data-testid="scheduled-edit" onSubmit={submit}>
      {error && (
        <p className={styles.error} role="alert" data-testid="scheduled-edit-error">
          {error}
        </p>
      )}
      <span id={labelId} className={styles.label}>
        {translator.__('chat_scheduled_message_label')}
      </span>
      <RichTextInput
        ref={input}
        elementId={`scheduled-edit-text-${id}`}
        wrapperClassName={styles.input}
        labelledBy={labelId}
        placeholder=" "
        submitOnEnter={false}
        disabled={saving}
        handleTextChange={(html) => onEditChange({ text: editorHtmlToMarkup(html).body })}
        {...mentions}
      />
      <label htmlFor={timeId} className={styles.label}>
        {translator.__('chat_schedule_send_at')}
      </label>
      <input
        id={timeId}
        type="datetime-local"
        lang={dateFieldLanguage()}
        data-testid="scheduled-edit-at"
        min={minLocal}
        max={LATEST_LOCAL}
        required
        disabled={saving}
        value={edit.sendAtLocal}
        onChange={({ currentTarget }) => onEditChange({ sendAtLocal: currentTarget.value })}
      />
      <small>{zoneLabel}</small>
      <div className={styles.buttons}>
        <Button size="xs" variant="default" disabled={saving} onClick={onEditCancel}>
          {translator.__('cancel_word')}
        </Button>
        <Button size="xs" type="submit" disabled={saving} data-testid="scheduled-edit-save">
          {translator.__(saving ? 'chat_saving' : 'save_word')}
        </Button>
      </div>
    </form>
  );
}
