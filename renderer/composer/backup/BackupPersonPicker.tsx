import { useEffect, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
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

const closed = {
  open: false,
  query: '',
  results: [] as PickedPerson[],
  searching: false,
  error: null as string | null,
};

/** Looks for somebody outside the conversation who is told when a message isn't confirmed. */
export function BackupPersonPicker({ roomId, onChange, ...field }: BackupPersonPickerProps) {
  const dispatch = useDispatch<AppDispatch>();
  const [state, setState] = useState(closed);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** An answer for anything else than this comes too late. */
  const wanted = useRef('');
  useEffect(
    () => () => {
      clearTimeout(timer.current);
    },
    [],
  );

  const search = async (query: string) => {
    const { people, error } = await dispatch(searchBackupPeopleAsync({ roomId, query }));
    if (wanted.current === query) setState((now) => ({ ...now, results: people, error, searching: false }));
  };
  const handleQuery = (query: string) => {
    clearTimeout(timer.current);
    wanted.current = query;
    if (!query.trim()) {
      setState({ ...closed, open: true, query });
      return;
    }
    setState((now) => ({ ...now, query, searching: true }));
    timer.current = setTimeout(() => void search(query), SEARCH_AFTER_MS);
  };
  const retry = () => {
    setState((now) => ({ ...now, searching: true, error: null }));
    void search(state.query);
  };
  const close = () => {
    clearTimeout(timer.current);
    wanted.current = '';
    setState(closed);
  };
  return (
    <BackupPersonField
      {...field}
      {...state}
      onOpen={() => setState({ ...closed, open: true })}
      onClose={close}
      onQuery={handleQuery}
      onRetry={retry}
      onPick={({ id, name, avatarUrl }) => {
        close();
        onChange({ id, name, avatarUrl });
      }}
      onClear={() => onChange(null)}
    />
  );
}
