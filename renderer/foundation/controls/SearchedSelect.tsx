import { type ComboboxItem, Select, type SelectProps } from '@mantine/core';
import { useState } from 'react';

interface SearchedSelectProps extends Omit<SelectProps, 'data'> {
  data: ComboboxItem[] | undefined;
}

/**
 * A select for long lists. The user can type, and Enter or Tab selects the first match. Until the user selects an option,
 * the previous choice remains.
 */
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
      // Selects the text, so that typing replaces it. Delayed, because the click itself would remove the selection
      // afterwards.
      onClick={({ currentTarget: field }) => setTimeout(() => field.select())}
      onKeyDownCapture={(event) => {
        if (text === chosen) return;
        if (event.key === 'Tab' && text.trim()) {
          const list = document.getElementById(event.currentTarget.getAttribute('aria-controls') ?? '');
          list?.querySelector<HTMLElement>('[data-combobox-selected]')?.click();
        }
        if (event.key !== 'Enter') return;
        // Prevents Enter from sending the form with the previous choice.
        event.preventDefault();
        // If the field is empty, Enter would select the first option of the whole list.
        if (!text.trim()) event.stopPropagation();
      }}
    />
  );
}
