import { type ComboboxItem, Select, type SelectProps } from '@mantine/core';
import { useState } from 'react';

interface SearchedSelectProps extends Omit<SelectProps, 'data'> {
  data: ComboboxItem[] | undefined;
}

/** A choice from a long list in which one types: Enter takes the first that fits. Until then the one before stays chosen. */
export function SearchedSelect({ data = [], ...props }: SearchedSelectProps) {
  const chosen = data.find(({ value }) => value === props.value)?.label ?? '';
  const [text, setText] = useState(chosen);
  return (
    <Select
      {...props}
      data={data}
      searchable
      selectFirstOptionOnChange
      allowDeselect={false}
      searchValue={text}
      onSearchChange={setText}
      onDropdownClose={() => setText(chosen)}
      // What one types takes the place of the old choice, as after Tab. A click on selected text ends that after its event.
      onClick={({ currentTarget: field }) => setTimeout(() => field.select())}
      onKeyDownCapture={(event) => {
        if (event.key !== 'Enter' || text === chosen) return;
        // A form isn't sent with another choice than the one that was typed.
        event.preventDefault();
        // Nothing typed is no choice, though all of the list fits.
        if (!text.trim()) event.stopPropagation();
      }}
    />
  );
}
