import { Combobox, TextInput, useCombobox } from '@mantine/core';
import { Search } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import type { ShareCandidate } from '../records/sharingRecords';
import styles from './PersonSearchField.module.css';
import type { FoundPeople } from './usePeopleSearch';

interface PersonSearchFieldProps {
  value: string;
  onQueryChange: (text: string) => void;
  results: FoundPeople;
  showResults: boolean;
  onPick: (person: ShareCandidate) => void;
  id?: string;
  placeholder?: string;
  ariaLabel?: string;
  disabled?: boolean;
  /** "sm": within a line. */
  size?: 'sm';
}

/** A field that finds one colleague. */
export function PersonSearchField(props: PersonSearchFieldProps) {
  const { value, onQueryChange, results, showResults, onPick, id, disabled, size } = props;
  const people = results === 'failed' ? null : results;
  const { placeholder = translator.__('ai_notepad_search_by_name_email') } = props;
  // A field with an id has a label of its own.
  const ariaLabel = props.ariaLabel ?? (id ? undefined : placeholder);
  const [isDismissed, setDismissed] = useState(false);
  const combobox = useCombobox({
    opened: showResults && !isDismissed,
    onDropdownClose: () => setDismissed(true),
    onDropdownOpen: () => setDismissed(false),
  });
  const { selectFirstOption, resetSelectedOption } = combobox;
  useEffect(() => {
    if (people?.length) selectFirstOption();
    else resetSelectedOption();
  }, [people, selectFirstOption, resetSelectedOption]);

  return (
    <Combobox
      store={combobox}
      withinPortal
      classNames={{ dropdown: styles.dropdown, option: styles.option }}
      onOptionSubmit={(userId) => {
        const person = people?.find(({ user_id }) => user_id === userId);
        if (person) onPick(person);
      }}
    >
      <Combobox.Target>
        <TextInput
          id={id}
          size={size === 'sm' ? 'xs' : undefined}
          aria-label={ariaLabel}
          placeholder={placeholder}
          leftSection={<Icon icon={Search} size={size === 'sm' ? 14 : 16} />}
          dir="auto"
          autoComplete="off"
          spellCheck={false}
          disabled={disabled}
          value={value}
          onChange={({ currentTarget }) => {
            setDismissed(false);
            onQueryChange(currentTarget.value);
          }}
          onBlur={() => setDismissed(true)}
          onFocus={() => setDismissed(false)}
        />
      </Combobox.Target>
      <Combobox.Dropdown>
        <Combobox.Options className={styles.options}>
          {results === 'failed' && <Combobox.Empty>{translator.__('ai_notepad_part_unread')}</Combobox.Empty>}
          {!results && (
            <Combobox.Empty>
              <Spinner size={16} label={translator.__('please_wait')} />
            </Combobox.Empty>
          )}
          {people?.length === 0 && <Combobox.Empty>{translator.__('ai_notepad_no_people_found')}</Combobox.Empty>}
          {people?.map(({ user_id: userId, name, email, avatar_url: photo }) => (
            <Combobox.Option key={userId} value={userId}>
              <ProfileImageContainer name={name || email || '?'} photo={photo} svgSize={24} />
              <span className={styles.person}>
                <strong dir="auto">{name}</strong>
                {email && <small>{email}</small>}
              </span>
            </Combobox.Option>
          ))}
        </Combobox.Options>
      </Combobox.Dropdown>
    </Combobox>
  );
}
