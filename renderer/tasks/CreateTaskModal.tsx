/*
 * Shows the form for a new task and keeps its fields in local state, starting from the stored
 * input if there is one, otherwise from the message draft. Every edit goes into that state and out
 * through `onWrite`, so that the parent can store it. Submitting hands a tidied copy to
 * `onSubmit`. The parent does the sending and answers through `submitting`, which locks the form,
 * and `errorKey`, which shows an alert.
 */
import { Alert, Button, NativeSelect, Textarea, TextInput } from '@mantine/core';
import { SquareCheck, TriangleAlert } from 'lucide-react';
import { type SubmitEvent, useState } from 'react';
import { DateInput } from '../foundation/controls/DateInput';
import { focusHalfTyped } from '../foundation/controls/focusHalfTyped';
import { Icon } from '../foundation/controls/Icon';
import { Spinner } from '../foundation/controls/Spinner';
import { useReturnFocus } from '../foundation/controls/useReturnFocus';
import dialogStyles from '../foundation/dialogs/Dialog.module.css';
import { FormDialog } from '../foundation/dialogs/FormDialog';
import { translator } from '../foundation/text/translator';
import styles from './CreateTaskModal.module.css';
import { taskPriorityLabel } from './taskLabels';
import { MOST_TITLE_CHARS, type TaskDraft, type TaskInput } from './tasksSlice';

/**
 * The browser counts `maxLength` in UTF-16 units, so an emoji can use up two or more of these.
 */
const MOST_DETAIL_CHARS = 10_000;
/**
 * Preselected in a new form, and added to the choices if the configured list lacks it.
 */
const USUAL_PRIORITY = 'normal';

interface CreateTaskModalProps {
  isOpen: boolean;
  /**
   * Supplies the first title and description. With null, both start empty.
   */
  draft: TaskDraft | null;
  /** What the user had typed before the app was restarted. Null for a new task. */
  written: TaskInput | null;
  /**
   * When false, the priority field is hidden and an empty priority is submitted, whatever the
   * state holds.
   */
  priorityEnabled: boolean;
  priorities: readonly string[];
  /**
   * Each category is both the value and the label of its option. The form adds an option with an
   * empty value for "no category".
   */
  categories: readonly string[];
  submitting: boolean;
  /**
   * A translation key, not a finished text. Null shows no alert.
   */
  errorKey: string | null;
  /**
   * Gets the fields as typed on each edit, including a time whose date is missing, so that a
   * restored form still has that time.
   */
  onWrite: (input: TaskInput) => void;
  onCancel: () => void;
  /**
   * Gets the fields as shown, so a time without a date arrives as an empty string.
   */
  onSubmit: (input: TaskInput) => void;
}

/**
 * The form that creates a task from a message. Mount it only while it is open, because it reads `draft` only when it is
 * mounted.
 */
