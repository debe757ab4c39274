import { isPayload } from '../../../server/chatAdapters/valueRules';
import type { AskAiComponent } from '../../records/askAiRecords';
import { asList, asObjects, asText } from '../blockValues';

const KINDS = [
  'text',
  'email',
  'number',
  'date',
  'textarea',
  'select',
  'radio',
  'checkbox',
  'switch',
  'slider',
] as const;

interface PlaybookOption {
  value: string;
  label: string;
}

export interface PlaybookField {
  name: string;
  label: string;
  kind: (typeof KINDS)[number];
  required: boolean;
  placeholder: string;
  default: unknown;
  help: string;
  options: PlaybookOption[];
  min: string;
  max: string;
  step: string;
  pattern: string;
  message: string;
}

function toOption(option: unknown): PlaybookOption[] {
  if (!isPayload(option)) {
    const text = asText(option);
    return text ? [{ value: text, label: text }] : [];
  }
  const value = asText(option.value);
  return [{ value, label: asText(option.label).trim() || value }];
}

/**
 * Reads the fields of a form. If two fields have the same name, the second one is ignored, because only one value can
 * be sent.
 */
export function toPlaybookFields({ fields }: AskAiComponent): PlaybookField[] {
  const names = new Set<string>();
  return asObjects(fields).flatMap((field): PlaybookField[] => {
    const name = asText(field.name).trim();
    if (!name || names.has(name)) return [];
    names.add(name);
    const given = isPayload(field.validation) ? field.validation : {};
    // If the minimum is above the maximum, no value would be valid. All rules of this field are then ignored, including
    // its pattern.
    const isImpossible = Number(asText(given.min) || Number.NaN) > Number(asText(given.max) || Number.NaN);
    const rules = isImpossible ? {} : given;
    return [
      {
        name,
        label: asText(field.label).trim() || name.replaceAll('_', ' '),
        kind: KINDS.find((kind) => kind === field.type) ?? 'text',
        required: field.required === true,
        placeholder: asText(field.placeholder),
        default: field.default_value,
        help: asText(field.help_text),
        options: asList(field.options).flatMap(toOption),
        min: asText(rules.min),
        max: asText(rules.max),
        step: asText(rules.step),
        pattern: asText(rules.pattern),
        message: asText(field.validation_message),
      },
    ];
  });
}

export const isCheckboxGroup = ({ kind, options }: PlaybookField) => kind === 'checkbox' && options.length > 0;

/**
 * Returns the ID under which the server expects the form's values. Null when the values are sent as an ordinary
 * question.
 */
export function playbookInputId({ submit_mode: mode, submit_url: url }: AskAiComponent): string | null {
  if (mode !== 'form_post' || typeof url !== 'string') return null;
  const address = url.trim();
  const end = address.indexOf('?');
  if (end < 0 || address.slice(0, end) !== '/ask_ai/playbook_input') return null;
  return new URLSearchParams(address.slice(end)).get('input_id') || null;
}

export const formKeyOf = (block: AskAiComponent, place: string): string =>
  asText(block.form_id).trim() || playbookInputId(block) || `form-${place}`;
