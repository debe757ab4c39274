/*
 * Renders one form field with its label, a control that suits its kind, an error and a help text.
 * `PlaybookField` chooses between tick, choices, select and input, and gives each the same props.
 * The controls get only default values, so the browser holds what the user enters.
 * `collectFormAnswers` later finds them through the `data-field` attribute, which must therefore
 * be the index of the field in the form.
 */
import { VisuallyHidden } from '@mantine/core';
import { translator } from '../../../foundation/text/translator';
import { asList, asText } from '../blockValues';
import styles from './PlaybookForm.module.css';
import { type PlaybookField as Field, isCheckboxGroup } from './playbookFields';

interface PlaybookFieldProps {
  field: Field;
  place: number;
  id: string;
  isInvalid: boolean;
}

/**
 * The asterisk is hidden from screen readers, which get the visually hidden text instead.
 */
const Label = ({ field: { label, required } }: { field: Field }) => (
  <>
    {label}
    {required && (
      <>
        <span aria-hidden> *</span>
        <VisuallyHidden> {translator.__('ask_ai_form_required_mark')}</VisuallyHidden>
      </>
    )}
  </>
);

/**
 * A checkbox group always gets the same text, even if the field has its own message. For other
 * fields, that message comes first.
 */
function errorOf(field: Field): string {
  if (isCheckboxGroup(field)) return translator.__('ask_ai_form_select_one');
  return field.message || translator.__(field.required ? 'ask_ai_form_required' : 'ask_ai_form_invalid_value');
}

type ControlProps = { field: Field; id: string; described: { 'aria-describedby'?: string; 'aria-invalid'?: true } };

/**
 * A required radio field marks only its first input, which is enough because inputs with the same
 * name form one group. Checkboxes are validated one by one, so `required` would demand that
 * particular box. `findInvalidFields` checks the group instead.
 */
function Choices({ field, id, described }: ControlProps) {
  const isGroup = isCheckboxGroup(field);
  // A group can have several defaults, a radio field only one. Both become lists of texts, so that
  // one `includes` call works for both.
  const chosen = isGroup ? asList(field.default).map(asText) : [asText(field.default)];
  return (
    <fieldset {...described}>
      <legend>
        <Label field={field} />
      </legend>
      {isGroup && field.required && <small>{translator.__('ask_ai_form_select_one')}</small>}
      {field.options.map(({ value, label }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: options never change their order
        <label key={index} className={styles.choice}>
          <input
            id={`${id}-${index}`}
            type={field.kind}
            name={id}
            value={value}
            defaultChecked={chosen.includes(value)}
            required={!isGroup && field.required && index === 0}
          />
          <span dir="auto">{label}</span>
        </label>
      ))}
    </fieldset>
  );
}

/**
 * The answer is read from the checked state, not from the value "true". Only a default of exactly
 * `true` ticks the box.
 */
const Tick = ({ field, id, described }: ControlProps) => (
  <label className={styles.choice}>
    <input
      id={id}
      type="checkbox"
      role={field.kind === 'switch' ? 'switch' : undefined}
      value="true"
      defaultChecked={field.default === true}
      required={field.required}
      {...described}
    />
    <span>
      <Label field={field} />
    </span>
  </label>
);

/**
 * The empty option is shown if there is a placeholder or no default. It is disabled, so the user
 * can't go back to it, and its empty value keeps a required field invalid until something is
 * chosen.
 */
function Select({ field, id, described }: ControlProps) {
  const initial = asText(field.default);
  return (
    <select id={id} defaultValue={initial} required={field.required} {...described}>
      {(field.placeholder || !initial) && (
        <option value="" disabled>
          {field.placeholder || translator.__('ask_ai_form_choose')}
        </option>
      )}
      {field.options.map(({ value, label }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: options never change their order
        <option key={index} value={value}>
          {label}
        </option>
      ))}
    </select>
  );
}

function Input({ field, id, described }: ControlProps) {
  // These limits are texts, so a minimum of "0" counts as given and only an empty text is dropped.
  // A number without a step gets "any", because browsers would otherwise reject decimals such as
  // 1.5. A slider without a default starts at its minimum or at 0, not in the middle, where
  // browsers would put it.
  const { kind, min, max, step, pattern } = field;
  const initial = asText(field.default);
  const shared = { id, placeholder: field.placeholder || undefined, required: field.required, ...described };
  if (kind === 'textarea') return <textarea rows={3} dir="auto" defaultValue={initial} {...shared} />;
  const isText = kind === 'text' || kind === 'email';
  return (
    <input
      type={kind === 'slider' ? 'range' : kind}
      dir={isText ? 'auto' : undefined}
      min={min || undefined}
      max={max || undefined}
      step={step || (kind === 'number' ? 'any' : undefined)}
      pattern={(isText && pattern) || undefined}
      defaultValue={kind === 'slider' ? initial || min || '0' : initial}
      {...shared}
    />
  );
}

export function PlaybookField({ field, place, id, isInvalid }: PlaybookFieldProps) {
  // The IDs must match those of the two `small` elements below. An invalid field "a" with a help
  // text gives "a-help a-error".
  const described = [field.help && `${id}-help`, isInvalid && `${id}-error`].filter(Boolean).join(' ');
  const props: ControlProps = {
    field,
    id,
    described: { 'aria-describedby': described || undefined, 'aria-invalid': isInvalid || undefined },
  };
  // A checkbox field with options is a group and goes to `Choices`. Without options, it is a
  // single box.
  const isTick = field.kind === 'switch' || (field.kind === 'checkbox' && !isCheckboxGroup(field));
  const isChoice = field.kind === 'radio' || isCheckboxGroup(field);
  return (
    <div className={styles.field} data-field={place} data-invalid={isInvalid || undefined}>
      {!isTick && !isChoice && (
        <label htmlFor={id}>
          <Label field={field} />
        </label>
      )}
      {isTick && <Tick {...props} />}
      {isChoice && <Choices {...props} />}
      {field.kind === 'select' && <Select {...props} />}
      {!isTick && !isChoice && field.kind !== 'select' && <Input {...props} />}
      {isInvalid && (
        <small id={`${id}-error`} className={styles.error}>
          {errorOf(field)}
        </small>
      )}
      {field.help && <small id={`${id}-help`}>{field.help}</small>}
    </div>
  );
}