export function CreateTaskModal(props: CreateTaskModalProps) {
  const { draft, priorityEnabled, priorities, categories, submitting, errorKey, onWrite, onCancel, onSubmit } = props;
  // Starting values of the fields that a draft can't fill.
  const unwritten = { dueOn: '', dueTime: '', priority: USUAL_PRIORITY, category: '' };
  // The form as it looks before any edit. It is built from the draft even when `written` is
  // restored, so edits from before a restart still count as changes.
  const given: TaskInput = { title: draft?.title ?? '', description: draft?.description ?? '', ...unwritten };
  // The starting value is used only at the first render. Later changes of `draft` or `written`
  // have no effect until the component is mounted again.
  const [typed, setTyped] = useState(props.written ?? given);
  // While there is no date, the time field is empty, and no time is sent. The typed time is kept in case the user types
  // another date.
  const input = { ...typed, dueTime: typed.dueOn && typed.dueTime };
  // Compares the shown values with the starting ones, so undoing an edit by hand makes this false
  // again. A time left over without a date doesn't count, because `input.dueTime` is then empty,
  // as it is in `given`.
  const isChanged = Object.entries(input).some(([name, value]) => value !== given[name as keyof TaskInput]);
  // `FormDialog` gets `returnFocus={false}`, which leaves the returning of the focus to this hook.
  useReturnFocus();
  // Merges into `typed`, not `input`, because `input` has lost the time while there is no date.
  // Example: with 2026-03-13 and 14:30, clearing the date empties the time field, but
  // `typed.dueTime` stays 14:30 and shows again once a new date is chosen.
  const change = (part: Partial<TaskInput>) => {
    const next = { ...typed, ...part };
    setTyped(next);
    onWrite(next);
  };
  // A title of only spaces counts as empty.
  const canSubmit = !submitting && input.title.trim() !== '';
  // The default priority is always in the list. Otherwise, the first option would look selected, although the default
  // would be sent.
  const choices = priorities.includes(USUAL_PRIORITY) ? priorities : [USUAL_PRIORITY, ...priorities];
  const submit = (event: SubmitEvent) => {
    // Without this, the browser would submit the form itself and load a new page.
    event.preventDefault();
    // The check for half-typed fields comes first, so it runs even if the title is still empty. If
    // it returns true, nothing is submitted.
    if (!focusHalfTyped(event.currentTarget) && canSubmit)
      onSubmit({ ...input, priority: priorityEnabled ? input.priority : '' });
  };
  // While submitting, Escape, the close button and Cancel are all switched off, so the dialog is
  // still there to show an error if the request fails.
  return (
    <FormDialog
      opened={props.isOpen}
      hasMuch={isChanged}
      onClose={onCancel}
      returnFocus={false}
      data-testid="create-task-modal"
      closeOnEscape={!submitting}
      withCloseButton={!submitting}
      title={
        <span className={dialogStyles.title}>
          <Icon icon={SquareCheck} size={20} />
          {translator.__('create_task_modal_title')}
        </span>
      }
    >
      <form className={dialogStyles.form} noValidate onSubmit={submit}>
        <TextInput
          id="create-task-title"
          data-autofocus
          dir="auto"
          autoComplete="off"
          withAsterisk
          label={translator.__('create_task_title_label')}
          maxLength={MOST_TITLE_CHARS}
          disabled={submitting}
          value={input.title}
          onChange={({ currentTarget }) => change({ title: currentTarget.value })}
        />
        <Textarea
          id="create-task-details"
          dir="auto"
          rows={6}
          label={translator.__('create_task_details_label')}
          maxLength={MOST_DETAIL_CHARS}
          readOnly={submitting}
          value={input.description}
          onChange={({ currentTarget }) => change({ description: currentTarget.value })}
        />
        <div className={styles.pair}>
          <DateInput
            id="create-task-due-date"
            type="date"
            label={translator.__('create_task_due_date_label')}
            disabled={submitting}
            value={input.dueOn}
            onChange={(dueOn) => change({ dueOn })}
          />
          <DateInput
            id="create-task-due-time"
            type="time"
            label={translator.__('create_task_due_time_label')}
            disabled={submitting || !input.dueOn}
            value={input.dueTime}
            onChange={(dueTime) => change({ dueTime })}
          />
          {priorityEnabled && (
            <NativeSelect
              id="create-task-priority"
              label={translator.__('create_task_priority_label')}
              data={choices.map((value) => ({ value, label: taskPriorityLabel(value) }))}
              disabled={submitting}
              value={input.priority}
              onChange={({ currentTarget }) => change({ priority: currentTarget.value })}
            />
          )}
          <NativeSelect
            id="create-task-category"
            label={translator.__('create_task_category_label')}
            data={[{ value: '', label: translator.__('create_task_category_none') }, ...categories]}
            disabled={submitting}
            value={input.category}
            onChange={({ currentTarget }) => change({ category: currentTarget.value })}
          />
        </div>
        <p className={styles.hint}>{translator.__('create_task_my_tasks_hint')}</p>
        {errorKey && (
          <Alert color="red" p="sm" role="alert" icon={<Icon icon={TriangleAlert} size={16} />}>
            {translator.__(errorKey)}
          </Alert>
        )}
        <div className={dialogStyles.buttons}>
          <Button variant="default" disabled={submitting} onClick={onCancel}>
            {translator.__('create_task_cancel')}
          </Button>
          <Button type="submit" disabled={!canSubmit} leftSection={submitting && <Spinner size={16} />}>
            {translator.__(submitting ? 'create_task_submitting' : 'create_task_submit')}
          </Button>
        </div>
      </form>
    </FormDialog>
  );
}
