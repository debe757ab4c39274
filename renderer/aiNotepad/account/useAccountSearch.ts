import { useEffect, useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { log } from '../../foundation/log/log';
import type { RootState } from '../../foundation/store/store';
import { answered } from '../../server/answered';
import type { LinkableAccount } from '../records/accountRecords';
import { aiNotepadService } from '../service/aiNotepadService';

const SEARCH_AFTER_MS = 300;

interface AccountSearch {
  /** Null until an answer has come. */
  found: readonly LinkableAccount[] | null;
  isSearching: boolean;
  hasFailed: boolean;
}

const idle: AccountSearch = { found: null, isSearching: false, hasFailed: false };

/** Finds customer accounts while one types; before that it gives those that are known. */
export function useAccountSearch(known: readonly LinkableAccount[], tag: string) {
  const { getState } = useStore<RootState>();
  const [query, setText] = useState('');
  const [search, setSearch] = useState(idle);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useRef(0);
  useEffect(
    () => () => {
      clearTimeout(timer.current);
      latest.current += 1;
    },
    [],
  );

  async function ask(text: string): Promise<void> {
    latest.current += 1;
    const asked = latest.current;
    setSearch(({ found }) => ({ found, isSearching: true, hasFailed: false }));
    const end = (found: readonly LinkableAccount[], hasFailed: boolean) => {
      if (asked === latest.current) setSearch({ found, hasFailed, isSearching: false });
    };
    try {
      end(answered(await aiNotepadService.listLinkableAccounts(getState().auth.sessionId, text)), false);
    } catch (failure) {
      log.error(tag, failure);
      end([], true);
    }
  }

  function setQuery(text: string): void {
    setText(text);
    clearTimeout(timer.current);
    if (text.trim()) timer.current = setTimeout(() => void ask(text.trim()), SEARCH_AFTER_MS);
    else {
      latest.current += 1;
      setSearch(idle);
    }
  }
  return { ...search, query, setQuery, accounts: search.found ?? known };
}
