import { Popover, TextInput } from '@mantine/core';
import { Search } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { Spinner } from '../../foundation/controls/Spinner';
import { MatchList } from '../../foundation/searching/MatchList';
import { useMatches } from '../../foundation/searching/useMatches';
import { translator } from '../../foundation/text/translator';
import { windowEdge } from '../../foundation/theme/toolkitTheme';
import type { ShareCandidate } from '../records/sharingRecords';
import styles from './PersonSearchField.module.css';
import type { FoundPeople } from './usePeopleSearch';

interface PersonSearchFieldProps {
  value: string;
  onQueryChange: (text: string) => void;
  results: FoundPeople;
  showResults: boolean;
  /** The index of the result that Enter selects, or -1 for none. */
  first?: number;
  onPick: (person: ShareCandidate) => void;
  id?: string;
  placeholder?: string;
  ariaLabel?: string;
  size?: 'sm';
}

export function PersonSearchField(props: PersonSearchFieldProps) {
  const { value, onQueryChange, results, showResults, first, onPick, id, size } = props;
  const { placeholder = translator.__('ai_notepad_search_by_name_email') } = props;
  // A field with an ID has a visible label. Without an ID or `ariaLabel`, screen readers read the placeholder.
  const ariaLabel = props.ariaLabel ?? (id ? undefined : placeholder);
  const [isDismissed, setDismissed] = useState(false);
  const isOpen = showResults && !isDismissed;
  // Contains the people found even while the list is closed, because Enter during a search selects the first of them
  // when the results arrive.
  const people = showResults && results && results !== 'failed' ? results : [];
  const { fieldProps, listProps } = useMatches({
    query: value,
    isSearching: showResults && results === null,
    first,
    matches: people.map((person) => ({
      key: person.user_id,
      name: person.name,
      detail: person.email,
      picture: (
        <ProfileImageContainer name={person.name || person.email || '?'} photo={person.avatar_url} svgSize={24} />
      ),
      take: () => onPick(person),
    })),
  });
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    if (isOpen && event.key === 'Escape') {
      // Escape closes the results, but not the dialog around the field.
      event.stopPropagation();
      setDismissed(true);
    } else if (isOpen) {
      fieldProps.onKeyDown(event);
    } else if (showResults && ['ArrowDown', 'Enter'].includes(event.key)) {
      event.preventDefault();
      setDismissed(false);
    }
  };
  return (
    <Popover
      opened={isOpen}
      width="target"
      position="bottom-start"
      // Reserves space for the results, because the list contains only a spinner at first. Otherwise, it could later
      // jump to the other side of the field.
      middlewares={{ flip: { padding: { ...windowEdge, bottom: 200 } } }}
      withRoles={false}
      closeOnEscape={false}
      transitionProps={{ duration: 0 }}
    >
      <Popover.Target>
        <TextInput
          id={id}
          size={size === 'sm' ? 'xs' : undefined}
          aria-label={ariaLabel}
          placeholder={placeholder}
          leftSection={<Icon icon={Search} size={size === 'sm' ? 14 : 16} />}
          dir="auto"
          autoComplete="off"
          spellCheck={false}
          value={value}
          onChange={({ currentTarget }) => {
            setDismissed(false);
            onQueryChange(currentTarget.value);
          }}
          onBlur={() => setDismissed(true)}
          onFocus={() => setDismissed(false)}
          data-mantine-stop-propagation={isOpen || undefined}
          {...fieldProps}
          aria-expanded={isOpen}
          onKeyDown={onKeyDown}
        />
      </Popover.Target>
      <Popover.Dropdown className={styles.dropdown}>
        <MatchList {...listProps} label={ariaLabel ?? placeholder} />
        <div className={styles.face} role="status">
          {results === 'failed' && translator.__('ai_notepad_part_unread')}
          {results === null && <Spinner size={16} label={translator.__('please_wait')} />}
          {results?.length === 0 && translator.__('ai_notepad_no_people_found')}
        </div>
      </Popover.Dropdown>
    </Popover>
  );
}
