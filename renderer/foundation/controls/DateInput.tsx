import { TextInput, type TextInputProps } from '@mantine/core';
import { useRef, useState } from 'react';
import { dateFieldLanguage } from '../dates/dateFieldLanguage';

interface DateInputProps extends Omit<TextInputProps, 'type' | 'value' | 'onChange'> {
  type: 'date' | 'time' | 'datetime-local';
  value: string;
  onChange: (value: string) => void;
}

const limits = {
  date: { min: '1000-01-01', max: '9999-12-31' },
  'datetime-local': { min: '1000-01-01T00:00', max: '9999-12-31T23:59' },
  time: {},
};

/** Completes a year of two digits, for example 27 to 2027. */
const withWholeYear = (text: string): string => text.replace(/^00(?=[1-9]\d-)/, '20');

/**
 * A field for a date or a time. `onChange` is called only for a complete or an empty date. Forms must call
 * `focusHalfTyped` before they are sent, to find incomplete fields.
 */
export function DateInput(props: DateInputProps) {
  return <DateField key={props.type} {...props} />;
}

function DateField({ type, value, onChange, ...props }: DateInputProps) {
  const [typed, setTyped] = useState<{ text: string; over: string } | null>(null);
  const before = useRef(value);
  const completeYear = (text: string) => {
    const whole = withWholeYear(text);
    if (whole === text) return;
    setTyped(null);
    onChange(whole);
  };
  /**
   * Reports an empty date once the user has deleted all its parts. The browser sends a change event only for the first
   * part, so this function also runs after each key press.
   */
  const noteEmptied = ({ value: text, validity }: HTMLInputElement) => {
    if (text || !value || !validity.valid) return;
    setTyped(null);
    onChange('');
  };
  const finish = (field: HTMLInputElement) => {
    completeYear(field.value);
    noteEmptied(field);
  };
  return (
    <TextInput
      type={type}
      lang={dateFieldLanguage()}
      {...limits[type]}
      {...props}
      value={typed?.over === value ? typed.text : value}
      onFocus={() => {
        before.current = value;
      }}
      onKeyDown={({ key, currentTarget }) => key === 'Enter' && finish(currentTarget)}
      onKeyUp={({ currentTarget }) => noteEmptied(currentTarget)}
      onBlur={({ currentTarget: field, relatedTarget: next }) => {
        const { form } = field;
        if (!form) setTyped(null);
        // Completes the date, for example the year 27 to 2027, if the focus stays in the form. If it leaves the form,
        // the form may be closing. Without the delay, a date field that gets the focus next would lose it again.
        else if (form.contains(next) || next?.contains(form)) setTimeout(() => finish(field));
      }}
      onChange={({ currentTarget: { value: text, validity } }) => {
        const isWhole = validity.valid;
        const meant = isWhole ? text : text ? value : before.current;
        setTyped(isWhole ? null : { text, over: meant });
        if (meant !== value) onChange(meant);
      }}
    />
  );
}
