/*
 * Reads the answers of a form from the DOM and checks them. Fields and inputs are matched by
 * position, so callers must pass the fields in the order in which they were rendered. The
 * browser's validity state covers most rules, and only required checkbox groups need a check of
 * their own.
 */
import { translator } from '../../../foundation/text/translator';
import { isCheckboxGroup, type PlaybookField } from './playbookFields';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/**
 * Returns the inputs of a field by its index. Looking them up by name would fail for names such as "elements", which is
 * also a property of the form.
 */
const controlsOf = (fieldset: HTMLElement, place: number) => [
  ...fieldset.querySelectorAll<Control>(`[data-field="${place}"] :is(input, select, textarea)`),
];

const checkedOf = (controls: readonly Control[]) =>
  controls.filter((control) => control instanceof HTMLInputElement && control.checked).map(({ value }) => value);

/**
 * Returns the positions of the invalid fields in ascending order, so the first entry is the
 * topmost one.
 */
export const findInvalidFields = (fieldset: HTMLElement, fields: readonly PlaybookField[]): number[] =>
  fields.flatMap((field, place) => {
    const controls = controlsOf(fieldset, place);
    const isMissing = isCheckboxGroup(field) && field.required && checkedOf(controls).length === 0;
    return isMissing || controls.some(({ validity }) => !validity.valid) ? [place] : [];
  });

export function focusField(fieldset: HTMLElement, place: number | undefined): void {
  if (place !== undefined) controlsOf(fieldset, place)[0]?.focus();
}

/**
 * A group without ticks gives an empty list and an empty text input gives an empty string. A radio
 * field without a choice gives undefined and is left out of the data.
 */
function answerOf(field: PlaybookField, controls: readonly Control[]): string | boolean | string[] | undefined {
  if (isCheckboxGroup(field)) return checkedOf(controls);
  if (field.kind === 'checkbox' || field.kind === 'switch') return checkedOf(controls).length > 0;
  return field.kind === 'radio' ? checkedOf(controls)[0] : (controls[0]?.value ?? '');
}

function toLine(answer: unknown): string {
  if (Array.isArray(answer)) return answer.join(', ');
  if (typeof answer === 'boolean') return translator.__(answer ? 'yes' : 'no');
  return String(answer ?? '').trim();
}

/** Returns the user's input as values for the server and as readable text. */
export function collectFormAnswers(fieldset: HTMLElement, fields: readonly PlaybookField[]) {
  const answers = fields.map((field, place) => ({ field, answer: answerOf(field, controlsOf(fieldset, place)) }));
  // Empty answers get no line here, although `data` still contains them. An unticked box does get
  // one, because `toLine` turns false into a word.
  const lines = answers.flatMap(({ field, answer }) => (toLine(answer) ? [`${field.label}: ${toLine(answer)}`] : []));
  return {
    data: Object.fromEntries(
      answers.filter(({ answer }) => answer !== undefined).map(({ field, answer }) => [field.name, answer]),
    ),
    text: lines.join('\n') || translator.__('ask_ai_form_no_answers'),
  };
}
