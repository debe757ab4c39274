/*
 * Connects the field for the backup person to the search for users. Whether the popover is open
 * and what was typed is kept here, while the chosen person belongs to the parent and is changed
 * only through `onChange`. Opening, closing and picking all empty the query, so the next search
 * starts without old text.
 */
import { useState } from 'react';
import { useDispatch } from 'react-redux';
import type { PeopleSearch } from '../../channels/searchPeopleAsync';
import { useTypedSearch } from '../../foundation/searching/useTypedSearch';
import type { AppDispatch } from '../../foundation/store/store';
import type { PickedPerson } from '../composerSlice';
import { BackupPersonField } from './BackupPersonField';
import { searchBackupPeopleAsync } from './searchBackupPeopleAsync';

interface BackupPersonPickerProps {
  id: string;
  roomId: number;
  person: PickedPerson | null;
  disabled?: boolean;
  testId?: string;
  showHint?: boolean;
  onChange: (person: PickedPerson | null) => void;
}

const SEARCH_AFTER_MS = 250;

/**
 * Created once outside the component, so the search hook gets the same object in each render.
 */
const nobody: PeopleSearch = { people: [], error: null };

/**
 * Lets the user choose a backup person, who is notified if not everyone confirms the message in time. The search finds
 * only users outside the conversation.
 */
export function BackupPersonPicker({ roomId, onChange, ...field }: BackupPersonPickerProps) {
  const dispatch = useDispatch<AppDispatch>();
  const [isOpen, setOpen] = useState(false);
  const { query, found, isSearching, setQuery, searchNow } = useTypedSearch({
    waitMs: SEARCH_AFTER_MS,
    search: (text) => dispatch(searchBackupPeopleAsync({ roomId, query: text })),
    none: nobody,
  });
  const startOver = (open: boolean) => {
    setOpen(open);
    setQuery('');
  };
  return (
    <BackupPersonField
      {...field}
      open={isOpen}
      query={query}
      results={found.people}
      searching={isSearching}
      error={found.error}
      onOpen={() => startOver(true)}
      onClose={() => startOver(false)}
      onQuery={setQuery}
      onRetry={() => searchNow()}
      onPick={({ id, name, avatarUrl }) => {
        // Without closing here, `isOpen` would stay true behind the chip, and the popover would
        // open again as soon as the person is removed.
        startOver(false);
        // Passes on just these three fields, so anything else in a search result stays out of the
        // parent's state.
        onChange({ id, name, avatarUrl });
      }}
      onClear={() => onChange(null)}
    />
  );
}
