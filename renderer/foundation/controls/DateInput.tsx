import { TextInput, type TextInputProps } from '@mantine/core';
import { useRef, useState } from 'react';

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

/** Whoever types two digits of a year, and goes on in the form, means one of this century. */
const withWholeYear = (text: string): string => text.replace(/^00(?=[1-9]\d-)/, '20');

/**
 * A field for a date or a time. While it is half typed it holds none, or one of the year 2 or 20, and on the way to a day that
 * doesn't exist it holds another: then the date from before the typing counts. A form asks `focusHalfTyped` before it sends;
 * elsewhere that date returns when people leave the field.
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
  /** The browser tells only of the first part that goes: that the last one has gone, the field itself shows. */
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
        // Later, or a date that follows this one would lose the focus that it is just getting. A form that closes is done.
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
