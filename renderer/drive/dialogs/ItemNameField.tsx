import { TextInput } from '@mantine/core';
import { useLayoutEffect, useRef } from 'react';
import { driveText } from '../text/driveText';

interface ItemNameFieldProps {
  value: string;
  maxLength: number;
  disabled: boolean;
  /**
   * True when the field appears in a dialog that is already open. The field must then take the keyboard focus itself.
   */
  isLate?: boolean;
  onChange: (name: string) => void;
}

/** A field for the name of a file or folder. Until the user types, the name is selected without its extension. */
export function ItemNameField({ value, maxLength, disabled, isLate, onChange }: ItemNameFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  const isTyped = useRef(false);
  useLayoutEffect(() => {
    if (isTyped.current) return;
    // The last part of "Minutes 12.01.2027" or "Huber & Co. KG" is no extension.
    const ending = value.search(/\.(?!\d+$)[^.\s]+$/);
    field.current?.setSelectionRange(0, ending > 0 ? ending : value.length);
  }, [value]);
  return (
    <TextInput
      ref={field}
      data-autofocus
      autoFocus={isLate}
      dir="auto"
      autoComplete="off"
      spellCheck={false}
      required
      withAsterisk={false}
      label={driveText('name')}
      maxLength={maxLength}
      disabled={disabled}
      value={value}
      onChange={({ currentTarget }) => {
        isTyped.current = true;
        onChange(currentTarget.value);
      }}
    />
  );
}
