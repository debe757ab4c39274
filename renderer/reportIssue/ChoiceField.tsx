/*
 * Draws one question of the report as a select box, with its label and entries translated at
 * render time.
 */
import { Select } from '@mantine/core';
import { translator } from '../foundation/text/translator';
import type { ReportOption } from './reportTables';

interface ChoiceFieldProps {
  id: string;
  labelKey: string;
  value: string;
  options: readonly ReportOption[];
  /** True for a question with a default answer. Its list has no "Choose one" entry. */
  isAnswered?: boolean;
  /**
   * Gets '' when the select reports null, so callers deal with strings only.
   */
  onChange: (value: string) => void;
}

const notChosen: ReportOption = { value: '', labelKey: 'report_issue_choose_one' };

export function ChoiceField({ id, labelKey, value, options, isAnswered, onChange }: ChoiceFieldProps) {
  // The extra entry gives the value '' something to match, so an open question shows "Choose one".
  const entries = isAnswered ? options : [notChosen, ...options];
  return (
    <Select
      id={id}
      label={translator.__(labelKey)}
      data={entries.map((option) => ({ value: option.value, label: translator.__(option.labelKey) }))}
      value={value}
      allowDeselect={false}
      checkIconPosition="right"
      onChange={(chosen) => onChange(chosen ?? '')}
    />
  );
}
