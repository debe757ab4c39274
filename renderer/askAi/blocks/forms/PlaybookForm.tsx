/*
 * Shows a form from an answer, checks the input and sends it. `PlaybookForm` decides by the state
 * whether to show inputs at all, and `Fields` runs the open form. The inputs are uncontrolled:
 * each change is read from the DOM and saved, and the saved values return as defaults when the
 * form is mounted again. Submitting goes through validation, collecting and `onSubmit`, in this
 * order.
 */
import { Button } from '@mantine/core';
import { CircleCheck } from 'lucide-react';
import { type SubmitEvent, useMemo, useRef, useState } from 'react';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import type { FormResult } from '../../panel/actions/submitAskAiFormAsync';
import type { AskAiComponent, AskAiFormOutcome } from '../../records/askAiRecords';
import { asText } from '../blockValues';
import { collectFormAnswers, findInvalidFields, focusField } from './collectFormAnswers';
import { PlaybookField } from './PlaybookField';
import styles from './PlaybookForm.module.css';
import { type PlaybookField as Field, toPlaybookFields } from './playbookFields';
import { saveFormAnswers, withSavedFormAnswers } from './savedFormAnswers';

interface PlaybookFormProps {
  component: AskAiComponent;
  formKey: string;
  /** ID of the answer that contains the form. Needed because forms in different answers may have the same key. */
  answerId?: string;
  /** Set after the form was submitted, cancelled or closed. */
  state?: AskAiFormOutcome;
  /**
   * Without this function, the submit button is disabled and `submit` does nothing.
   */
  onSubmit?: (data: Record<string, unknown>, text: string) => Promise<FormResult>;
  onCancel?: () => void;
}

/**
 * Replaces everything except ASCII letters, digits, underscores and hyphens. A space in the ID
 * would break `aria-describedby`, which separates IDs by spaces. Key "f 1" and name "due.date"
 * give "askai-form-f_1-due_date".
 */
const fieldId = (formKey: string, name: string) => `askai-form-${formKey}-${name}`.replace(/[^\w-]/g, '_');

function Fields(props: PlaybookFormProps & { fields: readonly Field[] }) {
  const { component, formKey, answerId = '', fields, onSubmit, onCancel } = props;
  const keptAs = `${answerId} ${formKey}`;
  // Saved input is read on mounting and when the key or the fields change, not after every change.
  // The inputs keep their own values in the meantime.
  const filledIn = useMemo(() => withSavedFormAnswers(keptAs, fields), [keptAs, fields]);
  const fieldset = useRef<HTMLDivElement>(null);
  // A ref changes at once, whereas state is only visible after the next render. A second submit
  // event before that render would otherwise send the form twice.
  const isSending = useRef(false);
  /** Indexes of the invalid fields. Null until the user tries to submit. */
  const [invalid, setInvalid] = useState<number[] | null>(null);
  const [isBusy, setBusy] = useState(false);
  // Set when a failure is terminal. Nothing resets it, so this form can't be sent again while it
  // stays mounted.
  const [isLocked, setLocked] = useState(false);
  const [error, setError] = useState('');
  const cancelLabel = asText(component.cancel_label);

  // The default action must be prevented before the first `await` and before any early return, or
  // the browser would submit the form itself.
  async function submit(event: SubmitEvent): Promise<void> {
    event.preventDefault();
    if (isSending.current || isLocked || !onSubmit || !fieldset.current) return;
    // `noValidate` turns off the browser's own messages, so the fields are checked here. The first
    // invalid one gets the focus.
    const wrong = findInvalidFields(fieldset.current, fields);
    if (wrong.length > 0) {
      setInvalid(wrong);
      focusField(fieldset.current, wrong[0]);
      return;
    }
    const { data, text } = collectFormAnswers(fieldset.current, fields);
    isSending.current = true;
    setBusy(true);
    setError('');
    // A rejected promise counts as a failure without a text, so the general message is shown and
    // the button becomes usable again.
    const result = await onSubmit(data, text).catch((): FormResult => ({ ok: false }));
    isSending.current = false;
    setBusy(false);
    if (result.ok) return;
    if (result.terminal) setLocked(true);
    setError(result.error || translator.__('ask_ai_form_failed'));
  }

  return (
    <form noValidate onSubmit={(event) => void submit(event)}>
      <div
        ref={fieldset}
        className={styles.fields}
        onChange={() => {
          // Runs for every field, because React's change events bubble up to this element. Errors
          // are only updated after a first failed attempt, so a user who is still filling in the
          // form sees none.
          if (!fieldset.current) return;
          saveFormAnswers(keptAs, collectFormAnswers(fieldset.current, fields).data);
          if (invalid) setInvalid(findInvalidFields(fieldset.current, fields));
        }}
      >
        {filledIn.map((field, place) => (
          <PlaybookField
            key={field.name}
            field={field}
            place={place}
            id={fieldId(formKey, field.name)}
            isInvalid={invalid?.includes(place) ?? false}
          />
        ))}
      </div>
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
      <div className={styles.buttons}>
        {cancelLabel && onCancel && (
          <Button variant="default" onClick={onCancel}>
            {cancelLabel}
          </Button>
        )}
        <Button type="submit" disabled={isBusy || isLocked || !onSubmit}>
          {asText(component.submit_label).trim() || translator.__('ask_ai_form_submit')}
        </Button>
      </div>
    </form>
  );
}

/** A form in an answer. */
export function PlaybookForm(props: PlaybookFormProps) {
  // A cancelled form disappears and a submitted one leaves a short confirmation. Any other state
  // shows its note without inputs. Only a form without a state can be filled in.
  const { component, state } = props;
  // Keeps the same array while the component is the same object. A new array on each render would
  // make `Fields` read the saved input again every time.
  const fields = useMemo(() => toPlaybookFields(component), [component]);
  if (state?.state === 'cancelled') return null;
  if (state?.state === 'submitted') {
    return (
      <p className={styles.sent} role="status">
        <Icon icon={CircleCheck} size={16} />
        {translator.__('ask_ai_form_submitted')}
      </p>
    );
  }
  const title = asText(component.title);
  const description = asText(component.description);
  return (
    <section className={styles.card} data-askai-copy-exclude>
      {(title || description) && (
        <header dir="auto">
          {title && <strong>{title}</strong>}
          {description && <p>{description}</p>}
        </header>
      )}
      {state && <p>{state.note || translator.__('ask_ai_form_closed')}</p>}
      {!state && fields.length === 0 && <p>{translator.__('ask_ai_form_no_fields')}</p>}
      {!state && fields.length > 0 && <Fields {...props} fields={fields} />}
    </section>
  );
}
