import { type ComboboxItem, type OptionsFilter, Select, type SelectProps } from '@mantine/core';
import { useState } from 'react';
import { nameRank } from '../searching/nameRank';
import { translator } from '../text/translator';

interface SearchedSelectProps extends Omit<SelectProps, 'data'> {
  data: ComboboxItem[] | undefined;
}

const listOf = (field: Element | null) => document.getElementById(field?.getAttribute('aria-controls') ?? '');

/** Shows the best matches first, for example Tokyo before Vostok for "tok". */
const findByName: OptionsFilter = ({ options, search }) => {
  const found = options.flatMap((option) => {
    const rank = 'label' in option ? nameRank(option.label, search.trim()) : null;
    return rank === null ? [] : [{ option, rank }];
  });
  return found.toSorted((one, other) => one.rank - other.rank).map(({ option }) => option);
};

/**
 * A select for long lists. The user can type, and Enter or Tab selects the first match. A click elsewhere selects the
 * match if there is only one. Otherwise, the previous choice remains.
 */
export function SearchedSelect({ data = [], ...props }: SearchedSelectProps) {
  const chosen = data.find(({ value }) => value === props.value)?.label ?? '';
  const [text, setText] = useState(chosen);
  return (
    <Select
      {...props}
      data={data}
      searchable
      filter={findByName}
      nothingFoundMessage={translator.__('no_results_found')}
      selectFirstOptionOnChange
      allowDeselect={false}
      searchValue={text}
      onSearchChange={setText}
      onDropdownClose={() => {
        setText(chosen);
        // Escape closes the list too, but must not select anything.
        if (window.event?.type !== 'mousedown' || text === chosen || !text.trim()) return;
        const [match, ...others] =
          listOf(document.activeElement)?.querySelectorAll<HTMLElement>('[role="option"]') ?? [];
        if (others.length === 0) match?.click();
      }}
      // Selects the text, so that typing replaces it. Delayed, because the click itself would remove the selection
      // afterwards.
      onClick={({ currentTarget: field }) => setTimeout(() => field.select())}
      onKeyDownCapture={(event) => {
        if (text === chosen) return;
        if (event.key === 'Tab' && text.trim()) {
          listOf(event.currentTarget)?.querySelector<HTMLElement>('[data-combobox-selected]')?.click();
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
