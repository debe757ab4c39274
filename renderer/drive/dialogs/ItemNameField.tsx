import { TextInput } from '@mantine/core';
import { type FocusEvent, useRef } from 'react';
import { driveText } from '../text/driveText';

interface ItemNameFieldProps {
  value: string;
  maxLength: number;
  disabled: boolean;
  /** The field appears while its dialog is open already. */
  isLate?: boolean;
  onChange: (name: string) => void;
}

/** The name of a file or folder. It starts with all but its ending selected, which seldom changes. */
export function ItemNameField({ value, maxLength, disabled, isLate, onChange }: ItemNameFieldProps) {
  const isFirstFocus = useRef(true);
  const selectStem = ({ currentTarget }: FocusEvent<HTMLInputElement>) => {
    if (!isFirstFocus.current) return;
    isFirstFocus.current = false;
    const ending = value.lastIndexOf('.');
    currentTarget.setSelectionRange(0, ending > 0 ? ending : value.length);
  };
  return (
    <TextInput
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
      onFocus={selectStem}
      onChange={({ currentTarget }) => onChange(currentTarget.value)}
    />
  );
}
